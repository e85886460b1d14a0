#include "shiftbuttons.h"

#include "answerdialog.h"

#include <QToolButton>
#include <QVBoxLayout>

QVBoxLayout *shiftButtons(const QString &tip, const std::function<void(Shift)> &shift)
{
    auto *column = new QVBoxLayout;
    for (const Shift direction : {Shift::Up, Shift::Down}) {
        const QString way = direction == Shift::Up ? u"up"_qs : u"down"_qs;
        QToolButton *button = pictureButton(u"btnShift(%1)"_qs.arg(int(direction)), way, tip.arg(way.toUpper()));
        button->setAutoRepeat(true);
        QObject::connect(button, &QToolButton::clicked, button, [shift, direction] { shift(direction); });
        column->addWidget(button);
    }
    column->addStretch();
    return column;
}
