#include "templatebuilder.h"

#include "answerdialog.h"
#include "datafilewriting.h"
#include "desk.h"
#include "dialogprompts.h"
#include "entryblock.h"
#include "fieldarea.h"
#include "folders.h"
#include "inifile.h"
#include "kivsystem.h"
#include "libraryrows.h"
#include "pictures.h"
#include "quietfields.h"
#include "reorderneedsdialog.h"
#include "selectionblock.h"
#include "systemitem.h"
#include "taborder.h"
#include "tagtext.h"
#include "templatedraft.h"
#include "traitlist.h"
#include "traitlines.h"
#include "userdatafile.h"
#include "windowplace.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QDir>
#include <QFormLayout>
#include <QGroupBox>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QSplitter>
#include <QToolBar>
#include <QVBoxLayout>

static const WindowPlace place{u"WindowPos"_qs, u"BuildTemplate"_qs};
static const QString splitWidth = QStringLiteral("BuildTemplateSplitWidth");
static const QString traitColumnWidth = QStringLiteral("BuildTemplateTraitColWidth");

namespace {

struct BasicField
{
    int number; ///< in its object name
    QStringView label;
    QStringView help;
    QString TemplateRecord::*value;
};

constexpr BasicField basicFields[] = {
    {0, u"Name:", u"Name is the name of the trait", &TemplateRecord::name},
    {1, u"Name Extension:", u"Name Extension is the custom part of the name appearing in parenthesis after the name.",
     &TemplateRecord::nameExt},
    {4, u"Categories:", u"Categories contains the comma separated list of categories to which this trait belongs.",
     &TemplateRecord::categories},
    {2, u"Cost:", u"Cost is the cost of the template, covering any bonuses given in the Gives block only.",
     &TemplateRecord::cost},
    {6, u"Display Cost:", u"The cost displayed to the user in the Available list.", &TemplateRecord::displayCost},
    {7, u"Features:", u"List the zero-point features of the template here.", &TemplateRecord::features},
    {5, u"Race:", u"Only fill in the Race for a racial-type template.", &TemplateRecord::race},
};

/// "AD:Luck (Extraordinary)"
QString reference(const clsSystemItem &item) { return PrefixFromType(item.ItemType()) + u':' + item.FullName(); }

/// A bonus ends its target at the first " when ", unless it is quoted. Authors may type such a clause themselves.
QString bonusTarget(const clsSystemItem &item)
{
    const QString target = reference(item);
    const auto isIn = [&](QStringView word) { return target.contains(word, Qt::CaseInsensitive); };
    return isIn(u" when ") || isIn(u" upto ") || isIn(u" listas ") ? u'"' + target + u'"' : target;
}

/// "=" and its like begin the wanted level, unless they stand in braces, and "|" another choice.
QString neededTrait(const clsSystemItem &item)
{
    const QString trait = reference(item);
    return trait.contains(QRegularExpression(u"[=<>|]"_qs)) ? u'{' + trait + u'}' : trait;
}

/// What a trait is added at when its author says nothing else.
QString usualValue(const clsSystemItem &item)
{
    const int type = item.ItemType();
    if (type == ItemTypes::Skill || type == ItemTypes::Spell)
        return u"=1pts"_qs;
    const bool hasLevels = (type == ItemTypes::Advantage || type == ItemTypes::Disadvantage)
        && item.TagItem(u"cost").contains(u'/');
    return hasLevels ? u"=1"_qs : QString();
}

/// The whole definition, for a trait that is to exist without its data file.
QString definition(const clsSystemItem &item)
{
    const int type = item.ItemType();
    QString tags = item.TagList();
    for (const QString &name : {u"name"_qs, u"nameext"_qs})
        DeleteTagFromTagString(tags, name);
    const QString second = type >= ItemTypes::Advantage && type <= ItemTypes::Perk ? u"cost"_qs
        : type == ItemTypes::Skill                                                 ? u"type"_qs
                                                                                   : QString();
    QString text = PrefixFromType(type) + u':' + nameField(item.FullName());
    const QString bare = second.isEmpty() ? QString() : item.TagItem(second);
    if (!bare.isEmpty() && !bare.contains(u'(')) {
        DeleteTagFromTagString(tags, second);
        text += u", "_qs + bare;
    }
    return text + tags;
}

struct BlockFacts
{
    QList<TraitAndValue> TemplateRecord::*entries;
    QStringView name;
    QStringView tag; ///< in data files
    QStringView title;
    QStringView purpose;
    QStringView caption;
    QStringView line; ///< what "New line" adds
    QStringView traitHeading;
    QStringView valueHeading;
    int valueShare;       ///< of the width; the trait has 3
    QStringView joint;    ///< stands behind the value, which then comes first
    QStringView contents; ///< what dropped traits become
    QStringList (*rowOf)(const clsSystemItem &); ///< null: none can be dropped
};

constexpr BlockFacts blockFacts[] = {
    {&TemplateRecord::gives, u"usrGivesBlock", u"gives()", u"Bonuses && Penalties",
     u"This section allows you to specify bonuses or penalties that this template grants to other traits.",
     u"Here is the list of bonuses or penalties to be granted", u"bonus", u"Trait", u"Bonus (+ / - / =)", 2, u"to", u"bonuses",
     [](const clsSystemItem &item) { return QStringList{u"+1"_qs, bonusTarget(item)}; }},
    {&TemplateRecord::needs, u"usrNeedsBlock", u"needs()", u"Prerequisites",
     u"This section allows you to specify any prerequisites for this template.", u"Here is the list of traits needed", u"needs",
     u"Trait", u"Needed At", 1, nullptr, u"prerequisites",
     [](const clsSystemItem &item) { return QStringList{neededTrait(item), usualValue(item)}; }},
    {&TemplateRecord::sets, u"usrSetsBlock", u"sets()", u"Set Attribute Scores",
     u"This section allows you to specify scores for specific attributes.",
     u"Here is the list of traits to be automatically added", u"trait", u"Attribute", u"Set To", 2, nullptr, nullptr, nullptr},
    {&TemplateRecord::adds, u"usrAddsBlock", u"adds()", u"Add Traits",
     u"This section allows you to specify traits that should be added to the character automatically when this template is added to the "
     "character.",
     u"Here is the list of traits to be automatically added", u"trait", u"Trait", u"Added At", 1, nullptr, u"traits",
     [](const clsSystemItem &item) { return QStringList{reference(item), usualValue(item)}; }},
    {&TemplateRecord::creates, u"usrCreatesBlock", u"creates()", u"Create Traits",
     u"This section allows you to specify traits that should be created automatically for the character when this template is added to the "
     "character.",
     u"Here is the list of traits to be automatically created", u"trait", u"Trait", u"Added At", 1, nullptr, u"traits",
     [](const clsSystemItem &item) { return QStringList{definition(item), usualValue(item)}; }},
};

QList<TraitAndValue> entriesOf(const EntryBlock &block, bool hasValueFirst = false)
{
    QList<TraitAndValue> entries;
    for (const QStringList &row : block.rows())
        entries.append({row[hasValueFirst], row[!hasValueFirst]});
    return entries;
}

/// \a tag is empty for what is no block of a data file.
QGroupBox *section(const QString &title, const QString &tag, const QString &purpose, QWidget *content)
{
    auto *section = new QGroupBox(tag.isEmpty() ? title : title + u" \u2013 "_qs + tag);
    auto *layout = new QVBoxLayout(section);
    if (!purpose.isEmpty())
        layout->addWidget(plainLabel(purpose));
    layout->addWidget(content);
    return section;
}

} // namespace

