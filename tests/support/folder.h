/*
 * Creates a uniquely named directory and removes it with its contents on destruction; a copy would
 * remove it twice.
 */
#pragma once
// A temporary folder for a test.

#include "platform/kernel/text.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

class TestFolder {
public:
    TestFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "tms-test-XXXXXX").string();
        // mkdtemp replaces the X characters in place, hence the writable buffer.
        path = mkdtemp(name.data());
    }
    ~TestFolder() {
        std::error_code ignored;
        // The error_code overload keeps failures from throwing in the destructor.
        std::filesystem::remove_all(path, ignored);
    }
    TestFolder(const TestFolder&) = delete;
    TestFolder& operator=(const TestFolder&) = delete;

    std::string Path(const std::string& name) const { return path + "/" + name; }
    std::wstring Wide(const std::string& name) const { return TmsKernel::FromUtf8(Path(name)); }

private:
    std::string path;
};
