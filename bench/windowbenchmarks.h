#pragma once

#include "folders.h"

#include <QApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

/// For main(): runs all of a program's benchmarks as a new user without a display.
inline void runWindowBenchmarks(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QTemporaryDir user;
    folders() = Folders::under(QStringLiteral(PROGRAM_FOLDER), user.filePath(u"settings"_qs), user.filePath(u"documents"_qs));
    folders().create();
    QApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
