#include "playedworld.h"

#include "calc/traitcalculation.h"
#include "datasetfile.h"
#include "datasetloader.h"
#include "files/characterfile.h"
#include "folders.h"
#include "protection.h"
#include "texts.h"

#include <random>
#include <stdexcept>

bool Agreeable::chooseItems(ChooseItems &choice)
{
    for (int row = 0; row < choice.rows().size() && !choice.canAccept(); ++row)
        choice.setTicked(row, true);
    return choice.canAccept();
}

bool Agreeable::selectItems(SelectItems &selection)
{
    for (int i = 0; i < selection.candidates.count() && !selection.canAccept(); ++i)
        selection.add({selection.candidates.keyAt(i)});
    return selection.canAccept();
}

std::unique_ptr<Progress> Agreeable::startProgress(const QString &)
{
    struct Steps : Progress
    {
        explicit Steps(Agreeable &user) : user(user) { }
        bool update(double, const QString &) override
        {
            const bool goesOn = !user.patience || --*user.patience >= 0;
            if (!goesOn && user.failsWhenTired)
                throw std::runtime_error("failed");
            return goesOn;
        }
        Agreeable &user;
    };
    return std::make_unique<Steps>(*this);
}

PlayedWorld::PlayedWorld()
{
    folders().create();
    character = std::make_unique<KIVCharacter>(CharacterServices{library.get(), &config, &prompts});
}

void PlayedWorld::load(const QStringList &dataFiles)
{
    const QString dataSet = folders().dataSets + u"test.qds"_qs;
    WriteDataSetFile(dataSet, dataFiles);
    library = LoadDataSet(dataSet, config, prompts);
    config.AutoAddNeeds = false;
    character->setLibrary(library.get());
}

void PlayedWorld::open(const QString &name)
{
    const QString characters = QStringLiteral(PROGRAM_FOLDER "/characters/");
    FileRead(*character, characters + GetFileList(characters, name + u'*').value(0));
    load(character->DataFiles);
}

PlayedWorld::~PlayedWorld() { character.reset(); }

void PlayedWorld::live(unsigned seed)
{
    using enum ItemTypes::Type;
    load(GetFileList(folders().dataFilesSystem(), u"*.qdf"_qs));
    std::mt19937 random(seed);
    const auto below = [&](int count) { return int(random() % unsigned(count)); };
    character->InitStartupValues();
    character->SetStatToValue(u"DX"_qs, u"12"_qs);
    for (const clsSystemItem *item : library->Items) {
        if (item->ItemType() != Attribute)
            character->AddItemFromSystem(item->collectionKey());
    }

    QList<clsItem *> traits;
    for (clsItem &item : character->Items)
        traits += &item;
    QList<clsItem *> armor;
    QList<clsItem *> packed;
    for (clsItem *item : std::as_const(traits)) {
        if (item->ItemType() == Attribute)
            continue;
        switch (below(12)) {
        case 0: TraitCalculation(*character, *item).Increment(); break;
        case 1:
            character->AddModFromSystem(library->Mods.keyAt(below(library->Mods.count())), *item);
            character->CreateAffectsLinks(*item);
            character->calculate(*item);
            character->PushTrickle(*item);
            break;
        case 2: character->RenameItem(*item, u"My "_qs + item->Name(), item->NameExt(), true); break;
        case 3:
            item->setTagItem(u"usernotes", u"From my aunt"_qs);
            item->setTagItem(u"load", u"At home"_qs);
            item->setTagItem(u"highlight", u"1"_qs);
            break;
        case 4: character->DisableItem(*item); break;
        case 5: character->DeActivateItem(*item); break;
        case 6:
            TraitCalculation(*character, *item).SetOptionalSpecialtyStatus(true);
            character->CreateAffectsLinks(*item);
            break;
        case 7:
            item->setTagItem(u"bonuslevels", u"2"_qs);
            character->calculate(*item);
            character->PushTrickle(*item);
            break;
        case 8: item->setTagItem(u"isparent", u"yes"_qs); break;
        case 9: packed += item; break;
        }
        if (isArmor(*item) && below(2))
            armor += item;
    }
    character->MakeChild(packed);
    character->Campaign.BaseTL = character->TL();
    character->updateBody();
    character->setInPlay(below(2));
    wearArmor(*character, *character->Body, armor);
    character->RecalculateAll(true); // some values only settle with the next calculation
}

QString savedText(const KIVCharacter &character) { return QString::fromUtf8(characterFileBytes(character)); }
