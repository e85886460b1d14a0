#include "firststart.h"

#include "folders.h"
#include "textfile.h"

#include <QDir>

void fillNewUserFolders()
{
    const std::pair<QString, QString> filled[] = {
        {u"data sets/"_qs, folders().dataSets},
        {u"sheets/"_qs, folders().sheets},
        {u"characters/"_qs, folders().characters},
    };
    for (const auto &[shipped, own] : filled) {
        if (QDir(own).exists() || !QDir().mkpath(own))
            continue;
        for (const QString &name : GetFileList(folders().app + shipped, u"*.*"_qs)) {
            // Written anew, since a copy of a protected file would be protected too.
            if (const auto bytes = readFile(folders().app + shipped + name))
                writeFile(own + name, *bytes);
        }
    }
}
