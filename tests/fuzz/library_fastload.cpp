// A cache may hold anything: it gives a library or is refused.

#include "fastload.h"
#include "kivsystem.h"
#include "log.h"
#include "version.h"

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    Log::instance().setEnabled(false);
    const QByteArrayView input(data, qsizetype(size));
    QString lines = QString::fromUtf8(input);
    lines.replace(u"\n"_qs, u"\r\n"_qs); // easier to guess
    KIVSystem library;
    if (FastLoad::readIndex(library, VersionText() + u"\r\n"_qs + lines, input))
        library.setComplete();
    return 0;
}
