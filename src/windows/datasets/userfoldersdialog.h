#pragma once

#include "answerdialog.h"
#include "folders.h"

#include <array>

class Prompts;
class QLineEdit;

/// The user chooses the folders for the documents that are the user's own.
class UserFoldersDialog : public AnswerDialog
{
public:
    UserFoldersDialog(const Folders &folders, Prompts &prompts, QWidget *parent);
    const Folders &chosen() const { return m_folders; }

private:
    void browse(size_t index);
    void reset();
    void showFolders();

    Folders m_folders;
    Prompts &m_prompts;
    std::array<QLineEdit *, 5> m_boxes{};
};
