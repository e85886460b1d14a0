#pragma once

#include <QByteArray>
#include <QByteArrayList>

/// Writes an XML document of indented lines in Latin-1. Characters outside it become references, those that XML
/// forbids are left out, and a tag name gets "_" for each character that it cannot hold.
class XmlText
{
public:
    XmlText();

    void XMLOpenElement(const QString &tag);
    /// Closes the element opened last.
    void XMLCloseElement();
    void XMLWriteElement(const QString &tag, QStringView value);
    /// The value stands unescaped in a CDATA section.
    void XMLWriteCData(const QString &tag, QStringView value);

    /// The document so far.
    const QByteArray &bytes() const { return m_bytes; }

    static QByteArray XMLEscape(QStringView text);

private:
    void writeLine(const QByteArray &text);

    QByteArray m_bytes;
    QByteArrayList m_open;
};
