#include "traitfilterdialog.h"

#include "categorybox.h"
#include "categoryfilter.h"
#include "checklist.h"
#include "program.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>

/// Those of the filter may be other characters'.
static QStringList categoriesOf(const Program &program, int list, const CategoryFilter &filter)
{
    QStringList names = categoryNames(program.characters.current(), *program.library, list);
    for (const QString &chosen : filter.categories()) {
        if (!chosen.isEmpty() && !names.contains(chosen, Qt::CaseInsensitive))
            names += chosen;
    }
    return names;
}

TraitFilterDialog::TraitFilterDialog(Program &program, int list, QWidget *parent)
    : AnswerDialog(u"frmTraitFilter"_qs, u"Trait Display Filter"_qs, parent), m_program(program), m_list(list),
      m_use(named(u"chkUseFilter"_qs, new QCheckBox(u"&Use this filter"_qs, this))), m_includes(new QComboBox(this)),
      m_match(new QComboBox(this)), m_categories(new CheckList(this))
{
    setNames(*m_includes, u"cmbInclude"_qs, u"Include or exclude"_qs);
    m_includes->addItems({u"Include"_qs, u"Exclude"_qs});
    setNames(*m_match, u"cmbMatch"_qs, u"How many of the categories"_qs);
    m_match->addItems({u"any"_qs, u"all"_qs, u"none"_qs});
    setNames(*m_categories, u"lstCategories"_qs, u"Categories"_qs);

    const CategoryFilter filter(program.config.CustomFilter[list]);
    m_use->setChecked(program.config.UseCustomFilter[list]);
    m_includes->setCurrentIndex(filter.excludes());
    m_match->setCurrentIndex(int(filter.match()));
    QList<CheckRow> rows;
    for (const QString &category : categoriesOf(program, list, filter))
        rows += CheckRow{{category}, filter.categories().contains(category, Qt::CaseInsensitive)};
    m_categories->setRows(rows);
    connect(m_categories, &CheckList::checkChanged, this, [this] { m_use->setChecked(!m_categories->checkedRows().isEmpty()); });

    auto *sentence = inRow(
        {m_includes, new QLabel(u"traits that have"_qs, this), m_match, new QLabel(u"of these categories:"_qs, this), spring});

    setLayout(inColumn({m_use, sentence, {m_categories, 1}, buttonRow()}));
    m_categories->setFocus();
}

/// Without a category there is no filter.
bool TraitFilterDialog::takeOver()
{
    QStringList ticked;
    for (const int row : m_categories->checkedRows())
        ticked += m_categories->checkRows()[row].fields.first();
    const size_t list = size_t(m_list);
    Config &config = m_program.config;
    const QString former = config.CustomFilter[list];
    const bool isUsed = m_use->isChecked() && !ticked.isEmpty();
    config.CustomFilter[list] = ticked.isEmpty()
        ? QString()
        : CategoryFilter::text(CategoryFilter::Match(m_match->currentIndex()), m_includes->currentIndex() == 1, ticked);
    config.UseCustomFilter[list] = isUsed;
    if (isUsed)
        config.CatFilter[list] = config.CustomFilter[list];
    else if (config.CatFilter[list] == former)
        config.CatFilter[list] = CategoryFilter::all;
    return true;
}
