#pragma once

#include <QWidget>

struct Config;
class QToolButton;

/// The buttons below a list of the character's traits: modifiers, editor, up and down.
class EditButtons : public QWidget
{
    Q_OBJECT

public:
    explicit EditButtons(QWidget *parent = nullptr);

    /// Whether there is a button for modifiers, and how large, is up to the user.
    void showOptions(const Config &config);

Q_SIGNALS:
    void editModifiers();
    void edit();
    void stepped(int by);

private:
    QToolButton *m_mods;
};
