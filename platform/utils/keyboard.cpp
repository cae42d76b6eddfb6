#include "platform/utils/keyboard.h"

#include "platform/utils/key-sequence.h"
#include "platform/utils/typing.h"
#include "platform/windows/input.h"

#include <optional>
#include <utility>

namespace {

class KeyContext : public Framework::UI::IKeyContext {
public:
    bool HasLayoutChanged() override {
        const std::optional known = TmsWindows::GetKeyboardNumber();
        return std::exchange(lastAsked, known) != known;
    }
    unsigned short GetState(int virtualKey) override {
        return static_cast<unsigned short>(GetKeyState(virtualKey) & 0x8000);
    }
    wchar_t GetChar(int code, bool shift) override { return TmsWindows::CharacterOfKey(code, shift); }
    TmsStringT<wchar_t> GetName(int code) override {
        const bool isLetter = code >= 'A' && code <= 'Z', isDigit = code >= '0' && code <= '9';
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

using Moment = std::pair<HWND, decltype(TmsWindows::PointerPress::number)>;
static Moment Now() { return {GetFocus(), TmsWindows::GetLastPress().number}; }
static std::optional<Moment> shortcutBegin;

void SetShortcutBegun(bool begun) { shortcutBegin = begun ? std::optional(Now()) : std::nullopt; }
bool HasShortcutBegun() { return shortcutBegin == Now(); }

bool IsLeftToShortcuts(unsigned key, bool isInText) {
    if (HasShortcutBegun()) return true;
    if (key >= VK_F1 && key <= VK_F24)
        return !isInText || (key != VK_F2 && key != VK_F4);  // which edit, open
    if (key == VK_INSERT && isInText)
        return !IsDown(VK_CONTROL) && !IsDown(VK_SHIFT);  // which copy and paste
    std::wstring_view editing = isInText ? L"ACVXYZ" : L"";
    const bool isRedo = key == 'Y' || (key == 'Z' && IsDown(VK_SHIFT));
    if (isInText && (isRedo ? !CanRedoTyping() : key == 'Z' && !CanUndoTyping())) editing = L"ACVX";
    const bool isCharacter = (key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z');
    return isCharacter && IsDown(VK_CONTROL) && !IsDown(VK_MENU) &&
           editing.find(static_cast<wchar_t>(key)) == editing.npos;
}

UserInteractionMode_t CurrentUserInteractionMode(HWND__*) { return UserInteractionMode_Mouse; }
