#include "traitsbar.h"

#include "answerdialog.h"
#include "libraryrows.h"
#include "program.h"
#include "traitinformation.h"
#include "traitlist.h"

#include <QHeaderView>
#include <QLabel>
#include <QStyle>
#include <QToolButton>

TraitsBar::TraitsBar(Program &program, QWidget *parent) : QWidget(parent), m_program(program), m_list(new TraitList(this))
{
    setObjectName(u"vseTraits"_qs);
    auto *hint = named(u"Label2"_qs, new QLabel(u"Click the + or - symbols to expand or collapse trait lists."_qs, this));
    hint->setWordWrap(true);
    auto *close = named(u"btnClose"_qs, new QToolButton(this));
    close->setIcon(style()->standardIcon(QStyle::SP_TitleBarCloseButton));
    close->setAutoRaise(true);
    close->setToolTip(u"Hide Traits Bar"_qs);
    close->setAccessibleName(close->toolTip());
    connect(close, &QToolButton::clicked, this, &TraitsBar::closed);
    setNames(*m_list, u"flxTraits"_qs, u"Traits"_qs);
    m_list->setDraggable(true);
    m_list->setIndentation(m_list->indentation() / 2);

    setLayout(marginless(inColumn({inRow({{hint, 1}, {close, 0, Qt::AlignTop}}), {m_list, 1}})));

    connect(m_list, &TraitList::selectedKeysChanged, this, &TraitsBar::tell);
    connect(&program.characters, &OpenCharacters::libraryChanged, this, &TraitsBar::fill);
    fill();
}

void TraitsBar::fill()
{
    m_list->showRows(allLibraryRows(m_program.library));
    m_list->header()->setSectionResizeMode(m_list->rows()->nameColumn + 1, QHeaderView::Stretch); // names need all there is
}

void TraitsBar::tell()
{
    constexpr qsizetype most = 100; // nobody reads on
    QStringList texts;
    for (const QString &key : m_list->selectedKeys().mid(0, most)) {
        if (const clsSystemItem *item = m_program.library->Items.item(key))
            texts += ReturnViewInfoText(*item);
    }
    m_program.information.setText(viewInfo(texts));
}
