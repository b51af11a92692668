#include "Platform/Desktop.h"
#include <gtest/gtest.h>

// A test program that opens windows leaves the desktop as the program does.
int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    const int result = RUN_ALL_TESTS();
    PLOQ::Desktop::Disconnect();
    return result;
}
