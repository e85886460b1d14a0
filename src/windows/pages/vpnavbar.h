#pragma once

#include "pageview.h"

#include <QPointer>
#include <QWidget>

class QComboBox;
class QLabel;
class QPushButton;
class QToolBar;
class QToolButton;

/// Turns the pages of a view and chooses their size. It keeps nothing itself: what it shows is read from the view.
class VPNavBar : public QWidget
{
    Q_OBJECT

public:
    explicit VPNavBar(QWidget *parent = nullptr);

    PageView *VPControl() const { return m_view; }
    void setVPControl(PageView *view);

    /// Shows the state of the view.
    void SYNCHRONIZE();

Q_SIGNALS:
    void ExitClick();
    void PrintClick();

private:
    QToolButton *addPageChange(int index, const QString &text, const QString &picture);
    void refreshPageButtons();
    void goTo(int page);
    void applyZoomText();

    QPointer<PageView> m_view;
    QPushButton *m_exit;
    QPushButton *m_print;
    QLabel *m_pageLabel;
    QComboBox *m_zoom;
    QToolButton *m_pageChanges[2];
    QToolBar *m_pageButtons; ///< those that don't fit are in its menu
};
