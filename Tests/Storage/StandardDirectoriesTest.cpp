/*
 * Makes threads impossible to start, through a default stack size of 2^60 bytes, and checks that
 * FindRealPath still delivers its answer through the future.
 */
#include "Storage/StandardDirectories.h"
#include <gtest/gtest.h>
#include <pthread.h>

namespace PLOQ {
TEST(StandardDirectories, ARealPathIsFoundAlsoWhenThereIsNoThreadLeft) {
    pthread_attr_t usual, tooLarge;
    pthread_getattr_default_np(&usual);
    pthread_getattr_default_np(&tooLarge);
    pthread_attr_setstacksize(&tooLarge, std::size_t(1) << 60);
    pthread_setattr_default_np(&tooLarge);
    std::future<String> answer = FindRealPath("file/usr/../tmp");
    pthread_setattr_default_np(&usual);
    EXPECT_EQ(answer.get(), "file/tmp");
}
}
