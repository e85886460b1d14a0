#include "attributespane.h"

#include "answerdialog.h"
#include "characterlist.h"
#include "descriptionpane.h"
#include "desk.h"
#include "editbuttons.h"
#include "taborder.h"

#include <QCheckBox>
#include <QTabWidget>

AttributesPane::AttributesPane(Desk &desk, QWidget *parent)
    : QWidget(parent), m_desk(desk), m_tabs(new QTabWidget(this)),
      m_inPlay(named(u"chkInPlay"_qs, new QCheckBox(u"Character &In Play"_qs, this))), m_buttons(new EditButtons(this)),
      m_description(new DescriptionPane(this))
{
    m_inPlay->setToolTip(u"What you bought keeps its cost; further levels cost more."_qs);
    for (const auto &[list, title] : {std::pair{0, u"Main Attributes"_qs}, {int(ItemTypes::Attribute), u"All Attributes"_qs}}) {
        auto *attributes = new CharacterList(desk, list, m_tabs);
        connect(attributes, &CharacterList::described, m_description, &DescriptionPane::showDescriptions);
        m_tabs->addTab(attributes, title);
    }
    setFocusProxy(current());

    setLayout(inColumn({{m_tabs, 1}, inRow({m_inPlay, {m_buttons, 1}}), m_description}));
    setTabOrderAsLaidOut(*this);

    connect(m_tabs, &QTabWidget::currentChanged, this, [this] {
        setFocusProxy(current());
        current()->tell();
    });
    connect(m_buttons, &EditButtons::edit, this, [this] { current()->edit(); });
    connect(m_buttons, &EditButtons::editModifiers, this, [this] { current()->editModifiers(); });
    connect(m_buttons, &EditButtons::stepped, this, [this](int by) { current()->step(by); });
    connect(m_description, &DescriptionPane::turned, this, [this](bool open) {
        m_desk.program.config.ViewDesc[ItemTypes::Attribute] = open;
        if (open)
            current()->selectFramed();
    });
    connect(m_inPlay, &QCheckBox::clicked, this, [this](bool inPlay) {
        if (KIVCharacter *character = m_desk.program.characters.current())
            character->setInPlay(inPlay);
    });
    connect(&desk.program.refresh, &Refresh::due, this, &AttributesPane::showOptions);
    showOptions({.everything = true});
}

CharacterList *AttributesPane::current() const { return static_cast<CharacterList *>(m_tabs->currentWidget()); }

void AttributesPane::showOptions(const Refresh::Due &due)
{
    const Config &config = m_desk.program.config;
    const KIVCharacter *character = m_desk.program.characters.current();
    m_inPlay->setChecked(character && character->InPlay());
    m_inPlay->setEnabled(character);
    if (!due.everything)
        return;
    m_inPlay->setVisible(config.UseCharInPlay);
    m_buttons->showOptions(config);
    m_description->setOpen(config.ViewDesc[ItemTypes::Attribute]);
}
