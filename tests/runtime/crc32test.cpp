#include "crc32.h"

#include <gtest/gtest.h>

TEST(Crc32, IsTheChecksumOfZip)
{
    EXPECT_EQ(quint32(GetByteArrayCrc32("123456789")), 0xCBF43926);
    EXPECT_EQ(GetByteArrayCrc32({}), 0);
}
