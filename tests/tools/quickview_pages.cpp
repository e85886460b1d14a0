// Shows the built-in pages of the Quick View as pictures.
//
//   quickview_pages page- Bob.kiv4
//
// writes page-1.png to page-3.png, with frames round everything that can be clicked. "+30" in place of the character is a
// new one with the first 30 traits of each type that the library has.

#include "builtinpages.h"
#include "pagepainter.h"
#include "program.h"

#include <QElapsedTimer>
#include <QFileInfo>
#include <QGuiApplication>
#include <QPainter>

#include <cstdio>
#include <ranges>

int main(int argc, char **argv)
{
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    if (arguments.size() < 2) {
        std::fputs("usage: quickview_pages PREFIX [CHARACTER]\n", stderr);
        return 2;
    }
    const auto prompts = standardErrorPrompts();
    Program program(StartArguments::read({u"/export=x"_qs}), *prompts);
    if (!program.loadDataSet(program.chosenDataSet()))
        return 1;
    const QString who = arguments.value(2, u"+0"_qs);
    if (who.startsWith(u'+')) {
        program.loader.CreateNewCharacter();
        for (int type = ItemTypes::Advantage; type < ItemTypes::Count; ++type) {
            const auto items = program.library->ItemsByType(type) | std::views::take(who.toInt());
            for (const clsSystemItem *item : items)
                program.characters.current()->AddItemFromSystem(item->collectionKey(), {.noAutoAddNeeds = true});
        }
    } else if (!program.loader.load(QFileInfo(who).absoluteFilePath()))
        return 1;

    for (int number = 1; number <= builtInPages; ++number) {
        QElapsedTimer timer;
        timer.start();
        const BuiltInPage page = drawBuiltInPage(*program.characters.current(), number);
        std::printf("page %d: %d fields in %.1f ms\n", number, int(page.fields.size()), double(timer.nsecsElapsed()) / 1e6);
        constexpr double dots = 96;
        QImage image = pageImage(page.document, 1, dots);
        QPainter painter(&image);
        painter.scale(dots / 1440, dots / 1440);
        painter.setPen(QPen(QColor(255, 0, 0, 90), 0));
        for (const PageField &field : page.fields)
            painter.drawRect(field.box);
        painter.end();
        image.save(arguments[1] + QString::number(number) + u".png"_qs);
    }
    return 0;
}
