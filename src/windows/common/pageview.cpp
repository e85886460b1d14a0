#include "pageview.h"

#include "pagepainter.h"

#include <QKeyEvent>
#include <QPaintEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QStyle>

#include <algorithm>
#include <cmath>

namespace {

constexpr int gap = 10; // pixels around each page
constexpr int focusFrame = 2;
constexpr int thumbnailRows = 3;
constexpr double leastZoom = 10;
constexpr double mostZoom = 800;

int thickness(const QScrollBar &bar)
{
    const QStyle &style = *bar.style();
    if (style.styleHint(QStyle::SH_ScrollBar_Transient, nullptr, &bar))
        return 0;
    const QSize size = bar.sizeHint();
    return std::min(size.width(), size.height()) + style.pixelMetric(QStyle::PM_ScrollView_ScrollBarSpacing);
}

/// Where a stretch of the view has to begin so that \a from to \a to is in sight.
int scrolledTo(int now, int length, int from, int to) { return std::min(std::max(now, to - length), from); }

} // namespace

PageView::PageView(QWidget *parent) : QAbstractScrollArea(parent)
{
    setAccessibleName(u"Pages"_qs);
    setFocusPolicy(Qt::TabFocus);
    const int margin = std::max(0, focusFrame - frameWidth());
    setViewportMargins(margin, margin, margin, margin);
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    horizontalScrollBar()->setSingleStep(30);
    verticalScrollBar()->setSingleStep(30);
}

QSize PageView::sizeHint() const { return {640, 800}; }

// Layout: all cells are equal, so that any number of pages costs nothing.

void PageView::showDocument(const PageDocument &document)
{
    const Anchor anchor = anchorAt(viewport()->rect().topLeft());
    m_document = document;
    m_paper = {12240, 15840};
    if (pageCount() > 0) {
        m_paper = {};
        for (const auto &page : m_document.pages)
            m_paper = m_paper.expandedTo({page->width, page->height});
    }
    const QSignalBlocker silence(this);
    layOut(anchor);
}

PageView::Anchor PageView::anchorAt(QPoint position) const
{
    const int page = nearestPage(position);
    return {{page, {QPointF(position - pageRect(page).topLeft()) / m_scale, QSizeF()}}, position};
}

void PageView::layOut(const Anchor &anchor)
{
    if (m_pinned > 0)
        m_pinned = std::clamp(m_pinned, 1, std::max(1, pageCount()));
    QSize room = maximumViewportSize();
    const auto choose = [&] {
        chooseScale(room);
        chooseCells(room);
    };
    const auto rows = [&] { return rowOf(std::max(1, pageCount())) + 1; };
    choose();
    if (rows() * m_cell.height() + gap > room.height() || (m_pinned > 0 && rowOf(m_pinned) > 0)) {
        room.rwidth() -= thickness(*verticalScrollBar());
        choose();
    }
    if (m_columns * m_cell.width() + gap > room.width()) {
        room.rheight() -= thickness(*horizontalScrollBar());
        choose();
    }
    m_origin = {gap + std::max(0, (room.width() - gap - m_columns * m_cell.width()) / 2), gap};

    const int page = std::clamp(anchor.place.page, 1, std::max(1, pageCount()));
    const QPoint unscrolled = pageRect(page).topLeft() + scrolled();
    QPoint wanted = unscrolled + (anchor.place.box.topLeft() * m_scale).toPoint() - anchor.position;
    if (m_pinned > 0)
        wanted.setY(rowTop(m_pinned));
    setBars(room, wanted);
    viewport()->update();
    Q_EMIT moved();
}

void PageView::chooseScale(QSize room)
{
    const auto fit = [&](int columns, int rows) {
        return std::min((room.width() - (columns + 1) * gap) / (columns * m_paper.width()),
                        (room.height() - (rows + 1) * gap) / (rows * m_paper.height()));
    };
    switch (m_zoomMode) {
    case Percentage: return;
    case Thumbnail: m_scale = fit(1, thumbnailRows); break;
    case TwoPages: m_scale = fit(2, 1); break;
    case WholePage: m_scale = fit(1, 1); break;
    case PageWidth: m_scale = (room.width() - 2 * gap) / m_paper.width(); break;
    }
    m_scale = std::max(m_scale, leastZoom / 1000 / twipsPerPixel); // a window may have no room at all
}

