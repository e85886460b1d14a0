// Any text may be the tags of a trait: calculating it, and stepping it, must come to an end.

#include "calc/traitcalculation.h"
#include "config.h"
#include "kivsystem.h"
#include "log.h"
#include "traitprompts.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    Log::instance().setEnabled(false);
    static Config config;
    static KIVSystem library;
    static TraitPrompts prompts;
    config.RefuseDupes = {};
    KIVCharacter character({&library, &config, &prompts});
    clsSkillCosts skills;
    skills.NewTagList(u"name(S),costs(1/2/4),baseadj(-1),defaultstat(DX)");
    character.SkillTypes.add(skills, skills.Name);
    character.BasicDamageList.push_back({});
    character.CreateNewItem(ItemTypes::Attribute, u"name(DX),basevalue(10),step(1),up(10)"_qs, {}, {});

    // Each line is a trait: its type, then its tags.
    for (const QString &line : QString::fromUtf8(reinterpret_cast<const char *>(data), qsizetype(size)).split(u'\n')) {
        const int type = line.isEmpty() ? 0 : line[0].digitValue();
        if (clsItem *item = character.itemByKey(character.CreateNewItem(type, line.mid(1), {}, {})))
            TraitCalculation(character, *item).Increment();
    }
    character.RecalculateAll();
    character.CalcPointCosts();
    return 0;
}
