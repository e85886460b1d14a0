#pragma once

#include "solverinterfaces.h"

#include <QString>

class KIVSystem;

/// One trait definition of the loaded data set.
///
/// Once the library is complete its items are read-only: every change is ignored. An item that belongs to no
/// library stays writable.
class clsSystemItem : public SolverItem
{
public:
    clsSystemItem() = default;
    explicit clsSystemItem(int itemType) : m_itemType(itemType) { }

    int Flag = 0; ///< a mark for whoever walks items

    int IDKey() const override { return m_key; }
    void setIDKey(int key) { m_key = key; }
    int ItemType() const override { return m_itemType; }
    void setItemType(int type) { m_itemType = type; }

    QString Name() const { return nameView().toString(); }
    QString NameExt() const { return nameExtView().toString(); }
    QStringView nameView() const { return QStringView(m_fullName).first(m_nameLength); }
    QStringView nameExtView() const;
    QStringView fullNameView() const { return m_fullName; }
    /// The comma list of the "cat" tag.
    const QString &Category() const { return m_category; }
    void setCategory(const QString &categories);
    QString FullName() const override { return m_fullName; }
    /// "Engineer/TL (Ships)" for a skill that depends on the technology level.
    QString FullNameTL() const;
    QString LCaseName() const override { return Name().toLower(); }
    QString LCaseNameExt() const override { return NameExt().toLower(); }
    /// The type's number and the full name, as in "6Broadsword": the item's key in the library.
    QString collectionKey() const { return QString::number(m_itemType) + m_fullName; }

    /// All tags: ",name(Guns),nameext(Pistol),cat(Ranged),type(DX/E)".
    QString TagList() const;
    /// All but name, extension and categories. For a cache, which gives them back as they were.
    const QString &storedTags() const { return m_tags; }
    void restore(QStringView name, QStringView nameExt, const QString &category, const QString &storedTags);
    /// Fields that the text doesn't name keep their values.
    void NewTagList(QStringView tags);
    QString TagItem(QStringView tag) const override;
    void setTagItem(QStringView tag, QStringView value);
    /// Never removes the names or the categories.
    void DeleteTag(QStringView tag);

    /// Sets the tags of a segment like "page(B12),cost(5)", or adds the values to their lists. Returns false when
    /// something was refused: names never change this way.
    bool TagListSegmentReplace(QStringView segment);
    bool TagListSegmentInsert(QStringView segment);

    /// Adding the trait to a character asks the user something.
    bool BuildIcon() const;
    /// The row that a list of the library shows: cells joined by tabs, with a tab in front for the picture.
    QString DisplayString() const;
    QString DisplayStringShort() const;

    /// The character that the item's needs are checked against, if any.
    const SolverCharacter *ownerCharacter() const override;

    /// The library made this item, or has it from its cache.
    void setLibrary(const KIVSystem *library) { m_library = library; }
    bool isReadOnly() const;

private:
    void setNames(QStringView name, QStringView nameExt);
    template<typename NewValue>
    bool changeSegment(QStringView segment, QStringView refusal, NewValue newValue);

    QString m_fullName;
    QString m_category;
    QString m_tags; ///< all but name, extension and categories
    const KIVSystem *m_library = nullptr;
    int m_nameLength = 0;
    int m_itemType = 0;
    int m_key = 0;
};
