#include "config.h"

#include "inifile.h"

using namespace ItemTypes;

namespace {

/// The trait types that an option has a value for, and how its keys name them.
enum class Types { None, All, AllButAttributes, Plural };

struct Row
{
    QStringView section;
    QStringView key;
    Option::Member member;
    QStringView defaultText = {};
    QString Folders::*defaultFolder = nullptr;
    Types types = Types::None;
};

constexpr QStringView on = u"-1";
constexpr QStringView off = u"0";

const Row rows[] = {
    {u"RunOptions", u"AutoAddNeeds", &Config::AutoAddNeeds, on},
    {u"RunOptions", u"SysSpellsNeedsFilter", &Config::SysSpellsNeedsFilter, off},
    {u"RunOptions", u"AllowHalfPointSpells", &Config::AllowHalfPointSpells, off},
    {u"RunOptions", u"ModMaxNegPercentLimit", &Config::ModMaxNegPercentLimit, u"-80"},
    {u"RunOptions", u"ModMultPercents", &Config::ModMultPercents, off},
    {u"RunOptions", u"ModifierGroupByType", &Config::ModifierGroupByType, off},
    {u"RunOptions", u"DecrementToZero", &Config::DecrementToZero, off},
    {u"RunOptions", u"UseDiceAddsConversion", &Config::UseDiceAddsConversion, off},
    {u"RunOptions", u"AllowGMSTagging", &Config::AllowGMSTagging, off},
    {u"RunOptions", u"ShowBonusesToMyself", &Config::ShowBonusesToMyself, off},
    {u"RunOptions", u"NoAutoRecalc", &Config::NoAutoRecalc, off},
    {u"RunOptions", u"NoCalcSecondaryFeatures", &Config::NoCalcSecondaryFeatures, off},
    {u"RunOptions", u"UptoAffectsPoints", &Config::UptoAffectsPoints, on},
    {u"RunOptions", u"AddSkillsAtMinCost", &Config::AddSkillsAtMinCost, on},
    {u"RunOptions", u"RuleOf", &Config::RuleOf, u"20"},
    {u"RunOptions", u"GlobalRuleOf", &Config::GlobalRuleOf, off},
    {u"RunOptions", u"SeparatePackageCosts", &Config::SeparatePackageCosts, off},
    {u"RunOptions", u"AllowNonIQOptSpecs", &Config::AllowNonIQOptSpecs, off},
    {u"RunOptions", u"DefaultTL", &Config::DefaultTL, u"3"},
    {u"RunOptions", u"BasePoints", &Config::BasePoints, u"150"},
    {u"RunOptions", u"DisadLimit", &Config::DisadLimit, u"-75"},
    {u"RunOptions", u"QuirkLimit", &Config::QuirkLimit, u"-5"},
    {u"RunOptions", u"RefuseDupes", &Config::RefuseDupes, on, nullptr, Types::Plural},

    {u"UIOptions", u"ShowWindowTabs", &Config::ShowWindowTabs, u"2"},
    {u"UIOptions", u"ShowCharacterTabs", &Config::ShowCharacterTabs, u"2"},
    {u"UIOptions", u"ShowToolbar", &Config::ShowToolbar, u"1"},
    {u"UIOptions", u"ShowTraitBar", &Config::ShowTraitBar, u"1"},
    {u"UIOptions", u"LargeToolbarIcons", &Config::LargeToolbarIcons, on},
    {u"UIOptions", u"BarBand1Width", &Config::BarBand1Width, u"0"},
    {u"UIOptions", u"BarBand2Width", &Config::BarBand2Width, u"0"},
    {u"UIOptions", u"BarBand1NewRow", &Config::BarBand1NewRow, off},
    {u"UIOptions", u"BarBand2NewRow", &Config::BarBand2NewRow, on},
    {u"UIOptions", u"NeverAskAboutNewModes", &Config::NeverAskAboutNewModes, off},
    {u"UIOptions", u"NeverAskAboutTemplateDuplicates", &Config::NeverAskAboutTemplateDuplicates, off},
    {u"UIOptions", u"KeepFastFiles", &Config::KeepFastFiles, on},
    {u"UIOptions", u"DefaultPlayerName", &Config::DefaultPlayerName},
    {u"UIOptions", u"NewCharOnStart", &Config::NewCharOnStart, on},
    {u"UIOptions", u"CampaignOnNewChar", &Config::CampaignOnNewChar, on},
    {u"UIOptions", u"QuickViewAsMain", &Config::QuickViewAsMain, on},
    {u"UIOptions", u"QuickViewShadeAltLines", &Config::QuickViewShadeAltLines, on},
    {u"UIOptions", u"ViewInfo", &Config::ViewInfo, off},
    {u"UIOptions", u"ViewInfoWidth", &Config::ViewInfoWidth, u"0"},
    {u"UIOptions", u"TraitBarWidth", &Config::TraitBarWidth, u"0"},
    {u"UIOptions", u"MultiLineSysItems", &Config::MultiLineSysItems, off},
    {u"UIOptions", u"ModsButton", &Config::ModsButton, on},
    {u"UIOptions", u"BigModsButton", &Config::BigModsButton, off},
    {u"UIOptions", u"UseSimpleEdit", &Config::UseSimpleEdit, on},
    {u"UIOptions", u"ShowAllSystemModifiers", &Config::ShowAllSystemModifiers, off},
    {u"UIOptions", u"ViewDesc", &Config::ViewDesc, off, nullptr, Types::All},
    {u"UIOptions", u"ModViewDesc", &Config::ModViewDesc, off},
    {u"UIOptions", u"ChooseDataSetAtStartup", &Config::ChooseDataSetAtStartup, off},
    {u"UIOptions", u"CheckFilesAtStartup", &Config::CheckFilesAtStartup, on},
    {u"UIOptions", u"ChosenPrinter", &Config::ChosenPrinter},
    {u"UIOptions", u"ChosenPaper", &Config::ChosenPaper, u"0"},
    {u"UIOptions", u"ChosenLandscape", &Config::ChosenLandscape, off},
    {u"UIOptions", u"SheetOptionPages", &Config::SheetOptionPages, off},
    {u"UIOptions", u"UseCharInPlay", &Config::UseCharInPlay, off},

    {u"ParentChild", u"ChildrenGroupByType", &Config::ChildrenGroupByType, off},
    {u"ParentChild", u"ChildrenSortOrder", &Config::ChildrenSortOrder, u"0"},
    {u"ParentChild", u"ChildrenSortByName", &Config::ChildrenSortByName, on},
    {u"ParentChild", u"ChildrenSortByPoints", &Config::ChildrenSortByPoints, off},
    {u"ParentChild", u"ChildrenSortByTag", &Config::ChildrenSortByTag, off},
    {u"ParentChild", u"ChildrenTagForSorting", &Config::ChildrenTagForSorting},

    {u"SysLists", u"SysWidth", &Config::SysWidth, u"45", nullptr, Types::AllButAttributes},
    {u"SysLists", u"SysColumns", &Config::SysColumns, u"", nullptr, Types::AllButAttributes},
    {u"SysLists", u"CharColumns", &Config::CharColumns, u"", nullptr, Types::All},

    {u"Folders", u"DataSet", &Config::DataSet, u"default.qds"},
    {u"Folders", u"DataSetPath", &Config::DataSetPath, u"", &Folders::dataSets},
    {u"Folders", u"CharDir", &Config::CharDir, u"", &Folders::characters},
    {u"Folders", u"DefaultQCS", &Config::DefaultQCS, u"charactersheet.qcs"},
    {u"Folders", u"DefaultQCSPath", &Config::DefaultQCSPath, u"", &Folders::sheets},
    {u"Folders", u"AlternateQCS", &Config::AlternateQCS, u"text layout.qcs", &Folders::sheets},
    {u"Folders", u"DefaultQuickView", &Config::DefaultQuickView},
    {u"Folders", u"DefaultQuickViewPath", &Config::DefaultQuickViewPath},
    {u"Folders", u"CurCustomDataFile", &Config::CurCustomDataFile},
    {u"Folders", u"SettingsDataSet", &Config::SettingsDataSet},

    {u"WindowCats", u"Combo", &Config::Combo, on, nullptr, Types::AllButAttributes},
    {u"WindowFilters", u"UseCustomFilter", &Config::UseCustomFilter, off, nullptr, Types::AllButAttributes},
    {u"WindowFilters", u"CustomFilter", &Config::CustomFilter, u"", nullptr, Types::AllButAttributes},

    {u"NeedsChecking", u"NeedsDefaultLevelStats", &Config::NeedsDefaultLevelStats, u"1"},
    {u"NeedsChecking", u"NeedsDefaultLevelAds", &Config::NeedsDefaultLevelAds, u"1"},
    {u"NeedsChecking", u"NeedsDefaultLevelSkills", &Config::NeedsDefaultLevelSkills, u"1"},
    {u"NeedsChecking", u"NeedsDefaultLevelSpells", &Config::NeedsDefaultLevelSpells, u"1"},
    {u"NeedsChecking", u"NeedsDefaultLevelEquipment", &Config::NeedsDefaultLevelEquipment, u"1"},
    {u"NeedsChecking", u"NeedsDefaultLevelManeuvers", &Config::NeedsDefaultLevelManeuvers, u"1"},
    {u"NeedsChecking", u"NeedsDefaultValueStats", &Config::NeedsDefaultValueStats, u"score"},
    {u"NeedsChecking", u"NeedsDefaultValueAds", &Config::NeedsDefaultValueAds, u"level"},
    {u"NeedsChecking", u"NeedsDefaultValueSkills", &Config::NeedsDefaultValueSkills, u"points"},
    {u"NeedsChecking", u"NeedsDefaultValueSpells", &Config::NeedsDefaultValueSpells, u"points"},
    {u"NeedsChecking", u"NeedsDefaultValueEquipment", &Config::NeedsDefaultValueEquipment, u"count"},
    {u"NeedsChecking", u"NeedsDefaultValueManeuvers", &Config::NeedsDefaultValueManeuvers, u"level"},

    {u"Components", u"ShowComponents", &Config::ShowComponents, off, nullptr, Types::AllButAttributes},
    {u"HiddenItems", u"ShowHidden", &Config::ShowHidden, off, nullptr, Types::All},
    {u"OrderBy", u"OrderBy", &Config::OrderBy, u"", nullptr, Types::All},
    {u"CharFile", u"SaveRTFasPlainText", &Config::SaveRTFasPlainText, off},

    {u"Debug", u"Debug", &Config::Debug, on},
    {u"Debug", u"DebugEchoToRun", &Config::DebugEchoToRun, on},
    {u"Debug", u"Logging", &Config::Logging, on},
};

struct TypeWords
{
    int type;
    QStringView word;
    QStringView plural;
};

// In the order of the settings file.
constexpr TypeWords typeWords[] = {
    {Attribute, u"Stat", {}},
    {Advantage, u"Ad", u"Ads"},
    {Perk, u"Perk", u"Perks"},
    {Disadvantage, u"Disad", u"Disads"},
    {Quirk, u"Quirk", u"Quirks"},
    {Skill, u"Skill", u"Skills"},
    {Spell, u"Spell", u"Spells"},
    {Equipment, u"Equip", u"Equip"},
    {Template, u"Package", u"Packages"},
};

std::vector<Option> buildOptions()
{
    std::vector<Option> all;
    for (const Row &row : rows) {
        Option option{row.section.toString(), row.key.toString(), row.member, row.defaultText.toString(), row.defaultFolder};
        if (row.types == Types::None) {
            all.push_back(option);
            continue;
        }
        for (const TypeWords &words : typeWords) {
            if (words.type == Attribute && row.types != Types::All)
                continue;
            option.key = (row.types == Types::Plural ? words.plural : words.word).toString() + row.key.toString();
            option.type = words.type;
            all.push_back(option);
        }
    }
    return all;
}

// One pair of functions for each type of value.

QString toFileText(bool value) { return value ? on.toString() : off.toString(); }
QString toFileText(int value) { return QString::number(value); }
QString toFileText(Money value) { return value < Money() ? value.toText() : u' ' + value.toText(); }
QString toFileText(const QString &value) { return value; }

void fromFileText(const QString &text, int &value) { value = IniNumber(text).value_or(value); }
void fromFileText(const QString &text, bool &value) { value = IniNumber(text).value_or(value) != 0; }
void fromFileText(const QString &text, Money &value) { value = Money::fromLeadingNumber(text); }
void fromFileText(const QString &text, QString &value) { value = text; }

/// Calls \a use with the option's own value in \a config.
template<typename SomeConfig, typename Use>
void visitValue(const Option &option, SomeConfig &config, Use use)
{
    std::visit(
        [&](auto member) {
            auto &value = config.*member;
            if constexpr (requires { use(value); })
                use(value);
            else if constexpr (requires { use(value[0]); })
                use(value[option.type]);
        },
        option.member);
}

PathKind kindOf(const Option &folder)
{
    if (folder.defaultFolder == &Folders::dataSets)
        return PathKind::DataSets;
    return folder.defaultFolder == &Folders::characters ? PathKind::Characters : PathKind::Sheets;
}

/// Another account that gets the settings has its own folders.
QString toStored(const Option &option, const QString &text)
{
    return option.defaultFolder ? MakeAliasPath(kindOf(option), text) : text;
}

QString fromStored(const Option &option, const QString &text)
{
    const bool staysStored = !option.defaultFolder || option.defaultFolder == &Folders::sheets; // characters take these over
    return staysStored ? text : ResolveAliasPath(kindOf(option), BareName::StaysBare, text);
}

bool isList(const Option &option) { return std::holds_alternative<QStringList Config::*>(option.member); }

} // namespace

