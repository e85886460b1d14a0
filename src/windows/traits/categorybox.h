#pragma once

#include <QComboBox>

class KIVCharacter;
class KIVSystem;

/// What the character, if there is one, or the library knows, in the order of names. Its data files may be newer than the
/// character.
QStringList categoryNames(const KIVCharacter *character, const KIVSystem &library, int type);

/// Which categories a list shows.
class CategoryBox : public QComboBox
{
    Q_OBJECT

public:
    explicit CategoryBox(QWidget *parent = nullptr);

    /// Offers everything, the \a filters, and the categories of the type. Returns the filter that is then
    /// chosen: \a chosen, unless there is no such entry.
    QString fill(const KIVCharacter *character, int type, const QStringList &filters, const QString &chosen);

Q_SIGNALS:
    /// By the user.
    void filterChosen(const QString &filter);
};
