#pragma once

// Creates larger variants of the demo program's UI document.

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

inline std::string ReadFile(const std::filesystem::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

inline void InsertBefore(std::string& text, const char* place, const std::string& added) {
    const size_t found = text.find(place);
    if (found == std::string::npos) std::exit(1);
    text.insert(found, added);
}

inline std::string ReadShippedInterface() {
    return ReadFile(std::filesystem::canonical("/proc/self/exe").parent_path().parent_path() /
                    "demo/UIConfig/DemoUI.xml");
}

// Creates a folder for the option `--ui` of the demo program, with `document` as its UI document and links to
// the program's other files.
inline void MakeInterface(const std::filesystem::path& folder, const std::string& document) {
    const std::filesystem::path own =
        std::filesystem::canonical("/proc/self/exe").parent_path().parent_path() / "demo";
    std::filesystem::create_directories(folder / "UIConfig");
    for (const char* part : {"Resources", "Skin", "Languages"})
        std::filesystem::create_directory_symlink(std::filesystem::canonical(own / part), folder / part);
    std::ofstream(folder / "UIConfig/DemoUI.xml") << document;
}
