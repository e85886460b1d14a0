#include "bodyview.h"

#include "answerdialog.h"
#include "body.h"
#include "bodypicture.h"
#include "quietfields.h"

#include <QFrame>
#include <QGridLayout>
#include <QEvent>
#include <QLabel>
#include <QLineEdit>
#include <QLineF>
#include <QMouseEvent>
#include <QPainter>

BodyView::BodyView(QWidget *parent) : QWidget(parent)
{
    setObjectName(u"Picture1"_qs);
    setAccessibleName(u"Body"_qs);
    setMinimumSize(bodyPictureSize);
}

QSize BodyView::sizeHint() const { return bodyPictureSize * 4 / 3; }

/// The picture keeps its shape. The boxes are wider than those of the sheets, so they move apart.
double BodyView::scale() const
{
    return std::min(width() / double(bodyPictureSize.width()), height() / double(bodyPictureSize.height()));
}

void BodyView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), Qt::white); // the drawing is made for paper
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(QRectF(QPointF(), QSizeF(bodyPictureSize) * scale()), bodyFigure(scale() * devicePixelRatioF()));
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(scale(), scale());
    for (const Marker &marker : std::as_const(m_markers))
        drawLineToFigure(painter, marker.location, QRectF(marker.box->geometry()).center() / scale());
}

void BodyView::showBody(clsBody &body)
{
    m_body = &body;
    for (const Marker &marker : std::as_const(m_markers)) {
        marker.box->hide();
        marker.box->deleteLater();
    }
    m_markers.clear();
    for (const clsBodyItem &location : body) {
        if (!location.Display)
            continue;
        auto *box = named(u"smartBodyPart(%1)"_qs.arg(m_markers.size() + 1), new QFrame(this));
        box->setFrameShape(QFrame::StyledPanel);
        box->setAutoFillBackground(true);
        QFont small = font();
        small.setPointSizeF(small.pointSizeF() * 0.8);
        box->setFont(small);
        auto *fields = new QGridLayout(box);
        fields->setContentsMargins(2, 0, 2, 2);
        fields->setSpacing(1);
        auto *name = new QLabel(location.Name);
        name->setTextFormat(Qt::PlainText);
        fields->addWidget(name, 0, 0, 1, 4);
        QList<QWidget *> labels;
        const auto field = [&](const QString &label, int column) {
            auto *value = new QLineEdit;
            value->setAccessibleName(location.Name + u' ' + label);
            value->installEventFilter(this);
            selectWithFocus(*value);
            value->setToolTip(label);
            labels += new QLabel(label);
            fields->addWidget(labels.last(), 1, column);
            fields->addWidget(value, 1, column + 1);
            return value;
        };
        Marker marker{location.Name, box, field(u"DR"_qs, 0), field(u"DB"_qs, 2), {}};
        marker.labels = labels;
        for (QLineEdit *value : {marker.dr, marker.db})
            connect(value, &QLineEdit::editingFinished, this, [this, marker, value] { store(marker, value); });
        m_markers += marker;
        box->show();
    }
    refresh();
}

void BodyView::refresh()
{
    for (const Marker &marker : std::as_const(m_markers)) {
        const clsBodyItem *location = m_body->item(marker.location);
        if (!location)
            continue;
        marker.dr->setText(location->DR());
        marker.db->setText(location->DB());
    }
    place(); // armour makes values longer
}

/// Large letters leave out the labels, so that the box doesn't hide the figure. The name always says which is which.
void BodyView::fit(const Marker &marker) const
{
    const QFontMetrics metrics = marker.box->fontMetrics();
    const auto setLabels = [&](bool isShown) {
        for (QWidget *label : marker.labels)
            label->setVisible(isShown);
        for (QLineEdit *value : {marker.dr, marker.db})
            value->setFixedWidth(
                std::max(metrics.averageCharWidth() * (isShown ? 6 : 5), metrics.horizontalAdvance(value->text() + u"00"_qs)));
        marker.box->layout()->activate();
        marker.box->adjustSize();
    };
    setLabels(true);
    constexpr int widestBox = 100; // on the picture's own scale
    constexpr int toItsLine = bodyBoxSize.width(); // as wide as on sheets
    if (marker.box->width() > widestBox * scale())
        setLabels(false);
    marker.box->resize(std::max(marker.box->width(), qRound(toItsLine * scale())), marker.box->height());
}

