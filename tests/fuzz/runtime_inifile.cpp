#include "config.h"
#include "inifile.h"

#include <cstdlib>

static void check(bool holds)
{
    if (!holds)
        std::abort();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    const QByteArray bytes(reinterpret_cast<const char *>(data), qsizetype(size));
    IniFile ini = IniFile::fromBytes(bytes);
    check(ini.bytes() == bytes);
    Config config;
    config.read(ini);

    // Any value comes back, but for its line breaks, and later values don't disturb it.
    QString value = QString::fromUtf8(bytes.left(200));
    ini.setText(u"Fuzz", u"value", value);
    ini.setText(u"Fuzz", u"other", u"1"_qs);
    value.replace(u"\r\n"_qs, u" "_qs);
    for (QChar &c : value) {
        if (c == u'\r' || c == u'\n' || c == QChar(0))
            c = u' ';
    }
    check(ini.text(u"fuzz", u"VALUE") == value);

    ini.replaceSection(u"Fuzz", {u"a=1"_qs});
    check(ini.entries(u"Fuzz") == QList<IniEntry>{{u"a"_qs, u"1"_qs}});
    return 0;
}
