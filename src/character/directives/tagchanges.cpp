// Changes that a trait makes to the tags of others, "mergetags(in {SK:Bow} with {cat(Wilds)})", and to the
// description of the character. Each is written down, so that it ends with the trait that made it.

#include "character.h"
#include "directivearguments.h"
#include "log.h"
#include "numbers.h"
#include "protection.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitdirectives.h"

#include <set>
#include <span>

void TraitDirectives::HandleMergeTags(clsItem &item) { changeTags(item, TagChange::Insert); }

void TraitDirectives::HandleReplaceTags(clsItem &item) { changeTags(item, TagChange::Replace); }

void TraitDirectives::changeTags(clsItem &source, TagChange change)
{
    const bool inserts = change == TagChange::Insert;
    const QString text = source.TagItem(inserts ? u"mergetags" : u"replacetags");
    if (text.isEmpty())
        return;
    const auto logBad = [&] { LogWrite((inserts ? u"Bad MergeTags: "_qs : u"Bad ReplaceTags: "_qs) + text); };
    const TextViews clauses = clausesAfterIn(text);
    if (clauses.size() < 2)
        return logBad();
    for (const QStringView clause : clauses) {
        if (clause.isEmpty())
            continue;
        const QStringList targetAndTags = ParseStringToArray(clause, u" with ", allNesting);
        if (targetAndTags.size() != 2)
            return logBad();
        QString target = targetAndTags[0];
        const bool all = target.startsWith(u"all ", Qt::CaseInsensitive);
        if (all)
            target = trimBlanks(QStringView(target).sliced(4)).toString();
        target = unwrapped(target, DoubledQuotes::InQuotes);
        const QString tags = unwrapped(targetAndTags[1], DoubledQuotes::InQuotes);

        const ItemReference reference = ParseItemReference(target);
        const QStringView name = trimBlanks(reference.rest);
        const int type = TypeIndexFromPrefix(reference.prefix);
        QList<clsItem *> targets;
        if (!all)
            targets += itemMeant(target);
        for (int i = all ? m_character.itemByNameOnly(name, type) : -1; i >= 0; i = m_character.itemByNameOnly(name, type, i + 1))
            targets += m_character.item(i);
        targets.removeAll(nullptr);
        if (targets.isEmpty())
            LogWrite(u"Target not found: "_qs + text);
        for (clsItem *item : targets) {
            if (!changeTags(source, *item, tags, change))
                LogWrite(u"Possible error with line: "_qs + text);
        }
    }
}

/// Returns false when the target refused a tag; then nothing is written down.
bool TraitDirectives::changeTags(clsItem &source, clsItem &target, const QString &tags, TagChange change)
{
    const bool inserts = change == TagChange::Insert;
    QString before;
    const bool changedAll = inserts ? target.TagListSegmentInsert(tags, before) : target.TagListSegmentReplace(tags, before);
    m_character.settle(target);
    if (!changedAll)
        return false;
    const QList<Tag> requested = ReturnTagItems(tags);
    const QList<Tag> former = ReturnTagItems(before);
    for (int i = 0; i < former.size(); ++i) {
        m_character.ChangeLog.push_back({inserts ? u"insert"_qs : u"replace"_qs, target.IDKey(), source.IDKey(), former[i].name,
                                         former[i].value, requested.value(i).value});
    }
    return true;
}

/// Whether all that is opened in the text is closed again: an inch mark is a quote that nothing closes.
static bool isClosed(QStringView text)
{
    NestingState state(allNesting);
    bool isOutside = true;
    for (const QChar c : text)
        isOutside = state.next(c);
    return isOutside;
}

/// Takes what was inserted out of a list that may have grown since.
static QString withoutInserted(const QString &list, const clsChangeItem &change)
{
    const QStringView separator = change.Tag == u"initmods" ? u"|" : u",";
    const Nesting nesting = isClosed(list) ? allNesting : Nesting::None;
    const QStringList former = ParseToArray(change.OldValue, separator, nesting);
    QStringList entries = ParseToArray(list, separator, nesting);
    const qsizetype count = entries.size();
    for (const QString &inserted : ParseToArray(change.NewValue, separator, nesting)) {
        const auto isSame = [&](const QString &entry) { return equalsNoCase(entry, inserted); };
        const auto last = std::find_if(entries.rbegin(), entries.rend(), isSame);
        if (last != entries.rend() && std::ranges::count_if(entries, isSame) > std::ranges::count_if(former, isSame))
            entries.erase(std::next(last).base());
    }
    if (entries == former)
        return change.OldValue; // with the blanks it had
    if (entries.size() == count)
        return list;
    return entries.join(separator == u"," ? u", " : u"|");
}

