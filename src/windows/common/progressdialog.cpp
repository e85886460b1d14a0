#include "progressdialog.h"

#include "answerdialog.h"
#include "dialogprompts.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QLabel>
#include <QProgressBar>

#include <optional>

namespace {
constexpr int quietTime = 1000; // ms
constexpr int paintInterval = 50;
}

ProgressDialog::ProgressDialog(const QString &title, QWidget *parent)
    : QDialog(parent), m_text(plainLabel({})), m_bar(new QProgressBar)
{
    setObjectName(u"progress"_qs);
    setWindowTitle(title);
    setWindowModality(Qt::ApplicationModal);
    m_bar->setRange(0, 1000);
    m_bar->setAccessibleName(title);
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::rejected, this, &ProgressDialog::reject);
    setLayout(inColumn({m_text, m_bar, buttons}));
    setMinimumWidth(sizeForText(*this, 60, 1).width());
}

void ProgressDialog::showStep(double done, const QString &text)
{
    m_text->setText(text);
    m_bar->setValue(qRound(done * m_bar->maximum()));
}

ShownProgress::ShownProgress(const QString &title, DialogPrompts &prompts) : m_title(title), m_text(title), m_prompts(prompts)
{
    m_sinceStart.start();
    m_sinceShown.start();
    if (m_prompts.showStatus)
        m_prompts.showStatus(title);
    if (QWidget *asking = m_prompts.parent())
        asking->installEventFilter(this);
}

ShownProgress::~ShownProgress()
{
    if (m_prompts.showStatus)
        m_prompts.showStatus({});
}

bool ShownProgress::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::WindowUnblocked) // a question was answered
        m_sinceStart.start();
    return false;
}

bool ShownProgress::update(double done, const QString &text)
{
    const bool isNewText = !text.isEmpty() && text != m_text;
    if (isNewText)
        m_text = text;
    if (m_sinceShown.elapsed() < paintInterval && !(isNewText && m_dialog))
        return !m_dialog || !m_dialog->isStopped();
    m_sinceShown.start();
    if (m_prompts.showStatus)
        m_prompts.showStatus(m_text);
    if (!m_dialog && done < 1 && m_sinceStart.elapsed() > quietTime) { // one that only flashes would take the keyboard along
        m_dialog = std::make_unique<ProgressDialog>(m_title, m_prompts.parent());
        m_dialog->show();
    }
    if (!m_dialog)
        return true;
    m_dialog->showStep(done, m_text);
    std::optional<Refresh::Hold> hold;
    if (m_prompts.refresh)
        hold.emplace(*m_prompts.refresh);
    QApplication::processEvents();
    return !m_dialog->isStopped();
}
