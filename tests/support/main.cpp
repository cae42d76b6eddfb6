#include <gtest/gtest.h>
#include <stdlib.h>
#include <unistd.h>

#include <filesystem>

// Caches that live as long as the process.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig.so\nleak:libdbus-1.so\n"; }

// Each program has a profile of its own, so that programs may run side by side.
int main(int argc, char** argv) {
    char profile[] = "/tmp/tamso-test.XXXXXX";
    if (!mkdtemp(profile)) return 1;
    setenv("TMS_PROFILE_DIR", profile, 1);
    testing::InitGoogleTest(&argc, argv);
    const int result = RUN_ALL_TESTS();
    std::error_code ignored;
    std::filesystem::remove_all(profile, ignored);
    return result;
}
