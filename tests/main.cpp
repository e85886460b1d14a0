#include <QApplication>
#include <QDir>
#include <QTemporaryDir>

#include <gmock/gmock.h>

int main(int argc, char **argv)
{
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");

    // Tests find an empty home and never touch the user's.
    const QTemporaryDir home;
    for (const char *variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR"})
        qputenv(variable, home.path().toLocal8Bit());
    for (const char *variable : {"KIV_PROGRAM_FOLDER", "KIV_SETTINGS_FOLDER", "KIV_DOCUMENTS_FOLDER"})
        qunsetenv(variable);

    QDir::setCurrent(QStringLiteral(PROJECT_FOLDER));
    QApplication application(argc, argv);
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
