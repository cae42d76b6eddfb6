#include "containers/DocumentTabSwitcher.h"

#include <algorithm>

#include "core/IFrameWrkMgr.h"
#include "frames/IUserInterfaceMgr.h"
#include "platform/comctl/drag-watch.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"
#include "platform/windows/input.h"
#include "platform/windows/questions.h"

DocumentTabSwitcher& DocumentTabSwitcher::Instance() {
    return TmsUtils::Singleton<DocumentTabSwitcher>::GetInstance();
}

void DocumentTabSwitcher::Remove(const Str& id) {
    std::erase_if(order, [&](const Str& entry) { return EqualsNoCase(entry, id); });
}

void DocumentTabSwitcher::NoteActivated(const Str& category, const Str& id) {
    if (switching || category != L"view+document" || id.IsEmpty()) return;
    Remove(id);
    order.push_back(id);
}

void DocumentTabSwitcher::Step(bool towardsRecent) {
    const size_t count = order.size();
    current = switching ? std::min(current, count - 1) : count - 1;  // documents may have closed meanwhile
    switching = true;
    current = (current + (towardsRecent ? 1 : count - 1)) % count;
    if (auto* uiManager = InterfaceOf<IUserInterfaceMgr>(GetFrameworkManager()))
        uiManager->ActivateView(WCmnUI_Guid(order[current]), nullptr);
}

bool DocumentTabSwitcher::HandleKey(const MSG& message) {
    if (message.message == WM_KEYDOWN && message.wParam == VK_TAB && IsDown(VK_CONTROL)) {
        // A value that the user is changing with the mouse, such as that of a slider, is for the former
        // document.
        if (order.size() > 1 && GetCapture()) {
            TmsControls::DragWatch::EndDragOfValue();
            FinishTyping();
        }
        if (order.size() < 2 || TmsWindows::GetQuestion()) return false;
        Step(IsDown(VK_SHIFT));
        return true;
    }
    if (message.message == WM_KEYUP && switching && !IsDown(VK_CONTROL)) {
        switching = false;
        if (!order.empty()) NoteActivated(L"view+document", Str(order[std::min(current, order.size() - 1)]));
    }
    return false;
}
