#include "protectiondialog.h"

#include "bodypicture.h"
#include "bodyview.h"
#include "character.h"
#include "checklist.h"
#include "fieldarea.h"
#include "helpkey.h"
#include "kivsystem.h"
#include "numbers.h"
#include "protection.h"
#include "quietfields.h"
#include "texts.h"

#include <QCloseEvent>
#include <QComboBox>
#include <QFormLayout>
#include <QGridLayout>
#include <QGroupBox>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPlainTextEdit>
#include <QScopedValueRollback>
#include <QScreen>
#include <QSignalBlocker>
#include <QTabWidget>
#include <QTableWidget>

/// The hex sides that shields protect.
class ShieldView : public QWidget
{
public:
    ShieldView()
    {
        setObjectName(u"picFacingHex"_qs);
        setFixedSize(shieldPictureSize * 5 / 4);
    }
    ShieldSides sides;

protected:
    void paintEvent(QPaintEvent *) override
    {
        ShieldPicture shown;
        shown.mask = sides.mask;
        shown.defenses = sides.defense;
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.fillRect(rect(), Qt::white);
        painter.scale(width() / double(shieldPictureSize.width()), height() / double(shieldPictureSize.height()));
        shown.paint(painter);
    }
};

/// The locations whose protection stands for an area of the body.
static constexpr QStringView areaLocations[] = {u"Head", u"Torso", u"Arms", u"Legs", u"Hands", u"Feet"};

namespace {

/// Scrolls what is too large for a small screen, so that OK never ends up beyond the edge.
QWidget *fitted(QWidget *content, const QScreen &screen)
{
    const QSize room(screen.availableSize().width() * 3 / 8, screen.availableSize().height() * 3 / 4);
    const QSize needed = content->minimumSizeHint().expandedTo(content->minimumSize());
    if (needed.boundedTo(room) == needed)
        return content;
    auto *view = new FieldArea(content);
    view->setMinimumSize(needed.boundedTo(room));
    return view;
}

} // namespace

ProtectionDialog::ProtectionDialog(KIVCharacter &character, QWidget *parent)
    : AnswerDialog(u"frmProtection"_qs, u"Protection"_qs, parent), m_character(character), m_body(std::make_shared<clsBody>()),
      m_bodyType(character.BodyType), m_tabs(named(u"tabProtection"_qs, new QTabWidget)), m_view(new BodyView)
{
    setHelpPage(*this, u"ref_protectionwindow.html"_qs);
    character.Body->CopyTo(*m_body);
    m_tabs->addTab(fitted(makeProtectionPage(), *screen()), u"&Protection"_qs);
    m_tabs->addTab(makeArmorPage(), u"Apply &Armor"_qs);
    m_tabs->addTab(fitted(makeShieldsPage(), *screen()), u"Set &Shields"_qs);
    m_tabs->addTab(makeLocationsPage(), u"Hit &Locations"_qs);
    setLayout(inRow({{m_tabs, 3}, {fitted(m_view, *screen()), 2}, buttonColumn()}));

    connect(m_view, &BodyView::edited, this, &ProtectionDialog::bodyEdited);
    connect(m_view, &BodyView::entered, this, [this](const QString &location) {
        const QList<QTableWidgetItem *> rows = m_locations->findItems(location, Qt::MatchExactly);
        if (!rows.isEmpty())
            m_locations->selectRow(rows.first()->row());
    });
    fillArmor();
    fillShields();
    fillLocations();
    m_view->showBody(*m_body);
    showAreas();
    resize(sizeForText(*this, 150, 36));
    keepPlace({u"WindowPos"_qs, u"Protection"_qs});
}

ProtectionDialog::~ProtectionDialog() = default;

// Protection

static int scoreOf(const KIVCharacter &character, QStringView attribute)
{
    const clsItem *item = character.findItem(attribute, ItemTypes::Attribute);
    return item ? toInt(item->Score) : 0;
}

