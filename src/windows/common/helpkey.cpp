#include "helpkey.h"

#include "folders.h"
#include "launching.h"

#include <QKeyEvent>
#include <QVariant>

static constexpr char pageProperty[] = "helpPage";

void setHelpPage(QObject &widget, const QString &fileName) { widget.setProperty(pageProperty, fileName); }

QString helpPageOf(const QObject &widget)
{
    for (const QObject *place = &widget; place; place = place->parent()) {
        const QString page = place->property(pageProperty).toString();
        if (!page.isEmpty())
            return page;
        // A dialog isn't about what its parent is about.
        if (place->isWidgetType() && place->property("modal").toBool())
            break;
    }
    return u"index_reference.html"_qs;
}

bool HelpKey::eventFilter(QObject *receiver, QEvent *event)
{
    if (event->type() != QEvent::KeyPress || !receiver->isWidgetType())
        return false;
    const auto &key = static_cast<const QKeyEvent &>(*event);
    if (key.key() != Qt::Key_F1 || key.modifiers() != Qt::NoModifier)
        return false;
    LaunchDocument(folders().app + u"help/"_qs + helpPageOf(*receiver), m_prompts);
    return true;
}
