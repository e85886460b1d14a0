#pragma once

class QLockFile;

/// Takes the lock of a settings folder, if it can be written. False when another program holds it, however long that runs.
bool takeInstanceLock(QLockFile &lock);
