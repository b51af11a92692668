// What these libraries keep until the process ends is no leak of ours. The leak sanitizer asks for this list.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libdbus-1\nleak:libfontconfig\nleak:libavutil\nleak:libQt6WebEngineCore\n";
}

// The web engine frees some of its objects with another size than it made them with.
extern "C" const char* __asan_default_options();
extern "C" const char* __asan_default_options() {
    return "new_delete_type_mismatch=0";
}

#if defined(__SANITIZE_ADDRESS__)
// Takes the place of the C library's. The sanitizer looks for leaks when Qt has already let go of its plugins, and can
// only tell by name the libraries that are still loaded.
extern "C" int dlclose(void*) noexcept {
    return 0;
}
#endif
