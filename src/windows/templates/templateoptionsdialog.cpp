#include "templateoptionsdialog.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>

TemplateOptionsDialog::TemplateOptionsDialog(const TemplateOptions &options, QWidget *parent)
    : AnswerDialog(u"frmTemplateOptions"_qs, u"Template Options"_qs, parent),
      m_name(named(u"txtInput(0)"_qs, new QLineEdit(options.ItemName))),
      m_problem(plainLabel(u"You need to fill in a name for the template."_qs)), m_owns(new QCheckBox(u"O&wns"_qs)),
      m_locks(new QCheckBox(u"&Locks"_qs)), m_hides(new QCheckBox(u"&Hides"_qs)),
      m_useAdds(new QCheckBox(u"Use &adds() when possible, instead of creates()"_qs))
{
    m_name->selectAll();
    showAsWrong(*m_problem);
    m_problem->hide();
    auto *form = new QFormLayout;
    form->addRow(u"Template &Name"_qs, m_name);
    form->addRow(QString(), m_problem);
    const auto add = [&](QCheckBox *box, const QString &name, bool isOn, const QString &explanation) {
        box->setObjectName(name);
        box->setChecked(isOn);
        form->addRow(box);
        form->addRow(plainLabel(explanation));
    };
    add(m_owns, u"Check2"_qs, options.ItemOwns,
        u"Owns is required for 'racial' templates where the component traits' costs are included in the cost of the template."_qs);
    add(m_locks, u"Check3"_qs, options.ItemLocks,
        u"Locks prevents the user from changing component traits of the template from within KIV."_qs);
    add(m_hides, u"Check4"_qs, options.ItemHides,
        u"Hides causes KIV to hide the component traits from the user unless they specifically turn on the option to see the hidden "
        "traits."_qs);
    add(m_useAdds, u"Check1"_qs, options.ItemUseAdds,
        u"Using adds() allows for the template to always use the current version of a specified trait, regardless of what was changed, "
        "so long as it exists in the files the user has loaded. Using creates() stores a complete definition of the trait inside the "
        "template, so that it will be used \"as is\", even if the specified item isn't included in the data files the user has "
        "loaded."_qs);
    setContent(form);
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
