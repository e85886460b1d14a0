#pragma once

#include <QObject>

class Prompts;

/// F1 opens the help page of the window that has the keys, in every window: an event filter for the application.
class HelpKey : public QObject
{
public:
    explicit HelpKey(Prompts &prompts) : m_prompts(prompts) { }
    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    Prompts &m_prompts;
};

/// Says which page tells about a window, or about a part of one: "ref_optionswindow.html". Without one the reference opens.
void setHelpPage(QObject &widget, const QString &fileName);
/// The page of the widget or of what it stands in.
QString helpPageOf(const QObject &widget);
