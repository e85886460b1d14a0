#include "combinationeditor.h"

#include "calc/traitcalculation.h"
#include "character.h"
#include "combinations.h"
#include "desk.h"
#include "editorservices.h"
#include "kivsystem.h"
#include "listkeys.h"
#include "numbers.h"
#include "pictures.h"
#include "selectedrows.h"
#include "shiftbuttons.h"
#include "stepbuttons.h"
#include "traitediting.h"

#include <QApplication>
#include <QCheckBox>
#include <QGroupBox>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QSignalBlocker>
#include <QTreeWidget>
#include <QValidator>

namespace {

/// Names of combinations stand in lists of names, where these would end them.
class NameValidator : public QValidator
{
public:
    using QValidator::QValidator;
    State validate(QString &text, int &) const override
    {
        return text.contains(u'(') || text.contains(u')') || text.contains(u'"') ? Invalid : Acceptable;
    }
};

QTreeWidget *attackList(const QString &name, const QString &title, int columns)
{
    auto *list = new QTreeWidget;
    setNames(*list, name, title);
    list->setColumnCount(columns);
    list->setHeaderHidden(true);
    list->setRootIsDecorated(false);
    list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    list->header()->setStretchLastSection(false);
    list->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    return list;
}

/// After a list was filled anew, so that the next key goes on where the last one was.
void selectRowNear(QTreeWidget &list, int row)
{
    list.setCurrentItem(list.topLevelItem(std::min(row, list.topLevelItemCount() - 1)));
}

bool isOwnAttack(const clsItem &item)
{
    return item.ItemType() == ItemTypes::Skill && (item.lowerName() == u"targeted attack" || !item.TagItem(u"ta").isEmpty());
}

QString attackName(const clsItem &item) { return item.NameExt().isEmpty() ? item.Name() : item.NameExt(); }

} // namespace

CombinationEditor::CombinationEditor(Desk &desk, Combination &combination, QWidget *parent)
    : AnswerDialog(u"frmCombos"_qs, u"Combination Editor"_qs, parent), m_desk(desk), m_combination(combination),
      m_character(characterOf(combination.item)), m_available(attackList(u"flxAvailableFiles"_qs, u"Available Attacks"_qs, 1)),
      m_included(attackList(u"flxIncludedFiles"_qs, u"Included Attacks"_qs, 2)),
      m_name(named(u"Text1"_qs, new QLineEdit(combination.name))),
      m_warning(plainLabel(u"Please do not use these characters: ( ) \""_qs, u"lblWarning"_qs)),
      m_points(plainLabel({}, u"txtPoints"_qs)), m_recommendation(plainLabel(u"Not recommended."_qs, u"lblRecommend"_qs)),
      m_twoHanded(new QCheckBox(u"Two-handed combination"_qs)), m_trained(new QCheckBox(u"Trained by a Master applies"_qs)),
      m_master(new QCheckBox(u"Weapon Master applies"_qs))
{
    // Keys that name no trait any more are forgotten.
    m_combination.attackKeys.removeIf([this](const QString &key) { return !m_character.Items.contains(key); });
    layOut();
    const auto option = [this](QCheckBox *box, const QString &name, bool &value) {
        box->setObjectName(name);
        box->setChecked(value);
        connect(box, &QCheckBox::toggled, this, [this, &value](bool on) {
            value = on;
            refresh();
        });
    };
    option(m_twoHanded, u"Check1"_qs, m_combination.isTwoHanded);
    option(m_trained, u"Check2"_qs, m_combination.isTrainedByMaster);
    option(m_master, u"Check3"_qs, m_combination.isWeaponMaster);
    fillAvailable();
    refresh();
    m_available->setFocus();
    resize(sizeForText(*this, 110, 30));
}

void CombinationEditor::layOut()
{
    m_name->setValidator(new NameValidator(m_name));
    m_warning->hide();
    connect(m_name, &QLineEdit::textEdited, m_warning, &QWidget::hide);
    connect(m_name, &QLineEdit::inputRejected, this, [this] {
        m_warning->show();
        QApplication::beep();
    });

    auto *options = named(u"Frame1"_qs, new QGroupBox(u"Special Options"_qs));
    options->setLayout(inColumn({m_twoHanded, m_trained, m_master, m_recommendation}));

    auto *steps = new StepButtons;
    connect(steps, &StepButtons::stepped, this, &CombinationEditor::step);
    m_steps = steps;
    auto *nameRow = inRow({labelFor(m_name, u"&Name"_qs), {m_name, 1}, new QLabel(u"Points"_qs), m_points, m_steps});

    auto *lists = inRow({{inColumn({new QLabel(u"Available Attacks"_qs), {m_available, 1}}), 1},
                         inColumn({spring, pushButton(u"btnAdd"_qs, u"&Add >>>"_qs, this, [this] { add(); }),
                                   pushButton(u"btnRemove"_qs, u"<<< &Remove"_qs, this, [this] { remove(); }), spring}),
                         {inColumn({new QLabel(u"Included Attacks"_qs), {m_included, 1}, options}), 1},
                         shiftButtons(u"Move the selected attacks %1."_qs, [this](Shift direction) { shift(direction); })});
    auto *left = inColumn(
        {nameRow,
         m_warning,
         {lists, 1},
         plainLabel(u"Combinations are sequences of attacks. They are built here using Targeted Attacks."_qs),
         plainLabel(u"If you wish to use an attack that doesn't usually have a penalty to the targeted attack, such as a "
                    "rapier thrust to the torso; or if you wish to use a followup attack such as a judo throw; please "
                    "create a Targeted Attack with a penalty of 0 for that attack, and then it may be used here."_qs)});
    auto *want = named(u"lblWant"_qs, new QLabel(u"Want: %1"_qs.arg(m_combination.wantedAttacks)));
    setContent(left, {want});

    addListKeys(*m_available);
    addListKeys(*m_included, {[this] { remove(); }, [this](int by) { step(by); }});
    connect(m_available, &QTreeWidget::itemActivated, this, &CombinationEditor::add);
    connect(m_included, &QTreeWidget::itemActivated, this, &CombinationEditor::remove);
}

