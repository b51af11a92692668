/*
 * Picks one pixel format from a list by points. SelectPixelFormat scores each entry through
 * ScorePixelFormat, which gives 0 to what IsUsable turns down, adds up the buffers and lets
 * ScoreAcceleration settle the result by the compatibility level. The winner is traced and
 * returned as its place in the list, and nothing is kept between calls.
 */
#include "Platform/PixelFormat.h"
#include "Foundation/String.h"
#include "Foundation/TraceHook.h"

namespace PLOQ {
static bool IsUsable(const PixelFormat& format, int colourBits) {
    return format.colourBits == colourBits && format.supportsOpenGL && format.drawsToWindow && format.depthBits >= 16 &&
           format.isRGBA;
}

// From level 100 on accelerated formats drop to 0, and at level 0 the unaccelerated ones do. In
// between both count, but 5120 or 10240 more puts acceleration ahead.
static float ScoreAcceleration(PixelFormat::Acceleration acceleration, unsigned level, float score) {
    switch (acceleration) {
    case PixelFormat::Acceleration::Full: return level >= 100 ? 0 : score + 10240;
    case PixelFormat::Acceleration::Partial: return level >= 100 ? 0 : score + 5120;
    case PixelFormat::Acceleration::None: return level == 0 ? 0 : score;
    }
    return 0;
}

// Acceleration outweighs double buffering, that outweighs depth, and the rest only decides between equals.
float ScorePixelFormat(const PixelFormat& format, int colourBits, unsigned compatibilityModeLevel) {
    if (!IsUsable(format, colourBits))
        return 0;
    float score = 10;
    // Both steps come before depth is added, so they shrink only the first 10 points: one
    // auxiliary buffer leaves (254/255 + 10) / 3, about 3.67.
    if (format.auxiliaryBuffers > 0)
        score = (static_cast<float>(255 - format.auxiliaryBuffers) / 255 + 10) / 3;
    if (format.accumulationBits > 0)
        score = (static_cast<float>(255 - format.accumulationBits) / 255 + score) * 0.5f;
    score += 10 * static_cast<float>(format.depthBits);
    if (format.stencilBits > 0)
        score += 1;
    if (format.alphaBits > 0)
        score += 2;
    // As much as 256 bits of depth. With depth 24, stencil, alpha and exchange alone the sum is 10
    // + 240 + 1 + 2 + 2560 + 6 = 2819.
    if (format.doubleBuffered) {
        score += 2560;
        if (format.swapsByExchange != format.swapsByCopy)
            score += format.swapsByExchange ? 6 : 2;
        else if (!format.swapsByExchange)
            score += 4;
    }
    return ScoreAcceleration(format.acceleration, compatibilityModeLevel, score);
}

static void TraceChoice(const PixelFormat& format, unsigned level) {
    // Indexed by the value of the enumeration, so a new kind of acceleration needs its entry at
    // the same place.
    static const char* const accelerations[] = {"IDC", "MCD", "No"};
    String text("Selected OpenGL pixel format:");
    const auto add = [&](const char* name, int value) {
        text += String("\r\n  ") + name + ": ";
        text.AppendInt(value);
    };
    add("Color bits", format.colourBits);
    add("Red bits", format.redBits);
    add("Green bits", format.greenBits);
    add("Blue bits", format.blueBits);
    add("Alpha bits", format.alphaBits);
    add("Depth buffer bits", format.depthBits);
    add("Stencil buffer bits", format.stencilBits);
    add("Acuum buffer bits", format.accumulationBits);
    add("Aux buffers", format.auxiliaryBuffers);
    text += String("\r\n  Accelerated: ") + accelerations[static_cast<int>(format.acceleration)];
    add("Compatibility mode level", static_cast<int>(level));
    TraceVerbose(text + "\r\n");
}

int SelectPixelFormat(const BasicArray<PixelFormat>& formats, int colourBits, unsigned compatibilityModeLevel) {
    // Even a format that scores nothing is better than none.
    float best = -1;
    // Counts from 1, so that 0 is left for an empty list.
    int chosen = 0;
    // Only a higher score replaces the best, so the earlier of two equals wins and the caller's
    // order matters.
    for (unsigned i = 0; i < formats.Size(); ++i)
        if (const float score = ScorePixelFormat(formats[i], colourBits, compatibilityModeLevel); score > best) {
            best = score;
            chosen = static_cast<int>(i) + 1;
        }
    if (chosen == 0)
        TraceLine("No suitable OpenGL pixel format found.");
    else
        TraceChoice(formats[static_cast<unsigned>(chosen) - 1], compatibilityModeLevel);
    return chosen;
}
}
