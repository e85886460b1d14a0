#pragma once

#include "editbar.h"

#include <QObject>

#include <array>
#include <functional>

class EditBarWidget;
class PageView;
class Program;
class QHelpEvent;
class QKeyEvent;
class QLineEdit;
class QPlainTextEdit;
class QPushButton;
class QToolButton;
class QuickView;

/// Editing in place on the Quick View's page: the editor over the field that was clicked, the buttons beside a trait's
/// row, and those that add traits. All of them lie on the page view and move along with it.
class PageEditing : public QObject
{
public:
    PageEditing(Program &program, QuickView &pages, PageView &view);
    ~PageEditing() override;

    /// Opens the editor that suits the field, after storing what is in the open one.
    void ActivateField(int position);
    /// Stores what was typed and leaves the editor open. For commands and other actions that don't take the focus.
    void store();
    /// Stores it and closes the editor.
    void EditFieldDone();
    /// The view shows a new page: the editor goes where its field is now.
    void pageChanged();
    void NextField();
    void PreviousField();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    const PageField *activeField() const;
    EditBarWidget *bar(FieldEditor editor) const;
    /// The box that takes typed text; null when none is open.
    QWidget *openBox() const;
    QString typed() const;
    QString takeTyped();
    void withTyped(const std::function<void()> &act) const;
    void redraw();
    void press(QPointF place);
    bool keyPressed(QObject *watched, const QKeyEvent &key);
    bool pageKeyPressed(const QKeyEvent &key);
    bool stepByKey(const QKeyEvent &key);
    bool goByArrow(const QKeyEvent &key, int from);
    bool goToNeighbour(int from, int direction);
    void goOn(int direction);
    void forgetTyping();
    void showEditor();
    void follow();
    void showTrait(const PageField &field);
    void showTip(const QHelpEvent &help);
    void HideEditControls();
    void RedrawButtons();
    QRect rectOf(const PageField &field) const;
    QRectF editorBox(const PageField &field) const;
    void bringIntoView(const PageField &field);
    double printedLetters() const;
    double lettersWithin(double height) const;
    void placeText(QWidget *box, const PageField &field);
    void placeBar(EditBarWidget *bar, const PageField &field);

    void step(int by);
    void EditActiveTrait();
    void DeleteActiveTrait();
    void OpenTraitDialog(QString list);

    Program &m_program;
    QuickView &m_pages;
    PageView &m_view;
    QLineEdit *m_line;
    QPlainTextEdit *m_text;
    std::array<EditBarWidget *, 3> m_bars{};
    QToolButton *m_edit;
    QToolButton *m_delete;
    QList<QPushButton *> m_addButtons;
    FieldEditor m_open = FieldEditor::None;
    bool m_isOpenByKey = false; ///< and wasn't clicked yet
};
