#include "scriptfiles.h"

#include "folders.h"
#include "log.h"
#include "scripterror.h"

#include <QDir>
#include <QFileInfo>

QString newFileForScript(const QString &name)
{
    const QString path = QDir::cleanPath(newFilePath(name));
    const QString folder = QFileInfo(QFileInfo(path).path()).canonicalFilePath() + u'/';
    const auto within = [&](const QString &base) {
        const QString real = QFileInfo(base).canonicalFilePath();
        return !real.isEmpty() && folder.startsWith(real + u'/');
    };
    const Folders &own = folders();
    if (!QFileInfo::exists(path) && (within(own.documents) || within(own.characters) || within(own.sheets)))
        return path;
    LogWrite(u"A sheet may not write the file "_qs + name, LogKind::Warning);
    throw ScriptError(ScriptError::PermissionDenied);
}
