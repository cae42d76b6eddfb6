// The leak checker ignores these libraries: their caches exist until the process ends.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig.so\nleak:libdbus-1.so\nleak:libWPEWebKit\n";
}
