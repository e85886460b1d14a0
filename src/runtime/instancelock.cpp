#include "instancelock.h"

#include <QLockFile>

bool takeInstanceLock(QLockFile &lock)
{
    lock.setStaleLockTime(0);
    const auto isHeld = [&] { return !lock.tryLock(0) && lock.error() == QLockFile::LockFailedError; };
    // On a full disk, tryLock() can't replace what a crash left. What a running program holds can't be removed.
    return !isHeld() || (lock.removeStaleLockFile() && !isHeld());
}