QWidget *ProtectionDialog::makeProtectionPage()
{
    const auto shown = [this](const QString &name, QStringView attribute) {
        auto *box = named(name, new QLineEdit(QString::number(scoreOf(m_character, attribute))));
        showAsText(*box);
        box->setMaximumWidth(fontMetrics().averageCharWidth() * 10);
        return box;
    };
    const auto notes = [](const QString &name, const QString &text) {
        auto *box = named(name, new QPlainTextEdit(text));
        box->setTabChangesFocus(true);
        return box;
    };
    m_drBonus = shown(u"txtDR(6)"_qs, u"DR");
    m_dbBonus = shown(u"txtPD(6)"_qs, m_character.findItem(u"DB", ItemTypes::Attribute) ? u"DB" : u"PD");
    m_otherDR = notes(u"txtOtherDR"_qs, m_character.OtherDR);
    m_otherDB = notes(u"txtOtherPD"_qs, m_character.OtherPD);

    auto *areas = new QGridLayout;
    areas->addWidget(new QLabel(u"DR"_qs), 0, 1);
    areas->addWidget(new QLabel(u"DB"_qs), 0, 2);
    const QString names[] = {u"Head"_qs, u"Body"_qs, u"Arms"_qs, u"Legs"_qs, u"Hands"_qs, u"Feet"_qs};
    for (int area = 0; area < 6; ++area) {
        areas->addWidget(new QLabel(names[area]), area + 1, 0);
        const auto box = [&](QList<QLineEdit *> &boxes, const QString &name, int column) {
            auto *made = new QLineEdit;
            setNames(*made, u"%1(%2)"_qs.arg(name).arg(area), names[area] + (column == 1 ? u" DR"_qs : u" DB"_qs));
            selectWithFocus(*made);
            connect(made, &QLineEdit::editingFinished, this, &ProtectionDialog::storeAreas);
            areas->addWidget(made, area + 1, column);
            boxes += made;
        };
        box(m_dr, u"txtDR"_qs, 1);
        box(m_db, u"txtPD"_qs, 2);
    }
    areas->setRowStretch(7, 1);

    auto *body = new QGroupBox(u"Body Protection"_qs);
    auto *bonuses = new QFormLayout;
    bonuses->addRow(plainLabel(u"Bonuses Calculated from Other Sources"_qs));
    bonuses->addRow(u"DR Bonus"_qs, m_drBonus);
    bonuses->addRow(u"DB Bonus"_qs, m_dbBonus);
    bonuses->addRow(u"Other D&R Notes"_qs, m_otherDR);
    bonuses->addRow(u"Other D&B Notes"_qs, m_otherDB);
    body->setLayout(inRow({{bonuses, 3}, {areas, 2}}));

    m_parry = named(u"cmbParry"_qs, new QComboBox);
    m_block = named(u"cmbBlock"_qs, new QComboBox);
    fillDefences(*m_parry, u"parryat"_qs, u"parrylevel"_qs, u"Parry"_qs, m_character.ParryIDKey);
    fillDefences(*m_block, u"blockat"_qs, u"blocklevel"_qs, u"Block"_qs, m_character.BlockIDKey);
    auto *defences = new QGroupBox(u"Active Defenses"_qs);
    auto *rows = new QFormLayout(defences);
    rows->addRow(plainLabel(u"Select skills here. For specific equipment items, see the information for that item."_qs));
    const auto row = [&](const QString &label, QComboBox *box, const QString &name, QStringView attribute) {
        rows->addRow(labelFor(box, label), inRow({{box, 1}, new QLabel(u"Bonus"_qs), shown(name, attribute)}));
        box->setAccessibleName(QString(label).remove(u'&'));
    };
    row(u"Parr&y"_qs, m_parry, u"txtParryBonus"_qs, u"Parry");
    row(u"Bloc&k"_qs, m_block, u"txtBlockBonus"_qs, u"Block");

    return asWidget(inColumn({{body, 1}, defences}));
}

