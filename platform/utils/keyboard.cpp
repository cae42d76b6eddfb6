/*
 * Answers questions about the keyboard and decides whether a control or the program's shortcuts
 * get a key. UsesKey compares the sets that a window asks for with those that SetsOf finds for the
 * key and the modifiers held down. IsKeyUsedInside puts that question to the focused window and
 * then to its parents, up to a container. A shortcut begun by SetShortcutBegun overrides these
 * answers while focus and last pointer press stay the same.
 */
#include "platform/utils/keyboard.h"

#include "platform/comctl/edit.h"
#include "platform/utils/key-sequence.h"
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <optional>
#include <utility>

namespace {

class KeyContext : public Framework::UI::IKeyContext {
public:
    bool HasLayoutChanged() override {
        const std::optional known = TmsWindows::GetKeyboardNumber();
        // lastAsked starts empty, so the first known number counts as a change.
        return std::exchange(lastAsked, known) != known;
    }
    unsigned short GetState(int virtualKey) override {
        // Keeps the bit for "down" and drops the toggle bit, which Caps Lock would set even when
        // released.
        return static_cast<unsigned short>(GetKeyState(virtualKey) & 0x8000);
    }
    wchar_t GetChar(int code, bool shift) override { return TmsWindows::CharacterOfKey(code, shift); }
    TmsStringT<wchar_t> GetName(int code) override {
        const bool isLetter = code >= 'A' && code <= 'Z', isDigit = code >= '0' && code <= '9';
        // Letters and digits are named by key code, whatever the layout types: 'A' (65) gives 97,
        // "a". Other keys take the layout's unshifted character, or an empty name if there is
        // none.
        const wchar_t character = isLetter  ? static_cast<wchar_t>(code + 'a' - 'A')
                                  : isDigit ? static_cast<wchar_t>(code)
                                            : TmsWindows::CharacterOfKey(code, false);
        return character ? TmsStringT<wchar_t>(&character, 1) : TmsStringT<wchar_t>();
    }
    wchar_t GetLatinChar(int code, bool shift) override {
        return TmsWindows::LatinCharacterOfKey(code, shift);
    }

private:
    std::optional<unsigned> lastAsked;
};

}  // namespace

Framework::UI::IKeyContext& GetKeyContext() {
    static KeyContext context;
    return context;
}

bool IsControlDown() { return IsDown(VK_CONTROL) && !IsDown(VK_MENU); }

using Moment = std::pair<HWND, decltype(TmsWindows::PointerPress::number)>;
// The window with the focus and the number of the last press together identify the situation in
// which a shortcut began.
static Moment Now() { return {GetFocus(), TmsWindows::GetLastPress().number}; }
static std::optional<Moment> shortcutBegin;

void SetShortcutBegun(bool begun) { shortcutBegin = begun ? std::optional(Now()) : std::nullopt; }
// An empty optional equals no moment, so this is false if no shortcut has begun.
bool HasShortcutBegun() { return shortcutBegin == Now(); }

