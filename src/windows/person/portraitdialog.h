#pragma once

#include "answerdialog.h"

class DialogPrompts;

/// Shows the portrait, and lets the user choose another or none. Only the path belongs to the character.
class PortraitDialog : public AnswerDialog
{
public:
    PortraitDialog(const QString &portrait, DialogPrompts &prompts, QWidget *parent);

    const QString &portrait() const { return m_portrait; }

protected:
    /// Keeps what was chosen.
    void closeEvent(QCloseEvent *event) override;

private:
    void showPicture(const QString &file);
    void load();

    DialogPrompts &m_prompts;
    QString m_portrait;
    QLabel *m_path;
    class PictureView *m_picture;
};
