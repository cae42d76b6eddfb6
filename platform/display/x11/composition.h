#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/display.h"
#include "platform/display/x11/keymap.h"

namespace TmsDisplay {

// What an input method composes of keys that it keeps.
class Composition {
public:
    explicit Composition(std::function<void(DisplayEvent)> put) : put(std::move(put)) {}

    bool IsGoing() const { return !text.empty(); }
    // As SDL tells it: what is marked ends at the caret.
    void OnComposing(const std::string& newText, int start, int length);
    void OnText(uint64_t surface, const std::string& typed);
    void GiveUp();  // the program takes what was composed so far

    // The server tells each key before SDL does, or an input method keeps it. `isHeld`: the key of a release
    // was told as a press. `isWriting`: SDL listens to input methods.
    void OnKey(const KeyboardEvent& event, bool isHeld, bool isWriting);
    uint32_t TakeCode() { return std::exchange(code, 0); }  // of the key that SDL tells

    void BeginReading();  // all events that are there
    // Keys to be told after all of them. `canRead`: codes say which keys they are.
    std::vector<KeyboardEvent> TakeHandedBack(bool canRead);
    static bool IsForInputMethod(int key, bool isShifted);  // these choose the language

private:
    const std::function<void(DisplayEvent)> put;
    std::wstring text;           // not final yet
    std::wstring givenUp;        // the same when the program took it
    std::wstring before, typed;  // composed before the events were read, and typed since
    bool writesKorean = true;    // nobody knows before something is composed
    uint32_t code = 0;           // of the key event that follows
    std::vector<KeyboardEvent> kept;
};

}  // namespace TmsDisplay
