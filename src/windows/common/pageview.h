#pragma once

#include "pagedocument.h"
#include "twips.h"

#include <QAbstractScrollArea>

/// Shows pages on the screen, painted from the document itself, so that they are sharp at every magnification and
/// cost nothing while they are out of sight. The pages stand in rows; where one fits whole with room beside it, its
/// neighbours stand there.
///
/// Widgets that belong to a place on a page are children of viewport(): put them at rectOf(), again after moved().
///
/// A click doesn't take the focus, so whoever listens to pressed() hears of it before an open editor loses its own.
/// The arrows and the space bar scroll, Page Up, Page Down, Home and End turn pages, Ctrl and the wheel zoom.
class PageView : public QAbstractScrollArea
{
    Q_OBJECT

public:
    /// By the numbers that settings hold.
    enum ZoomMode { Percentage = 0, Thumbnail = 1, TwoPages = 2, WholePage = 3, PageWidth = 4 };

    /// Somewhere on a page, in twips from its top left corner.
    struct Place
    {
        int page = 0; ///< from 1; 0: beside the pages
        QRectF box;   ///< a point has no size
    };

    explicit PageView(QWidget *parent = nullptr);

    /// Keeps magnification and position, as far as the new document has such a place. A copy is cheap. Emits nothing.
    void showDocument(const PageDocument &document);
    const PageDocument &document() const { return m_document; }
    int pageCount() const { return int(m_document.pages.size()); }

    /// The first page shown, from 1; 0 without pages.
    int page() const;
    /// Puts the top of the page at the top, whatever page it is nearest to.
    void setPage(int page);
    /// How many pages are shown at once, side by side and in whole rows; 1 while one is larger than the view.
    int pagesShown() const;

    /// The real magnification in percent, also while it follows the window; 100 is the size on paper.
    double zoom() const { return m_scale * twipsPerPixel * 100; }
    /// From 10 to 800; ends a zoom mode. 0 and less change nothing.
    void setZoom(double percent);
    int zoomMode() const { return m_zoomMode; }
    /// Percentage keeps the magnification; the others let it follow the window. Other numbers change nothing.
    void setZoomMode(int mode);

    /// The point at \a position in the viewport.
    Place placeAt(QPoint position) const;
    /// In the viewport, also when it is out of sight; empty when there is no such page.
    QRect rectOf(const Place &place) const;
    /// Scrolls no further than needed.
    void bringIntoView(const Place &place);

    QSize sizeHint() const override;

Q_SIGNALS:
    /// A mouse button went down at this place.
    void pressed(const PageView::Place &place);
    /// The pages stand elsewhere on the screen, because of the user, the window or the code.
    void moved();
    /// Never for changes by code.
    void zoomedByUser();
    /// A key asked for the next page (1) or the one before (-1) where the document has none.
    void turnedPastEnd(int direction);

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void mousePressEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    /// A place on the paper and where in the viewport it is to stand.
    struct Anchor
    {
        Place place;
        QPoint position;
    };
    Anchor anchorAt(QPoint position) const;
    Anchor centerAnchor() const { return anchorAt(viewport()->rect().center()); }

    void layOut(const Anchor &anchor);
    void layOutForZoom(const Anchor &anchor);
    void chooseScale(QSize room);
    void chooseCells(QSize room);
    void setBars(QSize room, QPoint scrolled);
    QPoint scrolled() const;
    int rowOf(int page) const { return (page - 1 + m_blanks) / m_columns; }
    int rowTop(int page) const { return rowOf(page) * m_cell.height(); }
    int nearestPage(QPoint position) const;
    QRect pageRect(int page) const;
    void turn(int direction);
    void zoomByUser(double percent, QPoint position);

    PageDocument m_document;
    QSizeF m_paper{12240, 15840}; ///< the largest width and height in the document, in twips
    ZoomMode m_zoomMode = WholePage;
    double m_scale = 1.0 / twipsPerPixel; ///< pixels for a twip
    int m_columns = 1;
    int m_blanks = 0;  ///< places left free in the first row, so that the page asked for begins a row
    QSize m_cell;      ///< a page with the space beside and below it
    QPoint m_origin;   ///< of the first cell before scrolling
    int m_pinned = 1;  ///< the page asked for stays at the top until something is scrolled; 0: none
    double m_wheel = 0; ///< how far the wheel was turned without changing the percentage
    bool m_isLayingOut = false;
};
