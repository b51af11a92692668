#pragma once

namespace PLOQ {
// What the X server knows about the keyboard and Qt doesn't pass on. Without an X server it does nothing.
class KeyboardExtension {
public:
    // From now on a held key brings only further presses. Otherwise a release comes before each, which Qt can tell from
    // a real one only while the machine has little else to do.
    static void RepeatWithoutReleases();
    // Whether the letter keys write another alphabet than ours, in the layout that a key event with these native
    // modifiers was typed in.
    static bool WritesForeignAlphabet(unsigned nativeModifiers);
};
}
