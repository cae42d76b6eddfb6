// The idle pass and the message loops.

#include "core/AppEventBroadcaster.h"
#include "core/AppFramework.h"
#include "core/IFrameWrkMgr.h"
#include "frames/ActivationPreventer.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "items/ILayoutItem.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/log.h"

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

// An update may run a loop of its own, as a property that asks the user while it is read. That loop looks
// after everything but the frame at work.
void WUserInterfaceMgr::OnIdleUpdate() {
    if (!frameworkManager->IsStartupFinished()) return;
    {
        IPFrameActivationPreventer preventer(this);
        preventer.AddFrame(GetActiveWindow());
        preventer.Start();
        FlushClosedFrames();
        elements.ForEachOpenFrame([this](WFrameWindow* frame) {
            if (frame->IsUpdating() || elements.IsToBeDestroyed(*frame)) return;
            try {
                if (!frame->Update()) DestroyElement(frame);
            } catch (...) {  // the others are updated all the same
                TmsPlatform::LogOnce(L"A frame fails while it is updated: " +
                                     TmsPlatform::DescribeException());
            }
        });
        FlushClosedFrames();  // what was closed while it was updated
        preventer.Stop();
    }
    LeaveDocumentPutAway();
    ProcessPendingTasks();
    IAppEventBroadcaster& events = IAppEventBroadcaster::GetInstance();
    events.DispatchPendingEvents();
    events.NotifyListeners(L"AppIdle");
}

void WUserInterfaceMgr::RefreshFrameLayouts() {
    elements.ForEachOpenFrame([this](WFrameWindow* frame) {
        if (elements.IsToBeDestroyed(*frame) || !frame->GetVisual()) return;
        if (Framework::ILayoutItem* item = frame->GetVisual()->GetLayoutItem())
            item->InvalidateLayoutMetrics();
    });
}
