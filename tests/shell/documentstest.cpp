#include "program.h"

#include <QFileInfo>
#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(Documents, SaveACharacterAgainUnderItsName)
{
    const QTemporaryDir dir;
    TraitPrompts prompts;
    Program program(StartArguments::read({}), prompts);
    KIVCharacter &character = program.characters.CharacterAddNew();
    const QString path = dir.filePath(u"Ann.kiv4"_qs);
    character.FileName = path;
    for (const QString &name : {u"Ann"_qs, u"Ann the Bold"_qs}) {
        character.Name = name;
        EXPECT_TRUE(program.documents.CharacterSave(character));
        EXPECT_EQ(character.FileName, path);
        EXPECT_FALSE(character.Dirty());
    }
    EXPECT_TRUE(QFileInfo::exists(path));
}
