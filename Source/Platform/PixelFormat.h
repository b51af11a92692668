#pragma once
#include "Foundation/BasicArray.h"

namespace PLOQ {
// One way in which the system can keep the pixels of a window.
struct PixelFormat {
    // Who draws: the graphics card's own driver, a generic driver with some help of the card, or the processor alone.
    enum class Acceleration { Full, Partial, None };

    int colourBits = 24, redBits = 8, greenBits = 8, blueBits = 8, alphaBits = 0;
    int depthBits = 24;
    int stencilBits = 8;
    int accumulationBits = 0;
    int auxiliaryBuffers = 0;
    bool doubleBuffered = true;
    bool swapsByExchange = true; // the back buffer becomes the front one
    bool swapsByCopy = false;
    bool isRGBA = true;
    bool supportsOpenGL = true;
    bool drawsToWindow = true;
    Acceleration acceleration = Acceleration::Full;
};

// How well the format suits a screen of so many colour bits; 0 when it doesn't.
float ScorePixelFormat(const PixelFormat& format, int colourBits, unsigned compatibilityModeLevel);

// The number, from 1, of the best format; the first of several. 0 when there are none at all. Traces the choice.
int SelectPixelFormat(const BasicArray<PixelFormat>& formats, int colourBits, unsigned compatibilityModeLevel);
}
