#pragma once

/// Gives a new user copies of the data sets, sheets and characters that ship, to use and to change. A folder that is
/// there already stays as it is: what the user deleted doesn't come back.
void fillNewUserFolders();
