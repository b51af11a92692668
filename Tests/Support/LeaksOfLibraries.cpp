// What these libraries keep until the process ends is no leak of ours. The leak sanitizer asks for this list.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libdbus-1\nleak:libfontconfig\nleak:libavutil\n";
}
