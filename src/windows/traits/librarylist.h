#pragma once

#include "refresh.h"
#include "traitlist.h"

#include <optional>

struct Desk;

/// What the library has of a type, to be added to the current character.
class LibraryList : public TraitList
{
    Q_OBJECT

public:
    LibraryList(Desk &desk, int list, QWidget *parent = nullptr);

    void setFilter(const QString &filter);
    void add();
    void refresh();
    /// Says again what is selected.
    void tell();

Q_SIGNALS:
    /// Other traits were selected. See traitDescription().
    void described(const QStringList &descriptions);

private:
    void hear(const Refresh::Due &due);

    Desk &m_desk;
    int m_list;
    std::optional<QString> m_filter;
};
