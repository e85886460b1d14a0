#include "datafilelists.h"

#include "answerdialog.h"
#include "datasetfile.h"
#include "entrylist.h"
#include "folders.h"
#include "pictures.h"
#include "prompts.h"
#include "richtext.h"
#include "richtextview.h"
#include "shiftbuttons.h"

#include <QDir>
#include <QEvent>
#include <QGridLayout>
#include <QLabel>
#include <QScrollBar>
#include <QToolBar>

static void showEntries(EntryList &list, const QList<DataFileEntry> &entries)
{
    const QSignalBlocker silent(list);
    const int top = list.verticalScrollBar()->value();
    list.clear();
    for (const DataFileEntry &entry : entries) {
        const QString kind = entry.isFolder ? u"folder"_qs : u"datafile"_qs;
        auto *row = new QListWidgetItem(picture(entry.isMissing     ? u"stop"_qs
                                                    : entry.isUsers ? kind + u"_user"_qs
                                                                    : kind),
                                        entry.name, &list);
        row->setToolTip(plainTip(QDir::toNativeSeparators(entry.path)));
        if (entry.isUsers && !entry.isMissing)
            row->setBackground(greenRowColour(list.palette()));
    }
    list.verticalScrollBar()->setValue(top);
}

static EntryList *newList(const QString &name, const QLabel &caption)
{
    auto *list = new EntryList(name, caption.text());
    list->setIconSize({24, 24});
    return list;
}

DataFileLists::DataFileLists(Prompts &prompts) : m_prompts(prompts), m_description(new RichTextView)
{
    setObjectName(u"usrDataSetFiles1"_qs);
    auto *available = new QLabel(u"Available Data Files"_qs);
    auto *included = new QLabel(u"Included Data Files"_qs);
    m_availableList = newList(u"flxAvailableFiles"_qs, *available);
    m_includedList = newList(u"flxIncludedFiles"_qs, *included);
    setNames(*m_description, u"rtfDescription"_qs, u"File Descriptions"_qs);
    m_description->setPlainText(u"File descriptions for files you click on will appear here."_qs);
    m_description->setFixedHeight(6 * fontMetrics().lineSpacing());

    auto *tools = named(u"SmartBand"_qs, new QToolBar);
    addTool(*tools, picture(u"open"_qs), u"Change User Drive or Folder..."_qs, this, &DataFileLists::chooseUserFolder)
        ->setObjectName(u"OPEN"_qs);

    auto *grid = marginless<QGridLayout>(this);
    grid->addLayout(inRow({available, spring, tools}), 0, 0);
    grid->addWidget(included, 0, 2);
    grid->addWidget(m_availableList, 1, 0);
    grid->addLayout(inColumn({spring, pushButton(u"btnAdd"_qs, u"&Add >>>"_qs, this, &DataFileLists::addSelected),
                              pushButton(u"btnRemove"_qs, u"<<< &Remove"_qs, this, &DataFileLists::removeSelected), spring}),
                    1, 1);
    grid->addWidget(m_includedList, 1, 2);
    grid->addLayout(shiftButtons(u"Move selected files %1 in the load list."_qs, [this](Shift direction) { shift(direction); }),
                    1, 3);
    grid->addWidget(m_description, 2, 0, 1, 4);
    grid->setColumnStretch(0, 1);
    grid->setColumnStretch(2, 1);
    grid->setRowStretch(1, 1);

    connect(m_availableList, &EntryList::opened, this, &DataFileLists::openSelected);
    connect(m_includedList, &EntryList::deletePressed, this, &DataFileLists::removeSelected);
    connect(m_availableList, &QListWidget::itemSelectionChanged, this, [this] { describe(*m_availableList, m_available); });
    connect(m_includedList, &QListWidget::itemSelectionChanged, this, [this] { describe(*m_includedList, m_included); });
    showAvailable();
}

void DataFileLists::focusAvailable() { m_availableList->setFocus(); }

void DataFileLists::showSet(const QString &path)
{
    m_set = path;
    SetIncludedFiles(FileExists(path) ? ReadDataSetFiles(path) : QStringList());
    setStored();
}

void DataFileLists::showNewest()
{
    const QStringList now = referencesTo(includedDataFiles(ReadDataSetFiles(m_set)));
    if (!now.isEmpty() && now != m_stored && GetIncludedFiles() == m_stored)
        showSet(m_set);
}

bool DataFileLists::event(QEvent *event)
{
    if (event->type() == QEvent::WindowActivate)
        showNewest();
    return QWidget::event(event);
}

void DataFileLists::SetIncludedFiles(const QStringList &references)
{
    m_included = includedDataFiles(references);
    showIncluded();
}

void DataFileLists::showAvailable()
{
    m_available = m_folders.entries();
    showEntries(*m_availableList, m_available);
}

void DataFileLists::showIncluded() { showEntries(*m_includedList, m_included); }

void DataFileLists::chooseUserFolder()
{
    const QString chosen = m_prompts.pickFile(
        {.title = u"Change User Drive or Folder"_qs, .folder = m_folders.userFolder(), .isFolder = true});
    if (chosen.isEmpty())
        return;
    m_folders.setUserFolder(chosen);
    showAvailable();
}

/// Files up to the first folder are added, and that is opened.
void DataFileLists::openSelected()
{
    for (const int position : m_availableList->selectedPositions()) {
        const DataFileEntry entry = m_available[position];
        if (entry.isFolder) {
            m_folders.openFolder(entry);
            showAvailable();
            return;
        }
        add(entry);
    }
}

void DataFileLists::addSelected()
{
    for (const int position : m_availableList->selectedPositions()) {
        if (!m_available[position].isFolder)
            add(m_available[position]);
    }
}

void DataFileLists::add(const DataFileEntry &file)
{
    m_included += file;
    showIncluded();
    m_includedList->scrollToBottom();
    Q_EMIT IncludedFilesChanged();
}

void DataFileLists::removeSelected()
{
    const QList<int> positions = m_includedList->selectedPositions();
    for (auto position = positions.rbegin(); position != positions.rend(); ++position) {
        m_included.removeAt(*position);
        showIncluded();
        Q_EMIT IncludedFilesChanged();
    }
    // The next one, so that the keyboard can go on.
    if (!positions.isEmpty() && !m_included.isEmpty())
        m_includedList->select({std::min(positions.first(), int(m_included.size()) - 1)});
    describe(*m_includedList, m_included);
}

void DataFileLists::shift(Shift direction)
{
    const QList<int> moved = shiftEntries(m_included, m_includedList->selectedPositions(), direction);
    showIncluded();
    m_includedList->select(moved);
    describe(*m_includedList, m_included);
    Q_EMIT IncludedFilesChanged();
}

void DataFileLists::describe(const EntryList &list, const QList<DataFileEntry> &entries)
{
    QString text;
    for (const int position : list.selectedPositions()) {
        const DataFileEntry &entry = entries[position];
        if (!entry.isFolder)
            text += u"{\\b "_qs + rtfEscaped(entry.name) + u":} "_qs + GetQDFDescription(entry.path) + u"\\par\\par "_qs;
    }
    text.replace(u"<file not found>"_qs, u"{\\cf1\\b <file not found>}"_qs, Qt::CaseInsensitive);
    m_description->showRichText(text.isEmpty() ? text : u"{\\rtf1{\\colortbl ;\\red255\\green0\\blue0;}"_qs + text + u'}');
}
