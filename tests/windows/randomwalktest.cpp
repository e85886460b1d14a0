#include "charactervalues.h"
#include "files/characterfile.h"
#include "programwindows.h"
#include "randomuser.h"

#include <QApplication>
#include <QColorDialog>
#include <QDirIterator>
#include <QEventLoop>
#include <QFileDialog>
#include <QFontDialog>
#include <QPrintDialog>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QThread>
#include <QTimer>

#include <condition_variable>
#include <cstdio>
#include <mutex>
#include <thread>

#include <gmock/gmock.h>

#ifdef Q_OS_UNIX
#include <csignal>
#include <pthread.h>
#endif

namespace {

/// Remembers what was done last, and ends the process with that when nothing happens for long.
class Watchdog
{
public:
    explicit Watchdog(unsigned seed) : m_seed(seed), m_thread([this] { watch(); }) { }
    ~Watchdog()
    {
        {
            const std::scoped_lock lock(m_mutex);
            m_isOver = true;
        }
        m_wake.notify_one();
        m_thread.join();
        if (m_log)
            std::fclose(m_log);
    }
    Q_DISABLE_COPY_MOVE(Watchdog)

    void note(const QString &step)
    {
        const std::scoped_lock lock(m_mutex);
        ++m_steps;
        m_last += QByteArray::number(m_steps) + ' ' + step.toUtf8();
        if (m_last.size() > 40)
            m_last.removeFirst();
        if (m_log) {
            std::fprintf(m_log, "%s\n", m_last.last().constData());
            std::fflush(m_log);
        }
    }

    std::string story()
    {
        const std::scoped_lock lock(m_mutex);
        return "WALK_SEED=" + std::to_string(m_seed) + ", the last steps:\n" + m_last.join('\n').toStdString() + '\n';
    }

private:
    void watch()
    {
        std::unique_lock lock(m_mutex);
        for (int seen = -1; seen != m_steps;) {
            seen = m_steps;
            if (m_wake.wait_for(lock, std::chrono::minutes(2), [this] { return m_isOver; }))
                return;
        }
        lock.unlock();
        std::fprintf(stderr, "The program hangs. %s", story().c_str());
#ifdef Q_OS_UNIX
        pthread_kill(m_walker, SIGABRT); // for a trace of where it hangs
        std::this_thread::sleep_for(std::chrono::seconds(30));
#endif
        std::abort();
    }

    const unsigned m_seed;
    // Steps go here at once, for a crash that leaves no time to tell them.
    std::FILE *m_log = qEnvironmentVariableIsSet("WALK_LOG") ? std::fopen(qgetenv("WALK_LOG").constData(), "w") : nullptr;
    int m_steps = 0;
    bool m_isOver = false;
    QByteArrayList m_last;
    std::mutex m_mutex;
    std::condition_variable m_wake;
#ifdef Q_OS_UNIX
    const pthread_t m_walker = pthread_self();
#endif
    std::thread m_thread; // last, as it uses the others
};

/// Real dialogs, but files are chosen here: the user's own are out of reach.
struct WalkPrompts : DialogPrompts
{
    WalkPrompts(RandomUser &user, QString folder) : user(user), folder(std::move(folder)) { }

    QStringList pickFiles(FileQuestion &question) override
    {
        if (user.below(4) == 0)
            return {};
        question.filter = question.filters.isEmpty() ? 0 : user.below(int(question.filters.size()));
        if (question.save)
            return {folder + u"saved%1"_qs.arg(user.below(5)) + suffix(question.filters.value(question.filter))};
        QStringList there;
        for (QDirIterator all(folder, question.isFolder ? QDir::Dirs | QDir::NoDotAndDotDot : QDir::Files,
                              QDirIterator::Subdirectories);
             all.hasNext();)
            there += all.next();
        there.sort();
        const QString wanted = suffix(question.filters.value(question.filter));
        const QStringList fitting = there.filter(wanted);
        const QStringList &from = fitting.isEmpty() || user.below(12) == 0 ? there : fitting;
        return from.isEmpty() ? QStringList() : QStringList{from[user.below(int(from.size()))]};
    }

