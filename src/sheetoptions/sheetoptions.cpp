#include "sheetoptions.h"

#include "folders.h"
#include "inifile.h"
#include "log.h"
#include "numbers.h"
#include "prompts.h"
#include "sheetoptionvalues.h"
#include "texts.h"

clsCharacterSheetOptions::clsCharacterSheetOptions(const QString &sheetName, Prompts &prompts)
    : SheetName(sheetName), INIFilePath(folders().appData), m_prompts(prompts)
{
}

void clsCharacterSheetOptions::AddOption(const QString &name, const Value &type, const Value &list, const Value &defaultValue,
                                         const Value &prompt, const Value &displayFormat)
{
    clsCharacterSheetOption option;
    option.OptionName = trimBlanks(name).toString();
    if (option.OptionName.isEmpty())
        return;
    // What can't be converted is told, and the rest of the option still counts.
    const auto attempt = [this](auto &&step) {
        try {
            step();
        } catch (const ScriptError &error) {
            m_prompts.report(Prompts::Severity::Error, u"Error %1: %2"_qs.arg(error.number).arg(error.shownDescription()));
        }
    };
    attempt([&] {
        const int number = type.toInt();
        if (number != qint16(number))
            throw ScriptError(ScriptError::Overflow);
        option.OptionType = number;
    });
    option.OptionDefault = defaultValue;
    if (option.type() == SheetOptionType::Variable) {
        option.OptionSelectedValue = defaultValue;
        option.UserPrompt.clear();
    } else {
        attempt([&] { option.OptionList = list.toText(); });
        attempt([&] { option.UserPrompt = prompt.toText(); });
        attempt([&] { option.DisplayFormat = displayFormat.toText(); });
        if (option.type() == SheetOptionType::ListArray)
            attempt([&] { option.OptionDefault = trueFalseArray(defaultValue, listItemCount(option.OptionList)); });
    }
    declare(std::move(option));
}

void clsCharacterSheetOptions::SetVar(const QString &name, const Value &value)
{
    AddOption(name, int(SheetOptionType::Variable), QString(), value, QString(), QString());
}

void clsCharacterSheetOptions::declare(clsCharacterSheetOption option)
{
    const QString key = option.OptionName.toLower();
    if (m_positions.contains(key)) {
        LogWrite(u"Failed to add a (duplicate) sheet option named: "_qs + option.OptionName);
        return;
    }
    m_positions.insert(key, OptionCount());
    m_options.push_back(std::move(option));
}

clsCharacterSheetOption *clsCharacterSheetOptions::find(const Value &index)
{
    const QString text = index.toText();
    const double number = leadingNumber(text);
    const int position = number != 0 ? toInt(number) - 1 : m_positions.value(text.toLower(), -1);
    return position >= 0 && position < OptionCount() ? &m_options[position] : nullptr;
}

namespace {

void logFailure(const clsCharacterSheetOption &option, const ScriptError &error)
{
    LogWrite(u"Sheet option '%1': %2"_qs.arg(option.OptionName, errorText(error.number)), LogKind::Warning);
}

/// Whether the file has a place for its value. A script's variable may hold what no file can.
bool isStored(const clsCharacterSheetOption &option)
{
    const Value &given = option.OptionDefault;
    if (option.type() == SheetOptionType::Variable)
        return !given.isArray() && !given.isObject();
    return option.OptionType >= int(SheetOptionType::YesNo) && option.OptionType <= int(SheetOptionType::ListArray)
        && option.type() != SheetOptionType::Caption;
}

/// What counts when the file has no value.
Value effectiveDefault(const clsCharacterSheetOption &option)
{
    if (option.type() == SheetOptionType::ListArray)
        return trueFalseArray(option.OptionDefault, listItemCount(option.OptionList));
    if (option.type() == SheetOptionType::ListOrdered) {
        const bool isLeftOut = option.OptionDefault.type() == Value::Boolean; // True is the default of a default
        if (isLeftOut || option.OptionDefault.toText().isEmpty())
            return option.OptionList;
    }
    return option.OptionDefault;
}

} // namespace

void clsCharacterSheetOptions::readValues(const IniFile &file, const QString &section)
{
    for (clsCharacterSheetOption &option : m_options) {
        if (!isStored(option))
            continue;
        try {
            const bool isKept = file.contains(section, option.OptionName); // the default then doesn't matter
            const Value usual = isKept ? Value() : effectiveDefault(option);
            option.OptionSelectedValue = readOptionValue(file, section, option.OptionName, option.type(), usual);
        } catch (const ScriptError &error) {
            logFailure(option, error);
        }
    }
}

void clsCharacterSheetOptions::writeValues(IniFile &file, const QString &section) const
{
    for (const clsCharacterSheetOption &option : m_options) {
        if (!isStored(option) || option.OptionSelectedValue.isEmpty()) // it couldn't be read, so it wasn't chosen
            continue;
        try {
            writeOptionValue(file, section, option.OptionName, option.type(), option.OptionSelectedValue);
        } catch (const ScriptError &error) {
            logFailure(option, error);
        }
    }
}

void clsCharacterSheetOptions::resetValues()
{
    for (clsCharacterSheetOption &option : m_options) {
        try {
            const Value value = effectiveDefault(option);
            option.OptionSelectedValue = isStored(option) ? readOptionValue(IniFile::fromBytes({}), {}, {}, option.type(), value)
                                                          : value;
        } catch (const ScriptError &error) {
            logFailure(option, error);
        }
    }
}

Value clsCharacterSheetOptions::fileValue(SheetOptionType type, const QString &name, const Value &defaultValue) const
{
    const Value otherwise = type == SheetOptionType::ListArray
        ? trueFalseArray(defaultValue, std::max(1, lastIndex(defaultValue)))
        : defaultValue;
    return readOptionValue(IniFile(filePath()), SheetName, name, type, otherwise);
}

void clsCharacterSheetOptions::setFileValue(SheetOptionType type, const QString &name, const Value &value) const
{
    if (type == SheetOptionType::Variable) // here an empty one is told from a missing one
        type = SheetOptionType::Text;
    changeIniFile(filePath(), [&](IniFile &file) { writeOptionValue(file, SheetName, name, type, value); });
}

void clsCharacterSheetOptions::FileDeleteSettings() const
{
    changeIniFile(filePath(), [&](IniFile &file) { file.removeSection(SheetName); });
}

void clsCharacterSheetOptions::setFileNameFromScript(const QString &name)
{
    const bool isBare = !name.contains(u'/') && !name.contains(u'\\') && !name.contains(u':');
    if (isBare && name.endsWith(u".ini", Qt::CaseInsensitive) && !equalsNoCase(name, u"kiv.ini"))
        IniFileName = name;
    else
        LogWrite(u"A sheet may not keep its options in the file '%1'."_qs.arg(name), LogKind::Warning);
}

void clsCharacterSheetOptions::setFilePathFromScript(const QString &folder)
{
    const QString wanted = folderPath(folder);
    const Folders &own = folders();
    for (const QString &allowed : {own.appData, own.documents, own.characters, own.sheets, own.dataFilesUser, own.dataSets}) {
        if (!allowed.isEmpty() && wanted.startsWith(allowed)) {
            INIFilePath = wanted;
            return;
        }
    }
    LogWrite(u"A sheet may not keep its options in the folder '%1'."_qs.arg(folder), LogKind::Warning);
}
