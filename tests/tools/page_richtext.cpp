#include "richdocument.h"

#include <QElapsedTimer>
#include <QFile>
#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QTextCursor>
#include <QTextDocument>

#include <cstdio>

/// Takes a rich text through the editor's document: "page_richtext IN.rtf OUT.rtf [PICTURE.png]". A word is added at the end,
/// so that OUT.rtf is what an edited text becomes.
int main(int argc, char **argv)
{
    const QGuiApplication application(argc, argv);
    const QStringList arguments = QGuiApplication::arguments();
    QFile in(arguments.value(1)), out(arguments.value(2));
    if (arguments.size() < 3 || !in.open(QIODevice::ReadOnly) || !out.open(QIODevice::WriteOnly)) {
        std::puts("page_richtext IN.rtf OUT.rtf [PICTURE.png]");
        return 1;
    }
    const QString text = QString::fromLatin1(in.readAll());
    QTextDocument document;
    document.setDefaultFont(QFont(QStringLiteral("Times New Roman"), 11));
    QElapsedTimer clock;
    clock.start();
    readIntoDocument(text, document);
    const qint64 opened = clock.restart();
    QTextCursor cursor(&document);
    cursor.movePosition(QTextCursor::End);
    cursor.insertText(QStringLiteral(" edited"));
    const QString written = rtfFromDocument(document);
    std::printf("read in %lld ms, written in %lld ms: %lld characters became %lld\n", opened, clock.elapsed(),
                qint64(text.size()), qint64(written.size()));
    out.write(written.toLatin1());
    if (arguments.size() > 3) {
        document.setTextWidth(600);
        QImage image(document.size().toSize().boundedTo({620, 4000}), QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        document.drawContents(&painter);
        painter.end();
        image.save(arguments[3]);
    }
    return 0;
}
