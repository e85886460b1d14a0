#include "picklabels.h"

#include "answerdialog.h"
#include "directives/picklimits.h"

#include <QLabel>

PickLabels::PickLabels(const QString &name) : m_have(plainLabel({}, name.arg(0))), m_want(plainLabel({}, name.arg(1)))
{
    setLayout(inColumn({m_have, m_want}));
    layout()->setContentsMargins(0, fontMetrics().lineSpacing(), 0, 0);
}

void PickLabels::showStatus(const PickStatus &status)
{
    for (const auto &[label, text] : {std::pair(m_have, status.have), {m_want, status.want}}) {
        label->setText(text);
        showAsWrong(*label, !status.isMet);
        label->setVisible(status.isShown);
    }
}
