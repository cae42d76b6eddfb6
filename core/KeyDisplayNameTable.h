#pragma once

#include <string_view>

// The keys that type no character: how documents name them, and the text that people read.
class KeyDisplayNameTable {
public:
    struct Row {
        int virtualKey;
        const wchar_t* displayName;  // a resource
        const wchar_t* name;         // "VK_F5"
    };

    static const Row* Find(int virtualKey);  // null: it has none
    static const Row* Find(std::wstring_view name);
};
