// Deletes files from the Windows Virtual Store for KIV4.

#include "cleaning.h"

#include <QCoreApplication>
#include <QStandardPaths>

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    QTextStream in(stdin);
    QTextStream out(stdout);
    QTextStream errors(stderr);
    const bool isSilent = Console::isSilentSwitch(application.arguments().sliced(1));
    const Console console{in, out, errors, isSilent};

    const QString local = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QString store = virtualStoreFolder(local, folders().app);
    const Paths paths = wholeFolder(store);
    if (!isSilent) {
        out << "At this time, this app only clears data from the Windows VirtualStore that was stored from KIV's data files folder, "
               "found at: "
            << folders().dataFilesSystem() << "\n\nVirtual Store location: " << store << "\n\n";
        if (paths.empty())
            out << "No such folder exists in the VirtualStore.\n\n";
    }
    const int status = paths.empty() ? 0 : deleteAll(paths, folders(), console);
    if (!isSilent)
        out << "Finished.\n";
    return status;
}
