#include "editbuttons.h"

#include "answerdialog.h"
#include "config.h"
#include "stepbuttons.h"

#include <QToolButton>

EditButtons::EditButtons(QWidget *parent)
    : QWidget(parent), m_mods(pictureButton(u"btnMods"_qs, u"modifiers"_qs, u"Modifiers Window"_qs, this))
{
    auto *steps = new StepButtons(this);
    QPushButton *edit = pushButton(u"btnEdit"_qs, u"&Edit"_qs, this, &EditButtons::edit);
    edit->setFocusPolicy(Qt::TabFocus); // the list goes on with what is selected

    setLayout(marginless(inRow({spring, m_mods, edit, steps})));
    connect(m_mods, &QToolButton::clicked, this, &EditButtons::editModifiers);
    connect(steps, &StepButtons::stepped, this, &EditButtons::stepped);
}

void EditButtons::showOptions(const Config &config)
{
    const int size = config.BigModsButton ? 32 : 16;
    m_mods->setVisible(config.ModsButton);
    m_mods->setIconSize({size, size});
}