    /// "Characters (*.kiv4)" gives ".kiv4".
    static QString suffix(const QString &filter)
    {
        const QString text = filter.section(u"(*"_qs, 1).section(u' ', 0, 0).remove(u')');
        return text == u".*" ? QString() : text;
    }

    RandomUser &user;
    const QString folder;
};

/// Reads files without a word to anyone.
struct Listener : TraitPrompts
{
    void report(Severity, const QString &text, const QString &) override { told += text; }
    QStringList told;
};

/// Without what is only checked when the user wants it, such as the taboo "1 spells".
QByteArray withoutChecks(const QByteArray &file)
{
    static const QRegularExpression checks(u",(needscheck|taboofailed|tabootext)\\([^)]*\\)"_qs);
    return QString::fromUtf8(file).remove(checks).toUtf8();
}

std::string firstDifference(const QByteArray &before, const QByteArray &after)
{
    const auto place = std::ranges::mismatch(before, after).in1 - before.begin();
    const qsizetype from = std::max<qsizetype>(0, place - 200);
    return "saved ..." + before.mid(from, 500).toStdString() + "\n\nsaved again ..." + after.mid(from, 500).toStdString() + '\n';
}

/// Random clicks and keys over all windows. Longer walks: WALK_STEPS=20000 WALK_SEED=5 WALK_LOG=steps.txt test_windows
/// The same with WALK_CHECK=300 checks the last 300 steps one by one, to find the one that did it.
class RandomWalk : public testing::Test
{
protected:
    RandomWalk()
    {
        // Nothing of the user's is within reach: no folder, no printer, no other program.
        for (QDirIterator shipped(QStringLiteral(PROGRAM_FOLDER), QDir::Files, QDirIterator::Subdirectories);
             shipped.hasNext();) {
            const QString from = shipped.next();
            const QString to = home.filePath(from.sliced(from.indexOf(QStringLiteral(PROGRAM_FOLDER))));
            QDir().mkpath(QFileInfo(to).path());
            QFile::copy(from, to);
            QFile::setPermissions(to, QFile::ReadOwner | QFile::WriteOwner);
        }
        folders() = Folders::under(home.filePath(QStringLiteral(PROGRAM_FOLDER)), home.filePath(u"settings"_qs),
                                   home.filePath(u"documents"_qs));
        QDir::setCurrent(home.path());
        qputenv("PATH", QByteArray());
        qputenv("CUPS_SERVER", "nowhere.invalid");
    }
    ~RandomWalk() override
    {
        QDir::setCurrent(formerFolder);
        qputenv("PATH", formerPath);
        qunsetenv("CUPS_SERVER");
        folders() = Folders::under();
    }

    void walk(int steps)
    {
        WalkPrompts prompts(user, home.path() + u'/');
        ProgramWindows windows(StartArguments::read({}), prompts);
        all = &windows;
        windows.window.restorePlaces();
        windows.window.show();
        windows.program.loadDataSet(windows.program.chosenDataSet());
        left = steps;
        // Closing the main window ends the program, but not the walk.
        const bool quits = QApplication::quitOnLastWindowClosed();
        QApplication::setQuitOnLastWindowClosed(false);
        QTimer::singleShot(0, &windows.window, [this] { step(); });
        loop.exec();
        QApplication::setQuitOnLastWindowClosed(quits);
        for (QWidget *window : QApplication::topLevelWidgets())
            window->hide();
        all = nullptr;
    }