void PageView::chooseCells(QSize room)
{
    m_cell = (m_paper * m_scale).toSize() + QSize(gap, gap);
    const int fitting = std::max(1, (room.width() - gap) / m_cell.width());
    const bool fitsWhole = m_cell.height() + gap <= room.height();
    m_columns = m_zoomMode == TwoPages          ? 2
        : m_zoomMode == Thumbnail               ? fitting
        : m_zoomMode == Percentage && fitsWhole ? fitting
                                                : 1;
    m_columns = std::clamp(m_columns, 1, std::max(1, pageCount()));
    if (m_zoomMode == WholePage || m_zoomMode == TwoPages) // nothing of the next row is seen
        m_cell.setHeight(std::max(m_cell.height(), room.height() - gap));
    m_blanks = m_pinned > 0 ? (m_columns - (m_pinned - 1) % m_columns) % m_columns : m_blanks % m_columns;
}

void PageView::setBars(QSize room, QPoint scrolled)
{
    const QScopedValueRollback layingOut(m_isLayingOut, true);
    const auto set = [](QScrollBar &bar, int length, int seen, int value) {
        bar.setPageStep(seen);
        bar.setRange(0, std::max(0, length - seen));
        bar.setValue(value);
    };
    const int height = (rowOf(std::max(1, pageCount())) + 1) * m_cell.height() + gap;
    const int heightFromPinned = m_pinned > 0 ? rowTop(m_pinned) + room.height() : 0;
    set(*horizontalScrollBar(), m_columns * m_cell.width() + gap, room.width(), scrolled.x());
    set(*verticalScrollBar(), std::max(height, heightFromPinned), room.height(), scrolled.y());
}

QPoint PageView::scrolled() const { return {horizontalScrollBar()->value(), verticalScrollBar()->value()}; }

int PageView::nearestPage(QPoint position) const
{
    if (pageCount() == 0 || m_cell.isEmpty())
        return 0;
    const QPoint inside = position + scrolled() - m_origin;
    const int column = std::clamp(inside.x() / m_cell.width(), 0, m_columns - 1);
    const int row = std::max(0, inside.y() / m_cell.height());
    return std::clamp(row * m_columns + column + 1 - m_blanks, 1, pageCount());
}

QRect PageView::pageRect(int number) const
{
    if (number < 1 || number > pageCount())
        return {};
    const Page &page = *m_document.pages[size_t(number - 1)];
    const QSize size = (QSizeF(page.width, page.height) * m_scale).toSize();
    const QPoint cell((number - 1 + m_blanks) % m_columns * m_cell.width(), rowTop(number));
    const QSize spare = (m_cell - QSize(gap, gap) - size) / 2;
    return {m_origin + cell + QPoint(spare.width(), spare.height()) - scrolled(), size};
}

// Pages and magnification

int PageView::page() const
{
    if (pageCount() == 0 || m_pinned > 0)
        return std::min(m_pinned, pageCount());
    const int height = m_cell.height();
    const int hidden = scrolled().y() % height;
    const bool isMostlyHidden = height - hidden < std::min(height, viewport()->height()) / 2;
    const int row = scrolled().y() / height + (isMostlyHidden ? 1 : 0);
    return std::clamp(row * m_columns + 1 - m_blanks, 1, pageCount());
}

void PageView::setPage(int page)
{
    const Anchor anchor = centerAnchor();
    m_pinned = std::clamp(page, 1, std::max(1, pageCount()));
    layOut(anchor);
}

int PageView::pagesShown() const
{
    const int rows = std::max(1, (viewport()->height() - gap) / std::max(1, m_cell.height()));
    return std::min(rows * m_columns, std::max(1, pageCount() - page() + 1));
}

void PageView::setZoom(double percent)
{
    if (!(percent > 0))
        return;
    const Anchor anchor = centerAnchor();
    m_zoomMode = Percentage;
    m_scale = std::clamp(percent, leastZoom, mostZoom) / 100 / twipsPerPixel;
    layOutForZoom(anchor);
}

void PageView::setZoomMode(int mode)
{
    if (mode < Percentage || mode > PageWidth)
        return;
    const Anchor anchor = centerAnchor();
    if (mode == WholePage || mode == TwoPages)
        m_pinned = std::max(1, page());
    m_zoomMode = ZoomMode(mode);
    layOutForZoom(anchor);
}

void PageView::layOutForZoom(const Anchor &anchor)
{
    layOut(anchor);
    if (m_pinned > 1 && m_columns > 1 && m_zoomMode != TwoPages) { // show what stands around it, too
        m_pinned = m_blanks = 0;
        layOut(anchor);
    }
}

void PageView::zoomByUser(double percent, QPoint position)
{
    const Anchor anchor = anchorAt(position);
    m_pinned = 0;
    m_zoomMode = Percentage;
    m_scale = percent / 100 / twipsPerPixel;
    layOut(anchor);
    Q_EMIT zoomedByUser();
}

void PageView::turn(int direction)
{
    const int next = page() + direction * pagesShown();
    const bool isPastEnd = direction > 0 ? next > pageCount() : page() <= 1;
    if (!isPastEnd || direction < 0)
        setPage(next);
    if (isPastEnd)
        Q_EMIT turnedPastEnd(direction);
}

