#pragma once

#include "platform/utils/string.h"

namespace Framework::UI {

// The keyboard as the message being handled saw it.
class IKeyContext {
public:
    virtual bool HasLayoutChanged() = 0;                  // since last asked; true at the first call
    virtual unsigned short GetState(int virtualKey) = 0;  // 0x8000: down
    virtual wchar_t GetChar(int code, bool shift) = 0;    // 0: none
    virtual TmsStringT<wchar_t> GetName(int code) = 0;  // of letters and digits, as stored documents have it
    // What shortcuts and mnemonics may mean by the key as well, because the keyboard cannot type it; 0: none.
    virtual wchar_t GetLatinChar(int code, bool shift) = 0;

protected:
    ~IKeyContext() = default;
};

}  // namespace Framework::UI

Framework::UI::IKeyContext& GetKeyContext();
inline bool IsDown(int key) { return GetKeyContext().GetState(key) & 0x8000; }
// Fields have no use for it, so the program's shortcuts may have it: Ctrl+S, but not Ctrl+C. Outside of text
// that are all letters with Ctrl and all F keys; a control that does something on one says so itself.
bool IsLeftToShortcuts(unsigned key, bool isInText = true);

enum UserInteractionMode_t : int { UserInteractionMode_Mouse = 0, UserInteractionMode_Touch = 1 };
UserInteractionMode_t CurrentUserInteractionMode(struct HWND__* window);
