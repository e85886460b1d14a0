#include "xmltext.h"

static bool isLatin1(char32_t c)
{
    return (c >= 0x20 && c < 0x7F) || (c >= 0xA0 && c <= 0xFF) || c == '\t' || c == '\n' || c == '\r';
}

static bool isForbidden(char32_t c) { return (c < 0x20 && !isLatin1(c)) || c == 0xFFFE || c == 0xFFFF || QChar::isSurrogate(c); }

static QByteArray reference(char32_t c) { return "&#" + QByteArray::number(quint32(c)) + ';'; }

static QByteArray elementName(const QString &tag)
{
    QByteArray name;
    for (const QChar c : tag) {
        const bool starts = c == u'_'
            || (c.isLetter() && c.unicode() <= 0xFF && c != u'\u00AA' && c != u'\u00BA' && c != u'\u00B5');
        const bool continues = (c >= u'0' && c <= u'9') || c == u'-' || c == u'.' || c == u'\u00B7';
        name += starts || (continues && !name.isEmpty()) ? c.toLatin1() : '_';
    }
    return name.isEmpty() ? "_" : name;
}

static QByteArray element(const QByteArray &name, const QByteArray &content)
{
    return '<' + name + '>' + content + "</" + name + '>';
}

XmlText::XmlText() { writeLine("<?xml version=\"1.0\" encoding=\"iso-8859-1\" ?>"); }

void XmlText::writeLine(const QByteArray &text) { m_bytes += QByteArray(m_open.size() * 2, ' ') + text + "\r\n"; }

void XmlText::XMLOpenElement(const QString &tag)
{
    const QByteArray name = elementName(tag);
    writeLine('<' + name + '>');
    m_open.append(name);
}

void XmlText::XMLCloseElement()
{
    if (m_open.isEmpty())
        return;
    const QByteArray name = m_open.takeLast();
    writeLine("</" + name + '>');
}

void XmlText::XMLWriteElement(const QString &tag, QStringView value) { writeLine(element(elementName(tag), XMLEscape(value))); }

void XmlText::XMLWriteCData(const QString &tag, QStringView value)
{
    QByteArray content = "<![CDATA[";
    for (const char32_t c : value.toUcs4()) {
        if (isForbidden(c))
            continue;
        if (!isLatin1(c))
            content += "]]>" + reference(c) + "<![CDATA[";
        else if (c == '>' && content.endsWith("]]"))
            content += "]]><![CDATA[>"; // "]]>" would end the section too early
        else
            content += char(c);
    }
    writeLine(element(elementName(tag), content + "]]>"));
}

QByteArray XmlText::XMLEscape(QStringView text)
{
    QByteArray escaped;
    escaped.reserve(text.size());
    for (const char32_t c : text.toUcs4()) {
        if (c == '<')
            escaped += "&lt;";
        else if (c == '>')
            escaped += "&gt;";
        else if (c == '&')
            escaped += "&amp;";
        else if (c == 0xA9 || (!isLatin1(c) && !isForbidden(c)))
            escaped += reference(c);
        else if (!isForbidden(c))
            escaped += char(c);
    }
    return escaped;
}
