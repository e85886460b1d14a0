#pragma once

#include "refresh.h"

#include <QWidget>

#include <optional>

class CategoryBox;
class CharacterList;
class DescriptionPane;
class EditButtons;
class LibraryList;
class QSplitter;
struct Desk;

/// The library beside the character: what can be added of a type, what the character has of it, and all that is done with
/// both. The trait windows and the trait dialog consist of one.
class TraitPane : public QWidget
{
public:
    /// A \a filter of its own takes the place of the list's, which stays as it is.
    TraitPane(Desk &desk, int list, const std::optional<QString> &filter = {}, QWidget *parent = nullptr);

private:
    void layOut();
    void hear(const Refresh::Due &due);
    void showOptions();
    void fillCategories();
    void chooseCategory(const QString &filter);
    void editFilter();

    Desk &m_desk;
    int m_list;
    std::optional<QString> m_filter; ///< what the user chose in place of the list's; nothing without an own filter
    QString m_ownFilter;
    CategoryBox *m_categories;
    QWidget *m_categoryRow;
    LibraryList *m_library;
    CharacterList *m_character;
    QSplitter *m_splitter;
    EditButtons *m_buttons;
    DescriptionPane *m_description;
};
