// Kills a writer at any moment and fills its disk: the old or the new file must be there, never half of one.

#include <QtGlobal>

#ifdef Q_OS_UNIX

#include "textfile.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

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
    for (int kill = 0; kill < 150; ++kill) {
        const pid_t writer = start([&] {
            for (int i = 1;; ++i)
                writeFile(path, texts[i % 2]);
        });
        usleep(useconds_t(300 + kill * 37 % 5000));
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
    const pid_t writer = start([&] {
        signal(SIGXFSZ, SIG_IGN);
        const rlimit limit{10'000, 10'000};
        setrlimit(RLIMIT_FSIZE, &limit);
        _exit(writeFile(path, QByteArray(100'000, 'x')) ? 1 : 2);
    });
    int status = 0;
    waitpid(writer, &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), 2);
    EXPECT_EQ(readPlainly(path), "old");
}

#endif
