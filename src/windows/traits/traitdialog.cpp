#include "traitdialog.h"

#include "desk.h"
#include "dialogprompts.h"
#include "itemtypes.h"
#include "taborder.h"
#include "traitmenu.h"
#include "traitpane.h"

TraitDialog::TraitDialog(Desk &desk, int list, const std::optional<QString> &filter, QWidget *parent)
    : AnswerDialog(u"frmItemDialog"_qs, list == ItemTypes::None ? u"Traits"_qs : traitMenuWord(list), parent),
      m_before(*desk.program.characters.current())
{
    auto *pane = new TraitPane(desk, list, filter, this);
    setLayout(inColumn({{pane, 1}, buttonRow()}));
    setTabOrderAsLaidOut(*this);
    pane->setFocus();
    resize(130 * fontMetrics().averageCharWidth(), 32 * fontMetrics().lineSpacing());
    keepPlace({u"WindowPos"_qs, u"ItemDialog"_qs});
}

void TraitDialog::done(int result)
{
    if (result != Accepted)
        m_before.restore();
    AnswerDialog::done(result);
}

void openTraitDialog(Desk &desk, const QString &what)
{
    if (!desk.program.characters.current())
        return;
    const qsizetype bar = what.indexOf(u'|');
    const int named = TypeFromListWord(QStringView(what).first(bar < 0 ? what.size() : bar).trimmed());
    const int list = named == ItemTypes::Attribute ? int(ItemTypes::None) : named; // attributes have a window of their own
    const std::optional<QString> filter = bar < 0 ? std::nullopt : std::optional(what.sliced(bar + 1).trimmed());
    TraitDialog(desk, list, filter, desk.prompts.parent()).isAccepted();
}
