#include "darkboxes.h"

#include "answerdialog.h"
#include "texts.h"

#include <QApplication>
#include <QPainter>
#include <QProxyStyle>
#include <QStyleOption>

namespace {

class ClearBoxes : public QProxyStyle
{
public:
    using QProxyStyle::QProxyStyle;

    void drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                       const QWidget *widget) const override
    {
        const bool isBox = element == PE_IndicatorCheckBox || element == PE_IndicatorRadioButton;
        const auto *box = isBox ? qstyleoption_cast<const QStyleOptionButton *>(option) : nullptr;
        if (!box || !isDark(box->palette))
            return QProxyStyle::drawPrimitive(element, option, painter, widget);
        QStyleOptionButton clear = *box;
        clear.palette.setColor(QPalette::Window, box->palette.color(QPalette::WindowText)); // the edge comes from it
        QProxyStyle::drawPrimitive(element, &clear, painter, widget);
    }

    QIcon standardIcon(StandardPixmap which, const QStyleOption *option, const QWidget *widget) const override
    {
        const QIcon icon = QProxyStyle::standardIcon(which, option, widget);
        const QPalette palette = QApplication::palette();
        const bool isButton = which <= SP_TitleBarContextHelpButton || which == SP_DockWidgetCloseButton
            || which == SP_ToolBarHorizontalExtensionButton || which == SP_ToolBarVerticalExtensionButton;
        if (!isButton || !isDark(palette))
            return icon;
        QIcon clear; // they are drawn in black
        for (const QSize &size : icon.availableSizes()) {
            QPixmap picture = icon.pixmap(size);
            QPainter painter(&picture);
            painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
            painter.fillRect(picture.rect(), palette.color(QPalette::WindowText));
            painter.end();
            clear.addPixmap(picture);
        }
        return clear;
    }
};

} // namespace

void showBoxesInDarkColours()
{
    const QString style = QApplication::style()->name();
    if (equalsNoCase(style, u"fusion"))
        QApplication::setStyle(new ClearBoxes(style));
}

void showPlaceholdersInDarkColours()
{
    const QPalette now = QApplication::palette();
    if (!isDark(now))
        return;
    QPalette hints;
    hints.setColor(QPalette::PlaceholderText, hintColour(now));
    QApplication::setPalette(hints); // the other colours go on following the desktop
}
