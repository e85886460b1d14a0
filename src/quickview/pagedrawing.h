#pragma once

#include "pagefield.h"
#include "printwrapper.h"

#include <QList>

struct Config;

/// A built-in page while it is being drawn: the character, the paper, and the places that can be clicked. Lengths are
/// twips. Texts stand where they are put; nothing starts another page.
class PageDrawing
{
public:
    explicit PageDrawing(KIVCharacter &character);

    static constexpr int usualSize = 11;  ///< points
    static constexpr int smallestSize = 8; ///< to which lists shrink before they are cut
    static constexpr double columnGap = 50; ///< at least, between a text and the next column
    static constexpr quint32 black = 0, blue = 0xFF0000, grey = 0xEEEEEE;

    KIVCharacter &character;
    const Config &config;
    PageControl paper;
    QList<PageField> fields;

    double left() const { return paper.MarginLeft; }
    double right() const { return paper.PageWidth() - paper.MarginRight; }
    double top() const { return paper.MarginTop; }
    /// Of a sheet of 11 inches, whatever the paper.
    double bottom() const { return 15840 - paper.MarginBottom; }

    /// Sets the size and returns the height of a line in it.
    double setFontSize(double points);
    /// For the small print below a row.
    static int detailSize(int fontSize) { return int(fontSize / 2.0 + 2.5); }
    double textWidth(const QString &text, bool bold = false);

    void printAtLeft(const QString &text, double left, double top, quint32 color = black);
    void printAtRight(const QString &text, double right, double top, quint32 color = black);
    void printAtCenter(const QString &text, double middle, double top);
    // In one line, printed smaller where it is too long for its place, and at last cut with an ellipsis.
    void printCentered(const QString &text, double left, double right, double top, quint32 color = black);
    void printBetween(const QString &text, double left, double right, double top, quint32 color = black);
    /// "[12]"
    void printPoints(const QString &points, double left, double right, double top, quint32 color);

    /// The height of a text that wraps at \a width.
    double heightOf(const QString &text, double width);
    void printWrapped(const QString &text, const QRectF &box, quint32 color = black);

    void drawRule(double left, double right, double top) { m_printer.DrawLine(left, top, right, top); }
    void shade(const QRectF &box);
    void drawValueBox(const QRectF &box);
    void drawPanel(const QRectF &box);
    /// What is the matter with a trait, as in the trait lists; no higher than its line.
    void drawFlag(const clsItem &item, double left, double top, double lineHeight);

    /// A field for a value of the character, or of the trait.
    PageField &addField(const QRectF &box, PageField::Type type, const QString &tag, const clsItem *trait = nullptr);

private:
    QString fitted(const QString &text, double width);
    void drawBox(const QRectF &box, const clsPrintWrapper::BoxLook &look);

    clsPrintWrapper m_printer;
};
