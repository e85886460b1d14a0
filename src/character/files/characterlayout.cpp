#include "characterlayout.h"

#include "texts.h"

#include <QRegularExpression>

namespace CharacterLayout {

const SectionHeader *headerOf(QStringView line)
{
    if (!line.startsWith(u'['))
        return nullptr;
    const auto header = std::ranges::find_if(headers, [&](const SectionHeader &h) {
        return line.compare(QLatin1StringView(h.text), Qt::CaseInsensitive) == 0;
    });
    return header == std::end(headers) ? nullptr : header;
}

bool beginsTrait(QStringView line)
{
    return line.startsWith(u"idkey(", Qt::CaseInsensitive) || (!line.startsWith(u' ') && line.contains(u"|,name("));
}

namespace {

/// Whether a line begins as records do whose end is not marked.
bool beginsRecord(QStringView line) { return beginsTrait(line) || line.startsWith(u"date(", Qt::CaseInsensitive); }

QStringView withoutTrailingBlanks(QStringView line)
{
    while (line.endsWith(u' '))
        line.chop(1);
    return line;
}

template<class Change>
QString changedLines(const QString &text, FirstLine first, Change change)
{
    if (first == FirstLine::IsRecord && !text.contains(u'\n')) // as most are
        return text;
    QStringList lines = text.split(u"\r\n"_qs);
    for (qsizetype i = first == FirstLine::IsRecord; i < lines.size(); ++i)
        change(lines[i]);
    return lines.join(u"\r\n"_qs);
}

/// Like "\par" or "\fs-20". "\\par" is a backslash and a word of the text.
bool endsInControlWord(QStringView line)
{
    const auto dropWhile = [&line](auto belongs) {
        const qsizetype before = line.size();
        while (!line.isEmpty() && belongs(line.back().unicode()))
            line.chop(1);
        return before - line.size();
    };
    dropWhile([](char16_t c) { return c >= u'0' && c <= u'9'; });
    if (line.endsWith(u'-'))
        line.chop(1);
    const bool isWord = dropWhile([](char16_t c) { return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z'); }) > 0;
    return isWord && dropWhile([](char16_t c) { return c == u'\\'; }) % 2 == 1;
}

QString joinRichLines(const QStringList &lines)
{
    QString text;
    bool isOpen = false; // the word would go on in the next line
    for (const QString &line : lines) {
        if (line.isEmpty())
            continue;
        if (isOpen)
            text += u' ';
        text += line;
        isOpen = endsInControlWord(line);
    }
    return text;
}

bool isRich(QStringView text) { return text.startsWith(u"{\\rtf"); }

} // namespace

QString protectedText(const QString &text, FirstLine first)
{
    return changedLines(text, first, [](QString &line) {
        if (headerOf(withoutTrailingBlanks(line)))
            line += u' ';
        else if (beginsRecord(trimBlanks(line)))
            line.prepend(u' ');
    });
}

QString unprotectedText(const QString &text, FirstLine first)
{
    return changedLines(text, first, [](QString &line) {
        if (line.endsWith(u' ') && headerOf(withoutTrailingBlanks(line)))
            line.chop(1);
        else if (line.startsWith(u' ') && beginsRecord(trimBlanks(line)))
            line.remove(0, 1);
    });
}

QString onOneLine(const QString &text)
{
    QString line = text;
    line.replace(u"\r\n"_qs, u"\n"_qs);
    if (isRich(line))
        return joinRichLines(line.split(u'\n'));
    line.replace(u'\n', lineBreakMark);
    return protectedText(line);
}

QString fromLines(const QStringList &lines)
{
    if (!lines.isEmpty() && isRich(lines.first()))
        return joinRichLines(lines);
    QString text = unprotectedText(lines.join(QString()));
    ReplaceNoCase(text, lineBreakMark, u"\r\n");
    return text;
}

QString withDecimalPoints(QString tags)
{
    static const QRegularExpression comma(
        u"(, *(?:\\w*points|(?:base|frozen)?(?:level|score|cost|weight)|count|costcnt)\\(-?\\d*),(\\d+\\))"_qs,
        QRegularExpression::CaseInsensitiveOption);
    return tags.replace(comma, u"\\1.\\2"_qs);
}

} // namespace CharacterLayout
