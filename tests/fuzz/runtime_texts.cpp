#include "itemtypes.h"
#include "money.h"
#include "numbers.h"
#include "tagtext.h"
#include "textfile.h"
#include "textsplitter.h"

#include <cstdlib>

static void check(bool holds)
{
    if (!holds)
        std::abort();
}

/// The first byte chooses the nesting; the rest is a text as a data file may have it.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    if (size == 0)
        return 0;
    const Nesting nesting = Nesting(data[0] & 15);
    const QString text = decodeText(QByteArrayView(data + 1, size - 1), TextEncoding::Detect);

    // Parts and separators make up the text again.
    QString separators;
    const TextViews parts = ParseByChars(text, u",|", nesting, separators);
    QString joined = parts[0].toString();
    for (qsizetype i = 1; i < parts.size(); ++i)
        joined += separators[i - 1] + parts[i].toString();
    check(joined == text);
    ParseStringToArray(text, u" then ", nesting);

    for (const Tag &tag : ReturnTagItems(text))
        tagValue(text, tag.name);
    // A parenthesis left open swallows what is added after it.
    QString tags = text;
    if (setTag(tags, u"cost", u"1") && findTag(tags, u"cost").isClosed()) {
        check(tagValue(tags, u"cost") == u"1");
        check(DeleteTagFromTagString(tags, u"cost"));
    }
    RemoveItemFromList(u"a", tags);

    ParseNameAndExt(text);
    ParseItemReference(text);
    const double number = leadingNumber(text);
    check(leadingNumber(formulaText(number)) == leadingNumber(formulaText(leadingNumber(formulaText(number)))));
    NumToText1(number);
    if (const auto money = Money::fromText(text))
        check(Money::fromText(money->toText()) == money);
    return 0;
}
