// Deletes INI files, FastLoad files, and other application specific, non-user created Application Data for KIV4.

#include "cleaning.h"

#include <QCoreApplication>
#include <QDir>

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    QTextStream in(stdin);
    QTextStream out(stdout);
    QTextStream errors(stderr);
    QDir().mkpath(folders().appData);
    return deleteAll(applicationData(folders()), folders(),
                     {in, out, errors, Console::isSilentSwitch(application.arguments().sliced(1))});
}
