// The idle pass and the message loops.

#include <set>

#include "containers/UIStandaloneItemContainer.h"
#include "core/AppEventBroadcaster.h"
#include "core/AppFramework.h"
#include "core/IFrameWrkMgr.h"
#include "core/UIUpdate.h"
#include "frames/ActivationPreventer.h"
#include "frames/MFCPopupDialogVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "items/Control.h"
#include "items/ILayoutItem.h"
#include "items/IUIItem.h"
#include "items/UIItemContainer.h"
#include "platform/utils/exceptions.h"

bool WUserInterfaceMgr::PumpMessagesUntil(TmsUtils::Delegate<bool()> predicate) {
    while (!predicate()) {
        ProcessPendingTasks();
        MSG message;
        while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
            if (message.message == WM_QUIT) {
                PostQuitMessage(static_cast<int>(message.wParam));
                break;
            }
            TranslateMessage(&message);
            DispatchMessageW(&message);
            if (predicate()) return true;
        }
    }
    return true;
}

bool WUserInterfaceMgr::RunMessageLoop(bool argument) { return AppFramework().RunMessageLoop(argument); }

void WUserInterfaceMgr::OnIdleUpdate() { RunIdlePass(false); }
void WUserInterfaceMgr::OnLoopIdle() { RunIdlePass(true); }

void WUserInterfaceMgr::RunIdlePass(bool maySkip) {
    if (!frameworkManager->IsStartupFinished()) return;
    {
        IPFrameActivationPreventer preventer(this);
        preventer.AddFrame(GetActiveWindow());
        preventer.Start();
        if (!maySkip || isUpdatingChangedValues || !UpdateChangedValues()) UpdateFrames();
        preventer.Stop();
    }
    ActivateVisibleDocument();
    ProcessPendingTasks();
    IAppEventBroadcaster::GetInstance().DispatchPendingEvents();
    IAppEventBroadcaster::Announce(L"AppIdle");
}

void WUserInterfaceMgr::UpdateFrames() {
    FlushClosedFrames();
    elements.ForEachOpenFrame([this](WFrameWindow* frame) { UpdateFrame(frame); });
    WCmnUI_UIStandaloneItemContainer::UpdateAll();
    FlushClosedFrames();  // frames that were closed during their update
}

// Skips a frame that is being updated already: its update may run a message loop, for instance because a
// property asks the user a question when it is read. That loop updates the other frames.
void WUserInterfaceMgr::UpdateFrame(WFrameWindow* frame) {
    if (frame->IsUpdating() || elements.IsToBeDestroyed(frame)) return;
    TmsPlatform::CallProgram(L"Updating a frame", [&] {
        if (!frame->Update()) DestroyElement(frame);
    });
}

// If only values have changed, updates just the affected containers, so that a stroke of a pen does not wait
// for the frames of all open documents. False: all frames must be updated.
bool WUserInterfaceMgr::UpdateChangedValues() {
    const unsigned activity = TmsWindows::GetActivity();
    const bool isQuiet = std::exchange(lastActivity, activity) == activity;
    const std::optional<std::vector<IBindingOwner*>> owners = Framework::TakeControlsToUpdate();
    const std::vector<HWND> asked = Framework::TakeCommandContainers();
    if (!isQuiet || !owners) return false;
    std::set<HWND> windows(asked.begin(), asked.end()), mayAppear;
    for (IBindingOwner* const owner : *owners) {
        auto* const control = dynamic_cast<WCmnUI_Control*>(owner);
        _ICmnUI_UIItem* const item = control ? control->GetUIItem() : nullptr;
        _ICmnUI_UIItemContainer* const container =
            item && !dynamic_cast<_ICmnUI_UIItemContainer*>(item) ? item->GetItemContainer() : nullptr;
        if (!container) return false;
        Framework::PEHandle window;
        container->GetPlatformWindow(window);
        windows.insert(window.GetWindow());
        if (!control->VisibleBinding().GetValue()) mayAppear.insert(window.GetWindow());
    }
    struct Guard {
        bool& isUpdatingChangedValues;
        ~Guard() { isUpdatingChangedValues = false; }
    } const guard{isUpdatingChangedValues = true};
    for (const HWND window : windows) {  // handles, because an update may destroy other windows
        auto* const container = dynamic_cast<_ICmnUI_UIItemContainer*>(CWnd::FromHandlePermanent(window));
        const bool isSeen = IsWindowVisible(window);
        if (!container || !(isSeen || mayAppear.contains(window))) continue;
        auto* const item = dynamic_cast<_ICmnUI_UIItem*>(container);
        const bool isEmpty = !isSeen && item && !item->IsItemVisible();
        IElement* const element =
            container->GetElement() ? container->GetElement() : container->GetParentElement();
        const IElement::Busy updating(element ? element->GetFrame() : nullptr, IElement::Busy::Updating);
        container->UpdateItems();
        // A container that was empty needs space again, so the frames have to be arranged.
        if (isEmpty && IsWindow(window) && item->IsItemVisible()) return false;
    }
    // Changed values may also make a pop-up grow, move or close.
    if (WMFCPopupDialogVisual::IsAnyOpen())
        elements.ForEachOpenFrame([this](WFrameWindow* frame) {
            if (dynamic_cast<WMFCPopupDialogVisual*>(frame->GetVisual())) UpdateFrame(frame);
        });
    return TmsWindows::GetActivity() == activity;
}

void WUserInterfaceMgr::RefreshFrameLayouts() {
    elements.ForEachOpenFrame([this](WFrameWindow* frame) {
        if (elements.IsToBeDestroyed(frame) || !frame->GetVisual()) return;
        if (Framework::ILayoutItem* item = frame->GetVisual()->GetLayoutItem())
            item->InvalidateLayoutMetrics();
    });
}
