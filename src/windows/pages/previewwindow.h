#pragma once

#include <QWidget>

#include <memory>

class PageControl;
class PageView;
class Prompts;
class VPNavBar;

/// The pages that a sheet drew, as they come out of the printer. Remembers its place and size of pages when it is closed,
/// and is gone afterwards.
class PreviewWindow : public QWidget
{
public:
    PreviewWindow(std::unique_ptr<PageControl> pages, Prompts &prompts);
    ~PreviewWindow() override;

protected:
    void closeEvent(QCloseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void readZoom();
    void print();

    std::unique_ptr<PageControl> m_pages;
    Prompts &m_prompts;
    VPNavBar *m_bar;
    PageView *m_view;
};
