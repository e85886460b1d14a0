// Kills a writer at any moment and fills its disk: the old or the new file must be there, never half of one.

#include <QtGlobal>

#ifdef Q_OS_UNIX

#include "textfile.h"

#include <gtest/gtest.h>

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <cerrno>
#include <csignal>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

static QByteArray readPlainly(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

/// Runs \a work in another process and returns its id.
template<typename Work>
static pid_t start(Work work)
{
    const pid_t child = fork();
    if (child == 0) {
        work();
        _exit(0);
    }
    return child;
}

TEST(WriteFile, LeavesAWholeFileWhenItsWriterIsKilled)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"kiv.ini"_qs);
    const QByteArray texts[] = {QByteArray(300'000, 'a'), QByteArray(200'000, 'b')};
    ASSERT_TRUE(writeFile(path, texts[0]));

    int seenB = 0;
    for (int kill = 0; kill < 150 || (seenB == 0 && kill < 1000); ++kill) {
        const pid_t writer = start([&] {
            for (int i = 1;; ++i)
                writeFile(path, texts[i % 2]);
        });
        usleep(useconds_t(300 + kill * 37 % 5000 + kill * 50)); // a busy disk takes its time
        ::kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        const QByteArray found = readPlainly(path);
        ASSERT_TRUE(found == texts[0] || found == texts[1]) << "after kill " << kill << ": " << found.size();
        seenB += found == texts[1];
    }
    EXPECT_GT(seenB, 0) << "no writer came to write";
}

TEST(WriteFile, LeavesTheOldFileWhenTheDiskIsFull)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"kiv.ini"_qs);
    ASSERT_TRUE(writeFile(path, "old"));
    for (const qsizetype size : {1'001, 10'000, 100'000}) {
        const pid_t writer = start([&] {
            signal(SIGXFSZ, SIG_IGN);
            const rlimit limit{1'000, 1'000};
            setrlimit(RLIMIT_FSIZE, &limit);
            QString problem;
            const bool isWritten = writeFile(path, QByteArray(size, 'x'), &problem);
            _exit(isWritten || problem != qt_error_string(EFBIG) ? 1 : 2);
        });
        int status = 0;
        waitpid(writer, &status, 0);
        EXPECT_EQ(WEXITSTATUS(status), 2) << size;
        EXPECT_EQ(readPlainly(path), "old");
        EXPECT_EQ(QDir(folder.path()).count(), 3u) << "nothing but the file";
    }
}

TEST(WriteFile, ClearsAwayWhatKilledWritersLeft)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"Bob.kiv4"_qs);
    const QStringList others{u"Bob.kiv4.backup"_qs, u"~Bob.kiv4.1.tmp"_qs, u"~Bobby.kiv4.1.tmp"_qs};
    for (const QString &name : others + QStringList{u"~Bob.kiv4.2.tmp"_qs}) {
        QFile file(folder.filePath(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        if (name != others[1]) // another program may be at work
            file.setFileTime(QDateTime::currentDateTime().addDays(-1), QFile::FileModificationTime);
    }
    ASSERT_TRUE(writeFile(path, "x"));
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files, QDir::Name | QDir::IgnoreCase), QStringList{u"Bob.kiv4"_qs} + others);
}

TEST(WriteFile, WritesWhereALinkLeadsAndKeepsPermissions)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"file"_qs);
    const QString link = folder.filePath(u"link"_qs);
    ASSERT_TRUE(writeFile(path, "old") && QFile::link(path, link));
    const auto permissions = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser | QFile::ReadOther;
    ASSERT_TRUE(QFile::setPermissions(path, permissions));
    EXPECT_TRUE(writeFile(link, "new"));
    EXPECT_EQ(readPlainly(path), "new");
    EXPECT_TRUE(QFileInfo(link).isSymLink());
    EXPECT_EQ(QFile::permissions(path), permissions);
}

#endif
