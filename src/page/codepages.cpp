#include "codepages.h"

#include "textfile.h"

#include <QStringView>

#include <algorithm>

namespace {

/// The characters of the bytes from 0x80 on. Bytes without one keep their number, as in Windows-1252.
struct CodePage
{
    int number;
    int fontSet; ///< how fonts name it
    QStringView characters;
};

constexpr CodePage codePages[] = {
    {874, 222, // Thai
     u"€\201\202\203\204…\206\207\210\211\212\213\214\215\216\217\220‘’“”•–—\230\231\232\233\234\235\236\237"
     u"\u00A0กขฃคฅฆงจฉชซฌญฎฏฐฑฒณดตถทธนบปผฝพฟ"
     u"ภมยรฤลฦวศษสหฬอฮฯะ\u0E31าำ\u0E34\u0E35\u0E36\u0E37\u0E38\u0E39\u0E3AÛÜÝÞ฿"
     u"เแโใไๅๆ\u0E47\u0E48\u0E49\u0E4A\u0E4B\u0E4C\u0E4D\u0E4E๏๐๑๒๓๔๕๖๗๘๙๚๛üýþÿ"},
    {1250, 238, // Central European
     u"€\201‚\203„…†‡\210‰Š‹ŚŤŽŹ\220‘’“”•–—\230™š›śťžź"
     u"\u00A0ˇ˘Ł¤Ą¦§¨©Ş«¬\u00AD®Ż°±˛ł´µ¶·¸ąş»Ľ˝ľż"
     u"ŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎĐŃŇÓÔŐÖ×ŘŮÚŰÜÝŢß"
     u"ŕáâăäĺćçčéęëěíîďđńňóôőö÷řůúűüýţ˙"},
    {1251, 204, // Cyrillic
     u"ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏђ‘’“”•–—\230™љ›њќћџ"
     u"\u00A0ЎўЈ¤Ґ¦§Ё©Є«¬\u00AD®Ї°±Ііґµ¶·ё№є»јЅѕї"
     u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ"
     u"абвгдежзийклмнопрстуфхцчшщъыьэюя"},
    {1253, 161, // Greek
     u"€\201‚ƒ„…†‡\210‰\212‹\214\215\216\217\220‘’“”•–—\230™\232›\234\235\236\237"
     u"\u00A0΅Ά£¤¥¦§¨©ª«¬\u00AD®―°±²³΄µ¶·ΈΉΊ»Ό½ΎΏ"
     u"ΐΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡÒΣΤΥΦΧΨΩΪΫάέήί"
     u"ΰαβγδεζηθικλμνξοπρςστυφχψωϊϋόύώÿ"},
    {1254, 162, // Turkish
     u"€\201‚ƒ„…†‡ˆ‰Š‹Œ\215\216\217\220‘’“”•–—˜™š›œ\235\236Ÿ"
     u"\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´µ¶·¸¹º»¼½¾¿"
     u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏĞÑÒÓÔÕÖ×ØÙÚÛÜİŞß"
     u"àáâãäåæçèéêëìíîïğñòóôõö÷øùúûüışÿ"},
    {1255, 177, // Hebrew
     u"€\201‚ƒ„…†‡ˆ‰\212‹\214\215\216\217\220‘’“”•–—˜™\232›\234\235\236\237"
     u"\u00A0¡¢£₪¥¦§¨©×«¬\u00AD®¯°±²³´µ¶·¸¹÷»¼½¾¿"
     u"\u05B0\u05B1\u05B2\u05B3\u05B4\u05B5\u05B6\u05B7\u05B8\u05B9Ê\u05BB\u05BC\u05BD־\u05BF׀\u05C1\u05C2׃װױײ׳״ÙÚÛÜÝÞß"
     u"אבגדהוזחטיךכלםמןנסעףפץצקרשתûü\u200E\u200Fÿ"},
    {1256, 178, // Arabic
     u"€پ‚ƒ„…†‡ˆ‰ٹ‹Œچژڈگ‘’“”•–—ک™ڑ›œ\u200C\u200Dں"
     u"\u00A0،¢£¤¥¦§¨©ھ«¬\u00AD®¯°±²³´µ¶·¸¹؛»¼½¾؟"
     u"ہءآأؤإئابةتثجحخدذرزسشصض×طظعغـفقك"
     u"àلâمنهوçèéêëىيîï\u064B\u064C\u064D\u064Eô\u064F\u0650÷\u0651ù\u0652ûü\u200E\u200Fے"},
    {1257, 186, // Baltic
     u"€\201‚\203„…†‡\210‰\212‹\214¨ˇ¸\220‘’“”•–—\230™\232›\234¯˛\237"
     u"\u00A0¡¢£¤¥¦§Ø©Ŗ«¬\u00AD®Æ°±²³´µ¶·ø¹ŗ»¼½¾æ"
     u"ĄĮĀĆÄÅĘĒČÉŹĖĢĶĪĻŠŃŅÓŌÕÖ×ŲŁŚŪÜŻŽß"
     u"ąįāćäåęēčéźėģķīļšńņóōõö÷ųłśūüżž˙"},
    {1258, 163, // Vietnamese
     u"€\201‚ƒ„…†‡ˆ‰\212‹Œ\215\216\217\220‘’“”•–—˜™\232›œ\235\236Ÿ"
     u"\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´µ¶·¸¹º»¼½¾¿"
     u"ÀÁÂĂÄÅÆÇÈÉÊË\u0300ÍÎÏĐÑ\u0309ÓÔƠÖ×ØÙÚÛÜƯ\u0303ß"
     u"àáâăäåæçèéêë\u0301íîïđñ\u0323óôơö÷øùúûüư₫ÿ"},
};

static_assert(std::ranges::all_of(codePages, [](const CodePage &page) { return page.characters.size() == 128; }));

} // namespace

int codePageOfFontSet(int fontSet)
{
    const auto page = std::ranges::find(codePages, fontSet, &CodePage::fontSet);
    return page != std::end(codePages) ? page->number : fontSet == 0 ? westernCodePage : 0;
}

QChar characterOfByte(uchar byte, int codePage)
{
    const auto page = std::ranges::find(codePages, codePage, &CodePage::number);
    return byte < 0x80 || page == std::end(codePages) ? fromAnsi(QByteArray(1, char(byte))).front()
                                                      : page->characters[byte - 0x80];
}
