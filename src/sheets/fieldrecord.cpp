#include "fieldrecord.h"

#include "characterfacade.h"
#include "log.h"
#include "pagescripting.h"
#include "scriptmembers.h"

void clsField::AddCopyTo(Object &collection) const
{
    const auto copy = makeShared<clsField>();
    copy->values = values;
    readMember(collection, u"add", {Value(copy)});
}

namespace {

using M = HostMember<clsField>;

template<auto Member>
constexpr M value(const char *name)
{
    return M::property(
        name, [](clsField &f, Arguments &) -> Value { return settingValue(f.values.*Member); },
        [](clsField &f, Arguments &, const Value &v) { setSetting(f.values.*Member, v); });
}

constexpr M fieldMembers[] = {
    value<&clsField::Values::Left>("Left"),
    value<&clsField::Values::Right>("Right"),
    value<&clsField::Values::Top>("Top"),
    value<&clsField::Values::Bottom>("Bottom"),
    M::property(
        "Trait", [](clsField &f, Arguments &) -> Value { return f.values.Trait; },
        [](clsField &f, Arguments &, const Value &v) { f.values.Trait = Value(v.toObject()); }),
    value<&clsField::Values::Tag>("Tag"),
    value<&clsField::Values::FieldType>("FieldType"),
    value<&clsField::Values::Page>("Page"),
    M::method("Clear", 0, 0, [](clsField &f, Arguments &) { f.values = {}; }),
    M::method("AddCopyTo", 1, 1, [](clsField &f, Arguments &a) { f.AddCopyTo(required(a[0])); }),
    value<&clsField::Values::Caption>("Caption"),
};

} // namespace

std::span<const HostMember<clsField>> clsField::members() { return fieldMembers; }

static std::optional<PageField> pageField(const clsField::Values &record, KIVCharacter &current)
{
    Object *object = record.Trait.toObject();
    const clsItem *trait = traitOf(object);
    PageField field{record.FieldType,
                    record.Page,
                    QRectF(QPointF(record.Left, record.Top), QPointF(record.Right, record.Bottom)),
                    characterOf(object),
                    trait ? trait->IDKey() : 0,
                    record.Tag,
                    record.Caption};
    if (field.type == PageField::AddButton) {
        field.character = &current;
        return field;
    }
    const bool needsTrait = field.isNumber() || field.tag.startsWith(u'*');
    const bool isKept = trait || !KIVCharacter::isFreeTag(field.tag); // or what is typed would be lost with the character
    return field.character && isKept && (trait || !needsTrait) ? std::optional(field) : std::nullopt;
}

QList<PageField> pageFields(const ScriptCollection &records, KIVCharacter &current)
{
    QList<PageField> fields;
    for (int i = 0; i < records.count(); ++i) {
        const Value &record = records.at(i);
        const auto field = record.isObject() ? dynamic_cast<clsField *>(record.toObject()) : nullptr;
        if (const auto usable = field ? pageField(field->values, current) : std::nullopt)
            fields += *usable;
    }
    if (const qsizetype dropped = records.count() - fields.size(); dropped > 0)
        LogWrite(u"Quick View: %1 fields of the sheet name nothing that can be edited."_qs.arg(dropped));
    return fields;
}
