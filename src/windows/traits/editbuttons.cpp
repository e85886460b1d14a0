#include "editbuttons.h"

#include "answerdialog.h"
#include "config.h"
#include "pictures.h"
#include "stepbuttons.h"

#include <QHBoxLayout>
#include <QToolButton>

EditButtons::EditButtons(QWidget *parent) : QWidget(parent), m_mods(new QToolButton(this))
{
    m_mods->setObjectName(u"btnMods"_qs);
    m_mods->setIcon(picture(u"modifiers"_qs));
    m_mods->setToolTip(u"Modifiers Window"_qs);
    m_mods->setAccessibleName(m_mods->toolTip());
    m_mods->setFocusPolicy(Qt::TabFocus);
    auto *steps = new StepButtons(this);
    steps->setObjectName(u"spnEdit"_qs);

    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->addStretch();
    layout->addWidget(m_mods);
    layout->addWidget(pushButton(u"btnEdit"_qs, u"&Edit"_qs, this, &EditButtons::edit));
    layout->addWidget(steps);
    connect(m_mods, &QToolButton::clicked, this, &EditButtons::editModifiers);
    connect(steps, &StepButtons::stepped, this, &EditButtons::stepped);
}

void EditButtons::showOptions(const Config &config)
{
    const int size = config.BigModsButton ? 32 : 16;
    m_mods->setVisible(config.ModsButton);
    m_mods->setIconSize({size, size});
}
