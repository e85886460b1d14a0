#include "optionfields.h"

#include "answerdialog.h"
#include "numbers.h"
#include "quietfields.h"
#include "wholenumberbox.h"
#include "wrappingbutton.h"

#include <QFormLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>

#include <algorithm>

namespace {

struct Widget
{
    QWidget *widget;
    std::function<void(const QVariant &)> show;
    std::function<QVariant(const QVariant &shown)> typed;
};

template<class Button>
Widget makeSwitch(const FieldLook &look)
{
    auto *button = new WrappingButton<Button>(look.text);
    return {button, [button](const QVariant &value) { button->setChecked(value.toBool()); },
            [button](const QVariant &) { return button->isChecked(); }};
}

/// The position of a bar, or 0 and less where it isn't shown.
Widget makeBar(const FieldLook &)
{
    auto *box = new QComboBox;
    box->addItems({u"Don't Show"_qs, u"at Top"_qs, u"at Bottom"_qs});
    return {box,
            [box](const QVariant &value) {
                const int place = value.toInt();
                box->setCurrentIndex(place == 1 || place == 2 ? place : 0);
            },
            [box](const QVariant &shown) { return box->currentIndex() > 0 ? box->currentIndex() : -std::abs(shown.toInt()); }};
}

Widget makeOrder(const FieldLook &)
{
    static constexpr int values[] = {0, 1, -1};
    auto *box = new QComboBox;
    box->addItems({u"No Sorting"_qs, u"Sort Ascending"_qs, u"Sort Descending"_qs});
    return {box,
            [box](const QVariant &value) {
                const auto found = std::ranges::find(values, value.toInt());
                box->setCurrentIndex(found == std::end(values) ? 0 : int(found - values));
            },
            [box](const QVariant &) { return values[box->currentIndex()]; }};
}

Widget makeNumber(const FieldLook &look)
{
    auto *field = new QLineEdit;
    const auto whole = [field, least = look.least, most = look.most] { return typedWhole(field->text(), least, most); };
    QObject::connect(field, &QLineEdit::editingFinished, field, [field, whole] {
        if (field->isModified())
            field->setText(QString::number(whole()));
    });
    field->setFixedWidth(field->fontMetrics().averageCharWidth() * 14);
    selectWithFocus(*field);
    return {field, [field](const QVariant &value) { field->setText(value.toString()); },
            [whole](const QVariant &) { return whole(); }};
}

Widget makeText(const FieldLook &)
{
    auto *field = new QLineEdit;
    field->setMaxLength(100);
    selectWithFocus(*field);
    return {field, [field](const QVariant &value) { field->setText(value.toString()); },
            [field](const QVariant &) { return field->text(); }};
}

Widget make(const FieldLook &look)
{
    switch (look.kind) {
    case OptionKind::Switch: return makeSwitch<QCheckBox>(look);
    case OptionKind::Exclusive: return makeSwitch<QRadioButton>(look);
    case OptionKind::Bar: return makeBar(look);
    case OptionKind::Order: return makeOrder(look);
    case OptionKind::Number: return makeNumber(look);
    default: return makeText(look);
    }
}

} // namespace

QWidget *OptionFields::add(QFormLayout &form, const FieldLook &look, std::function<QVariant()> value,
                           std::function<void(const QVariant &)> setValue)
{
    const Widget made = make(look);
    made.widget->setObjectName(look.name);
    if (look.kind == OptionKind::Switch || look.kind == OptionKind::Exclusive)
        form.addRow(made.widget);
    else
        form.addRow(look.text, made.widget);
    if (qobject_cast<QComboBox *>(made.widget))
        made.widget->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    m_fields.push_back({std::move(value), std::move(setValue), made.show, made.typed});
    return made.widget;
}

void OptionFields::show()
{
    for (Field &field : m_fields)
        field.shown = {};
    showChanged();
}

void OptionFields::showChanged()
{
    for (Field &field : m_fields) {
        if (field.value() == field.shown)
            continue;
        field.shown = field.value();
        field.show(field.shown);
    }
}

void OptionFields::store()
{
    for (Field &field : m_fields)
        field.setValue(field.typed(field.shown));
}

void addHeading(QFormLayout &form, const QString &text)
{
    QLabel *heading = plainLabel(text, u"lblOptionsHeader"_qs);
    makeBold(*heading);
    if (form.rowCount() > 0)
        heading->setContentsMargins(0, heading->fontMetrics().height(), 0, 0);
    form.addRow(heading);
}

void addNote(QFormLayout &form, const QString &text)
{
    QLabel *note = plainLabel(text);
    note->setContentsMargins(note->fontMetrics().height() * 3 / 2, 0, 0, 0);
    form.addRow(note);
}
