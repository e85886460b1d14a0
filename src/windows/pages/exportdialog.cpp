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
#include <QPushButton>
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

/// Selects its text whenever it gets the focus, also by a click.
class ExtensionBox : public QLineEdit
{
public:
    using QLineEdit::QLineEdit;

protected:
    void focusInEvent(QFocusEvent *event) override
    {
        QLineEdit::focusInEvent(event);
        QMetaObject::invokeMethod(this, &QLineEdit::selectAll, Qt::QueuedConnection);
    }
};

} // namespace

ExportDialog::ExportDialog(const QString &lastFilter, const QString &sheetFolder, Prompts &prompts, QWidget *parent)
    : AnswerDialog(u"frmExport"_qs, u"Export Options"_qs, parent), m_prompts(prompts), m_sheetFolder(sheetFolder),
      cmbInput(new QComboBox), chkCustom(new QCheckBox(u"Custom file format"_qs)),
      txtExtension(new ExtensionBox(u".TXT"_qs)), chkXML(new QCheckBox(u"Export XML file"_qs))
{
    auto *Frame2 = new QGroupBox(u"Character Sheet for Export..."_qs);
    cmbInput->setObjectName(u"cmbInput"_qs);
    keepFromWheel(*cmbInput);
    cmbInput->setAccessibleName(u"Character Sheet for Export"_qs);
    auto *btnCharacterSheet = new QToolButton;
    btnCharacterSheet->setObjectName(u"btnCharacterSheet"_qs);
    btnCharacterSheet->setText(u"..."_qs);
    btnCharacterSheet->setToolTip(u"Browse for Character Sheet"_qs);
    btnCharacterSheet->setAccessibleName(btnCharacterSheet->toolTip());
    auto *filterRow = new QHBoxLayout(Frame2);
    filterRow->addWidget(cmbInput, 1);
    filterRow->addWidget(btnCharacterSheet);

    auto *Frame1 = new QGroupBox(u"Output Format..."_qs);
    auto *formatColumn = new QVBoxLayout(Frame1);
    for (const auto &format : formats) {
        auto *box = new QCheckBox(format.caption.toString());
        box->setObjectName(u"chkFormat(%1)"_qs.arg(chkFormat.size()));
        formatColumn->addWidget(box);
        chkFormat += box;
    }

    auto *Frame4 = new QGroupBox(u"Custom..."_qs);
    chkCustom->setObjectName(u"chkCustom"_qs);
    txtExtension->setObjectName(u"txtExtension"_qs);
    txtExtension->setMaximumWidth(fontMetrics().averageCharWidth() * 12);
    auto *Label3 = new QLabel(u"File extension"_qs);
    Label3->setBuddy(txtExtension);
    txtExtension->setAccessibleName(Label3->text());
    auto *customGrid = new QGridLayout(Frame4);
    customGrid->addWidget(chkCustom, 0, 0);
    customGrid->addWidget(Label3, 0, 1, Qt::AlignRight);
    customGrid->addWidget(txtExtension, 0, 2);
    customGrid->addWidget(plainLabel(u"This output is generated using the .TXT export for the sheet selected, but the file "
                                     "name is changed to use the extension specified here."_qs, u"Label2"_qs), 1, 0, 1, 3);

    auto *Frame3 = new QGroupBox(u"XML..."_qs);
    chkXML->setObjectName(u"chkXML"_qs);
    auto *xmlColumn = new QVBoxLayout(Frame3);
    xmlColumn->addWidget(chkXML);
    xmlColumn->addWidget(plainLabel(u"XML output is not based on the character sheet export filter. It is simply an XML "
                                    "version of the saved character file information, using XML tags instead of KIV's "
                                    "tagged format."_qs, u"Label1"_qs));

    auto *grid = new QGridLayout(this);
    int row = 0;
    for (QGroupBox *frame : {Frame2, Frame1, Frame4, Frame3})
        grid->addWidget(frame, row++, 0);
    grid->addLayout(buttonColumn(), 0, 1, row, 1);
    grid->setColumnMinimumWidth(0, fontMetrics().averageCharWidth() * 60);
    layout()->setSizeConstraint(QLayout::SetFixedSize);

    // Also when the program selects a filter or fills in the extension.
    connect(cmbInput, &QComboBox::currentTextChanged, this, &ExportDialog::selectFilter);
    connect(txtExtension, &QLineEdit::textChanged, chkCustom, [this] { chkCustom->setChecked(true); });
    connect(btnCharacterSheet, &QToolButton::clicked, this, &ExportDialog::browse);

    const auto [folder, file] = SplitPath(lastFilter);
    m_folder = folder.isEmpty() ? folders().sheets : folder;
    m_file = file;
    showFilters();
    if (!m_file.isEmpty())
        return;
    for (const QString &usual : {u"export filter.qce"_qs, u"text.qce"_qs, cmbInput->itemText(0)}) {
        if (const int position = cmbInput->findText(usual, Qt::MatchFixedString); position >= 0 && m_file.isEmpty())
            cmbInput->setCurrentIndex(position);
    }
}

/// Those in the folder of the chosen one. It stays chosen when it isn't among them.
void ExportDialog::showFilters()
{
    const QString chosen = m_file;
    {
        const QSignalBlocker silence(cmbInput);
        cmbInput->clear();
        cmbInput->addItems(sheetsAndProfiles(m_folder, u"*.qce"_qs));
        cmbInput->setCurrentIndex(-1);
    }
    cmbInput->setPlaceholderText(chosen);
    cmbInput->setToolTip(m_folder.toHtmlEscaped());
    cmbInput->setCurrentIndex(cmbInput->findText(chosen, Qt::MatchFixedString));
}

void ExportDialog::selectFilter(const QString &file)
{
    if (file.isEmpty())
        return;
    m_file = file;
    if (const auto extension = extensionInName(file)) {
        txtExtension->setText(*extension);
        chkCustom->setChecked(true);
    }
}

void ExportDialog::browse()
{
    Prompts::FileQuestion question;
    question.title = u"Select Export Filter"_qs;
    question.folder = m_sheetFolder;
    question.filters = {u"Export Filters (*.qce)"_qs, u"All Files (*.*)"_qs};
    const QStringList files = m_prompts.pickFiles(question);
    if (files.isEmpty())
        return;
    const auto [folder, file] = SplitPath(files.first());
    m_folder = folder;
    m_file = file;
    showFilters();
}

ExportOrder ExportDialog::order() const
{
    ExportOrder order;
    order.sheet = m_folder + m_file;
    for (int i = 0; i < chkFormat.size(); ++i) {
        if (chkFormat[i]->isChecked())
            order.formats += formats[i].format.toString();
    }
    order.isCustom = chkCustom->isChecked();
    order.extension = txtExtension->text();
    order.hasXml = chkXML->isChecked();
    return order;
}

bool ExportDialog::takeOver()
{
    const QString problem = order().problem();
    if (!problem.isEmpty())
        m_prompts.report(Prompts::Severity::Warning, problem);
    return problem.isEmpty();
}