TemplateBuilder::TemplateBuilder(Desk &desk, QWidget *parent)
    : QWidget(parent, Qt::Window), m_desk(desk), m_traits(new TraitList), m_help(plainLabel({}, u"lblHelp"_qs)),
      m_needsText(plainLabel({}, u"lblShowText"_qs))
{
    setObjectName(u"frmBuildTemplate"_qs);
    setWindowTitle(u"Template Builder"_qs);
    setNames(*m_traits, u"flxTraits"_qs, u"Traits of the library"_qs);
    m_traits->setDraggable(true);
    m_traits->header()->setStretchLastSection(true);
    m_traits->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_traits, &QWidget::customContextMenuRequested, this, &TemplateBuilder::showMenu);

    m_panes = new QSplitter;
    m_panes->addWidget(m_traits);
    m_panes->addWidget(new FieldArea(makeContent()));
    m_panes->setStretchFactor(1, 1);
    setLayout(inColumn({makeToolbar(), {m_panes, 1}, m_help}));
    setTabOrderAsLaidOut(*this);

    connect(&desk.program.characters, &OpenCharacters::libraryChanged, this, &TemplateBuilder::fillLibrary);
    fillLibrary();
    resize(sizeForText(*this, 150, 44));
    place.restore(*this);
    begin(u"Name Here"_qs);
    if (const auto draft = readTemplateDraft()) {
        fill(*draft);
        m_help->setText(u"This template wasn't saved when the program ended last."_qs);
    }
    m_draftTimer.setSingleShot(true);
    connect(&m_draftTimer, &QTimer::timeout, this, &TemplateBuilder::keepDraft);
    connect(&desk.program.commands, &Commands::storesTyped, this, &TemplateBuilder::keepDraft); // the program may be ending
}