static bool isSameValue(const QString &a, const QString &b)
{
    const std::optional<double> number = exactNumber(a);
    return trimBlanks(a) == trimBlanks(b) || (number && number == exactNumber(b));
}

/// What a value becomes when a change to it ends. Whatever has changed it since stays, and the changes \a after this one
/// no longer remember it as what was there before them.
static QString valueWithout(const clsChangeItem &change, const QString &present, std::span<clsChangeItem> after)
{
    const bool isInserted = change.Op == u"insert";
    QString value = change.OldValue;
    QString expected = change.NewValue;
    for (clsChangeItem &later : after) {
        if (later.Target != change.Target || later.Tag != change.Tag)
            continue;
        const bool alsoInserts = later.Op == u"insert";
        if (isInserted && alsoInserts && later.NewValue == change.NewValue) {
            later.OldValue = value;
            return present;
        }
        if (isInserted)
            later.OldValue = withoutInserted(later.OldValue, change);
        else if (isSameValue(later.OldValue, expected))
            later.OldValue = value;
        else
            return present; // the user wrote something else meanwhile
        if (!alsoInserts)
            return present;
        insertIntoTag(later.Tag, later.NewValue, value);
        insertIntoTag(later.Tag, later.NewValue, expected);
    }
    if (isInserted)
        return withoutInserted(present, change);
    return isSameValue(present, expected) ? value : present;
}

static void describe(KIVCharacter &character, const QString &tag, const QString &value)
{
    const QString formerBody = character.BodyType;
    character.setTagItem(tag, value);
    if (character.BodyType != formerBody)
        bodyTypeHasChanged(character, formerBody);
}

void TraitDirectives::HandleReversion(int idKey)
{
    std::vector<clsChangeItem> &log = m_character.ChangeLog;
    std::set<int> changed; // keys of traits
    for (int i = int(log.size()) - 1; i >= 0; --i) {
        if (log[i].Source != idKey)
            continue;
        const clsChangeItem change = log[i];
        log.erase(log.begin() + i);
        const std::span after(log.begin() + i, log.end());
        if (change.Target == clsChangeItem::CharacterItself) {
            ::describe(m_character, change.Tag, valueWithout(change, m_character.TagItem(change.Tag), after));
            continue;
        }
        clsItem *target = m_character.itemByKey(change.Target);
        if (!target || target->leaving)
            continue;
        const QString value = valueWithout(change, target->rawTagItem(change.Tag), after);
        target->setTagItem(change.Tag, value);
        if (value.isEmpty())
            target->DeleteTag(change.Tag);
        changed.insert(change.Target);
    }
    for (const int key : changed) {
        if (clsItem *target = m_character.itemByKey(key))
            m_character.settle(*target);
    }
}

void TraitDirectives::describe(clsItem &item, const QString &tag, const QString &characterTag)
{
    const QString value = item.TagItem(tag);
    if (value.isEmpty())
        return;
    m_character.ChangeLog.push_back(
        {u"replace"_qs, clsChangeItem::CharacterItself, item.IDKey(), characterTag, m_character.TagItem(characterTag), value});
    ::describe(m_character, characterTag, value);
}

void TraitDirectives::HandleRace(clsItem &item) { describe(item, u"race"_qs, u"race"_qs); }
void TraitDirectives::HandleBodyType(clsItem &item) { describe(item, u"bodytype"_qs, u"bodytype"_qs); }
void TraitDirectives::HandleCharWeight(clsItem &item) { describe(item, u"charweight"_qs, u"weight"_qs); }
void TraitDirectives::HandleCharHeight(clsItem &item) { describe(item, u"charheight"_qs, u"height"_qs); }
void TraitDirectives::HandleAge(clsItem &item) { describe(item, u"age"_qs, u"age"_qs); }
void TraitDirectives::HandleAppearance(clsItem &item) { describe(item, u"appearance"_qs, u"appearance"_qs); }
