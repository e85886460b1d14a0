// Any text is a data file, and what it loads comes back from the cache as it was.

#include "../library/librarydump.h"
#include "datafilereader.h"
#include "fastload.h"
#include "textfile.h"

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    Log::instance().setEnabled(false);
    KIVSystem library;
    DataFileReader reader(library);
    reader.read(
        u"version=3\n[SKILLS]\n<Combat>\nBow, DX/A, page(2)\nBow (Long), IQ/H\n[ADS]\nAlly, 5/10\n[GROUPS]\n<G>\nSK:Bow"_qs, {});
    reader.read(decodeText(QByteArrayView(data, qsizetype(size)), TextEncoding::Detect), {});
    library.setComplete();

    QByteArray tags;
    const QString index = FastLoad::indexOf(library, tags);
    KIVSystem again;
    if (!FastLoad::readIndex(again, index, tags))
        qFatal("The cache refuses what it wrote");
    again.setComplete();
    if (dump(library) != dump(again))
        qFatal("The cache changed the library");
    return 0;
}