TemplateBuilder::~TemplateBuilder() = default;

QWidget *TemplateBuilder::makeToolbar()
{
    auto *bar = new QToolBar;
    QAction *fresh = bar->addAction(picture(u"new"_qs), u"New Trait"_qs, this, [this] {
        if (mayDiscard())
            begin({});
    });
    fresh->setObjectName(u"NEW"_qs);
    fresh->setShortcut(QKeySequence::New);
    QAction *saving = bar->addAction(picture(u"save"_qs), u"Save Data to File"_qs, this, &TemplateBuilder::save);
    saving->setObjectName(u"SAVE"_qs);
    saving->setShortcut(QKeySequence::Save);
    return bar;
}

QWidget *TemplateBuilder::makeContent()
{
    auto *content = new QWidget;
    auto *sections = new QVBoxLayout(content);
    sections->addWidget(section(u"Template Basics"_qs, {}, {}, makeBasics()));
    for (int i = 0; i < BlockCount; ++i)
        sections->addWidget(makeBlock(Block(i)));
    completeNeeds(*sections->itemAt(1 + Needs)->widget()->layout());
    sections->addWidget(
        section(u"Selection Blocks"_qs, u"selectX()"_qs,
                u"This section allows you to set up the Select windows that appear to the user and ask them to select "
                "some traits. This is typically used for things such as Primary Skills."_qs,
                makeSelections()));
    sections->addStretch();
    return content;
}

QWidget *TemplateBuilder::makeSelections()
{
    auto *selections = new QWidget;
    m_selectionLayout = marginless<QVBoxLayout>(selections);
    m_selectionLayout->addWidget(pushButton(u"btnNewSelection"_qs, u"Add a new selection block"_qs, this,
                                            [this] { addSelection(); }),
                                 0, Qt::AlignLeft);
    return selections;
}

/// Needs can be joined by ORs, and are shown as one text, too.
void TemplateBuilder::completeNeeds(QLayout &section)
{
    EntryBlock *needs = m_blocks[Needs];
    needs->setSeparators({u"OR"_qs, u"OR BLOCK"_qs});
    needs->addButton(u"OR"_qs, u"OR"_qs, u"Add an OR separator"_qs, [needs] { needs->addRow({u"OR"_qs}); });
    needs->addButton(u"ORBLOCK"_qs, u"OR BLOCK"_qs, u"Add an OR BLOCK separator"_qs,
                     [needs] { needs->addRow({u"OR BLOCK"_qs}); });
    needs->addButton(u"REORDER"_qs, u"Reorder..."_qs, u"Change the order of the list items"_qs, [this] { reorderNeeds(); });
    section.addWidget(new QLabel(u"Here is the text version of the prerequisites"_qs));
    section.addWidget(m_needsText);
}

QWidget *TemplateBuilder::makeDescription()
{
    m_description = named(u"Text1(3)"_qs, new QPlainTextEdit);
    m_description->setTabChangesFocus(true);
    m_description->setMaximumHeight(fontMetrics().lineSpacing() * 5);
    m_description->setProperty("help", u"Description contains the description of the trait."_qs);
    m_description->installEventFilter(this);
    connect(m_description, &QPlainTextEdit::textChanged, this, &TemplateBuilder::changed);
    return m_description;
}