void CombinationEditor::fillAvailable()
{
    const int place = m_available->currentIndex().row();
    m_available->clear();
    for (const clsSystemItem *attack : m_character.library().ItemsByType(ItemTypes::Skill)) {
        if (!attack->LCaseName().contains(u"targeted attack"))
            continue;
        auto *row = new QTreeWidgetItem(m_available, {attack->NameExt().isEmpty() ? attack->Name() : attack->NameExt()});
        row->setIcon(0, picture(u"sysflag_wrench"_qs));
        row->setData(0, Qt::UserRole, attack->collectionKey());
        row->setData(0, Qt::UserRole + 1, true);
    }
    bool isTrained = false;
    bool isMaster = false;
    for (const clsItem &item : m_character.Items) {
        if (isOwnAttack(item)) {
            auto *row = new QTreeWidgetItem(m_available, {attackName(item)});
            row->setData(0, Qt::UserRole, collectionKey(item.IDKey()));
        }
        isTrained |= item.ItemType() == ItemTypes::Advantage && item.lowerName() == u"trained by a master";
        isMaster |= item.ItemType() == ItemTypes::Advantage && item.lowerName() == u"weapon master";
    }
    selectRowNear(*m_available, place);
    for (const auto &[box, isThere] : {std::pair(m_trained, isTrained), std::pair(m_master, isMaster)}) {
        box->setEnabled(isThere);
        if (!isThere)
            box->setChecked(false);
    }
}

void CombinationEditor::refresh()
{
    clsItem &item = m_combination.item;
    if (!m_combination.attackKeys.isEmpty()) {
        storeCombination(m_character, m_combination);
        item.setTagItem(u"comboattacks", QString::number(m_combination.wantedAttacks));
        m_character.calculate(item);
    }
    const QStringList levels = item.TagItem(u"combolevel").split(u'+');
    const QSignalBlocker silent(m_included);
    const int place = m_included->currentIndex().row();
    m_included->clear();
    for (int i = 0; i < m_combination.attackKeys.size(); ++i) {
        const clsItem *attack = m_character.Items.item(m_combination.attackKeys[i]);
        auto *row = new QTreeWidgetItem(m_included, {attack ? attackName(*attack) : QString(), levels.value(i)});
        if (i >= m_combination.wantedAttacks) {
            row->setIcon(0, picture(u"flag_exclaim"_qs));
            row->setToolTip(0, u"More attacks than the combination holds"_qs);
        }
    }
    selectRowNear(*m_included, place);
    m_points->setText(regionalText(item.Points.toDouble()));
    m_steps->setEnabled(!m_combination.attackKeys.isEmpty());
    m_okay->setEnabled(m_combination.attackKeys.size() == m_combination.wantedAttacks);

    const bool hasMaster = m_combination.isTrainedByMaster || m_combination.isWeaponMaster;
    showAsWrong(*m_recommendation, m_combination.isTwoHanded);
    m_recommendation->setVisible(hasMaster);
}

void CombinationEditor::add()
{
    struct Chosen
    {
        QString key;
        bool isOfLibrary;
    };
    QList<Chosen> chosen; // the rows go when the list is filled anew
    for (const QTreeWidgetItem *row : m_available->selectedItems())
        chosen.append({row->data(0, Qt::UserRole).toString(), row->data(0, Qt::UserRole + 1).toBool()});
    for (const Chosen &attack : std::as_const(chosen)) {
        if (!attack.isOfLibrary) {
            m_combination.attackKeys += attack.key;
            continue;
        }
        const int lastKey = m_character.LastKey;
        const int key = m_character.AddItemFromSystem(attack.key);
        if (key <= 0)
            continue;
        if (key <= lastKey)
            tellOfComponent(m_character, key);
        m_combination.attackKeys += collectionKey(key);
    }
    fillAvailable();
    refresh();
}

void CombinationEditor::remove()
{
    const QList<int> rows = selectedRows(*m_included);
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        m_combination.attackKeys.removeAt(*row);
    refresh();
}

void CombinationEditor::shift(Shift direction)
{
    const QList<int> moved = shiftEntries(m_combination.attackKeys, selectedRows(*m_included), direction);
    refresh();
    m_included->setCurrentItem(m_included->topLevelItem(moved.value(0, -1)));
    for (const int row : moved)
        m_included->topLevelItem(row)->setSelected(true);
}

void CombinationEditor::step(int by)
{
    if (m_combination.attackKeys.isEmpty())
        return;
    TraitCalculation calculation(m_character, m_combination.item);
    by > 0 ? calculation.Increment() : calculation.Decrement();
    refresh();
}

bool CombinationEditor::takeOver()
{
    if (!m_name->text().trimmed().isEmpty())
        m_combination.name = m_name->text().trimmed();
    return true;
}
