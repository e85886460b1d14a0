#include "appearancedialog.h"

#include "charactervalues.h"
#include "helpkey.h"
#include "quietfields.h"

#include <QFormLayout>
#include <QLineEdit>

namespace {

struct AppearanceField
{
    int index; ///< of txtInput
    QStringView label;
    QString CharacterValues::*value;
};

constexpr AppearanceField fields[] = {
    {4, u"&Race", &CharacterValues::Race},
    {0, u"&Height", &CharacterValues::Height},
    {1, u"&Weight", &CharacterValues::Weight},
    {2, u"&Age", &CharacterValues::Age},
    {3, u"A&ppearance", &CharacterValues::Appearance},
};

} // namespace

AppearanceDialog::AppearanceDialog(const CharacterValues &values, QWidget *parent)
    : AnswerDialog(u"frmAppearance"_qs, u"Appearance"_qs, parent)
{
    setHelpPage(*this, u"ref_appearancewindow.html"_qs);
    auto *form = new QFormLayout;
    for (const AppearanceField &field : fields) {
        auto *box = named(u"txtInput(%1)"_qs.arg(field.index), new QLineEdit(values.*field.value));
        box->setCursorPosition(0);
        selectWithFocus(*box);
        form->addRow(field.label.toString(), box);
        m_boxes += box;
    }
    setContent(form);
    resize(sizeForText(*this, 70, 1).width(), sizeHint().height());
}

void AppearanceDialog::store(CharacterValues &values) const
{
    for (size_t i = 0; i < std::size(fields); ++i)
        values.*fields[i].value = m_boxes[qsizetype(i)]->text();
}

bool AppearanceDialog::hasLongText() const { return std::ranges::any_of(m_boxes, &QLineEdit::isModified); }
