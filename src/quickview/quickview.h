#pragma once

#include "pagedocument.h"
#include "pagefield.h"

#include <QDateTime>
#include <QList>
#include <QObject>

class Program;

/// What the Quick View shows of the current character: a page of its sheet, or one of the built-in ones, and the places
/// on it that can be edited. A window observes it.
class QuickView : public QObject
{
    Q_OBJECT

public:
    explicit QuickView(Program &program);

    /// Draws the pages anew. Asked for while a sheet is running, it happens once afterwards.
    void redraw();
    /// Shows another page; a sheet isn't run again for that.
    void SetPreviewPage(int page);

    /// The page to show, as a document of its own. Without a page there is nothing but the problem to show.
    PageDocument shownPage() const;
    /// Whether the pages are a sheet's. The built-in ones then don't count.
    bool UsingSheet() const { return m_usingSheet; }
    int PreviewPageCount() const;
    int currentPage() const;
    /// What went wrong. The page is then the last complete one, and can't be edited.
    const QString &problem() const { return m_problem; }

    /// Of all pages, in drawing order.
    const QList<PageField> &fields() const { return m_fields; }
    /// The number that the fields of the shown page have.
    int shownFieldPage() const { return m_usingSheet ? currentPage() : 1; }
    /// The field under a point of the shown page, in twips; -1 for none.
    int FieldFromXYPage(QPointF point) const;

    // The field that is being edited, and the one that was edited last. Both are found again after a redraw;
    // -1 and null are none.
    int ActiveFieldIndex() const { return m_active.position; }
    const PageField *activeField() const { return ActiveFieldIndex() < 0 ? nullptr : &m_active.field; }
    /// From where Tab goes on.
    int LastFieldIndex() const { return m_last.position; }
    /// The one being edited until now becomes the last one.
    void setActiveField(int position);
    /// Where the same field is now; -1 when it is gone.
    int findAgain(const PageField &field, int formerPosition) const;

Q_SIGNALS:
    /// Page, fields and problem may have changed.
    void redrawn();

private:
    struct Marked
    {
        int position = -1;
        PageField field;
    };
    /// A sheet as it was when it had to be stopped.
    struct StoppedSheet
    {
        QString sheet; ///< with its profile
        QDateTime changed, optionsChanged;
        bool operator==(const StoppedSheet &) const = default;
    };

    void draw(KIVCharacter &character);
    void drawBuiltIn(KIVCharacter &character);
    void drawSheet(KIVCharacter &character, const QString &sheet);
    void show(KIVCharacter &character, const PageDocument &document, const QList<PageField> &fields);
    void fail(KIVCharacter &character, const QString &problem);
    void findAgain(Marked &marked);
    void clear();

    Program &m_program;
    PageDocument m_document;
    QPointer<KIVCharacter> m_owner; ///< whom the document shows
    QList<PageField> m_fields;
    QString m_problem;
    StoppedSheet m_stopped; ///< isn't run again as long as nothing about it changes
    QString m_stoppedProblem;
    Marked m_active, m_last;
    bool m_usingSheet = false;
    bool m_isDrawing = false;
    bool m_isWaiting = false;
};
