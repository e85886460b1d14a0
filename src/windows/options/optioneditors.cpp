#include "optioneditors.h"

#include "answerdialog.h"
#include "checklist.h"
#include "fontchoice.h"
#include "numbers.h"
#include "quietfields.h"
#include "selectedrows.h"
#include "sheetcolours.h"
#include "sheetoption.h"
#include "sheetoptionvalues.h"
#include "shiftbuttons.h"
#include "textsplitter.h"
#include "twips.h"

#include <QColorDialog>
#include <QComboBox>
#include <QFontDialog>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QRadioButton>
#include <QToolButton>

namespace {

using Option = clsCharacterSheetOption;

/// "" for arrays and objects, which a damaged sheet may leave anywhere.
QString textOf(const Value &value)
{
    try {
        return value.toText();
    } catch (const ScriptError &) {
        return {};
    }
}

QStringList partsOf(const QString &text) { return ParseToArray(text, u"|", Nesting::None); }

QWidget *row(std::initializer_list<Placed> places) { return asWidget(marginless(inRow(places))); }

QWidget *makeSwitch(Option &option, const QString &yes, const QString &no)
{
    auto *on = named(u"Option1"_qs, new QRadioButton(yes));
    auto *off = named(u"Option2"_qs, new QRadioButton(no));
    (equalsTrue(option.OptionSelectedValue) ? on : off)->setChecked(true);
    QObject::connect(on, &QRadioButton::toggled, on, [&option](bool isOn) { option.OptionSelectedValue = isOn; });
    return row({on, off, spring});
}

QWidget *makeYesNo(Option &option) { return makeSwitch(option, u"Yes"_qs, u"No"_qs); }
QWidget *makeTrueFalse(Option &option) { return makeSwitch(option, u"True"_qs, u"False"_qs); }

QWidget *makeText(Option &option)
{
    auto *field = named(u"Text1"_qs, new QLineEdit(textOf(option.OptionSelectedValue)));
    moveOnWithEnter(*field);
    selectWithFocus(*field);
    field->setCursorPosition(0);
    QObject::connect(field, &QLineEdit::textEdited, field, [&option](const QString &text) { option.OptionSelectedValue = text; });
    return field;
}

QComboBox *listBox(const Option &option, int chosen)
{
    auto *box = named(u"Combo1"_qs, new QComboBox);
    box->addItems(partsOf(option.OptionList));
    box->setCurrentIndex(qBound(0, chosen, box->count() - 1));
    box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    return box;
}

/// The value is the text of an entry; of equal ones the last is shown.
QWidget *makeList(Option &option)
{
    const QStringList entries = partsOf(option.OptionList);
    const QString value = textOf(option.OptionSelectedValue);
    int chosen = 0;
    for (int i = 0; i < entries.size(); ++i) {
        if (entries[i].compare(value, Qt::CaseInsensitive) == 0)
            chosen = i;
    }
    QComboBox *box = listBox(option, chosen);
    QObject::connect(box, &QComboBox::textActivated, box, [&option](const QString &text) { option.OptionSelectedValue = text; });
    return box;
}

/// The value is the position of an entry, from 1.
QWidget *makeListNumber(Option &option)
{
    QComboBox *box = listBox(option, leadingWhole(textOf(option.OptionSelectedValue)) - 1);
    QObject::connect(box, &QComboBox::activated, box, [&option](int index) { option.OptionSelectedValue = index + 1; });
    return box;
}

CheckList *checkList(const QList<CheckRow> &rows)
{
    constexpr int mostLines = 12;
    auto *list = named(u"CheckList"_qs, new CheckList);
    list->setRows(rows);
    const int lines = qBound(3, int(rows.size()), mostLines);
    list->setFixedHeight(lines * qMax(list->sizeHintForRow(0), list->fontMetrics().height()) + 2 * list->frameWidth() + 2);
    return list;
}

/// One bit for each entry, as far as they go.
QWidget *makeListFlag(Option &option)
{
    constexpr int mostBits = 31;
    const int value = leadingWhole(textOf(option.OptionSelectedValue));
    QList<CheckRow> rows;
    for (const QString &entry : partsOf(option.OptionList).mid(0, mostBits))
        rows += CheckRow{{entry}, (value >> rows.size() & 1) != 0};
    CheckList *list = checkList(rows);
    QObject::connect(list, &CheckList::checkChanged, list, [&option, list] {
        qint32 value = 0;
        for (const int row : list->checkedRows())
            value |= 1 << row;
        option.OptionSelectedValue = Value::fromLong(value);
    });
    return list;
}

/// An array with a Boolean for each entry. Scripts count from 1, so the first place stays empty.
QWidget *makeListArray(Option &option)
{
    const auto marks = option.OptionSelectedValue.elements();
    QList<CheckRow> rows;
    for (const QString &entry : partsOf(option.OptionList)) {
        const size_t place = size_t(rows.size()) + 1;
        rows += CheckRow{{entry}, place < marks.size() && equalsTrue(marks[place])};
    }
    CheckList *list = checkList(rows);
    QObject::connect(list, &CheckList::checkChanged, list, [&option, list] {
        QList<Value> values(list->checkRows().size() + 1);
        for (const int row : list->checkedRows())
            values[row + 1] = true;
        option.OptionSelectedValue = Value::fromList(values);
    });
    return list;
}

QWidget *makeListOrdered(Option &option)
{
    auto *list = named(u"List1"_qs, new QListWidget);
    list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    list->addItems(partsOf(textOf(option.OptionSelectedValue)));
    list->setFixedHeight(qBound(3, list->count(), 8) * qMax(1, list->sizeHintForRow(0)) + 2 * list->frameWidth() + 2);

    const auto shift = [&option, list](Shift direction) {
        QStringList entries;
        for (int i = 0; i < list->count(); ++i)
            entries += list->item(i)->text();
        const QList<int> moved = shiftEntries(entries, selectedRows(*list), direction);
        for (int i = 0; i < list->count(); ++i) {
            list->item(i)->setText(entries[i]);
            list->item(i)->setSelected(moved.contains(i));
        }
        option.OptionSelectedValue = entries.join(u'|');
    };
    return row({{list, 1}, shiftButtons(u"Move selected files %1 in the load list."_qs, shift)});
}

QWidget *makeColour(Option &option)
{
    auto *swatch = named(u"Picture1"_qs, new QLabel);
    swatch->setFrameShape(QFrame::Box);
    swatch->setAutoFillBackground(true);
    swatch->setFixedWidth(swatch->fontMetrics().averageCharWidth() * 5);
    QToolButton *choose = pictureButton(u"btnColor"_qs, u"colour"_qs, u"Click to select color..."_qs);
    choose->setFocusPolicy(Qt::StrongFocus); // a click takes over what is typed in the field
    auto *field = named(u"Text1"_qs, new QLineEdit);
    moveOnWithEnter(*field);
    selectWithFocus(*field);

    const auto show = [&option, swatch, field] {
        QPalette colours = swatch->palette();
        colours.setColor(QPalette::Window, fromSheetColour(leadingWhole(textOf(option.OptionSelectedValue))));
        swatch->setPalette(colours);
        field->setText(sheetColourText(leadingWhole(textOf(option.OptionSelectedValue))));
    };
    QObject::connect(field, &QLineEdit::editingFinished, field, [&option, field, show] {
        if (!field->isModified()) // a colour of the system stays one
            return;
        option.OptionSelectedValue = Value::fromLong(typedSheetColour(field->text()));
        show();
    });
    QObject::connect(choose, &QToolButton::clicked, field, [&option, choose, show] {
        const QColor present = fromSheetColour(leadingWhole(textOf(option.OptionSelectedValue)));
        const QColor chosen = QColorDialog::getColor(present, choose->window(), u"Choose a Color"_qs);
        if (chosen.isValid())
            option.OptionSelectedValue = Value::fromLong(toSheetColour(chosen));
        show();
    });
    show();
    return row({swatch, choose, {field, 1}});
}

/// "Arial|10.5|True|False": name, points, bold, italic.
QFont fontFrom(const QString &text)
{
    const QStringList parts = partsOf(text);
    const auto isTrue = [&](int part) { return parts.value(part).compare(u"true", Qt::CaseInsensitive) == 0; };
    QFont font(parts.value(0).isEmpty() ? u"Times New Roman"_qs : parts[0]);
    if (const double size = leadingNumber(parts.value(1)); size > 0)
        font.setPointSizeF(qMin(size, 1000.0));
    font.setBold(isTrue(2));
    font.setItalic(isTrue(3));
    return font;
}

QString fontText(const QFont &font)
{
    const auto word = [](bool isTrue) { return isTrue ? u"True"_qs : u"False"_qs; };
    return QStringList{font.family(), NumToText4(font.pointSizeF()), word(font.bold()), word(font.italic())}.join(u'|');
}

QWidget *makeFont(Option &option)
{
    auto *name = named(u"Label2"_qs, new QLabel);
    name->setTextFormat(Qt::PlainText);
    name->setFrameShape(QFrame::StyledPanel);
    name->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    QToolButton *choose = pictureButton(u"btnFont"_qs, u"font"_qs, u"Click to select font..."_qs);
    const auto show = [&option, name] {
        const QFont font = fontFrom(textOf(option.OptionSelectedValue));
        name->setFont(font);
        name->setText(font.family());
        name->setToolTip(plainTip(u"%1, %2"_qs.arg(font.family(), regionalText(font.pointSizeF()))));
    };
    QObject::connect(choose, &QToolButton::clicked, name, [&option, choose, show] {
        const FontChoice choice(fontFrom(textOf(option.OptionSelectedValue)));
        QFontDialog dialog(choice.shown, choose->window());
        dialog.setWindowTitle(u"Select Font"_qs);
        keepStyle(dialog);
        if (dialog.exec() == QDialog::Accepted)
            option.OptionSelectedValue = fontText(choice.result(dialog.selectedFont()));
        show();
    });
    show();
    return row({{name, 1}, choose});
}

void applyColours(QWidget &widget, const QString &background, const QString &text)
{
    QPalette colours = widget.palette();
    if (!background.isEmpty()) {
        const QColor paper = fromSheetColour(leadingWhole(background));
        colours.setColor(QPalette::Window, paper);
        // The sheet chose its paper for black text, which a dark theme doesn't have.
        colours.setColor(QPalette::WindowText, paper.lightness() < 128 ? Qt::white : Qt::black);
        widget.setAutoFillBackground(true);
    }
    if (!text.isEmpty())
        colours.setColor(QPalette::WindowText, fromSheetColour(leadingWhole(text)));
    widget.setPalette(colours);
}

QLabel *promptLabel(const Option &option) { return plainLabel(option.UserPrompt, u"Label1"_qs); }

/// A text over the whole width. Its display format: background, text colour, bold, italic, space above and below in twips,
/// background of the text alone.
QWidget *makeCaption(Option &option)
{
    constexpr int usualMargin = 60;
    const QStringList display = partsOf(option.DisplayFormat);
    const auto isOn = [&](int part) {
        return display.value(part).compare(u"true", Qt::CaseInsensitive) == 0 || leadingNumber(display.value(part)) != 0;
    };
    const auto margin = [&](int part) {
        const QString text = display.value(part);
        return (text.isEmpty() ? usualMargin : qBound(0, leadingWhole(text), 1440)) / twipsPerPixel;
    };
    QLabel *label = promptLabel(option);
    QFont font = label->font();
    font.setBold(isOn(2));
    font.setItalic(isOn(3));
    label->setFont(font);
    label->setHidden(option.UserPrompt.isEmpty());

    auto *caption = new QWidget;
    auto *layout = new QVBoxLayout(caption);
    layout->setContentsMargins(4, margin(4), 4, margin(5));
    layout->addWidget(label);
    applyColours(*caption, display.value(0), display.value(1));
    if (!display.value(6).isEmpty())
        applyColours(*label, display.value(6), display.value(1));
    return caption;
}

/// Begins a section: its name over a line.
QWidget *makeSpacer(Option &option)
{
    auto *spacer = new QWidget;
    auto *layout = new QVBoxLayout(spacer);
    layout->setContentsMargins(4, spacer->fontMetrics().height(), 4, 4);
    if (!option.UserPrompt.isEmpty()) {
        QLabel *heading = promptLabel(option);
        makeBold(*heading);
        auto *line = named(u"Line1"_qs, new QFrame);
        line->setFrameShape(QFrame::HLine);
        layout->addWidget(heading);
        layout->addWidget(line);
    }
    const QStringList display = partsOf(option.DisplayFormat);
    applyColours(*spacer, display.value(0), display.value(1));
    return spacer;
}

struct Kind
{
    SheetOptionType type;
    QStringView name;
    QWidget *(*make)(Option &option);
    bool isWhole = false; ///< brings its own prompt
};

constexpr Kind kinds[] = {
    {SheetOptionType::Spacer, u"usrSpacer", makeSpacer, true},
    {SheetOptionType::YesNo, u"usrYesNo", makeYesNo},
    {SheetOptionType::TrueFalse, u"usrTrueFalse", makeTrueFalse},
    {SheetOptionType::List, u"usrList", makeList},
    {SheetOptionType::ListNumber, u"usrListNumber", makeListNumber},
    {SheetOptionType::ListFlag, u"usrListFlag", makeListFlag},
    {SheetOptionType::Color, u"usrColor", makeColour},
    {SheetOptionType::Font, u"usrFont", makeFont},
    {SheetOptionType::Text, u"usrText", makeText},
    {SheetOptionType::ListOrdered, u"usrListOrdered", makeListOrdered},
    {SheetOptionType::Caption, u"usrCaption", makeCaption, true},
    {SheetOptionType::ListArray, u"usrListArray", makeListArray},
};

/// Prompt and field side by side, the fields of all options under each other.
QWidget *withPrompt(const Option &option, QWidget *field)
{
    auto *editor = new QWidget;
    auto *layout = new QHBoxLayout(editor);
    layout->setContentsMargins(4, 4, 4, 4);
    QLabel *label = promptLabel(option);
    label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    field->setSizePolicy(QSizePolicy::Ignored, field->sizePolicy().verticalPolicy());
    const bool isTall = field->sizeHint().height() > 3 * label->fontMetrics().lineSpacing();
    layout->addWidget(label, 13, isTall ? Qt::AlignTop : Qt::AlignVCenter);
    layout->addWidget(field, 7, Qt::AlignVCenter);
    const QStringList display = partsOf(option.DisplayFormat);
    applyColours(*editor, display.value(0), display.value(1));

    QList<QWidget *> inputs = field->findChildren<QWidget *>();
    inputs += field;
    for (QWidget *input : inputs) {
        if (input->focusPolicy() != Qt::NoFocus && !qobject_cast<QRadioButton *>(input))
            input->setAccessibleName(option.UserPrompt);
    }
    return editor;
}

} // namespace

QWidget *makeOptionEditor(clsCharacterSheetOption &option)
{
    const auto kind = std::ranges::find(kinds, option.type(), &Kind::type);
    if (kind == std::end(kinds))
        return nullptr;
    QWidget *field = kind->make(option);
    QWidget *editor = kind->isWhole ? field : withPrompt(option, field);
    editor->setObjectName(kind->name.toString());
    return editor;
}
