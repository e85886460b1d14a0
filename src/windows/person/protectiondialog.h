#pragma once

#include "answerdialog.h"

#include <functional>
#include <memory>

class BodyView;
class CheckList;
class KIVCharacter;
class QComboBox;
class QGridLayout;
class QLineEdit;
class QPlainTextEdit;
class QTabWidget;
class QTableWidget;
class ShieldView;
class clsBody;
class clsItem;

/// Armour, shields, hit locations, and what to parry and block with. The body is a copy until OK; which armour and shields
/// are in use changes on the living traits at once.
class ProtectionDialog : public AnswerDialog
{
public:
    ProtectionDialog(KIVCharacter &character, QWidget *parent);
    ~ProtectionDialog() override;

    bool takeOver() override;
    /// The character has what the dialog shows while \a act runs, and then again what it had. The user goes on typing.
    void withTyped(const std::function<void()> &act);
    bool hasLongText() const override;

protected:
    /// The body is kept, but not what stands in boxes.
    void closeEvent(QCloseEvent *event) override;

private:
    bool hasNotes() const;
    void storeChoices();
    void storeBody();
    QWidget *makeProtectionPage();
    QWidget *makeArmorPage();
    QWidget *makeShieldsPage();
    QWidget *makeLocationsPage();
    void fillDefences(QComboBox &box, const QString &sign, const QString &level, const QString &word, int chosenKey);
    void fillArmor();
    void freeze(clsBody &body) const;
    void wear(clsBody &body);
    void wearOnShownBody();
    void fillShields();
    void showShields();
    void fillLocations();
    void refreshLocations();
    void locationTyped(int row, int column);
    void bodyChanged();
    /// By the user, who is asked before it is lost.
    void bodyEdited();
    void changeBodyType(const QString &type);
    void showAreas();
    bool copyAreas(clsBody &body) const;
    void storeAreas();

    KIVCharacter &m_character;
    std::shared_ptr<clsBody> m_body;
    QString m_bodyType;
    bool m_isFilling = false;
    bool m_isBodyEdited = false;
    QTabWidget *m_tabs;
    BodyView *m_view;
    QList<QLineEdit *> m_dr; ///< head, body, arms, legs, hands, feet
    QList<QLineEdit *> m_db;
    QLineEdit *m_drBonus = nullptr;
    QLineEdit *m_dbBonus = nullptr;
    QPlainTextEdit *m_otherDR = nullptr;
    QPlainTextEdit *m_otherDB = nullptr;
    QComboBox *m_parry = nullptr;
    QComboBox *m_block = nullptr;
    CheckList *m_armor = nullptr;
    QList<clsItem *> m_armorItems;
    QGridLayout *m_shields = nullptr;
    QList<QWidget *> m_shieldRows;
    ShieldView *m_sides = nullptr;
    QTableWidget *m_locations = nullptr;
    QComboBox *m_bodyTypes = nullptr;
};