void ProtectionDialog::fillDefences(QComboBox &box, const QString &sign, const QString &level, const QString &word, int chosenKey)
{
    for (const clsItem &item : m_character.Items) {
        if (item.TagItem(sign).isEmpty())
            continue;
        const QString text = u"%1-%2 [%3-%4]"_qs.arg(item.FullNameTL(), QString::number(item.Level), word, item.TagItem(level));
        box.addItem(text, item.IDKey());
        if (item.IDKey() == chosenKey)
            box.setCurrentIndex(box.count() - 1);
    }
}

void ProtectionDialog::showAreas()
{
    for (qsizetype area = 0; area < m_dr.size(); ++area) {
        const clsBodyItem *location = m_body->item(areaLocations[area]);
        m_dr[area]->setText(location ? location->DR() : QString());
        m_db[area]->setText(location ? location->DB() : QString());
        m_dr[area]->setEnabled(location);
        m_db[area]->setEnabled(location);
    }
}

/// Returns whether anything was typed there.
bool ProtectionDialog::copyAreas(clsBody &body) const
{
    bool isChanged = false;
    for (qsizetype area = 0; area < m_dr.size(); ++area) {
        clsBodyItem *location = body.item(areaLocations[area]);
        if (!location)
            continue;
        isChanged |= m_dr[area]->isModified() || m_db[area]->isModified();
        if (m_dr[area]->isModified())
            location->setDR(m_dr[area]->text().trimmed());
        if (m_db[area]->isModified())
            location->setDB(m_db[area]->text().trimmed());
    }
    return isChanged;
}

void ProtectionDialog::storeAreas()
{
    if (copyAreas(*m_body))
        bodyEdited();
}

void ProtectionDialog::bodyEdited()
{
    m_isBodyEdited = true;
    bodyChanged();
}

void ProtectionDialog::bodyChanged()
{
    showAreas();
    refreshLocations();
    m_view->refresh();
}

// Armour

QWidget *ProtectionDialog::makeArmorPage()
{
    m_armor = new CheckList;
    setNames(*m_armor, u"usrActiveArmor"_qs, u"Armour"_qs);
    m_armor->setColumns(u"50%|15%|35%"_qs, u"Armor/Shield|DR|Location"_qs);
    connect(m_armor, &CheckList::checkChanged, this, [this] {
        wear(*m_character.Body); // the ticks stay even if the user cancels
        m_character.CalcParryBlock();
        wearOnShownBody();
    });
    return asWidget(inColumn(
        {plainLabel(u"Check the items below that you wish to use for applying armor values to the character's body areas. "
                    "Note that this will overwrite values you may have entered already, or may enter in the future."_qs),
         {m_armor, 1}}));
}

void ProtectionDialog::fillArmor()
{
    QList<CheckRow> rows;
    for (clsItem &item : m_character.Items) {
        if (!isArmor(item))
            continue;
        const QString dr = item.TagItem(u"chardr");
        rows.append({{item.FullName(), dr.isEmpty() ? item.TagItem(u"dr") : dr, item.TagItem(u"location")},
                     !item.TagItem(u"aa").isEmpty()});
        m_armorItems += &item;
    }
    m_armor->setEnabled(!rows.isEmpty());
    if (rows.isEmpty())
        rows.append({{u"No armor found."_qs}});
    m_armor->setRows(rows);
    freeze(*m_body);
}

/// While armour is worn, a location's protection is its own.
void ProtectionDialog::freeze(clsBody &body) const
{
    const bool isAnyWorn = !m_armor->checkedRows().isEmpty();
    for (clsBodyItem &location : body)
        location.Freeze = isAnyWorn;
}

void ProtectionDialog::wear(clsBody &body)
{
    QList<clsItem *> worn;
    for (const int row : m_armor->checkedRows()) {
        if (row < m_armorItems.size())
            worn += m_armorItems[row];
    }
    wearArmor(m_character, body, worn);
    holdShields(m_character);
}

