#include "darkboxes.h"

#include "answerdialog.h"
#include "texts.h"

#include <QApplication>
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
};

} // namespace

void showBoxesInDarkColours()
{
    const QString style = QApplication::style()->name();
    if (equalsNoCase(style, u"fusion"))
        QApplication::setStyle(new ClearBoxes(style));
}