QWidget *TemplateBuilder::makeBasics()
{
    auto *basics = new QWidget;
    auto *form = marginless<QFormLayout>(basics);
    for (const BasicField &field : basicFields) { // made in the order in which Tab goes through them
        if (field.value == &TemplateRecord::features) {
            form->addRow(u"Description:"_qs, makeDescription());
            form->addRow(
                plainLabel(u"These options usually pertain only to racial-type templates. If you're making a character-type "
                           "template, leave these blank."_qs));
        }
        auto *box = new QLineEdit;
        setNames(*box, u"Text1(%1)"_qs.arg(field.number), field.label.toString().remove(u':'));
        box->setProperty("help", field.help.toString());
        box->installEventFilter(this);
        selectWithFocus(*box);
        connect(box, &QLineEdit::textChanged, this, &TemplateBuilder::changed);
        m_fields += box;
        if (field.value != &TemplateRecord::categories) {
            form->addRow(field.label.toString(), box);
            continue;
        }
        m_categories = box;
        QPushButton *choose = pushButton({}, u"Choose..."_qs, this, &TemplateBuilder::chooseCategories);
        choose->setToolTip(u"Select categories from a list."_qs);
        form->addRow(field.label.toString(), inRow({{box, 1}, choose}));
    }
    const auto add = [&](const QString &name, const QString &text) {
        auto *box = named(name, new QCheckBox(text));
        connect(box, &QCheckBox::toggled, this, &TemplateBuilder::changed);
        return box;
    };
    m_owns = add(u"Check2"_qs, u"&Owns"_qs);
    m_locks = add(u"Check3"_qs, u"&Locks"_qs);
    m_hides = add(u"Check4"_qs, u"&Hides"_qs);
    form->addRow(QString(), inRow({m_owns, m_locks, m_hides, spring}));
    return basics;
}

QWidget *TemplateBuilder::makeBlock(Block number)
{
    const BlockFacts &facts = blockFacts[number];
    QList<EntryBlock::Column> columns{{facts.traitHeading.toString(), 3}, {facts.valueHeading.toString(), facts.valueShare}};
    if (!facts.joint.isEmpty()) {
        columns[0].before = facts.joint.toString();
        columns.swapItemsAt(0, 1);
    }
    QString hint;
    if (facts.rowOf)
        hint = u"Drag and drop a trait from the trait list onto this block to add it to the list of %1."_qs.arg(
            facts.contents.toString());
    else
        columns[0].choices = {QString()}; // fillLibrary() brings them
    auto *block = new EntryBlock(facts.name.toString(), columns,
                                 {facts.caption.toString(), u"Add a new, blank %1 line"_qs.arg(facts.line), hint});
    block->rowOf = facts.rowOf;
    connect(block, &EntryBlock::edited, this, &TemplateBuilder::changed);
    connect(block, &EntryBlock::traitsDropped, this, [this, block](const QStringList &keys) { addTraits(*block, keys); });
    m_blocks[number] = block;
    QGroupBox *frame = section(facts.title.toString(), facts.tag.toString(), facts.purpose.toString(), block);
    if (facts.rowOf)
        block->takeDropsOn(*frame);
    return frame;
}

void TemplateBuilder::addTraits(EntryBlock &block, const QStringList &keys) const
{
    for (const QString &key : keys) {
        if (const clsSystemItem *item = m_desk.program.library->Items.item(key)) // headings name none
            block.addRow(block.rowOf(*item));
    }
}

void TemplateBuilder::addSelection(const SelectionRecord &selection)
{
    auto *block = new SelectionBlock(selection);
    connect(block, &SelectionBlock::edited, this, &TemplateBuilder::changed);
    connect(block, &SelectionBlock::deleteMe, this, [this, block] {
        m_selections.removeAll(block);
        block->hide();
        block->deleteLater();
        numberSelections();
        changed();
    });
    block->traits().rowOf = [](const clsSystemItem &item) { return QStringList{reference(item)}; };
    connect(&block->traits(), &EntryBlock::traitsDropped, this,
            [this, block](const QStringList &keys) { addTraits(block->traits(), keys); });
    m_selections += block;
    m_selectionLayout->insertWidget(m_selectionLayout->count() - 1, block);
    setTabOrderAsLaidOut(*this);
    numberSelections();
    changed();
}

