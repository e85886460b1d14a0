#include "log.h"
#include "sheetoptions.h"

namespace {

using Options = clsCharacterSheetOptions;
using M = HostMember<Options>;

clsCharacterSheetOption &optionAt(Options &options, Arguments &arguments)
{
    if (clsCharacterSheetOption *option = options.find(arguments[0]))
        return *option;
    throw ScriptError(arguments[0].isText() ? ScriptError::InvalidCall : ScriptError::SubscriptOutOfRange);
}

Value argument(Arguments &arguments, int position, const Value &missing)
{
    return arguments.isMissing(position) ? missing : arguments[position].variable();
}

/// A sheet is drawn even when it asks for an option that it never declared.
Value valueOr(Options &options, Arguments &arguments, const Value &unknown)
{
    if (clsCharacterSheetOption *option = options.find(arguments[0]))
        return option->OptionSelectedValue;
    LogWrite(u"Option '%1' is not valid."_qs.arg(arguments.text(0)), LogKind::Warning);
    return unknown;
}

/// FileGetText(OptionName, OptionDefault) and its kin.
template<SheetOptionType type>
constexpr M fileGetter(const char *name)
{
    return M::method(name, 1, 2, [](Options &o, Arguments &a) -> Value {
        using enum SheetOptionType;
        constexpr bool isSwitch = type == YesNo || type == TrueFalse;
        constexpr bool isNumber = type == ListNumber || type == ListFlag || type == Color || type == ListArray;
        const Value usual = isSwitch ? Value(false) : isNumber ? Value(0) : Value(QString());
        return o.fileValue(type, a.text(0), argument(a, 1, usual));
    });
}

template<SheetOptionType type>
constexpr M fileSetter(const char *name)
{
    return M::method(name, 2, 2, [](Options &o, Arguments &a) { o.setFileValue(type, a.text(0), a[1].variable()); });
}

// clang-format off
constexpr M optionsMembers[] = {
    M::property("SheetName", [](Options &o, Arguments &) -> Value { return o.SheetName; },
                [](Options &o, Arguments &, const Value &v) { o.SheetName = v.toText(); }),
    M::method("AddOption", 1, 6,
              [](Options &o, Arguments &a) {
                  o.AddOption(a.text(0), argument(a, 1, 0), argument(a, 2, QString()), argument(a, 3, true),
                              argument(a, 4, u"Select an option"_qs), argument(a, 5, QString()));
              }),
    M::property("OptionType", 1, 1, [](Options &o, Arguments &a) -> Value { return optionAt(o, a).OptionType; },
                [](Options &o, Arguments &a, const Value &v) { optionAt(o, a).OptionType = v.toInt(); }),
    M::property("Default", 1, 1, [](Options &o, Arguments &a) -> Value { return optionAt(o, a).OptionDefault; },
                [](Options &o, Arguments &a, const Value &v) { optionAt(o, a).OptionDefault = v; }),
    M::property("List", 1, 1, [](Options &o, Arguments &a) -> Value { return optionAt(o, a).OptionList; },
                [](Options &o, Arguments &a, const Value &v) { optionAt(o, a).OptionList = v.toText(); }),
    M::property("Name", 1, 1, [](Options &o, Arguments &a) -> Value { return optionAt(o, a).OptionName; },
                [](Options &o, Arguments &a, const Value &v) { optionAt(o, a).OptionName = v.toText(); }),
    M::property("Value", 1, 1, [](Options &o, Arguments &a) -> Value { return valueOr(o, a, false); },
                [](Options &o, Arguments &a, const Value &v) { optionAt(o, a).OptionSelectedValue = v; }),
    M::property("UserPrompt", 1, 1, [](Options &o, Arguments &a) -> Value { return optionAt(o, a).UserPrompt; },
                [](Options &o, Arguments &a, const Value &v) { optionAt(o, a).UserPrompt = v.toText(); }),
    M::property("Display", 1, 1, [](Options &o, Arguments &a) -> Value { return optionAt(o, a).DisplayFormat; },
                [](Options &o, Arguments &a, const Value &v) { optionAt(o, a).DisplayFormat = v.toText(); }),
    M::property("OptionCount", [](Options &o, Arguments &) -> Value { return Value::fromLong(o.OptionCount()); }),
    M::property("OptionsCount", [](Options &o, Arguments &) -> Value { return Value::fromLong(o.OptionCount()); }),
    M::method("FileDeleteSettings", 0, 0, [](Options &o, Arguments &) { o.FileDeleteSettings(); }),
    fileSetter<SheetOptionType::ListFlag>("FileSetListFlag"),
    fileSetter<SheetOptionType::ListArray>("FileSetListArray"),
    fileSetter<SheetOptionType::Color>("FileSetColor"),
    fileSetter<SheetOptionType::ListNumber>("FileSetListNumber"),
    fileSetter<SheetOptionType::ListOrdered>("FileSetListOrdered"),
    fileSetter<SheetOptionType::Variable>("FileSetVar"),
    fileSetter<SheetOptionType::Text>("FileSetText"),
    fileSetter<SheetOptionType::Font>("FileSetFont"),
    fileSetter<SheetOptionType::List>("FileSetList"),
    fileSetter<SheetOptionType::TrueFalse>("FileSetTrueFalse"),
    fileSetter<SheetOptionType::YesNo>("FileSetYesNo"),
    fileGetter<SheetOptionType::YesNo>("FileGetYesNo"),
    fileGetter<SheetOptionType::Color>("FileGetColor"),
    fileGetter<SheetOptionType::TrueFalse>("FileGetTrueFalse"),
    fileGetter<SheetOptionType::Font>("FileGetFont"),
    fileGetter<SheetOptionType::Text>("FileGetText"),
    fileGetter<SheetOptionType::Variable>("FileGetVar"),
    fileGetter<SheetOptionType::ListOrdered>("FileGetListOrdered"),
    fileGetter<SheetOptionType::ListNumber>("FileGetListNumber"),
    fileGetter<SheetOptionType::ListFlag>("FileGetListFlag"),
    fileGetter<SheetOptionType::ListArray>("FileGetListArray"),
    fileGetter<SheetOptionType::List>("FileGetList"),
    M::property("IniFileName", [](Options &o, Arguments &) -> Value { return o.IniFileName; },
                [](Options &o, Arguments &, const Value &v) { o.setFileNameFromScript(v.toText()); }),
    M::property("INIFilePath", [](Options &o, Arguments &) -> Value { return o.INIFilePath; },
                [](Options &o, Arguments &, const Value &v) { o.setFilePathFromScript(v.toText()); }),
    M::method("SetVar", 1, 2, [](Options &o, Arguments &a) { o.SetVar(a.text(0), argument(a, 1, 0)); }),
    M::property("GetVar", 1, 1, [](Options &o, Arguments &a) -> Value { return valueOr(o, a, 0); }),
    M::property("InSheetOptions", [](Options &o, Arguments &) -> Value { return o.InSheetOptions; },
                [](Options &o, Arguments &, const Value &v) { o.InSheetOptions = v.toBool(); }),
};
// clang-format on

constexpr HostMember<clsSheetHelper> helperMembers[] = {
    HostMember<clsSheetHelper>::method("DebugLog", 1, 2,
                                       [](clsSheetHelper &, Arguments &a) {
                                           LogWrite(u"  "_qs + a.text(0),
                                                    a.integer(1, 0) == 1 ? LogKind::Warning : LogKind::Normal);
                                       }),
};

} // namespace

std::span<const HostMember<clsCharacterSheetOptions>> clsCharacterSheetOptions::members() { return optionsMembers; }

std::span<const HostMember<clsSheetHelper>> clsSheetHelper::members() { return helperMembers; }