const std::vector<Option> &options()
{
    static const std::vector<Option> all = buildOptions();
    return all;
}

QString Option::text(const Config &config) const
{
    QString text;
    visitValue(*this, config, [&](const auto &value) -> decltype(void(toFileText(value))) { text = toFileText(value); });
    return text;
}

void Option::setText(Config &config, const QString &text) const
{
    visitValue(*this, config, [&](auto &value) -> decltype(fromFileText(text, value)) { fromFileText(text, value); });
}

Config::Config()
{
    for (const Option &option : options()) {
        const QString folder = option.defaultFolder ? folders().*option.defaultFolder : QString();
        if (isList(option))
            this->*std::get<QStringList Config::*>(option.member) = {folder + option.defaultText};
        else
            option.setText(*this, folder + option.defaultText);
    }
    RefuseDupes[Attribute] = true; // has no key
}

void Config::read(const IniFile &settings)
{
    for (const Option &option : options()) {
        if (isList(option)) {
            QStringList &list = this->*std::get<QStringList Config::*>(option.member);
            constexpr int most = 1000; // a damaged count must not fill the memory
            list.resize(qBound(0, settings.number(option.section, u"NumAltQCS", int(list.size())), most));
            for (qsizetype i = 0; i < list.size(); ++i)
                list[i] = settings.text(option.section, option.key + QString::number(i + 1), list[i]);
        } else if (settings.contains(option.section, option.key)) {
            const QString text = settings.text(option.section, option.key);
            if (!option.defaultFolder || !isForeignPath(text)) // settings may come from another computer
                option.setText(*this, fromStored(option, text));
        }
    }
}

void Config::write(IniFile &settings) const
{
    for (const Option &option : options()) {
        if (isList(option)) {
            const QStringList &list = this->*std::get<QStringList Config::*>(option.member);
            settings.setNumber(option.section, u"NumAltQCS", int(list.size()));
            for (qsizetype i = 0; i < list.size(); ++i)
                settings.setText(option.section, option.key + QString::number(i + 1), toStored(option, list[i]));
        } else if (std::holds_alternative<Money Config::*>(option.member)) {
            settings.setRawText(option.section, option.key, option.text(*this));
        } else {
            settings.setText(option.section, option.key, toStored(option, option.text(*this)));
        }
    }
}
