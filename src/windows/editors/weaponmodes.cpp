#include "weaponmodes.h"

#include "answerdialog.h"
#include "character.h"
#include "editorservices.h"
#include "texts.h"
#include "weapontables.h"

#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QSignalBlocker>
#include <QToolButton>

#include <span>

namespace {

QString levelAndParry(const clsItem &item, int mode)
{
    const QString parry = item.DamageModeTagItem(mode, u"charparryscore");
    return item.DamageModeTagItem(mode, u"charskillscore") + (parry.isEmpty() ? QString() : u" (%1)"_qs.arg(parry));
}

struct ModeColumn
{
    QStringView heading;
    QStringView tag;
    QString (*text)(const clsItem &, int mode) = nullptr; ///< in place of a tag
};

constexpr ModeColumn handColumns[] = {
    {u"Damage", {}, attackDamage}, {u"Reach", u"charreach"}, {u"Level (Parry)", {}, levelAndParry},
    {u"ST", u"charminst"},         {u"Notes", u"notes"},
};
constexpr ModeColumn rangedColumns[] = {
    {u"Damage", {}, attackDamage}, {u"Acc", u"characc"},
    {u"Range", {}, attackRange},   {u"RoF", u"charrof"},
    {u"Shots", u"charshots"},      {u"Level", u"charskillscore"},
    {u"ST", u"charminst"},         {u"Bulk", u"bulk"},
    {u"Rcl", u"charrcl"},          {u"LC", u"lc"},
    {u"Notes", u"notes"},
};

std::span<const ModeColumn> columnsOf(WeaponModes::Kind kind)
{
    return kind == WeaponModes::Hand ? std::span<const ModeColumn>(handColumns) : std::span<const ModeColumn>(rangedColumns);
}

} // namespace

bool isBasedOnStrength(const QString &damage)
{
    return damage.contains(u"thr", Qt::CaseInsensitive) || damage.contains(u"sw", Qt::CaseInsensitive);
}

static const QString ownBasis = QStringLiteral("<default>");

void WeaponModes::fillBases(QComboBox &box, const clsItem &item, const QString &chosen)
{
    const QSignalBlocker silent(&box);
    box.clear();
    box.addItem(ownBasis);
    for (const QString &strength : {u"Striking ST"_qs, u"One Arm Striking ST"_qs, u"Two Arm Striking ST"_qs}) {
        if (characterOf(item).findItem(strength, ItemTypes::Attribute))
            box.addItem(u"ST:"_qs + strength);
    }
    if (!chosen.isEmpty() && box.findText(chosen, Qt::MatchFixedString) < 0)
        box.addItem(chosen);
    box.setCurrentIndex(chosen.isEmpty() ? 0 : box.findText(chosen, Qt::MatchFixedString));
}

QString WeaponModes::storedBasis(const QString &shown) { return equalsNoCase(shown, ownBasis) ? QString() : shown.trimmed(); }

WeaponModes::WeaponModes(Kind kind, QWidget *parent) : QWidget(parent), m_kind(kind), m_grid(new QGridLayout(this))
{
    setObjectName(kind == Hand ? u"usrModeHand"_qs : u"usrModeRanged"_qs);
    m_grid->setContentsMargins({});
}

void WeaponModes::showModes(const clsItem &item)
{
    const QStringView sign = m_kind == Hand ? u"charreach" : u"charrangemax";
    QList<int> modes;
    bool isNamed = false;
    for (int mode = 1; mode <= item.DamageModesCount(); ++mode) {
        if (item.DamageModeTagItem(mode, sign).isEmpty())
            continue;
        modes += mode;
        isNamed |= !item.DamageModeName(mode).isEmpty();
    }
    setVisible(!modes.isEmpty());
    if (!std::ranges::equal(modes, m_rows, {}, {}, &Row::mode)) // else the box being used stays where it is
        layOut(modes);
    for (const Row &row : std::as_const(m_rows))
        fill(row, item, isNamed || modes.size() > 1);
}

void WeaponModes::layOut(const QList<int> &modes)
{
    while (QLayoutItem *old = m_grid->takeAt(0)) {
        if (QWidget *widget = old->widget()) {
            widget->hide();
            widget->deleteLater(); // it may be the box that was just used
        }
        delete old;
    }
    m_rows.clear();
    if (modes.isEmpty())
        return;
    m_grid->addWidget(new QLabel(u"<b>%1</b>"_qs.arg(m_kind == Hand ? u"Hand Weapons"_qs : u"Ranged Weapons"_qs)), 0, 0);
    const auto heading = [&](QStringView text, int column) {
        auto *label = new QLabel(text.toString());
        showAsHint(*label);
        m_grid->addWidget(label, 1, column);
    };
    heading(u"Mode", 0);
    int column = 1;
    for (const ModeColumn &shown : columnsOf(m_kind))
        heading(shown.heading, column++);
    m_grid->setColumnStretch(column - 1, 1);
    for (const int mode : modes)
        m_rows += makeRow(mode);
}

WeaponModes::Row WeaponModes::makeRow(int mode)
{
    const int place = m_grid->rowCount();
    Row row{mode, {}, new QToolButton, new QLabel(u"Dam. Based On:"_qs), new QComboBox};
    for (size_t column = 0; column <= columnsOf(m_kind).size(); ++column) {
        row.cells += plainLabel({});
        m_grid->addWidget(row.cells.last(), place, int(column));
    }
    row.open->setText(u"..."_qs);
    row.open->setCheckable(true);
    row.open->setToolTip(u"What the damage is based on"_qs);
    m_grid->addWidget(row.open, place, int(row.cells.size()));
    m_grid->addWidget(row.label, place + 1, 0, 1, 2, Qt::AlignRight | Qt::AlignVCenter);
    m_grid->addWidget(row.basis, place + 1, 2, 1, -1);
    connect(row.open, &QToolButton::toggled, row.label, &QWidget::setVisible);
    connect(row.open, &QToolButton::toggled, row.basis, &QWidget::setVisible);
    connect(row.basis, &QComboBox::textActivated, this,
            [this, mode](const QString &text) { Q_EMIT basisChosen(mode, storedBasis(text)); });
    return row;
}

void WeaponModes::fill(const Row &row, const clsItem &item, bool isNamed)
{
    const QString name = item.FullNameTL() + (isNamed ? u": "_qs + item.DamageModeName(row.mode) : QString());
    row.cells.first()->setText(name);
    int column = 1;
    for (const ModeColumn &shown : columnsOf(m_kind))
        row.cells[column++]->setText(shown.text ? shown.text(item, row.mode) : item.DamageModeTagItem(row.mode, shown.tag));

    // One basis for several modes is chosen in the editor's own box.
    const QString basis = item.rawTagItem(u"damagebasedon");
    const bool isShared = item.DamageModesCount() > 1 && !basis.isEmpty() && !basis.contains(u'|');
    const bool canChoose = !isShared && isBasedOnStrength(item.DamageModeTagItem(row.mode, u"damage"));
    row.open->setVisible(canChoose);
    row.open->setAccessibleName(u"Damage basis of %1"_qs.arg(name));
    row.basis->setAccessibleName(row.open->accessibleName());
    row.label->setVisible(canChoose && row.open->isChecked());
    row.basis->setVisible(canChoose && row.open->isChecked());
    fillBases(*row.basis, item, item.DamageModeTagItem(row.mode, u"damagebasedon"));
}
