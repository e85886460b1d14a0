#include "quickview.h"

#include "builtinpages.h"
#include "editbarformats.h"
#include "fieldediting.h"
#include "log.h"
#include "program.h"
#include "sheetprofiles.h"
#include "sheetrunner.h"

#include <QFileInfo>
#include <QScopeGuard>

#include <algorithm>

static QString fileOf(const QString &sheet)
{
    const SheetProfile parts = ParseSheetProfile(sheet);
    return parts.folder + parts.file;
}

/// The character's own sheet, with its profile. "" when it has none, or when the file is gone.
static QString sheetOf(const KIVCharacter &character)
{
    if (character.QuickView.isEmpty())
        return {};
    const QString sheet = ResolveAliasPath(PathKind::Sheets, BareName::InUserFolder,
                                           character.QuickViewPath + character.QuickView);
    return FileExists(fileOf(sheet)) ? sheet : QString();
}

QuickView::QuickView(Program &program) : m_program(program) { }

void QuickView::redraw()
{
    if (m_isDrawing) {
        m_isWaiting = true; // a sheet's message box lets other windows go on
        return;
    }
    if (KIVCharacter *character = m_program.characters.current())
        draw(*character);
    else
        clear();
    const bool wasActive = ActiveFieldIndex() >= 0;
    findAgain(m_active);
    findAgain(m_last);
    if (wasActive && ActiveFieldIndex() < 0)
        m_last = {}; // nobody knows which field comes next
    Q_EMIT redrawn();
    if (std::exchange(m_isWaiting, false))
        QMetaObject::invokeMethod(this, &QuickView::redraw, Qt::QueuedConnection);
}

void QuickView::draw(KIVCharacter &character)
{
    m_isDrawing = true;
    const auto finished = qScopeGuard([this] { m_isDrawing = false; });
    const Refresh::DrawingPage ownChanges(m_program.refresh);
    editBarFormats() = EditBarFormats::defaults();
    if (character.CurPreviewPage < 1)
        character.CurPreviewPage = 1;

    if (const QString sheet = sheetOf(character); !sheet.isEmpty())
        drawSheet(character, sheet);
    else
        drawBuiltIn(character);
}

void QuickView::drawBuiltIn(KIVCharacter &character)
{
    try {
        const BuiltInPage page = drawBuiltInPage(character, character.CurPreviewPage);
        m_usingSheet = false;
        show(character, page.document, page.fields);
    } catch (const PageError &error) {
        const QString problem = u"Error %1: %2"_qs.arg(QString::number(error.number), error.text);
        LogWrite(u"Quick View: "_qs + problem);
        fail(character, problem);
    }
}

void QuickView::drawSheet(KIVCharacter &character, const QString &sheet)
{
    const QString realFile = realPath(fileOf(sheet));
    const StoppedSheet now{sheet, QFileInfo(realFile).lastModified(), QFileInfo(sheetOptionsFile()).lastModified()};
    if (now == m_stopped)
        return fail(character, m_stoppedProblem);

    m_program.selectPrinter();
    SheetJob job;
    job.SheetFile = sheet;
    job.inQuickView = true;
    const SheetResult result = PrintReport({m_program.config, m_program.prompts(), m_program.optionSets,
                                            m_program.characters.all(), &character, m_program.printer},
                                           job);
    if (result.wasStopped) {
        m_stopped = now;
        m_stoppedProblem = result.problem;
    }
    if (!result.isDone)
        return fail(character, result.problem);
    m_usingSheet = true;
    character.CurPreviewPage = std::clamp(character.CurPreviewPage, 1, std::max(result.pages->PageCount(), 1));
    show(character, result.pages->document(), result.fields);
}

void QuickView::show(KIVCharacter &character, const PageDocument &document, const QList<PageField> &fields)
{
    m_document = document;
    m_owner = &character;
    m_fields = fields;
    m_problem.clear();
}

void QuickView::fail(KIVCharacter &character, const QString &problem)
{
    if (m_owner != &character)
        clear();
    m_fields.clear();
    m_problem = problem;
}

void QuickView::clear()
{
    m_document = {};
    m_owner = nullptr;
    m_usingSheet = false;
    m_fields.clear();
    m_problem.clear();
}

void QuickView::SetPreviewPage(int page)
{
    KIVCharacter *character = m_program.characters.current();
    if (!character || m_isDrawing)
        return;
    character->CurPreviewPage = page;
    const bool hasSheetFailed = !m_problem.isEmpty() && !sheetOf(*character).isEmpty();
    if (m_owner != character || (!m_usingSheet && !hasSheetFailed))
        return redraw();
    character->CurPreviewPage = currentPage();
    if (!m_usingSheet) { // the pages under the problem still turn
        const Refresh::DrawingPage ownChanges(m_program.refresh);
        try {
            m_document = drawBuiltInPage(*character, page).document;
        } catch (const PageError &) {
            return redraw();
        }
    }
    Q_EMIT redrawn();
}

int QuickView::PreviewPageCount() const
{
    if (!m_owner && !m_problem.isEmpty())
        return 0;
    return m_usingSheet ? int(m_document.pages.size()) : builtInPages;
}

int QuickView::currentPage() const
{
    const int page = m_owner ? m_owner->CurPreviewPage : 1;
    return m_usingSheet ? std::clamp(page, 1, std::max(PreviewPageCount(), 1)) : page;
}

PageDocument QuickView::shownPage() const
{
    if (!m_owner)
        return {};
    const int page = shownFieldPage();
    PageDocument shown = m_document.range(page, page);
    if (shown.pages.empty())
        shown.pages.push_back(std::make_shared<Page>()); // of a sheet that drew nothing
    return shown;
}

int QuickView::FieldFromXYPage(QPointF point) const { return fieldAt(m_fields, shownFieldPage(), point); }

void QuickView::setActiveField(int position)
{
    if (ActiveFieldIndex() >= 0)
        m_last = m_active;
    const bool exists = position >= 0 && position < m_fields.size();
    m_active = exists ? Marked{position, m_fields[position]} : Marked();
}

int QuickView::findAgain(const PageField &field, int formerPosition) const
{
    return ::findAgain(m_fields, field, formerPosition);
}

void QuickView::findAgain(Marked &marked)
{
    if (marked.position < 0)
        return;
    marked.position = findAgain(marked.field, marked.position);
    if (marked.position >= 0)
        marked.field = m_fields[marked.position];
}
