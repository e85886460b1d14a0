#include "exportdialog.h"

#include "folders.h"
#include "prompts.h"
#include "quietfields.h"
#include "sheetprofiles.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QToolButton>

namespace {

constexpr struct
{
    QStringView caption;
    QStringView format;
} formats[] = {
    {u"Plain Text (.TXT)", u"TXT"},
    {u"Rich Text Format (.RTF)", u"RTF"},
    {u"Simple HTML (.HTM)", u"HTM"},
    {u"Dynamic HTML (.HTML)", u"HTML"},
};

} // namespace

ExportDialog::ExportDialog(const QString &lastFilter, const QString &sheetFolder, Prompts &prompts, QWidget *parent)
    : AnswerDialog(u"frmExport"_qs, u"Export Options"_qs, parent), m_prompts(prompts), m_sheetFolder(sheetFolder),
      m_filters(named(u"cmbInput"_qs, new QComboBox)),
      m_isCustom(named(u"chkCustom"_qs, new QCheckBox(u"Custom file format"_qs))),
      m_extension(named(u"txtExtension"_qs, new QLineEdit(u".TXT"_qs))),
      m_hasXml(named(u"chkXML"_qs, new QCheckBox(u"Export XML file"_qs)))
{
    auto *filterFrame = new QGroupBox(u"Character Sheet for Export..."_qs);
    m_filters->setAccessibleName(u"Character Sheet for Export"_qs);
    auto *browseButton = named(u"btnCharacterSheet"_qs, new QToolButton);
    browseButton->setText(u"..."_qs);
    browseButton->setToolTip(u"Browse for Character Sheet"_qs);
    browseButton->setAccessibleName(browseButton->toolTip());
    filterFrame->setLayout(inRow({{m_filters, 1}, browseButton}));

    auto *formatFrame = new QGroupBox(u"Output Format..."_qs);
    auto *formatColumn = new QVBoxLayout(formatFrame);
    for (const auto &format : formats) {
        auto *box = named(u"chkFormat(%1)"_qs.arg(m_formats.size()), new QCheckBox(format.caption.toString()));
        formatColumn->addWidget(box);
        m_formats += box;
    }

    auto *customFrame = new QGroupBox(u"Custom..."_qs);
    selectWithFocus(*m_extension);
    m_extension->setMaximumWidth(fontMetrics().averageCharWidth() * 12);
    QLabel *extensionLabel = labelFor(m_extension, u"File extension"_qs);
    m_extension->setAccessibleName(extensionLabel->text());
    auto *customGrid = new QGridLayout(customFrame);
    customGrid->addWidget(m_isCustom, 0, 0);
    customGrid->addWidget(extensionLabel, 0, 1, Qt::AlignRight);
    customGrid->addWidget(m_extension, 0, 2);
    customGrid->addWidget(plainLabel(u"This output is generated using the .TXT export for the sheet selected, but the file "
                                     "name is changed to use the extension specified here."_qs,
                                     u"Label2"_qs),
                          1, 0, 1, 3);

    auto *xmlFrame = new QGroupBox(u"XML..."_qs);
    xmlFrame->setLayout(inColumn({m_hasXml,
                                  plainLabel(u"XML output is not based on the character sheet export filter. It is simply an XML "
                                             "version of the saved character file information, using XML tags instead of KIV's "
                                             "tagged format."_qs,
                                             u"Label1"_qs)}));

    auto *grid = new QGridLayout(this);
    int row = 0;
    for (QGroupBox *frame : {filterFrame, formatFrame, customFrame, xmlFrame})
        grid->addWidget(frame, row++, 0);
    grid->addLayout(buttonColumn(), 0, 1, row, 1);
    grid->setColumnMinimumWidth(0, fontMetrics().averageCharWidth() * 60);
    layout()->setSizeConstraint(QLayout::SetFixedSize);

    // Also when the program selects a filter or fills in the extension.
    connect(m_filters, &QComboBox::currentTextChanged, this, &ExportDialog::selectFilter);
    connect(m_extension, &QLineEdit::textChanged, m_isCustom, [this] { m_isCustom->setChecked(true); });
    connect(browseButton, &QToolButton::clicked, this, &ExportDialog::browse);

    const auto [folder, file] = SplitPath(lastFilter);
    m_folder = folder.isEmpty() ? folders().sheets : folder;
    m_file = file;
    showFilters();
    if (!m_file.isEmpty())
        return;
    for (const QString &usual : {u"export filter.qce"_qs, u"text.qce"_qs, m_filters->itemText(0)}) {
        if (const int position = m_filters->findText(usual, Qt::MatchFixedString); position >= 0 && m_file.isEmpty())
            m_filters->setCurrentIndex(position);
    }
}

/// Those in the folder of the chosen one. It stays chosen when it isn't among them.
void ExportDialog::showFilters()
{
    const QString chosen = m_file;
    {
        const QSignalBlocker silence(m_filters);
        m_filters->clear();
        m_filters->addItems(sheetsAndProfiles(m_folder, u"*.qce"_qs));
        m_filters->setCurrentIndex(-1);
    }
    m_filters->setPlaceholderText(chosen);
    m_filters->setToolTip(plainTip(m_folder));
    m_filters->setCurrentIndex(m_filters->findText(chosen, Qt::MatchFixedString));
}

void ExportDialog::selectFilter(const QString &file)
{
    if (file.isEmpty())
        return;
    m_file = file;
    if (const auto extension = extensionInName(file)) {
        m_extension->setText(*extension);
        m_isCustom->setChecked(true);
    }
}

void ExportDialog::browse()
{
    const QString chosen = m_prompts.pickFile({.title = u"Select Export Filter"_qs,
                                               .folder = m_sheetFolder,
                                               .filters = {u"Export Filters (*.qce)"_qs, u"All Files (*.*)"_qs}});
    if (chosen.isEmpty())
        return;
    const auto [folder, file] = SplitPath(chosen);
    m_folder = folder;
    m_file = file;
    showFilters();
}

ExportOrder ExportDialog::order() const
{
    ExportOrder order;
    order.sheet = m_folder + m_file;
    for (int i = 0; i < m_formats.size(); ++i) {
        if (m_formats[i]->isChecked())
            order.formats += formats[i].format.toString();
    }
    order.isCustom = m_isCustom->isChecked();
    order.extension = m_extension->text();
    order.hasXml = m_hasXml->isChecked();
    return order;
}

bool ExportDialog::takeOver()
{
    const QString problem = order().problem();
    if (!problem.isEmpty())
        m_prompts.report(Prompts::Severity::Warning, problem);
    return problem.isEmpty();
}
