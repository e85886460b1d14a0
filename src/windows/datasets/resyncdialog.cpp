#include "resyncdialog.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>

ResyncDialog::ResyncDialog(QWidget *parent) : AnswerDialog(u"frmResyncOptions"_qs, u"Resynchronize"_qs, parent)
{
    auto *frame = new QGroupBox;
    auto *boxes = new QGridLayout(frame);
    std::array<int, 2> rows{};
    for (size_t i = 0; i < resyncPartCount; ++i) {
        m_parts[i] = named(u"chkOption(%1)"_qs.arg(i), new QCheckBox(resyncParts[i].name.toString()));
        m_parts[i]->setChecked(resyncParts[i].isUsual);
        const int column = resyncParts[i].itemType != 0; // tables at the left, traits at the right
        if (resyncParts[i].name == u"Body")
            ++rows[0]; // apart from the tables
        boxes->addWidget(m_parts[i], rows[size_t(column)]++, column);
    }

    const auto allButton = [this](const QString &text, const QString &name, bool isChecked) {
        return pushButton(name, text, this, [this, isChecked] {
            for (QCheckBox *box : m_parts)
                box->setChecked(isChecked);
        });
    };
    setContent(
        inColumn({plainLabel(u"Select the character areas that you'd like to resynchronize."_qs),
                  {frame, 1},
                  plainLabel(u"It is strongly recommended that you resync only the areas that you're sure need to be updated. "
                             "Resyncing can be very destructive to customized traits."_qs),
                  plainLabel(u"If you select none of the options above, but still click OK, your character will have the bonuses "
                             "from all traits rebuilt based on the traits existing on the character. The character will then be "
                             "recalculated."_qs)}),
        {allButton(u"Select &All"_qs, u"btnSelectAll"_qs, true), allButton(u"C&lear All"_qs, u"btnClearAll"_qs, false)});
    resize(sizeForText(*this, 80, 31));
    m_okay->setFocus();
}

ResyncChoice ResyncDialog::choice() const
{
    ResyncChoice choice;
    for (size_t i = 0; i < resyncPartCount; ++i)
        choice[i] = m_parts[i]->isChecked();
    return choice;
}
