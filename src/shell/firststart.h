#pragma once

class IniFile;
struct Folders;
class Prompts;

/// Whether the program may start and make what lacks among the user's folders. Where he had one that is gone, such as one in a
/// network that isn't connected, he is asked first.
bool mayMakeUserFolders(Prompts &prompts);

/// Gives a new user copies of the data sets and characters that ship, to use and to change. A folder that was filled
/// once stays as it is: what the user deleted doesn't come back.
void fillNewUserFolders();

/// After the user has chosen other folders: they get what ships, too, as nothing could be chosen without it.
/// His own files stay where they are.
void fillMovedUserFolders(const Folders &former);

/// Gives the user copies of the shipped sheets and portraits that his folders lack, so that those of a later version
/// come, too. Where copies are older than what ships, the user is asked about all of them; replaced ones are kept beside
/// the new ones. An unattended run leaves them as they are. Returns whether the user wants no such check any more.
bool CheckUserFiles(Prompts &prompts, bool isUnattended);

/// Whether the user declined such copies for this revision of the program.
bool isUserFilesCheckOff(const IniFile &settings);
/// Keeps it for later starts. Returns false when the settings can't be written.
bool saveUserFilesCheck(bool isOff);
