#include "alltagseditor.h"

#include "character.h"
#include "editorservices.h"
#include "kivsystem.h"
#include "numbers.h"
#include "tagtext.h"
#include "traittyping.h"

#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QSignalBlocker>

namespace {

/// Asks for the name of a new tag; empty when the user cancels.
class AddTagDialog : public AnswerDialog
{
public:
    explicit AddTagDialog(QWidget *parent) : AnswerDialog(u"frmAddTag"_qs, u"Add Tag"_qs, parent), m_name(new QComboBox)
    {
        setNames(*m_name, u"cmbTag"_qs, u"Tag"_qs);
        m_name->setEditable(true);
        m_name->addItems(KIVSystem::FullTagList());
        m_name->setCurrentText({});
        m_name->setMinimumContentsLength(24);
        setContent(inColumn({plainLabel(u"Pick the tag that the trait is to have, or type its name."_qs), m_name, spring}));
    }

    QString ask() { return isAccepted() ? m_name->currentText().trimmed().toLower() : QString(); }

private:
    QComboBox *m_name;
};

/// Letters, digits and the few signs that names of tags have.
bool isTagName(const QString &name)
{
    static const QString signs = u"_#$-. "_qs;
    return !name.isEmpty() && std::ranges::all_of(name, [](QChar c) { return c.isLetterOrNumber() || signs.contains(c); });
}

} // namespace

AllTagsEditor::AllTagsEditor(clsItem &item, QWidget *parent)
    : AnswerDialog(u"frmEditItemsAdvanced"_qs, u"All Tags of %1"_qs.arg(item.FullName()), parent), m_character(characterOf(item)),
      m_item(item), m_tags(new QListWidget), m_value(new QPlainTextEdit), m_problem(plainLabel({}))
{
    setNames(*m_tags, u"lstTags"_qs, u"Tags"_qs);
    setNames(*m_value, u"txtValue"_qs, u"Value"_qs);
    m_value->setTabChangesFocus(true);
    showAsWrong(*m_problem);

    setLayout(inRow({{m_tags, 2},
                     {inColumn({{m_value, 1}, m_problem}), 3},
                     buttonColumn({pushButton(u"btnAdd"_qs, u"&Add Tag..."_qs, this, &AllTagsEditor::addTag),
                                   pushButton(u"btnRemove"_qs, u"&Remove Tag"_qs, this, &AllTagsEditor::remove)})}));

    connect(m_tags, &QListWidget::currentRowChanged, this, [this] {
        const QString wanted = m_tags->currentItem() ? m_tags->currentItem()->text() : QString();
        showTags(takeOver() ? wanted : m_shownTag);
    });
    const auto mark = [this] { m_tags->setCurrentRow(m_tags->currentRow()); };
    connect(m_tags, &QListWidget::currentRowChanged, this, mark, Qt::QueuedConnection); // a click selects its row after it
    showTags({});
    resize(sizeForText(*this, 110, 28));
}

void AllTagsEditor::showTags(const QString &current)
{
    const QSignalBlocker silent(m_tags);
    m_tags->clear();
    for (const Tag &tag : ReturnTagItems(m_item.TagList())) {
        if (m_tags->findItems(tag.name, Qt::MatchFixedString).isEmpty())
            m_tags->addItem(tag.name);
    }
    const QList<QListWidgetItem *> found = m_tags->findItems(current, Qt::MatchFixedString);
    m_tags->setCurrentItem(found.isEmpty() ? m_tags->item(0) : found.first());
    showValue();
}

void AllTagsEditor::showValue()
{
    const QString tag = m_tags->currentItem() ? m_tags->currentItem()->text() : QString();
    if (tag == m_shownTag && m_value->document()->isModified())
        return; // refused: the user goes on with it
    m_problem->clear();
    m_shownTag = tag;
    const QString value = m_item.rawTagItem(m_shownTag);
    m_value->setPlainText(takesNumber(m_item, m_shownTag) ? regionalText(value) : value); // as it is typed
    m_value->document()->setModified(false);
    m_value->setEnabled(!m_shownTag.isEmpty());
}

bool AllTagsEditor::takeOver()
{
    if (!m_value->document()->isModified() || m_shownTag.isEmpty())
        return true;
    const QString problem = typeTag(m_character, m_item, m_shownTag, m_value->toPlainText());
    m_problem->setText(problem.isEmpty() ? QString() : m_shownTag + u": "_qs + problem);
    if (problem.isEmpty()) {
        m_value->document()->setModified(false);
        m_wasEdited = true;
    }
    return problem.isEmpty();
}

bool AllTagsEditor::hasLongText() const { return m_wasEdited || m_value->document()->isModified(); }

void AllTagsEditor::addTag()
{
    if (!takeOver())
        return;
    const QString name = AddTagDialog(this).ask();
    if (name.isEmpty())
        return;
    if (!isTagName(name)) {
        m_problem->setText(u"A tag's name has letters and digits only."_qs);
        return;
    }
    if (m_tags->findItems(name, Qt::MatchFixedString).isEmpty()) {
        const QSignalBlocker silent(m_tags);
        m_tags->addItem(name); // it joins the trait with its value
        m_tags->setCurrentRow(m_tags->count() - 1);
        showValue();
    } else {
        showTags(name);
    }
    m_value->setFocus();
}

void AllTagsEditor::remove()
{
    if (m_shownTag.isEmpty())
        return;
    if (m_shownTag == u"name" || m_shownTag == u"nameext") {
        m_problem->setText(u"The name can be changed, but not removed."_qs);
        return;
    }
    m_value->document()->setModified(false);
    removeTag(m_character, m_item, m_shownTag);
    showTags({});
}