void ProtectionDialog::wearOnShownBody()
{
    wear(*m_body);
    freeze(*m_body);
    m_character.markChanged(ItemTypes::Equipment);
    m_dbBonus->setText(QString::number(scoreOf(m_character, u"DB")));
    fillShields();
    bodyChanged();
}

// Shields

QWidget *ProtectionDialog::makeShieldsPage()
{
    m_sides = new ShieldView;
    m_sides->setAccessibleName(u"Sides that shields protect"_qs);
    m_shields = new QGridLayout;
    return asWidget(
        inColumn({plainLabel(u"Select how your character is carrying the active shield(s) to set the protection arcs."_qs),
                  m_shields,
                  {m_sides, 0, Qt::AlignHCenter},
                  spring}));
}

void ProtectionDialog::fillShields()
{
    for (QWidget *old : std::as_const(m_shieldRows)) {
        old->hide();
        old->deleteLater();
    }
    m_shieldRows.clear();
    int row = 0;
    for (clsItem &item : m_character.Items) {
        if (item.TagItem(u"db").isEmpty() || item.TagItem(u"aa").isEmpty())
            continue;
        ++row;
        auto *name = plainLabel(item.FullNameTL(), u"lblShieldName(%1)"_qs.arg(row));
        auto *arc = named(u"cmbShieldArc(%1)"_qs.arg(row), new QComboBox);
        arc->setAccessibleName(item.FullName());
        arc->addItems({u"None"_qs, u"Left Arm"_qs, u"Right Arm"_qs, u"Back"_qs});
        arc->setCurrentIndex(std::max(0, arc->findText(item.TagItem(u"shieldarc"), Qt::MatchFixedString)));
        connect(arc, &QComboBox::textActivated, this, [this, &item](const QString &chosen) {
            item.setTagItem(u"shieldarc", chosen);
            holdShields(m_character);
            m_character.markChanged(item.ItemType());
            showShields();
        });
        m_shields->addWidget(name, row, 0);
        m_shields->addWidget(arc, row, 1);
        m_shieldRows.append({name, arc});
    }
    if (row == 0) {
        auto *none = plainLabel(u"No shield is in use. Check one under Apply Armor."_qs);
        m_shields->addWidget(none, 0, 0, 1, 2);
        m_shieldRows += none;
    }
    showShields();
}

void ProtectionDialog::showShields()
{
    m_sides->sides = shieldSides(m_character);
    m_sides->update();
}

// Hit locations