void BodyView::place()
{
    for (const Marker &marker : std::as_const(m_markers)) {
        const clsBodyItem *location = m_body->item(marker.location);
        if (!location)
            continue;
        fit(marker);
        const QPoint wanted(qRound(location->PosX * scale()), qRound(location->PosY * scale()));
        const QSize room = size() - marker.box->size();
        marker.box->move(std::clamp(wanted.x(), 0, std::max(0, room.width())),
                         std::clamp(wanted.y(), 0, std::max(0, room.height())));
    }
    update(); // the lines
}

void BodyView::resizeEvent(QResizeEvent *) { place(); }

const BodyView::Marker *BodyView::markerAt(QPoint place) const
{
    struct Spot
    {
        QStringView location;
        QPoint place;
    };
    constexpr Spot spots[] = {
                               // on the figure
        {u"Skull", {122, 20}},  {u"Eyes", {114, 40}},   {u"Eyes", {130, 40}},   {u"Face", {122, 56}},   {u"Neck", {122, 78}},
        {u"Torso", {110, 130}}, {u"Torso", {134, 130}}, {u"Torso", {122, 185}}, {u"Groin", {122, 224}}, {u"Arms", {84, 130}},
        {u"Arms", {160, 130}},  {u"Arms", {78, 185}},   {u"Arms", {166, 185}},  {u"Hands", {72, 226}},  {u"Hands", {172, 226}},
        {u"Legs", {106, 280}},  {u"Legs", {138, 280}},  {u"Legs", {106, 350}},  {u"Legs", {138, 350}},  {u"Feet", {100, 415}},
        {u"Feet", {144, 415}},
    };
    const Marker *nearest = nullptr;
    double least = 40 * scale();
    for (const Marker &marker : m_markers) {
        if (marker.box->geometry().contains(place))
            return &marker;
        for (const Spot &spot : spots) {
            const double distance = QLineF(QPointF(spot.place) * scale(), place).length();
            if (spot.location == marker.location && distance < least) {
                least = distance;
                nearest = &marker;
            }
        }
    }
    return nearest;
}

void BodyView::mousePressEvent(QMouseEvent *event)
{
    if (const Marker *marker = markerAt(event->position().toPoint()))
        goTo(marker->location);
}

bool BodyView::copyTyped(clsBody &body, const Marker &marker, const QLineEdit &value)
{
    clsBodyItem *location = body.item(marker.location);
    if (!location || !value.isModified())
        return false;
    &value == marker.dr ? location->setDR(value.text().trimmed()) : location->setDB(value.text().trimmed());
    return true;
}

void BodyView::copyTyped(clsBody &body) const
{
    for (const Marker &marker : m_markers) {
        for (const QLineEdit *value : {marker.dr, marker.db})
            copyTyped(body, marker, *value);
    }
}

void BodyView::store(const Marker &marker, QLineEdit *changed)
{
    if (!copyTyped(*m_body, marker, *changed))
        return;
    changed->setModified(false);
    refresh();
    Q_EMIT edited();
}

void BodyView::commit()
{
    for (const Marker &marker : std::as_const(m_markers)) {
        for (QLineEdit *value : {marker.dr, marker.db})
            store(marker, value);
    }
}

void BodyView::goTo(const QString &location)
{
    for (const Marker &marker : std::as_const(m_markers)) {
        if (marker.location == location) {
            marker.dr->setFocus();
            marker.dr->selectAll();
        }
    }
}

bool BodyView::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::FocusIn) {
        for (const Marker &marker : std::as_const(m_markers)) {
            if (marker.dr == watched || marker.db == watched)
                Q_EMIT entered(marker.location);
        }
    }
    return QWidget::eventFilter(watched, event);
}
