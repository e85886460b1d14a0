#pragma once

#include <QWidget>

class QComboBox;
class QGridLayout;
class QLabel;
class QToolButton;
class clsItem;

/// Whether the damage, as written for the weapon, is a thrust or swing. Other damage has no basis to choose.
bool isBasedOnStrength(const QString &damage);

/// The attack modes of a weapon, a row for each, and for each the strength that its damage is based on.
class WeaponModes : public QWidget
{
    Q_OBJECT

public:
    enum Kind { Hand, Ranged };

    WeaponModes(Kind kind, QWidget *parent = nullptr);

    /// Shows the modes that the trait has of this kind. Hidden when there are none.
    void showModes(const clsItem &item);

    /// Offers what the weapon's damage can be based on: its own, and the strengths that the character has. A chosen basis that
    /// isn't among them stays.
    static void fillBases(QComboBox &box, const clsItem &item, const QString &chosen);
    /// "" for the weapon's own, whatever its letter case.
    static QString storedBasis(const QString &shown);

Q_SIGNALS:
    void basisChosen(int mode, const QString &basis);

private:
    struct Row
    {
        int mode;
        QList<QLabel *> cells; ///< the mode's name, then a cell for each column
        QToolButton *open; ///< shows and hides the basis
        QLabel *label;
        QComboBox *basis;
    };

    void layOut(const QList<int> &modes);
    Row makeRow(int mode);
    void fill(const Row &row, const clsItem &item, bool isNamed);

    Kind m_kind;
    QGridLayout *m_grid;
    QList<Row> m_rows;
};