// Returns a KeySet bit for each set of keys that contains `key`. Modifier keys that are down are taken into
// account: Ctrl+C is not in the same sets as C alone.
static int SetsOf(unsigned key) {
    const bool withControl = IsControlDown(), withShift = IsDown(VK_SHIFT);
    // A mask that clears a set if Ctrl or Shift is held, and otherwise leaves it unchanged.
    const int alone = withControl || withShift ? 0 : ~0;
    switch (key) {
        // Return and Escape are not in Keys_All, so a control must ask for them by their own
        // flags.
        case VK_RETURN:
            return Keys_Return;
        case VK_ESCAPE:
            return Keys_Escape;
        case VK_LEFT:
        case VK_UP:
        case VK_RIGHT:
        case VK_DOWN:
            return Keys_All | Keys_Arrows;
        case VK_HOME:
        case VK_END:
        case VK_PRIOR:
        case VK_NEXT:
            return Keys_All | Keys_Text | Keys_Paging;
        // Ctrl+Insert copies and Shift+Insert pastes; with both held, Ctrl decides.
        case VK_INSERT:
            return Keys_All | (withControl ? Keys_Text | Keys_Copy
                               : withShift ? Keys_Text | Keys_Paste
                                           : Keys_Insert);
        case VK_DELETE:
            // With Ctrl or Shift, Delete remains a key for editing text but no longer counts as
            // Keys_Delete.
            return Keys_All | Keys_Text | (Keys_Delete & alone);
        case VK_F2:
        case VK_F4:
            return Keys_All | ((Keys_Text | (key == VK_F2 ? Keys_F2 : Keys_F4)) & alone);
        default:
            break;
    }
    if (key >= VK_F1 && key <= VK_F24) return Keys_All;
    if (withControl) {
        constexpr std::pair<unsigned, int> commands[] = {
            {'A', Keys_SelectAll}, {'C', Keys_Copy}, {'V', Keys_Paste}, {'X', 0}, {'Y', 0}, {'Z', 0}};
        for (const auto& [letter, set] : commands)
            if (key == letter) return Keys_All | Keys_Text | set;
        // Other Ctrl combinations, such as Ctrl+B, are not text keys, so a text field leaves them
        // to the shortcuts. Ctrl+Backspace is the exception.
        return Keys_All | (key == VK_BACK ? Keys_Text : 0);
    }
    const bool types = IsText(GetKeyContext().GetChar(static_cast<int>(key), withShift));
    return Keys_All | Keys_Text | (types ? Keys_Letters : 0) | (key == VK_SPACE ? Keys_Space : 0);
}

bool UsesKey(int keys, unsigned key) {
    constexpr int flags = 0xFFFF;
    if (HasShortcutBegun()) return false;
    // No KeySet flag is present, so the standard flags are translated. For example,
    // DLGC_WANTARROWS with DLGC_WANTCHARS gives Keys_Arrows and Keys_Text: Left and Ctrl+V are
    // used, Return is not.
    if (!(keys & ~flags)) {
        if (keys & DLGC_WANTALLKEYS) return true;
        keys |= (keys & DLGC_WANTARROWS ? Keys_Arrows : 0) | (keys & DLGC_WANTCHARS ? Keys_Text : 0) |
                (keys & DLGC_BUTTON ? Keys_Space : 0);
    }
    // Must come before SetsOf, which would treat Tab like an ordinary text key.
    if (key == VK_TAB) return keys & DLGC_WANTTAB;
    const bool isUndoOrRedo = (key == 'Z' || key == 'Y') && IsControlDown();
    // A text field that has nothing to undo or redo leaves the key to the program.
    if (isUndoOrRedo && keys & DLGC_HASSETSEL) {
        // Ctrl+Shift+Z counts as redo, like Ctrl+Y.
        const bool isRedo = key == 'Y' || IsDown(VK_SHIFT);
        if (!SendMessageW(GetFocus(), isRedo ? EM_CANREDO : EM_CANUNDO, 0, 0)) return false;
    }
    return keys & SetsOf(key);
}

bool IsKeyUsedInside(HWND container, unsigned key) {
    const auto ask = [key](HWND window) {
        return static_cast<int>(SendMessageW(window, WM_GETDLGCODE, key, 0));
    };
    HWND window = GetFocus();
    // IsChild also ensures that the walk through the parents below arrives at the container.
    if (!window || window == container || !IsChild(container, window)) return false;
    if (UsesKey(ask(window), key)) return true;
    // A parent counts only if it returns KeySet flags. DLGC_HASSETSEL is removed because UsesKey
    // would otherwise ask the focused window about undo, and its answer says nothing about the
    // parent.
    while ((window = GetParent(window)) != container)
        if (const int keys = ask(window); keys & ~0xFFFF && UsesKey(keys & ~DLGC_HASSETSEL, key)) return true;
    return false;
}

bool TogglesList(uintptr_t key) {
    // With Alt held, only the arrows count, so Alt+F4 does not toggle a list.
    if (IsDown(VK_MENU)) return key == VK_DOWN || key == VK_UP;
    return key == VK_F4 && !IsDown(VK_CONTROL);  // Ctrl+F4 closes the document
}
bool IsClosedByReturn() { return IsDown(VK_RETURN); }

UserInteractionMode_t CurrentUserInteractionMode(HWND__*) { return UserInteractionMode_Mouse; }