namespace {

struct LocationColumn
{
    QStringView heading;
    QString (*text)(const clsBodyItem &);
    void (*store)(clsBodyItem &, const QString &); ///< null for what can't be changed
    bool movesBox = false;
};

template<auto member>
QString textOf(const clsBodyItem &location)
{
    return location.*member;
}
template<auto member>
void setText(clsBodyItem &location, const QString &text)
{
    location.*member = text;
}
template<auto member>
QString positionOf(const clsBodyItem &location)
{
    return regionalText(location.*member);
}
template<auto member>
void setPosition(clsBodyItem &location, const QString &text)
{
    constexpr double farthest = 10'000;
    if (const std::optional<double> number = typedNumber(text); number && std::abs(*number) <= farthest)
        location.*member = float(*number);
}

constexpr LocationColumn locationColumns[] = {
    {u"Location", textOf<&clsBodyItem::Name>, nullptr},
    {u"DR", [](const clsBodyItem &l) { return l.DR(); }, [](clsBodyItem &l, const QString &text) { l.setDR(text); }},
    {u"DB", [](const clsBodyItem &l) { return l.DB(); }, [](clsBodyItem &l, const QString &text) { l.setDB(text); }},
    {u"HP", textOf<&clsBodyItem::HP>, setText<&clsBodyItem::HP>},
    {u"BaseDR", textOf<&clsBodyItem::BaseDR>, setText<&clsBodyItem::BaseDR>},
    {u"BaseDB", textOf<&clsBodyItem::BaseDB>, setText<&clsBodyItem::BaseDB>},
    {u"BaseHP", textOf<&clsBodyItem::BaseHP>, setText<&clsBodyItem::BaseHP>},
    {u"X", positionOf<&clsBodyItem::PosX>, setPosition<&clsBodyItem::PosX>, true},
    {u"Y", positionOf<&clsBodyItem::PosY>, setPosition<&clsBodyItem::PosY>, true},
    {u"Location Group", textOf<&clsBodyItem::Group>, nullptr},
};

/// Gives a location that has no place on the picture yet one where its box hides no other.
void findPlace(const clsBody &body, clsBodyItem &location)
{
    if (location.PosX != 0 || location.PosY != 0)
        return;
    const QSize room = bodyPictureSize - bodyBoxSize;
    for (const int x : {4, room.width(), 100}) { // left, right, over the figure
        for (int y = 0; y <= room.height(); y += 10) {
            const QRectF place(QPointF(x, y), bodyBoxSize);
            const bool isFree = std::ranges::none_of(body, [&](const clsBodyItem &other) {
                return other.Display && place.intersects(QRectF(QPointF(other.PosX, other.PosY), bodyBoxSize));
            });
            if (isFree) {
                location.PosX = float(x);
                location.PosY = float(y);
                return;
            }
        }
    }
}

} // namespace

QWidget *ProtectionDialog::makeLocationsPage()
{
    m_locations = new QTableWidget(0, int(std::size(locationColumns)));
    setNames(*m_locations, u"smartBodyParts"_qs, u"Hit locations"_qs);
    m_locations->setTabKeyNavigation(false);
    m_locations->verticalHeader()->hide();
    for (int column = 0; column < m_locations->columnCount(); ++column)
        m_locations->setHorizontalHeaderItem(column, new QTableWidgetItem(locationColumns[column].heading.toString()));
    m_locations->horizontalHeader()->setStretchLastSection(true);
    connect(m_locations, &QTableWidget::cellChanged, this, &ProtectionDialog::locationTyped);
    connect(m_locations, &QTableWidget::cellDoubleClicked, this, [this](int row, int column) {
        if (column == 0)
            m_view->goTo(m_locations->item(row, 0)->text());
    });

    m_bodyTypes = named(u"cmbBodyTypes"_qs, new QComboBox);
    for (const auto &type : m_character.library().BodyTypes)
        m_bodyTypes->addItem(type);
    if (m_bodyTypes->count() == 0)
        m_bodyTypes->addItem(m_bodyType.isEmpty() ? u"Humanoid"_qs : m_bodyType);
    m_bodyTypes->setCurrentIndex(m_bodyTypes->findText(m_bodyType, Qt::MatchFixedString));
    connect(m_bodyTypes, &QComboBox::textActivated, this, &ProtectionDialog::changeBodyType);

    auto *types = new QFormLayout;
    types->addRow(u"Body &type"_qs, m_bodyTypes);
    return asWidget(inColumn({types, {m_locations, 1}, plainLabel(u"Checked locations have a box on the picture."_qs)}));
}

void ProtectionDialog::fillLocations()
{
    const QScopedValueRollback filling(m_isFilling, true);
    m_locations->setRowCount(m_body->count());
    for (int row = 0; row < m_body->count(); ++row) {
        for (int column = 0; column < m_locations->columnCount(); ++column) {
            auto *cell = new QTableWidgetItem;
            if (!locationColumns[column].store)
                cell->setFlags(cell->flags() & ~Qt::ItemIsEditable);
            m_locations->setItem(row, column, cell);
        }
    }
    refreshLocations();
    m_locations->resizeColumnsToContents();
}

