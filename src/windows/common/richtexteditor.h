#pragma once

#include <QTextEdit>
#include <QWidget>

class QComboBox;
class QFontComboBox;
class QToolButton;

/// A box for rich text. Copies and pastes keep all of it, pictures too, between its own texts and with word processors.
class RichTextBox : public QTextEdit
{
    Q_OBJECT

public:
    using QTextEdit::QTextEdit;

    /// A text that is there to be typed over: it's selected as soon as the cursor comes, and with every click.
    QString placeholder;

protected:
    void focusInEvent(QFocusEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    bool canInsertFromMimeData(const QMimeData *source) const override;
    void insertFromMimeData(const QMimeData *source) override;
    QMimeData *createMimeDataFromSelection() const override;

private:
    void insertPictures(const QList<QImage> &pictures);
    void insertWebText(const QMimeData &source);
    void insertDocument(QTextDocument &text);
};

/// Edits a rich text (RTF): fonts, sizes, styles, undo.
class RichTextEditor : public QWidget
{
    Q_OBJECT

public:
    explicit RichTextEditor(const QString &name, QWidget *parent = nullptr);

    void setRichText(const QString &rtf);
    /// The text as it was set, to the letter, unless the user changed it. Blanks and line ends alone are no text.
    QString richText() const;
    bool isModified() const;
    /// Whether the user changed any text that was shown here, and didn't take it back.
    bool wasEdited() const { return m_formerWasEdited || isModified(); }
    RichTextBox &box() const { return *m_box; }

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    QWidget *makeBar();
    void apply(const QTextCharFormat &format);
    void setSize(const QString &text);
    void chooseFont();
    void showFormat();

    RichTextBox *m_box;
    QFontComboBox *m_fonts;
    QComboBox *m_sizes;
    QList<QToolButton *> m_styles; ///< bold, italic, underline
    QString m_original;
    bool m_formerWasEdited = false; ///< one that was shown before
};
