#pragma once

#include "templaterecord.h"

#include <QTimer>
#include <QWidget>

class EntryBlock;
class QCheckBox;
class QLabel;
class QLayout;
class QLineEdit;
class QPlainTextEdit;
class QSplitter;
class QVBoxLayout;
class SelectionBlock;
class TraitList;
struct Desk;

/// Puts a template together from traits of the library, without the language of data files.
class TemplateBuilder : public QWidget
{
public:
    explicit TemplateBuilder(Desk &desk, QWidget *parent = nullptr);
    ~TemplateBuilder() override;

    /// Asks before a changed template is lost. False when the user wants to keep it.
    bool mayDiscard();
    /// Closes without asking.
    void discard();

protected:
    void showEvent(QShowEvent *event) override;
    void closeEvent(QCloseEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    /// In the order in which they stand below each other.
    enum Block { Gives, Needs, Sets, Adds, Creates, BlockCount };

    QWidget *makeToolbar();
    QWidget *makeBasics();
    QWidget *makeDescription();
    QWidget *makeContent();
    QWidget *makeSelections();
    QWidget *makeBlock(Block number);
    void completeNeeds(QLayout &section);
    void reorderNeeds();
    void addTraits(EntryBlock &block, const QStringList &keys) const;
    void addSelection(const SelectionRecord &selection = {});
    void numberSelections();
    void fillLibrary();
    void showMenu(const QPoint &where);
    void chooseCategories();

    TemplateRecord record() const;
    void fill(const TemplateRecord &record);
    void begin(const QString &name);
    void changed();
    void keepDraft() const;
    bool save();

    Desk &m_desk;
    TraitList *m_traits;
    QSplitter *m_panes = nullptr;
    QLabel *m_help;
    QLabel *m_needsText;
    QList<QLineEdit *> m_fields; ///< in the order of basicFields
    QLineEdit *m_categories = nullptr;
    QPlainTextEdit *m_description = nullptr;
    QCheckBox *m_owns = nullptr;
    QCheckBox *m_locks = nullptr;
    QCheckBox *m_hides = nullptr;
    EntryBlock *m_blocks[BlockCount];
    QVBoxLayout *m_selectionLayout = nullptr;
    QList<SelectionBlock *> m_selections;
    TemplateRecord m_saved;
    QTimer m_draftTimer;
    bool m_isFilling = false;
    bool m_hasWidths = false;
};
