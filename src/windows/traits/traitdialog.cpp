#include "traitdialog.h"

#include "answerdialog.h"
#include "desk.h"
#include "dialogprompts.h"
#include "itemtypes.h"
#include "taborder.h"
#include "traitmenu.h"
#include "traitpane.h"
#include "windowplace.h"

#include <QDialogButtonBox>
#include <QPushButton>
#include <QVBoxLayout>

static const WindowPlace place{u"WindowPos"_qs, u"ItemDialog"_qs};

TraitDialog::TraitDialog(Desk &desk, int list, const std::optional<QString> &filter, QWidget *parent)
    : QDialog(parent), m_before(*desk.program.characters.current())
{
    setObjectName(u"frmItemDialog"_qs);
    setWindowTitle(list == ItemTypes::None ? u"Traits"_qs : traitMenuWord(list));
    auto *pane = new TraitPane(desk, list, filter, this);
    QDialogButtonBox *buttons = okayAndCancel(*this);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(pane, 1);
    layout->addWidget(buttons);
    setTabOrderAsLaidOut(*this);
    pane->setFocus();
    resize(130 * fontMetrics().averageCharWidth(), 32 * fontMetrics().lineSpacing());
    place.restore(*this);
}

void TraitDialog::done(int result)
{
    place.save(*this);
    if (result != Accepted)
        m_before.restore();
    QDialog::done(result);
}

void openTraitDialog(Desk &desk, const QString &what)
{
    if (!desk.program.characters.current())
        return;
    const qsizetype bar = what.indexOf(u'|');
    const int named = TypeFromListWord(QStringView(what).first(bar < 0 ? what.size() : bar).trimmed());
    const int list = named == ItemTypes::Attribute ? int(ItemTypes::None) : named; // attributes have a window of their own
    const std::optional<QString> filter = bar < 0 ? std::nullopt : std::optional(what.sliced(bar + 1).trimmed());
    TraitDialog(desk, list, filter, desk.prompts.parent()).exec();
}
