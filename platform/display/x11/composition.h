#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/display.h"
#include "platform/display/x11/keymap.h"

namespace TmsDisplay {

// Text that an input method composes from keys which it withholds from the program.
class Composition {
public:
    explicit Composition(std::function<void(DisplayEvent)> put) : put(std::move(put)) {}

    bool IsActive() const { return !text.empty(); }
    // `start`, `length`: the selected part of the text, as SDL reports it. The caret is at the end of that
    // part.
    void OnComposing(const std::string& newText, int start, int length);
    void OnText(uint64_t surface, const std::string& typed);
    void Finish();  // the program keeps what was composed so far

    // Handles a key event of the X server. SDL reports the same event afterwards, unless an input method
    // withholds the key.
    // `releasesUnusedKey`: the event is the release of a key whose press was returned by TakeUnusedKeys.
    // TakeUnusedKeys will then return the release, too.
    // `isTextInputActive`: SDL listens to input methods.
    void OnKey(const KeyboardEvent& event, bool releasesUnusedKey, bool isTextInputActive);
    // Call it when SDL reports a key press. Returns the server's code of the key; 0: only SDL has reported
    // the press.
    uint32_t TakeCode() { return std::exchange(code, 0); }

    void BeginReading();  // call it before each batch of events
    // Call it after each batch of events. Returns the events that the caller must still report: key presses
    // that the input method withheld but did not use, and releases that may belong to such presses.
    // `canRead`: the caller can convert key codes to virtual keys. Otherwise only releases are returned.
    std::vector<KeyboardEvent> TakeUnusedKeys(bool canRead);
    static bool IsForInputMethod(int key, bool isShifted);  // whether the key switches the language

private:
    const std::function<void(DisplayEvent)> put;
    std::wstring text;           // being composed, not final yet
    std::wstring finishedText;   // `text` at the last Finish()
    std::wstring before, typed;  // `text` before the batch of events, and what was typed since
    bool writesKorean = true;    // assumed until something is composed
    uint32_t code = 0;           // key code of the press that SDL has not reported yet
    std::vector<KeyboardEvent> withheld;
};

}  // namespace TmsDisplay
