/*
 * Formats a message in the manner of printf, cuts it off at 511 characters, and hands it to the
 * handler, if any.
 */
#include "Physics/Kit/KitMessage.h"
#include <cstdarg>
#include <cstdio>

namespace PLOQ {
void (*KitMessageHandler)(const char* text) = nullptr;

void KitMessage(const char* format, ...) {
    if (!KitMessageHandler)
        return;
    char text[512];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    KitMessageHandler(text);
}
}
