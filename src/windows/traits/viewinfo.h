#pragma once

#include <QWidget>

struct Desk;

/// The information on the selected traits in a window of its own, for users who don't want it in the main window. Closing
/// it by hand turns the information off.
class ViewInfoWindow : public QWidget
{
public:
    ViewInfoWindow(Desk &desk, QWidget *parent);

    /// Without touching the option.
    void closeByProgram();

private:
    void closeEvent(QCloseEvent *event) override;

    Desk &m_desk;
    bool m_isClosing = false;
};

/// Shows the information in a pane of the main window, in a window of its own or not at all, as the options say.
void installViewInfo(Desk &desk);
