#include "../solver/samplecharacter.h"

#include "arithmetic.h"
#include "config.h"
#include "log.h"
#include "needs.h"

#include <cmath>
#include <cstdlib>

/// The first byte picks what reads the rest. Tags hold the input too, so that it can refer to itself.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    if (size == 0 || size > 2000)
        return 0;
    Log::instance().setEnabled(false);
    const QString text = QString::fromUtf8(reinterpret_cast<const char *>(data + 1), qsizetype(size - 1));
    static const Config config;
    SampleCharacter character;
    character.categories = {{u"Fire"_qs, u"fi"_qs}};
    character.groups = {{u"G"_qs, u"A"_qs, {}, ItemTypes::Skill}};
    character.damage = {{10, u"1"_qs, u"1"_qs}, {20, text, text}};
    SampleItem &skill = character.add(ItemTypes::Skill, u",name(A),level(3),points(1),cat(Fire)"_qs);
    character.add(ItemTypes::Attribute, u",name(ST),score(-2.5)"_qs);
    setTag(skill.tags, u"x", text);
    setTag(skill.tags, u"x#", text);
    setTag(skill.tags, u"x$", text);
    setTag(skill.tags, u"needs", text);

    switch (data[0] % 6) {
    case 0:
        if (!std::isfinite(Evaluate(text).value_or(0)))
            std::abort();
        break;
    case 1: {
        const double value = Solver(text, skill);
        // A second answer comes from the cache, if the formula got there.
        if (!std::isfinite(value) || Solver(text, skill) != value)
            std::abort();
        break;
    }
    case 2: TextFunctionSolver(text, skill); break;
    case 3: {
        QStringList unmet;
        if (!NeedsCheckORItems(skill, text, unmet, config) && unmet.isEmpty())
            std::abort();
        break;
    }
    case 4: {
        QString found;
        TabooCheckItems(skill, text, found, config);
        break;
    }
    case 5:
        SolverForDefaults(text, skill);
        GetValueList(text, skill);
        break;
    }
    return 0;
}
