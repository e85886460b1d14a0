#pragma once

#include "refresh.h"
#include "traitlist.h"

#include <optional>

class KIVCharacter;
struct Desk;

/// The traits of the current character, and all that the user does with them: by keys, by menu, or by buttons that call the
/// functions here. It keeps itself up to date.
class CharacterList : public TraitList
{
    Q_OBJECT

public:
    /// List 0 has the main attributes.
    CharacterList(Desk &desk, int list, QWidget *parent = nullptr);

    /// Takes the place of the list's own filter, which then has no say.
    void setFilter(const QString &filter);

    /// For a list of traits that nobody knows.
    void showNothing();

    void edit();
    void editModifiers();
    void removeSelected();
    void remove(const QStringList &keys);
    void step(int by);

    void refresh(bool sortsAnew);
    /// Says again what is selected.
    void tell();

Q_SIGNALS:
    /// Other traits were selected. See traitDescription().
    void described(const QStringList &descriptions);

private:
    KIVCharacter *character() const;
    int type() const;
    void hear(const Refresh::Due &due);
    void openMenu(const QPoint &place);

    Desk &m_desk;
    int m_list;
    std::optional<QString> m_filter;
    bool m_showsNothing = false;
};
