#include "character.h"
#include "config.h"
#include "files/characterfile.h"
#include "files/version2import.h"
#include "kivsystem.h"
#include "textfile.h"
#include "traitprompts.h"

#include <QTemporaryDir>

#include <cstdlib>

/// The first byte chooses the reader. What was read has to be written and read again the same way.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    static const QTemporaryDir folder;
    static const QString path = folder.filePath(QStringLiteral("fuzzed.kiv4"));
    static Config config;
    static KIVSystem library;
    static TraitPrompts prompts;
    if (size == 0)
        return 0;
    writeFile(path, QByteArray(reinterpret_cast<const char *>(data) + 1, qsizetype(size) - 1));
    KIVCharacter character({&library, &config, &prompts});
    if (data[0] % 4 == 0) {
        FileReadKIV2(character, path);
        return 0;
    }
    if (FileRead(character, path) != ReadResult::Done)
        return 0;
    writeFile(path, characterFileBytes(character));
    KIVCharacter again({&library, &config, &prompts});
    if (FileRead(again, path) != ReadResult::Done || again.Items.count() != character.Items.count())
        std::abort();
    return 0;
}
