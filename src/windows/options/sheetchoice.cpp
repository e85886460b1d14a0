#include "sheetchoice.h"

#include "answerdialog.h"
#include "folders.h"
#include "sheetchooser.h"
#include "sheetprofiles.h"
#include "texts.h"

#include <QComboBox>
#include <QDir>
#include <QListWidget>

namespace {

QString resolved(const QString &stored) { return ResolveAliasPath(PathKind::Sheets, BareName::InUserFolder, stored); }

const QString browseTip = QStringLiteral("Browse for character sheets and profiles");

} // namespace

SheetChoice SheetChoice::fromStored(const QString &path)
{
    const auto [folder, file] = SplitPath(path);
    return fromStored(folder, file);
}

SheetChoice SheetChoice::fromStored(const QString &folder, const QString &file)
{
    return {folder.isEmpty() ? folders().sheets : folderPath(resolved(folder)), file};
}

QString SheetChoice::storedFolder() const { return MakeAliasPath(PathKind::Sheets, folder); }

QString SheetChoice::storedPath(const QString &before) const
{
    const SheetChoice old = fromStored(before);
    const bool isSame = old.folder == folder && old.file == file;
    return isSame ? before : MakeAliasPath(PathKind::Sheets, path());
}

SheetBox::SheetBox(Kind kind, const QString &boxName, const QString &buttonName)
    : m_kind(kind), m_box(named(boxName, new QComboBox))
{
    m_box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    QPushButton *browse = pushButton(buttonName, u"Browse..."_qs, this, [this] {
        SheetChoice chosen = m_choice;
        if (ChooseFolderFile(window(), chosen.folder, chosen.file, m_kind == ForPrinting))
            setChoice(chosen);
    });
    browse->setToolTip(browseTip);
    setLayout(marginless(inRow({{m_box, 1}, browse})));
    setFocusProxy(m_box);

    connect(m_box, &QComboBox::textActivated, this, [this](const QString &file) { setChoice({m_choice.folder, file}); });
}

void SheetBox::setChoice(const SheetChoice &choice)
{
    m_choice = choice;
    m_box->clear();
    if (m_kind == ForQuickView) {
        m_box->addItem({});
        m_box->setItemData(0, u"The built-in pages"_qs, Qt::ToolTipRole);
        m_box->setItemData(0, u"The built-in pages"_qs, Qt::AccessibleTextRole);
    }
    QStringList sheets = sheetsIn(choice.folder);
    if ((m_kind == ForPrinting || !choice.file.isEmpty()) && !sheets.contains(choice.file, Qt::CaseInsensitive))
        sheets.prepend(choice.file);
    m_box->addItems(sheets);
    m_box->setCurrentIndex(m_box->findText(choice.file, Qt::MatchFixedString)); // in any letter case
    m_box->setToolTip(choice.file.isEmpty() ? QString() : plainTip(QDir::toNativeSeparators(choice.folder)));
}

AlternativeSheets::AlternativeSheets(const SheetBox &main, const QString &listName, const QString &addName,
                                     const QString &removeName)
    : m_main(main), m_list(named(listName, new QListWidget))
{
    m_list->setFixedHeight(m_list->fontMetrics().lineSpacing() * 5);
    QPushButton *add = pushButton(addName, u"Add..."_qs, this, &AlternativeSheets::add);
    add->setToolTip(browseTip);
    QPushButton *remove = pushButton(removeName, u"Remove"_qs, this, &AlternativeSheets::remove);
    remove->setToolTip(u"Remove current alternative sheet"_qs);
    setLayout(marginless(inRow({{m_list, 1}, inColumn({add, remove, spring})})));
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    setFocusProxy(m_list);
}

void AlternativeSheets::setPaths(const QStringList &paths)
{
    m_paths = paths;
    m_list->clear();
    for (int i = 0; i < paths.size(); ++i) {
        if (paths[i].isEmpty())
            continue;
        auto *entry = new QListWidgetItem(SplitPath(paths[i]).fileName, m_list);
        entry->setData(Qt::UserRole, i);
        entry->setToolTip(plainTip(paths[i]));
    }
}

void AlternativeSheets::add()
{
    SheetChoice chosen = m_main.choice();
    if (!ChooseFolderFile(window(), chosen.folder, chosen.file, true))
        return;
    if (!equalsNoCase(chosen.path(), m_main.choice().path()) && !m_paths.contains(chosen.path(), Qt::CaseInsensitive))
        setPaths(m_paths + QStringList{chosen.path()});
}

void AlternativeSheets::remove()
{
    const QList<QListWidgetItem *> selected = m_list->selectedItems();
    if (selected.isEmpty())
        return;
    QStringList paths = m_paths;
    paths.removeAt(selected.first()->data(Qt::UserRole).toInt());
    setPaths(paths);
}
