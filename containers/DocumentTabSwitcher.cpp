#include "containers/DocumentTabSwitcher.h"

#include <algorithm>
#include <utility>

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

// Closing a document also ends the steps, even if the user still holds Ctrl. Otherwise the document that
// becomes active next would not count as visited.
void DocumentTabSwitcher::Remove(const Str& id) {
    EndSteps();
    std::erase_if(order, [&](const Str& entry) { return EqualsNoCase(entry, id); });
}

void DocumentTabSwitcher::NoteActivated(const Str& category, const Str& id) {
    if (category != L"view+document" || id.IsEmpty()) return;
    const bool isNew = std::ranges::none_of(order, [&](const Str& entry) { return EqualsNoCase(entry, id); });
    if (switching && !isNew) return;
    Remove(id);
    order.push_back(id);
}

// The document at which the steps end counts as visited.
void DocumentTabSwitcher::EndSteps() {
    if (std::exchange(switching, false)) NoteActivated(L"view+document", Str(order[current]));
}

void DocumentTabSwitcher::Step(bool towardsRecent) {
    const size_t count = order.size();
    if (!std::exchange(switching, true)) current = count - 1;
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
    if (message.message == WM_KEYUP && !IsDown(VK_CONTROL)) EndSteps();
    return false;
}
