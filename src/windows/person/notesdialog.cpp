#include "notesdialog.h"

#include "helpkey.h"
#include "richtexteditor.h"

#include <QTabWidget>

NotesDialog::NotesDialog(const QString &description, const QString &notes, Tab first, QWidget *parent)
    : AnswerDialog(u"frmEdit"_qs, u"Edit"_qs, parent), m_tabs(named(u"tabEdit"_qs, new QTabWidget)),
      m_description(new RichTextEditor(u"txtEdit(0)"_qs)), m_notes(new RichTextEditor(u"txtEdit(1)"_qs))
{
    setHelpPage(*this, u"ref_noteswindow.html"_qs);
    m_tabs->addTab(m_description, u"&Description"_qs);
    m_tabs->addTab(m_notes, u"&Notes"_qs);
    m_description->setRichText(description);
    m_notes->setRichText(notes);
    m_tabs->setCurrentIndex(first);
    for (RichTextEditor *editor : {m_description, m_notes})
        editor->box().setAccessibleName(m_tabs->tabText(m_tabs->indexOf(editor)).remove(u'&'));

    setLayout(inColumn({{m_tabs, 1}, buttonRow()}));
    resize(sizeForText(*this, 100, 30));
    keepPlace({u"WindowPos"_qs, u"Notes"_qs});
    m_tabs->currentWidget()->setFocus();
    connect(m_tabs, &QTabWidget::currentChanged, this, [this] { m_tabs->currentWidget()->setFocus(); });
}

QString NotesDialog::description() const { return m_description->richText(); }

QString NotesDialog::notes() const { return m_notes->richText(); }
