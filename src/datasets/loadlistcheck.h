#pragma once

#include <QStringList>

class Prompts;

/// Data files say before their first section which others they need, exclude or follow. Returns everything in a list,
/// in load order, that doesn't fit; empty when it does. Files are given as a data set names them.
QString loadListProblems(const QStringList &files);

/// Shows the problems of a list before it is accepted. Returns true when the user would rather change it.
bool ValidateDataFileList(const QStringList &files, Prompts &prompts);
