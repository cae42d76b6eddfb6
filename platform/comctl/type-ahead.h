#pragma once
// Finds a row by typing. Letters that are typed quickly are searched as the beginning of a row's text. The
// same letter typed again finds the next row that begins with it.
#include "platform/kernel/text.h"
#include "platform/windows/keys.h"
#include "platform/windows/queue.h"

#include <algorithm>
#include <string>

namespace TmsControls {

// The first row from `start` on, wrapping around, whose text begins with `prefix`; -1: none.
template <class TextOf>
int FindByPrefix(std::wstring_view prefix, int start, int count, TextOf&& textOf) {
    for (int i = 0; i < count; ++i) {
        const int row = (start + i) % count;
        const auto& text = textOf(row);
        if (TmsKernel::CompareNoCase(std::wstring_view(text).substr(0, prefix.size()), prefix) == 0)
            return row;
    }
    return -1;
}

class TypeAhead {
public:
    // False: the character is not searched for. That includes a leading space, because the space bar may
    // select or tick a row.
    bool Add(wchar_t character) {
        if (!IsSearching()) typed.clear();
        if (!IsText(character) || (character == L' ' && typed.empty())) return false;
        lastTime = GetMessageTime();
        typed += character;
        return true;
    }
    void End() { typed.clear(); }  // called when another key ends the search
    bool IsSearching() const { return !typed.empty() && GetMessageTime() - lastTime <= pause; }
    std::wstring Prefix() const { return IsRepeated() ? typed.substr(0, 1) : typed; }
    int Start(int current) const { return IsRepeated() ? current + 1 : std::max(current, 0); }

private:
    static constexpr LONG pause = 1000;
    bool IsRepeated() const { return typed.find_first_not_of(typed[0]) == std::wstring::npos; }

    std::wstring typed;
    LONG lastTime = 0;
};

}  // namespace TmsControls
