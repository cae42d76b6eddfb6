#include "items/Mnemonic.h"

#include "commandbars/KeySequence.h"
#include "core/EventMgr.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/keys.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue.h"

bool IsMnemonicOf(const TmsStringT<wchar_t>& caption, const MSG* message) {
    if (!message || (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN)) return false;
    if (IsDown(VK_CONTROL)) return false;  // a shortcut: Ctrl+N is no answer to a question with "&No"
    int mark = caption.Find(L'&');
    while (mark >= 0 && caption.GetAt(mark + 1) == L'&')
        mark = caption.Find(L'&', mark + 2);  // "&&" is an ordinary "&"
    if (mark < 0) return false;

    const wchar_t mnemonic = TmsStringT<wchar_t>(caption).MakeLower().GetAt(mark + 1);
    const bool isShiftDown = IsDown(VK_SHIFT);
    KeyRecord key{.plainKey = 1};
    return mnemonic &&
           KeyCodeToName(key, static_cast<unsigned>(message->wParam),
                         isShiftDown ? unsigned{KeyModifier_Shift} : 0, 0, true) &&
           (KeyNameToChar(key) == mnemonic ||
            GetKeyContext().GetLatinChar(static_cast<int>(message->wParam), false) == mnemonic);
}
