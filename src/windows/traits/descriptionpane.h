#pragma once

#include <QWidget>

class QToolButton;
class RichTextView;

/// A text below the lists, under a button that rolls it up and down.
class DescriptionPane : public QWidget
{
    Q_OBJECT

public:
    explicit DescriptionPane(QWidget *parent = nullptr);

    bool isOpen() const { return m_isOpen; }
    void setOpen(bool open);
    /// See traitDescription(). A closed pane shows them once it is opened.
    void showDescriptions(const QStringList &descriptions);

Q_SIGNALS:
    void turned(bool open);

private:
    QToolButton *m_button;
    RichTextView *m_text;
    QStringList m_descriptions;
    bool m_isOpen = false;
};