// Places

PageView::Place PageView::placeAt(QPoint position) const
{
    const int page = nearestPage(position);
    const QRect rect = pageRect(page);
    if (!rect.contains(position))
        return {};
    return {page, {QPointF(position - rect.topLeft()) / m_scale, QSizeF()}};
}

QRect PageView::rectOf(const Place &place) const
{
    const QRect page = pageRect(place.page);
    if (page.isNull())
        return {};
    const QRectF box(place.box.topLeft() * m_scale, place.box.size() * m_scale);
    return QRect(box.topLeft().toPoint(), box.bottomRight().toPoint() - QPoint(1, 1)).translated(page.topLeft());
}

void PageView::bringIntoView(const Place &place)
{
    const QRect rect = rectOf(place);
    if (place.page < 1 || place.page > pageCount())
        return;
    const QRect box = rect.adjusted(-gap, -gap, gap, gap).translated(scrolled());
    const QSize seen = viewport()->size();
    horizontalScrollBar()->setValue(scrolledTo(scrolled().x(), seen.width(), box.left(), box.right()));
    verticalScrollBar()->setValue(scrolledTo(scrolled().y(), seen.height(), box.top(), box.bottom()));
}

// Events

/// Shows where the keys go.
bool PageView::event(QEvent *event)
{
    const bool isDone = QAbstractScrollArea::event(event);
    if (event->type() == QEvent::Paint && hasFocus()) {
        QPainter painter(this);
        painter.setPen({palette().color(QPalette::Highlight), 2 * focusFrame, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin});
        painter.drawRect(rect());
    }
    return isDone;
}

void PageView::paintEvent(QPaintEvent *event)
{
    QPainter painter(viewport());
    painter.fillRect(event->rect(), palette().color(QPalette::Mid));
    if (pageCount() == 0)
        return;
    const int last = nearestPage(event->rect().bottomRight());
    for (int number = nearestPage(event->rect().topLeft()); number <= last; ++number) {
        const QRect rect = pageRect(number);
        if (!event->region().intersects(rect.adjusted(-1, -1, 1, 1)))
            continue;
        const Page &page = *m_document.pages[size_t(number - 1)];
        painter.fillRect(rect.adjusted(-1, -1, 1, 1), palette().color(QPalette::Shadow));
        painter.fillRect(rect, QColor::fromRgb(page.background));
        painter.save();
        painter.setClipRect(rect);
        painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
        painter.translate(rect.topLeft());
        painter.scale(m_scale, m_scale);
        paintPage(painter, m_document, page);
        painter.restore();
    }
}

void PageView::resizeEvent(QResizeEvent *event)
{
    if (m_isLayingOut) // the scroll bars came or went, which the layout knows
        return;
    Anchor anchor = anchorAt({event->oldSize().width() / 2, 0});
    anchor.position.setX(viewport()->width() / 2);
    layOut(anchor);
}

void PageView::scrollContentsBy(int dx, int dy)
{
    if (m_isLayingOut)
        return;
    m_pinned = 0;
    viewport()->scroll(dx, dy);
    Q_EMIT moved();
}

void PageView::mousePressEvent(QMouseEvent *event) { Q_EMIT pressed(placeAt(event->position().toPoint())); }

void PageView::wheelEvent(QWheelEvent *event)
{
    if (!event->modifiers().testFlag(Qt::ControlModifier))
        return QAbstractScrollArea::wheelEvent(event);
    m_wheel += event->angleDelta().y() / 120.0;
    const double percent = std::clamp(std::round(zoom() * std::pow(1.2, m_wheel)), leastZoom, mostZoom);
    const bool isStep = std::abs(percent - zoom()) >= 1; // a touch pad turns the wheel in small parts
    if (isStep || std::abs(m_wheel) >= 1)
        m_wheel = 0;
    if (isStep)
        zoomByUser(percent, event->position().toPoint());
    event->accept();
}

void PageView::keyPressEvent(QKeyEvent *event)
{
    if ((event->modifiers() & ~(Qt::KeypadModifier | Qt::ShiftModifier)) != Qt::NoModifier)
        return QAbstractScrollArea::keyPressEvent(event);
    switch (event->key()) {
    case Qt::Key_PageUp: return turn(-1);
    case Qt::Key_PageDown: return turn(1);
    case Qt::Key_Home: return setPage(1);
    case Qt::Key_End: return setPage(pageCount());
    case Qt::Key_Space:
        return verticalScrollBar()->triggerAction(event->modifiers().testFlag(Qt::ShiftModifier)
                                                      ? QAbstractSlider::SliderPageStepSub
                                                      : QAbstractSlider::SliderPageStepAdd);
    default: QAbstractScrollArea::keyPressEvent(event);
    }
}
