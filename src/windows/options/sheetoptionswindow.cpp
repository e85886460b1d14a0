#include "sheetoptionswindow.h"

#include "fieldarea.h"
#include "optioneditors.h"
#include "pictures.h"
#include "program.h"
#include "sheetchooser.h"
#include "sheetprofiles.h"
#include "texts.h"
#include "typedvalues.h"

#include <QAction>
#include <QApplication>
#include <QCloseEvent>
#include <QComboBox>
#include <QDir>
#include <QGroupBox>
#include <QLabel>
#include <QRadioButton>
#include <QScrollBar>
#include <QSignalBlocker>
#include <QToolBar>

SheetOptionsWindow::SheetOptionsWindow(Program &program, QWidget *parent)
    : AnswerDialog(u"frmSheetOptions"_qs, u"Character Sheet Options"_qs, parent), m_program(program), m_folder(folders().sheets),
      m_sheets(named(u"cmbSheet"_qs, new QComboBox)),
      m_isOneList(named(u"Option1(0)"_qs, new QRadioButton(u"One &long list"_qs))),
      m_isPaged(named(u"Option1(1)"_qs, new QRadioButton(u"By &sections"_qs))),
      m_reset(pushButton(u"btnReset"_qs, u"&Reset"_qs, this, &SheetOptionsWindow::reset)), m_pageBox(new QComboBox),
      m_view(named(u"vsVP"_qs, new FieldArea)), m_noOptions(plainLabel({}, u"lblLoading"_qs))
{
    auto *left = inColumn(
        {plainLabel(u"Here you can change preferences that are specific to the character sheets that are available on "
                    "your system. Change the Sheet Profile drop-down to change the values for the default profiles "
                    "of the sheets in the current folder or for any custom profiles that you may have created."_qs,
                    u"Label1"_qs),
         makeChoice(),
         {makeOptions(), 1}});
    setContent(left);

    fillSheetList();
    showOptions();
    setMinimumSize(sizeForText(*this, 80, 22));
    resize(sizeForText(*this, 130, 40));
    keepPlace({u"WindowPos"_qs, u"SheetPrefs"_qs});
    m_sheets->setFocus();
}

QWidget *SheetOptionsWindow::makeChoice()
{
    auto *choice = new QWidget;
    auto *grid = marginless<QGridLayout>(choice);
    m_sheets->setPlaceholderText(u"Choose a sheet"_qs);
    connect(m_sheets, &QComboBox::textActivated, this, &SheetOptionsWindow::showSheet);

    auto *tools = named(u"SmartBand"_qs, new QToolBar);
    const auto add = [&](const QString &pictureName, const QString &tip, void (SheetOptionsWindow::*run)()) {
        return addTool(*tools, picture(pictureName), tip, this, run);
    };
    add(u"open"_qs, u"Browse for Sheets and Profiles..."_qs, &SheetOptionsWindow::browse);
    m_saveAs = add(u"save"_qs, u"Save Profile As..."_qs, &SheetOptionsWindow::saveProfileAs);
    m_delete = add(u"delete"_qs, u"Delete Profile"_qs, &SheetOptionsWindow::deleteProfile);
    tools->addSeparator();
    m_import = add(u"import"_qs, u"Import from File"_qs, &SheetOptionsWindow::importProfile);
    m_export = add(u"export"_qs, u"Export to File"_qs, &SheetOptionsWindow::exportProfile);

    (m_program.config.SheetOptionPages ? m_isPaged : m_isOneList)->setChecked(true);
    connect(m_isPaged, &QRadioButton::toggled, this, &SheetOptionsWindow::showOptions);

    grid->addWidget(labelFor(m_sheets, u"Sheet &Profile"_qs), 0, 0);
    grid->addWidget(m_sheets, 0, 1);
    grid->addWidget(tools, 0, 2);
    grid->addLayout(inRow({m_isOneList, m_isPaged, spring}), 1, 1, 1, 2);
    grid->setColumnStretch(1, 1);
    return choice;
}

QWidget *SheetOptionsWindow::makeOptions()
{
    auto *frame = named(u"Frame7"_qs, new QGroupBox(u"Options"_qs));
    m_reset->setToolTip(u"Reset all options to the default values."_qs);
    setNames(*m_pageBox, u"cmbPage"_qs, u"Section"_qs);
    connect(m_pageBox, &QComboBox::activated, this, [this](int page) {
        m_page = page;
        showOptions();
    });
    m_view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);

    frame->setLayout(inColumn({inRow({m_reset, {m_pageBox, 1}, spring}), m_noOptions, {m_view, 1}}));
    return frame;
}

void SheetOptionsWindow::fillSheetList()
{
    const QSignalBlocker quiet(m_sheets);
    m_sheets->clear();
    m_sheets->addItems(sheetsIn(m_folder));
    m_sheets->setToolTip(plainTip(QDir::toNativeSeparators(m_folder)));
    m_sheets->setCurrentIndex(m_sheets->findText(m_sheetKey, Qt::MatchFixedString));
    showSheet(m_sheets->currentText());
}

