#include "sheetcolours.h"

#include "sheetoptionvalues.h"

#include <QGuiApplication>
#include <QPalette>

QString sheetColourText(int colour) { return u"&H"_qs + QString::number(quint32(colour), 16).toUpper().rightJustified(6, u'0'); }

int typedSheetColour(const QString &text)
{
    const QString typed = text.trimmed();
    return typed.startsWith(u'#') ? toSheetColour(QColor(typed)) : qBound(0, leadingWhole(typed), 0xFFFFFF);
}

QColor fromSheetColour(int colour)
{
    if (colour >= 0)
        return QColor(colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF);
    const QPalette palette = QGuiApplication::palette();
    switch (colour & 0xFF) {
    case 5: return palette.color(QPalette::Base);
    case 8: return palette.color(QPalette::Text);
    case 7:
    case 18: return palette.color(QPalette::ButtonText);
    case 13: return palette.color(QPalette::Highlight);
    case 14: return palette.color(QPalette::HighlightedText);
    case 16: return palette.color(QPalette::Dark);
    case 17: return palette.color(QPalette::Disabled, QPalette::Text);
    case 20: return palette.color(QPalette::Light);
    case 23: return palette.color(QPalette::ToolTipText);
    case 24: return palette.color(QPalette::ToolTipBase);
    default: return palette.color(QPalette::Window);
    }
}

int toSheetColour(const QColor &colour) { return colour.red() | colour.green() << 8 | colour.blue() << 16; }
