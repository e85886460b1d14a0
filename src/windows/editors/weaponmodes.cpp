#include "weaponmodes.h"

#include "answerdialog.h"
#include "quietfields.h"
#include "texts.h"
#include "item.h"

#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QToolButton>

#include <span>

namespace {

QString damage(const clsItem &item, int mode)
{
    const auto value = [&](QStringView tag) { return item.DamageModeTagItem(mode, tag); };
    QString text = value(u"chardamage");
    if (const QString divisor = value(u"chararmordivisor"); !divisor.isEmpty())
        text += u" (%1)"_qs.arg(divisor == u"!" ? QString(QChar(0x221E)) : divisor);
    text += u' ' + value(u"chardamtype");
    if (const QString radius = value(u"charradius"); !radius.isEmpty())
        text += u" (%1)"_qs.arg(radius);
    return text.trimmed();
}

QString levelAndParry(const clsItem &item, int mode)
{
    const QString parry = item.DamageModeTagItem(mode, u"charparryscore");
    return item.DamageModeTagItem(mode, u"charskillscore") + (parry.isEmpty() ? QString() : u" (%1)"_qs.arg(parry));
}

QString range(const clsItem &item, int mode)
{
    const QString half = item.DamageModeTagItem(mode, u"charrangehalfdam");
    return (half.isEmpty() ? QString() : half + u" / "_qs) + item.DamageModeTagItem(mode, u"charrangemax");
}

struct ModeColumn
{
    QStringView heading;
    QStringView tag;
    QString (*text)(const clsItem &, int mode) = nullptr; ///< in place of a tag
};

constexpr ModeColumn handColumns[] = {
    {u"Damage", {}, damage}, {u"Reach", u"charreach"}, {u"Level (Parry)", {}, levelAndParry}, {u"ST", u"charminst"}, {u"Notes", u"notes"},
};
constexpr ModeColumn rangedColumns[] = {
    {u"Damage", {}, damage},  {u"Acc", u"characc"},          {u"Range", {}, range}, {u"RoF", u"charrof"},
    {u"Shots", u"charshots"}, {u"Level", u"charskillscore"}, {u"ST", u"charminst"}, {u"Bulk", u"bulk"},
    {u"Rcl", u"charrcl"},     {u"LC", u"lc"},                {u"Notes", u"notes"},
};

std::span<const ModeColumn> columnsOf(WeaponModes::Kind kind)
{
    return kind == WeaponModes::Hand ? std::span<const ModeColumn>(handColumns) : std::span<const ModeColumn>(rangedColumns);
}

} // namespace

const QStringList &WeaponModes::bases()
{
    static const QStringList all{u"<default>"_qs, u"ST:Striking ST"_qs, u"ST:One Arm Striking ST"_qs, u"ST:Two Arm Striking ST"_qs};
    return all;
}

QString WeaponModes::storedBasis(const QString &shown)
{
    return equalsNoCase(shown, bases().first()) ? QString() : shown.trimmed();
}

WeaponModes::WeaponModes(Kind kind, QWidget *parent) : QWidget(parent), m_kind(kind), m_rows(new QGridLayout(this))
{
    setObjectName(kind == Hand ? u"usrModeHand"_qs : u"usrModeRanged"_qs);
    m_rows->setContentsMargins({});
}

void WeaponModes::showModes(const clsItem &item)
{
    while (QLayoutItem *old = m_rows->takeAt(0)) {
        if (QWidget *widget = old->widget()) {
            widget->hide();
            widget->deleteLater(); // it may be the box that was just used
        }
        delete old;
    }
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
    if (modes.isEmpty())
        return;

    auto *title = new QLabel(u"<b>%1</b>"_qs.arg(m_kind == Hand ? tr("Hand Weapons") : tr("Ranged Weapons")));
    m_rows->addWidget(title, 0, 0);
    const auto heading = [this](QStringView text, int column) {
        auto *label = new QLabel(text.toString());
        label->setForegroundRole(QPalette::PlaceholderText);
        m_rows->addWidget(label, 1, column);
    };
    heading(u"Mode", 0);
    int column = 1;
    for (const ModeColumn &shown : columnsOf(m_kind))
        heading(shown.heading, column++);
    m_rows->setColumnStretch(column - 1, 1);

    const QString basis = item.rawTagItem(u"damagebasedon");
    const bool hasSharedBasis = !basis.isEmpty() && !basis.contains(u'|');
    for (const int mode : std::as_const(modes))
        addRow(item, mode, isNamed || modes.size() > 1, hasSharedBasis);
}

/// A mode whose damage doesn't come from strength has no basis to choose.
static bool isBasedOnStrength(const clsItem &item, int mode)
{
    const QString damage = item.DamageModeDamage(mode);
    return damage.contains(u"thr", Qt::CaseInsensitive) || damage.contains(u"sw", Qt::CaseInsensitive);
}

void WeaponModes::addRow(const clsItem &item, int mode, bool isNamed, bool hasSharedBasis)
{
    const int row = m_rows->rowCount();
    const QString name = item.FullNameTL() + (isNamed ? u": "_qs + item.DamageModeName(mode) : QString());
    m_rows->addWidget(plainLabel(name), row, 0);
    int column = 1;
    for (const ModeColumn &shown : columnsOf(m_kind)) {
        const QString text = shown.text ? shown.text(item, mode) : item.DamageModeTagItem(mode, shown.tag);
        m_rows->addWidget(plainLabel(text), row, column++);
    }
    if (hasSharedBasis || !isBasedOnStrength(item, mode))
        return;

    auto *open = new QToolButton;
    open->setText(u"..."_qs);
    open->setCheckable(true);
    open->setChecked(m_open.contains(mode));
    open->setToolTip(tr("What the damage is based on"));
    open->setAccessibleName(tr("Damage basis of %1").arg(name));
    m_rows->addWidget(open, row, column);

    auto *label = new QLabel(tr("Dam. Based On:"));
    auto *basis = new QComboBox;
    basis->setAccessibleName(open->accessibleName());
    basis->addItems(bases());
    keepFromWheel(*basis);
    const QString chosen = item.DamageModeTagItem(mode, u"damagebasedon");
    if (!chosen.isEmpty() && basis->findText(chosen, Qt::MatchFixedString) < 0)
        basis->addItem(chosen);
    basis->setCurrentIndex(chosen.isEmpty() ? 0 : basis->findText(chosen, Qt::MatchFixedString));
    m_rows->addWidget(label, row + 1, 1, 1, 2);
    m_rows->addWidget(basis, row + 1, 3, 1, -1);
    label->setVisible(open->isChecked());
    basis->setVisible(open->isChecked());
    connect(open, &QToolButton::toggled, this, [this, mode, label, basis](bool isOpen) {
        isOpen ? m_open.append(mode) : void(m_open.removeAll(mode));
        label->setVisible(isOpen);
        basis->setVisible(isOpen);
    });
    connect(basis, &QComboBox::textActivated, this, [this, mode](const QString &text) { Q_EMIT basisChosen(mode, storedBasis(text)); });
}
