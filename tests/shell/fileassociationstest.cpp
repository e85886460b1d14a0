#include "fileassociations.h"
#include "textfile.h"

#include <QStandardPaths>

#include <gmock/gmock.h>

using testing::HasSubstr;

TEST(FileAssociations, AreToldToTheDesktop)
{
#ifdef Q_OS_WIN
    GTEST_SKIP() << "would change the registry";
#endif
    ASSERT_TRUE(SetFileAssociations());
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    EXPECT_THAT(ReadTextFile(data + u"/mime/packages/quarn-chartomy.xml"_qs).toStdString(), HasSubstr("*.kiv4party"));
    const std::string entry = ReadTextFile(data + u"/applications/quarn-chartomy.desktop"_qs).toStdString();
    EXPECT_THAT(entry, HasSubstr("MimeType=application/x-kiv3-char;application/x-kiv4-char;"));
    EXPECT_THAT(entry, HasSubstr("test_shell\" %F"));
}
