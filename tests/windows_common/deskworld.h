#pragma once

#include "childwindows.h"
#include "config.h"
#include "datafilereader.h"
#include "desk.h"
#include "dialogprompts.h"
#include "textfile.h"
#include "traitlines.h"

#include <QApplication>
#include <QDialog>
#include <QMainWindow>
#include <QMdiArea>
#include <QMessageBox>
#include <QPushButton>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

/// A program with windows, the core rules and a knight with what knights have.
struct DeskWorld
{
    /// \a skills are lines that the rules have besides.
    explicit DeskWorld(const QStringList &skills = {})
    {
        const QString file = u"Quarn Core Rules--Characters.qdf"_qs;
        DataFileReader(*program.library).read(ReadTextFile(QStringLiteral(PROGRAM_FOLDER "/data files/") + file), file);
        for (const QString &line : skills)
            AddItemFromDataFile(*program.library, ItemTypes::Skill, line, {}, 3);
        program.library->setComplete();
        applySettings(program.library->settings, program.config);
        program.config.AutoAddNeeds = false;
        frame.setCentralWidget(&area);
        prompts.frame = &frame;
        frame.show();
        program.characters.CharacterAddNew().InitStartupValues();
    }
    ~DeskWorld() { frame.takeCentralWidget(); }

    KIVCharacter &character() { return *program.characters.current(); }
    clsItem &add(int type, const QString &name)
    {
        character().AddItemFromSystem(QString::number(type) + name);
        clsItem *item = character().findItem(name, type);
        if (!item)
            throw std::runtime_error(qPrintable(name));
        return *item;
    }

    /// Leaves the dialog. Returns whether it asked if a long text may go, to which the answer is Yes.
    static bool escape(QDialog &dialog)
    {
        const auto isAsked = std::make_shared<bool>(false); // without a question, the timer may be late
        QTimer::singleShot(0, &dialog, [isAsked] {
            if (const auto *question = qobject_cast<QMessageBox *>(QApplication::activeModalWidget())) {
                *isAsked = true;
                question->button(QMessageBox::Yes)->click();
            }
        });
        QTest::keyClick(&dialog, Qt::Key_Escape);
        return *isAsked;
    }

    /// Does something with each dialog that opens from now on, the first one first, and closes what stays open.
    void inDialogs(QList<std::function<void(QDialog &)>> acts)
    {
        QTimer::singleShot(0, &frame, [this, acts]() mutable {
            auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
            if (!dialog)
                return inDialogs(acts);
            const auto act = acts.takeFirst();
            if (!acts.isEmpty())
                inDialogsAfter(dialog, acts);
            act(*dialog);
            if (dialog->isVisible() && QApplication::activeModalWidget() == dialog)
                dialog->reject();
        });
    }
    static void press(QWidget &dialog, const char *name)
    {
        auto *button = dialog.findChild<QAbstractButton *>(QString::fromLatin1(name));
        ASSERT_TRUE(button) << name;
        QTest::mouseClick(button, Qt::LeftButton);
    }
    /// Types over what a box holds and leaves it by Tab.
    static void type(QWidget &dialog, const char *name, const QString &text, Qt::Key last = Qt::Key_Tab)
    {
        auto *box = dialog.findChild<QWidget *>(QString::fromLatin1(name));
        ASSERT_TRUE(box) << name;
        box->setFocus();
        QTest::keyClick(box, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClicks(box, text);
        if (last != Qt::Key_unknown)
            QTest::keyClick(box, last);
    }

    DialogPrompts prompts;
    Program program{StartArguments::read({}), prompts};
    QMainWindow frame;
    QMdiArea area;
    ChildWindows windows{area};
    Samples samples;
    Desk desk{program, prompts, windows, frame, samples};

private:
    void inDialogsAfter(const QDialog *first, const QList<std::function<void(QDialog &)>> &acts)
    {
        QTimer::singleShot(0, &frame, [this, first, acts] {
            const QWidget *now = QApplication::activeModalWidget();
            now &&now != first ? inDialogs(acts) : inDialogsAfter(first, acts);
        });
    }
};
