#pragma once

#include <QString>

class Prompts;

/// Opens a document, folder or web address in the program that the system has for it. "%version%" in it stands for the
/// program's version; a path without a folder of its own is looked for in the program's folder first, as links and help
/// pages have it. Returns false, and tells the user, when nothing opens it.
///
/// Only what is meant for reading is opened: an address of any other kind could steer other programs.
bool LaunchDocument(const QString &target, Prompts &prompts);
