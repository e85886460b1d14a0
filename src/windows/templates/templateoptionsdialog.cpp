#include "templateoptionsdialog.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>

TemplateOptionsDialog::TemplateOptionsDialog(const TemplateOptions &options, QWidget *parent)
    : AnswerDialog(u"frmTemplateOptions"_qs, tr("Template Options"), parent)
    , m_name(new QLineEdit(options.ItemName))
    , m_problem(plainLabel(tr("You need to fill in a name for the template.")))
    , m_owns(new QCheckBox(tr("O&wns")))
    , m_locks(new QCheckBox(tr("&Locks")))
    , m_hides(new QCheckBox(tr("&Hides")))
    , m_useAdds(new QCheckBox(tr("Use &adds() when possible, instead of creates()")))
{
    m_name->setObjectName(u"txtInput(0)"_qs);
    m_name->selectAll();
    showAsWrong(*m_problem);
    m_problem->hide();
    auto *form = new QFormLayout;
    form->addRow(tr("Template &Name"), m_name);
    form->addRow(QString(), m_problem);
    const auto add = [&](QCheckBox *box, const QString &name, bool isOn, const QString &explanation) {
        box->setObjectName(name);
        box->setChecked(isOn);
        form->addRow(box);
        form->addRow(plainLabel(explanation));
    };
    add(m_owns, u"Check2"_qs, options.ItemOwns,
        tr("Owns is required for 'racial' templates where the component traits' costs are included in the cost of the template."));
    add(m_locks, u"Check3"_qs, options.ItemLocks,
        tr("Locks prevents the user from changing component traits of the template from within KIV."));
    add(m_hides, u"Check4"_qs, options.ItemHides,
        tr("Hides causes KIV to hide the component traits from the user unless they specifically turn on the option to see the hidden "
           "traits."));
    add(m_useAdds, u"Check1"_qs, options.ItemUseAdds,
        tr("Using adds() allows for the template to always use the current version of a specified trait, regardless of what was changed, "
           "so long as it exists in the files the user has loaded. Using creates() stores a complete definition of the trait inside the "
           "template, so that it will be used \"as is\", even if the specified item isn't included in the data files the user has "
           "loaded."));
    auto *layout = new QHBoxLayout(this);
    layout->addLayout(form, 1);
    layout->addLayout(buttonColumn());
    resize(sizeForText(*this, 90, 26));
}

TemplateOptions TemplateOptionsDialog::options() const
{
    return {m_name->text().trimmed(), m_owns->isChecked(), m_locks->isChecked(), m_hides->isChecked(), m_useAdds->isChecked()};
}

bool TemplateOptionsDialog::takeOver()
{
    if (!m_name->text().trimmed().isEmpty())
        return true;
    m_problem->show();
    m_name->setFocus();
    return false;
}
