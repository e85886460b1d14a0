#pragma once

#include <QStringList>
#include <QWidget>

class QComboBox;
class QGridLayout;
class QLabel;
class QToolButton;
class clsItem;

/// The attack modes of a weapon, a row for each, and for each the strength that its damage is based on.
class WeaponModes : public QWidget
{
    Q_OBJECT

public:
    enum Kind { Hand, Ranged };

    WeaponModes(Kind kind, QWidget *parent = nullptr);

    /// Shows the modes that the trait has of this kind. Hidden when there are none.
    void showModes(const clsItem &item);

    /// What damage can be based on; the first stands for the weapon's own.
    static const QStringList &bases();
    /// "" for the first of bases(), whatever its letter case.
    static QString storedBasis(const QString &shown);

Q_SIGNALS:
    void basisChosen(int mode, const QString &basis);

private:
    void addRow(const clsItem &item, int mode, bool isNamed, bool hasSharedBasis);

    Kind m_kind;
    QGridLayout *m_rows;
    QList<int> m_open; ///< modes whose basis is shown
};
