#include "richtext.h"
#include "richtokens.h"

#include <array>

using namespace RichTokens;

/// Hexadecimal digits, in lines or not. A photograph has ten million.
static QByteArray bytesOfDigits(QStringView digits)
{
    constexpr auto values = [] {
        std::array<qint8, 128> table{};
        table.fill(-1);
        for (int i = 0; i < 16; ++i)
            table[size_t("0123456789abcdef"[i])] = table[size_t("0123456789ABCDEF"[i])] = qint8(i);
        return table;
    }();
    QByteArray bytes(digits.size() / 2, Qt::Uninitialized);
    char *out = bytes.data();
    int high = -1;
    for (const QChar digit : digits) {
        const int value = digit.unicode() < values.size() ? values[digit.unicode()] : -1;
        if (value < 0)
            continue;
        if (high >= 0)
            *out++ = char(high << 4 | value);
        high = high >= 0 ? -1 : value;
    }
    bytes.truncate(out - bytes.constData());
    return bytes;
}

RichPicture readPicture(QStringView group)
{
    RichPicture picture;
    QSizeF scale(1, 1);
    Tokenizer tokens(group);
    bool isPicture = false;
    for (Token token = tokens.next(); token.kind != Token::End; token = tokens.next()) {
        const qsizetype at = tokens.position();
        const QStringView word = token.word;
        if (token.kind == Token::Open) {
            if (isPicture) // a name or a number of the picture
                tokens.goTo(endOfGroup(group, at - 1));
        } else if (token.kind == Token::Character && isPicture) {
            const qsizetype end = group.indexOf(u'}', at);
            picture.data = bytesOfDigits(group.sliced(at - 1, (end < 0 ? group.size() : end) - at + 1));
            break;
        } else if (word == u"pict") {
            isPicture = true;
        } else if (word == u"bin" && isPicture) {
            picture.data = group.sliced(at, std::clamp<qsizetype>(token.number, 0, group.size() - at)).toLatin1();
            break;
        } else if (word == u"picwgoal") {
            picture.size.setWidth(token.number);
        } else if (word == u"pichgoal") {
            picture.size.setHeight(token.number);
        } else if (word == u"picscalex") {
            scale.setWidth(token.number / 100.0);
        } else if (word == u"picscaley") {
            scale.setHeight(token.number / 100.0);
        }
    }
    picture.size = {picture.size.width() * scale.width(), picture.size.height() * scale.height()};
    return picture;
}