void TemplateBuilder::numberSelections()
{
    for (int i = 0; i < m_selections.size(); ++i) {
        m_selections[i]->setObjectName(u"usrSelectXBlock(%1)"_qs.arg(i));
        m_selections[i]->setTitle(u"Trait Selection Block %1"_qs.arg(i + 1));
    }
}

/// Traits and attributes of another library, too.
void TemplateBuilder::fillLibrary()
{
    m_traits->showRows(allLibraryRows(m_desk.program.library, {u"Traits"_qs, u"Cost/Type"_qs}));
    QStringList attributes;
    for (const clsSystemItem *attribute : m_desk.program.library->ItemsByType(ItemTypes::Attribute)) {
        if (attribute->TagItem(u"hide").isEmpty() && !attribute->TagItem(u"step").isEmpty()) // others can't be bought
            attributes += attribute->FullName();
    }
    m_blocks[Sets]->setChoices(0, attributes.isEmpty() ? QStringList{QString()} : attributes);
}

void TemplateBuilder::showMenu(const QPoint &where)
{
    QMenu menu;
    const auto add = [&](const QString &title, EntryBlock &block) {
        menu.addAction(u"Add Selected to %1"_qs.arg(title), this, [this, &block] { addTraits(block, m_traits->selectedKeys()); });
    };
    for (int i = 0; i < BlockCount; ++i) {
        if (m_blocks[i]->rowOf)
            add(u'&' + blockFacts[i].title.toString(), *m_blocks[i]);
    }
    for (const SelectionBlock *selection : std::as_const(m_selections))
        add(selection->title(), selection->traits());
    menu.exec(m_traits->viewport()->mapToGlobal(where));
}

void TemplateBuilder::reorderNeeds()
{
    ReorderNeedsDialog dialog(entriesOf(*m_blocks[Needs]), this);
    if (!dialog.isAccepted())
        return;
    QList<QStringList> rows;
    for (const TraitAndValue &need : dialog.needs())
        rows.append({need.trait, need.value});
    m_blocks[Needs]->setRows(rows);
}

void TemplateBuilder::chooseCategories()
{
    Prompts::ChoiceList question{u"Categories"_qs, u"Tick the categories of the template."_qs, {}, {}, 0, 0, true};
    for (const clsCategory &category : m_desk.program.library->Cats) {
        if (category.ItemType != ItemTypes::Template)
            continue;
        if (IsInList(category.Name, m_categories->text()))
            question.chosen += int(question.entries.size());
        question.entries += category.Name;
    }
    question.most = int(question.entries.size());
    const std::optional<QList<int>> chosen = m_desk.prompts.choose(question);
    if (!chosen)
        return;
    QStringList names;
    for (const int position : *chosen)
        names += question.entries[position];
    m_categories->setText(names.join(u", "_qs));
}

TemplateRecord TemplateBuilder::record() const
{
    TemplateRecord record;
    for (size_t i = 0; i < std::size(basicFields); ++i)
        record.*basicFields[i].value = m_fields[qsizetype(i)]->text();
    record.description = m_description->toPlainText();
    record.owns = m_owns->isChecked();
    record.locks = m_locks->isChecked();
    record.hides = m_hides->isChecked();
    for (int i = 0; i < BlockCount; ++i)
        record.*blockFacts[i].entries = entriesOf(*m_blocks[i], !blockFacts[i].joint.isEmpty());
    for (const SelectionBlock *selection : m_selections)
        record.selections += selection->record();
    return record;
}

void TemplateBuilder::fill(const TemplateRecord &record)
{
    {
        const QScopedValueRollback filling(m_isFilling, true);
        for (size_t i = 0; i < std::size(basicFields); ++i)
            m_fields[qsizetype(i)]->setText(record.*basicFields[i].value);
        m_description->setPlainText(record.description);
        m_owns->setChecked(record.owns);
        m_locks->setChecked(record.locks);
        m_hides->setChecked(record.hides);
        for (int i = 0; i < BlockCount; ++i) {
            QList<QStringList> rows;
            for (const auto &[trait, value] : record.*blockFacts[i].entries)
                rows.append(blockFacts[i].joint.isEmpty() ? QStringList{trait, value} : QStringList{value, trait});
            m_blocks[i]->setRows(rows);
        }
        for (SelectionBlock *old : std::as_const(m_selections)) {
            old->hide();
            old->deleteLater();
        }
        m_selections.clear();
        for (const SelectionRecord &selection : record.selections)
            addSelection(selection);
    }
    changed();
}