void ProtectionDialog::refreshLocations()
{
    const QScopedValueRollback filling(m_isFilling, true);
    for (int row = 0; row < m_locations->rowCount(); ++row) {
        const clsBodyItem &location = *m_body->at(row);
        for (int column = 0; column < m_locations->columnCount(); ++column)
            m_locations->item(row, column)->setText(locationColumns[column].text(location));
        m_locations->item(row, 0)->setCheckState(location.Display ? Qt::Checked : Qt::Unchecked);
    }
    for (int column = 0; column < m_locations->columnCount(); ++column) {
        const int former = m_locations->columnWidth(column); // perhaps made wider by the user
        m_locations->resizeColumnToContents(column);
        m_locations->setColumnWidth(column, std::max(former, m_locations->columnWidth(column)));
    }
}

void ProtectionDialog::locationTyped(int row, int column)
{
    if (m_isFilling)
        return;
    clsBodyItem &location = *m_body->at(row);
    const QTableWidgetItem &cell = *m_locations->item(row, column);
    if (column == 0) {
        if (!location.Display)
            findPlace(*m_body, location);
        location.Display = cell.checkState() == Qt::Checked;
    } else if (locationColumns[column].store) {
        locationColumns[column].store(location, cell.text().trimmed());
    }
    if (column == 0 || locationColumns[column].movesBox)
        m_view->showBody(*m_body);
    bodyEdited();
}

/// A new type brings its own values along.
void ProtectionDialog::changeBodyType(const QString &type)
{
    if (equalsNoCase(type, m_bodyType))
        return;
    m_bodyType = type;
    KIVCharacter example(m_character.services());
    example.BodyType = type;
    example.InitBodyParts();
    m_body = std::make_shared<clsBody>();
    example.Body->CopyTo(*m_body);
    fillLocations();
    m_view->showBody(*m_body);
    wearOnShownBody();
}

void ProtectionDialog::storeChoices()
{
    if (m_otherDR->document()->isModified()) // the box knows other line ends than the character
        m_character.OtherDR = m_otherDR->toPlainText();
    if (m_otherDB->document()->isModified())
        m_character.OtherPD = m_otherDB->toPlainText();
    if (m_parry->currentIndex() >= 0)
        m_character.ParryIDKey = m_parry->currentData().toInt();
    if (m_block->currentIndex() >= 0)
        m_character.BlockIDKey = m_block->currentData().toInt();
}

bool ProtectionDialog::takeOver()
{
    m_view->commit();
    storeAreas();
    storeChoices();
    storeBody();
    return true;
}

void ProtectionDialog::withTyped(const std::function<void()> &act)
{
    const auto shown = std::make_shared<clsBody>();
    m_body->CopyTo(*shown);
    freeze(*shown);
    m_view->copyTyped(*shown);
    copyAreas(*shown);
    KIVCharacter &c = m_character;
    const QScopedValueRollback body(c.Body, shown);
    const QScopedValueRollback type(c.BodyType, m_bodyType);
    const QScopedValueRollback dr(c.OtherDR), db(c.OtherPD);
    const QScopedValueRollback parry(c.ParryIDKey), block(c.BlockIDKey);
    storeChoices();
    act();
}

bool ProtectionDialog::hasNotes() const { return m_otherDR->document()->isModified() || m_otherDB->document()->isModified(); }

bool ProtectionDialog::hasLongText() const { return m_isBodyEdited || hasNotes(); }

void ProtectionDialog::closeEvent(QCloseEvent *event)
{
    const QSignalBlocker unread(focusWidget()); // a value that is still being typed doesn't count
    if (hasNotes() && !mayDropTexts())
        return event->ignore();
    storeBody();
    done(Accepted);
    event->accept();
}

void ProtectionDialog::storeBody()
{
    holdShields(m_character);
    m_character.BodyType = m_bodyType;
    const auto body = std::make_shared<clsBody>();
    m_body->CopyTo(*body); // its locations pass on changes again, which worn armour forbids here
    m_character.Body = body;
    m_character.CalcParryBlock();
}
