#pragma once

/// Tells the desktop that the user's character, base and party files are opened with this program. Returns false when it
/// can't be told.
bool SetFileAssociations();
