#include <gtest/gtest.h>

// Every header of this folder has a source of its own here that includes nothing else: that they compile is
// the test.
TEST(ExportedHeaders, StandAlone) { SUCCEED(); }
