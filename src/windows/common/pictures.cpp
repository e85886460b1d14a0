#include "pictures.h"

#include "rowpictures.h"

#include <QApplication>
#include <QFile>
#include <QHash>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QPixmapCache>
#include <QSvgRenderer>

static void loadResource() // outside all namespaces, as the macro wants it
{
    Q_INIT_RESOURCE(windowpictures);
}

namespace {

QColor textColour(QIcon::Mode mode)
{
    const QPalette palette = QApplication::palette();
    switch (mode) {
    case QIcon::Disabled: return palette.color(QPalette::Disabled, QPalette::WindowText);
    case QIcon::Selected: return palette.color(QPalette::HighlightedText);
    default: return palette.color(QPalette::WindowText);
    }
}

class PictureEngine : public QIconEngine
{
public:
    PictureEngine(const QString &name, const QByteArray &drawing) : m_name(name), m_drawing(drawing) { }

    void paint(QPainter *painter, const QRect &rect, QIcon::Mode mode, QIcon::State) override
    {
        QByteArray drawing = m_drawing;
        if (mode == QIcon::Selected)
            drawing.replace("#d06000", "currentColor"); // the orange of unmet needs
        QSvgRenderer renderer(drawing.replace("currentColor", textColour(mode).name().toLatin1()));
        painter->save();
        if (mode == QIcon::Disabled)
            painter->setOpacity(0.5); // for what has colours of its own
        renderer.render(painter, rect);
        painter->restore();
    }

    QPixmap pixmap(const QSize &size, QIcon::Mode mode, QIcon::State state) override
    {
        const QString key = u"picture %1 %2 %3 %4"_qs.arg(m_name, textColour(mode).name()).arg(size.width()).arg(mode);
        QPixmap pixmap;
        if (!QPixmapCache::find(key, &pixmap) || pixmap.size() != size) {
            pixmap = QPixmap(size);
            pixmap.fill(Qt::transparent);
            QPainter painter(&pixmap);
            paint(&painter, QRect(QPoint(), size), mode, state);
            painter.end();
            QPixmapCache::insert(key, pixmap);
        }
        return pixmap;
    }

    QIconEngine *clone() const override { return new PictureEngine(*this); }
    bool isNull() override { return m_drawing.isEmpty(); }

private:
    QString m_name;
    QByteArray m_drawing;
};

} // namespace

QIcon picture(const QString &name)
{
    static QHash<QString, QIcon> known;
    static const bool isLoaded = (loadResource(), true);
    Q_UNUSED(isLoaded)
    const auto found = known.constFind(name);
    if (found != known.cend())
        return *found;
    QFile file(u":/windows/pictures/"_qs + name + u".svg"_qs);
    const QByteArray drawing = file.open(QFile::ReadOnly) ? file.readAll() : rowPictureDrawing(name);
    const QIcon icon = drawing.isEmpty() ? QIcon() : QIcon(new PictureEngine(name, drawing));
    return *known.insert(name, icon);
}