    void step()
    {
        const bool isFree = QThread::currentThread()->loopLevel() == 1 && !QApplication::activeModalWidget()
            && !QApplication::activePopupWidget() && !all->program.commands.isRunning();
        const bool isCheckDue = left % 200 == 0;
        if ((isCheckDue || left <= checkAllFrom) && isFree) {
            check();
            if (left == 0 || HasFailure()) {
                loop.quit();
                return;
            }
        }
        // First, as what follows may open a dialog, whose loop goes on walking.
        QTimer::singleShot(0, &all->window, [this] { step(); });
        if (isCheckDue && !isFree) {
            watchdog.note(user.leave());
            return;
        }
        --left;
        if (isFree && !all->window.isVisible())
            all->window.show();
        if (isFree && all->program.characters.count() < 2 && user.below(3) == 0) {
            const QStringList shipped = QDir(folders().app + u"characters"_qs).entryList(QDir::Files);
            const QString file = shipped[user.below(int(shipped.size()))];
            watchdog.note(u"open "_qs + file);
            all->program.documents.load({folders().app + u"characters/"_qs + file});
            return;
        }
        if (isFree && user.below(12) == 0) {
            const Command &command = commandTable()[size_t(user.below(int(commandTable().size())))];
            watchdog.note(u"command "_qs + command.word.toString());
            all->program.commands.action(command.word)->trigger();
            return;
        }
        const QWidget *dialog = QApplication::activeModalWidget();
        sawOptions |= dialog && dialog->objectName() == u"frmPrefs";
        patience = dialog == formerDialog ? patience - 1 : patienceWith(dialog);
        formerDialog = dialog;
        watchdog.note(dialog && patience <= 0 ? user.leave() : user.act());
    }

    /// How many steps a dialog gets before it is left.
    static int patienceWith(const QWidget *dialog)
    {
        if (qobject_cast<const QPrintDialog *>(dialog) || qobject_cast<const QFileDialog *>(dialog))
            return 0; // they lead out of our folder
        return qobject_cast<const QFontDialog *>(dialog) || qobject_cast<const QColorDialog *>(dialog) ? 6 : 40;
    }

    void check()
    {
        // Options show in the next calculation only, and one switches it off.
        all->program.config.NoAutoRecalc = all->program.config.NoCalcSecondaryFeatures = false;
        const bool hadOptions = std::exchange(sawOptions, false);
        for (KIVCharacter *character : all->program.characters.all()) {
            SCOPED_TRACE(character->Name.toStdString());
            const QString changed = changedByRecalculation(*character);
            EXPECT_TRUE(hadOptions || changed.isEmpty()) << qPrintable(changed);
            const QString path = home.filePath(u"check.kiv4"_qs);
            ASSERT_TRUE(FileWrite(*character, path, true));
            Listener listener;
            CharacterServices services = all->program.characters.services();
            services.prompts = &listener;
            KIVCharacter again(services);
            EXPECT_EQ(FileRead(again, path), ReadResult::Done);
            EXPECT_THAT(listener.told, testing::IsEmpty());
            const QByteArray saved = withoutChecks(characterFileBytes(*character));
            const QByteArray savedAgain = withoutChecks(characterFileBytes(again));
            // Without that attribute the basic damage stays as it was, and the file doesn't tell it.
            EXPECT_TRUE(saved == savedAgain || !character->findItem(u"Damage Base"_qs, ItemTypes::Attribute))
                << firstDifference(saved, savedAgain);
        }
    }

    const QTemporaryDir home;
    const QString formerFolder = QDir::currentPath();
    const QByteArray formerPath = qgetenv("PATH");
    const unsigned seed = unsigned(qEnvironmentVariableIntValue("WALK_SEED"));
    RandomUser user{seed};
    Watchdog watchdog{seed};
    ProgramWindows *all = nullptr;
    QEventLoop loop;
    int left = 0;
    const int checkAllFrom = qEnvironmentVariableIntValue("WALK_CHECK"); ///< so many steps before the end
    int patience = 0;
    const QWidget *formerDialog = nullptr; // only compared
    bool sawOptions = false;
};

} // namespace

TEST_F(RandomWalk, LeavesSoundCharacters)
{
    const int steps = qEnvironmentVariableIntValue("WALK_STEPS");
    walk(steps > 0 ? steps : 600);
    EXPECT_FALSE(HasFailure()) << watchdog.story();
}
