#include <gtest/gtest.h>
#include <stdlib.h>
#include <unistd.h>

#include <filesystem>
#include <vector>

#include "platform/display.h"
#include "platform/glazier/reset.h"
#include "platform/glazier/timer.h"
#include "platform/pages.h"

namespace {

// Resets the global state after each test, so that tests do not influence each other.
class Cleaner : public testing::EmptyTestEventListener {
public:
    explicit Cleaner(const char* newProfile) : profile(newProfile) {}

private:
    void OnTestEnd(const testing::TestInfo&) override {
        Glazier::ResetScheme();
        // If the test has run a whole program, the end of the program has disabled all timers.
        Glazier::WTimer::GlobalTimerStartTime();
        HeadlessDisplay::Get().SetMonitors(monitors);
        HeadlessDisplay::Get().Reset();
        setenv("TMS_PROFILE_DIR", profile, 1);
    }

    const char* const profile;
    const std::vector<DisplayMonitor> monitors = HeadlessDisplay::Get().GetMonitors();
};

}  // namespace

// Each test program uses its own profile, so that several can run at the same time.
int main(int argc, char** argv) {
    char profile[] = "/tmp/tamso-test.XXXXXX";
    if (!mkdtemp(profile)) return 1;
    setenv("TMS_PROFILE_DIR", profile, 1);
    setenv("TMS_MACHINE_DIR", profile, 1);
    setenv("TMS_HEADLESS", "1", 1);
    setenv("TMS_LOG", "0", 0);
    TmsBrowser::UsePlainPages(true);  // without a browser engine; the tests that need one switch it on
    HeadlessDisplay::StartRecordingPictures();
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new Cleaner(profile));
    const int result = RUN_ALL_TESTS();
    std::error_code ignored;
    std::filesystem::remove_all(profile, ignored);
    return result;
}