void SheetOptionsWindow::showSheet(const QString &sheetKey)
{
    clearOptions(); // its fields write into the set that may go now
    if (!equalsNoCase(sheetKey, m_sheetKey))
        m_page = 0;
    m_sheetKey = sheetKey;
    m_options = nullptr;
    if (!sheetKey.isEmpty()) {
        QApplication::setOverrideCursor(Qt::WaitCursor);
        SheetOptionSets &sets = m_program.optionSets;
        const SheetProfile sheet = ParseSheetProfile(sheetKey);
        sets.removeOutdated(sheetKey, m_folder + sheet.folder + sheet.file);
        if (!sets.find(sheetKey)) {
            sets.SheetOptionsAdd(sheetKey, true);
            sets.SheetOptionsLoad(sheetKey, m_folder);
            sets.SheetOptionsGetPrefs(sheetKey);
        }
        m_options = sets.find(sheetKey);
        QApplication::restoreOverrideCursor();
    }
    showOptions();
}

void SheetOptionsWindow::clearOptions()
{
    if (m_view->isAncestorOf(focusWidget()))
        TypedValues::store();
    delete m_view->takeWidget();
}

/// In pages, options before the first titled spacer belong to none.
void SheetOptionsWindow::showPages()
{
    const int count = m_options ? m_options->OptionCount() : 0;
    m_pages.clear();
    for (int i = 0; i < count && m_isPaged->isChecked(); ++i) {
        const clsCharacterSheetOption &option = m_options->option(i);
        if (option.type() != SheetOptionType::Spacer || option.UserPrompt.isEmpty())
            continue;
        if (!m_pages.isEmpty())
            m_pages.last().end = i;
        m_pages += Page{option.UserPrompt, i, count};
    }
    m_pageBox->setHidden(m_pages.isEmpty());
    if (m_pages.isEmpty())
        m_pages = {{{}, 0, count}};
    m_pageBox->clear();
    for (const Page &page : m_pages)
        m_pageBox->addItem(page.title);
    m_pageBox->setCurrentIndex(qBound(0, m_page, int(m_pages.size()) - 1)); // the long list doesn't forget the page
}

void SheetOptionsWindow::showOptions()
{
    clearOptions();
    showPages();
    auto *editors = new QWidget;
    auto *layout = marginless<QVBoxLayout>(editors);
    layout->setSpacing(0);
    QHash<QString, int> numbers;
    const Page &page = m_pages[m_pageBox->currentIndex()];
    for (int i = page.first; i < page.end; ++i) {
        if (QWidget *editor = makeOptionEditor(m_options->option(i))) {
            const QString kind = editor->objectName();
            editor->setObjectName(u"%1(%2)"_qs.arg(kind).arg(++numbers[kind]));
            layout->addWidget(editor);
        }
    }
    layout->addStretch();
    m_view->setWidget(editors);
    m_view->verticalScrollBar()->setValue(0);

    const bool isChosen = !m_sheetKey.isEmpty();
    const QString problem = isChosen ? m_options->problem : QString();
    m_noOptions->setText(problem.isEmpty() ? u"No options are available."_qs
                                           : u"Options may be missing, as the sheet has an error:\n"_qs + problem);
    m_noOptions->setVisible(isChosen && (m_options->OptionCount() == 0 || !problem.isEmpty()));
    m_reset->setVisible(isChosen);
    for (QAction *tool : {m_saveAs, m_import, m_export})
        tool->setEnabled(isChosen);
    m_delete->setEnabled(m_sheetKey.contains(u':'));
}

void SheetOptionsWindow::browse()
{
    const QString former = m_sheetKey;
    ChooseFolderFile(this, m_folder, m_sheetKey, true);
    if (m_sheetKey != former)
        m_page = 0;
    fillSheetList();
}

void SheetOptionsWindow::saveProfileAs()
{
    TypedValues::store();
    if (const auto key = ::saveProfileAs(m_program.optionSets, m_sheetKey, m_program.prompts())) {
        clearOptions();
        m_sheetKey = *key;
        fillSheetList();
    }
}

void SheetOptionsWindow::deleteProfile()
{
    const QString question = u"Are you sure you want to delete the profile '%1'?"_qs.arg(m_sheets->currentText());
    if (m_program.prompts().ask({question, u"Delete Profile"_qs, u"&Yes"_qs, u"&No"_qs, {}, true}) != Prompts::Answer::Yes)
        return;
    clearOptions();
    if (::deleteProfile(m_program.optionSets, m_sheetKey, m_program.prompts()))
        m_sheetKey.clear();
    fillSheetList();
}

void SheetOptionsWindow::exportProfile()
{
    TypedValues::store();
    ::exportProfile(m_program.optionSets, m_sheetKey, m_program.prompts());
}

void SheetOptionsWindow::importProfile()
{
    TypedValues::store(); // later it would go into what was imported
    ::importProfile(m_program.optionSets, m_sheetKey, m_folder, m_program.prompts());
    fillSheetList();
}

void SheetOptionsWindow::reset()
{
    clearOptions();
    m_options->resetValues();
    showOptions();
}

void SheetOptionsWindow::dropSets()
{
    clearOptions();
    m_program.optionSets.clear();
}

bool SheetOptionsWindow::takeOver()
{
    if (!m_program.optionSets.save()) {
        m_program.prompts().report(Prompts::Severity::Error,
                                   u"The file '%1' can't be written. Your changes aren't saved yet."_qs.arg(
                                       QDir::toNativeSeparators(sheetOptionsFile())));
        return false;
    }
    m_program.config.SheetOptionPages = m_isPaged->isChecked();
    dropSets();
    return true;
}

void SheetOptionsWindow::reject()
{
    dropSets();
    QDialog::reject();
}

void SheetOptionsWindow::closeEvent(QCloseEvent *event)
{
    clearOptions();
    QDialog::reject();
    event->accept();
}
