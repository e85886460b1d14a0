#pragma once

#include <QComboBox>

class KIVCharacter;

/// Which categories a list shows.
class CategoryBox : public QComboBox
{
    Q_OBJECT

public:
    explicit CategoryBox(QWidget *parent = nullptr);

    /// Offers everything, the \a filters, and the character's categories of the type. Returns the filter that is then
    /// chosen: \a chosen, unless there is no such entry.
    QString fill(const KIVCharacter *character, int type, const QStringList &filters, const QString &chosen);

Q_SIGNALS:
    /// By the user.
    void filterChosen(const QString &filter);
};