/// A new template, with its name selected so that typing replaces it.
void TemplateBuilder::begin(const QString &name)
{
    TemplateRecord fresh;
    fresh.name = name;
    fill(fresh);
    m_saved = record();
    m_fields.first()->setFocus();
    m_fields.first()->selectAll();
    m_help->setText(m_fields.first()->property("help").toString());
}

void TemplateBuilder::changed()
{
    if (m_isFilling)
        return;
    m_needsText->setText(needsText(entriesOf(*m_blocks[Needs])));
    m_draftTimer.start(1'000);
}

void TemplateBuilder::keepDraft() const
{
    const TemplateRecord draft = record();
    draft == m_saved ? removeTemplateDraft() : writeTemplateDraft(draft);
}

bool TemplateBuilder::mayDiscard()
{
    if (record() == m_saved)
        return true;
    const Prompts::Answer answer = m_desk.prompts.ask(
        {u"Would you like to save the template '%1' first?"_qs.arg(m_fields.first()->text()), windowTitle(), u"&Yes"_qs,
         u"&No"_qs, u"Cancel"_qs});
    return answer == Prompts::Answer::No || (answer == Prompts::Answer::Yes && save());
}

void TemplateBuilder::discard()
{
    m_saved = record();
    close();
}

bool TemplateBuilder::save()
{
    const TemplateRecord made = record();
    if (const QString problem = made.problem(); !problem.isEmpty()) {
        m_desk.prompts.report(Prompts::Severity::Warning, problem);
        return false;
    }
    if (const QString doubt = made.doubt(*m_desk.program.library); !doubt.isEmpty()
        && m_desk.prompts.ask({doubt + u' ' + u"Save the template all the same?"_qs, windowTitle()}) != Prompts::Answer::Yes)
        return false;
    QString &lastFile = m_desk.program.config.CurCustomDataFile;
    const QString path = pickDataFile(m_desk.prompts, lastFile.isEmpty() ? u"My Custom Data"_qs : lastFile);
    if (path.isEmpty())
        return false;
    lastFile = path;
    if (!made.save(path, m_desk.prompts))
        return false;
    m_saved = made;
    keepDraft();
    m_help->setText(u"The template was added to '%1'. Data sets with that file have it from their next loading on."_qs.arg(
        QDir::toNativeSeparators(path)));
    return true;
}

bool TemplateBuilder::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut) {
        const Qt::FocusReason reason = static_cast<QFocusEvent *>(event)->reason();
        if (reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason)
            return false; // the field is still the one
        const bool isLeft = event->type() == QEvent::FocusOut;
        m_help->setText(isLeft ? QString() : watched->property("help").toString());
        if (watched == m_description && !isLeft && reason != Qt::MouseFocusReason)
            m_description->selectAll();
    }
    return QWidget::eventFilter(watched, event);
}

/// Widths mean something only now that the panes have theirs.
void TemplateBuilder::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    if (std::exchange(m_hasWidths, true))
        return;
    const IniFile settings(folders().settingsFile());
    const int kept = settings.number(place.section, splitWidth) / twipsPerPixel;
    const int listWidth = kept > 0 ? kept : m_panes->width() / 3;
    m_panes->setSizes({listWidth, std::max(m_panes->width() - listWidth, 1)});
    if (const int width = settings.number(place.section, traitColumnWidth) / twipsPerPixel; width > 0)
        m_traits->header()->resizeSection(1, width);
}

void TemplateBuilder::closeEvent(QCloseEvent *event)
{
    if (!mayDiscard()) {
        event->ignore();
        return;
    }
    m_draftTimer.stop();
    removeTemplateDraft();
    place.save(*this);
    changeIniFile(folders().settingsFile(), [this](IniFile &settings) {
        settings.setNumber(place.section, splitWidth, m_panes->sizes().first() * twipsPerPixel);
        settings.setNumber(place.section, traitColumnWidth, m_traits->header()->sectionSize(1) * twipsPerPixel);
    });
    event->accept();
}
