// Saves a picture of every window and dialog of the program, filled with one of the characters that ship.
//
//   windows_tour pictures --dark --font 14 "program/characters/Tobin Quill, mage.kiv4"
//   QT_SCALE_FACTOR=2 windows_tour pictures
//
// "--only Export" limits it to the windows whose names hold this word. Settings and documents of the user stay untouched.

#include "programwindows.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QDir>
#include <QEventLoop>
#include <QFileInfo>
#include <QPalette>
#include <QStyleFactory>
#include <QTemporaryDir>
#include <QTimer>

#include <cstdio>

static QPalette darkColours()
{
    const QColor text(0xe6e6e6);
    const QColor faint(0x8a8a8a);
    QPalette colours(text, QColor(0x3a3a3a), QColor(0x6a6a6a), QColor(0x1c1c1c), QColor(0x505050), text, Qt::white,
                     QColor(0x1e1e1e), QColor(0x2d2d2d));
    colours.setColor(QPalette::AlternateBase, QColor(0x262626));
    colours.setColor(QPalette::ToolTipBase, QColor(0x3a3a3a));
    colours.setColor(QPalette::ToolTipText, text);
    colours.setColor(QPalette::PlaceholderText, faint);
    colours.setColor(QPalette::Highlight, QColor(0x2f65a8));
    colours.setColor(QPalette::HighlightedText, Qt::white);
    colours.setColor(QPalette::Link, QColor(0x7ab4ff));
    for (const QPalette::ColorRole role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText})
        colours.setColor(QPalette::Disabled, role, faint);
    return colours;
}

static void takePicture(QWidget &window, const QString &path)
{
    window.show();
    QEventLoop settling; // until columns and bars have found their sizes
    QTimer::singleShot(100, &settling, &QEventLoop::quit);
    settling.exec();
    const bool isSaved = window.grab().save(path);
    std::printf("%s %dx%d\n", isSaved ? qPrintable(path) : "NOT SAVED", window.width(), window.height());
}

int main(int argc, char **argv)
{
    const QTemporaryDir home;
    qputenv("KIV_SETTINGS_FOLDER", QFile::encodeName(home.filePath(u"settings"_qs)));
    qputenv("KIV_DOCUMENTS_FOLDER", QFile::encodeName(home.filePath(u"documents"_qs)));
    if (qEnvironmentVariableIsEmpty("KIV_PROGRAM_FOLDER"))
        qputenv("KIV_PROGRAM_FOLDER", "program");
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    QApplication::setStyle(QStyleFactory::create(u"Fusion"_qs));

    QCommandLineParser switches;
    switches.addHelpOption();
    switches.addPositionalArgument(u"folder"_qs, u"where the pictures go"_qs);
    switches.addPositionalArgument(u"character"_qs, u"a character file"_qs, u"[character]"_qs);
    switches.addOptions({{u"dark"_qs, u"light text on dark windows"_qs},
                         {u"font"_qs, u"size of the font"_qs, u"points"_qs},
                         {u"only"_qs, u"part of the names of windows"_qs, u"word"_qs}});
    switches.process(application);
    const QStringList arguments = switches.positionalArguments();
    if (arguments.isEmpty())
        switches.showHelp(2);
    if (switches.isSet(u"dark"_qs))
        QApplication::setPalette(darkColours());
    if (switches.isSet(u"font"_qs)) {
        QFont font = QApplication::font();
        font.setPointSizeF(switches.value(u"font"_qs).toDouble());
        QApplication::setFont(font);
    }

    DialogPrompts prompts;
    ProgramWindows all(StartArguments::read({}), prompts);
    all.window.restorePlaces();
    const QString shipped = folders().app + u"characters/Hedda Varn, warrior.kiv4"_qs;
    if (!all.program.loadDataSet(all.program.chosenDataSet())
        || !all.program.documents.load({QFileInfo(arguments.value(1, shipped)).absoluteFilePath()}))
        return 1;
    QDir().mkpath(arguments[0]);
    const QDir folder(arguments[0]);
    const QString wanted = switches.value(u"only"_qs);
    all.window.resize(1200, 800);
    if (wanted.isEmpty())
        takePicture(all.window, folder.filePath(u"Main Window.png"_qs));
    for (const auto &[name, make] : all.samples) {
        if (name.contains(wanted, Qt::CaseInsensitive))
            takePicture(*make(), folder.filePath(name + u".png"_qs));
    }
    return 0;
}
