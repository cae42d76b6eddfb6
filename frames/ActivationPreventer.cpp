/*
 * Collects window handles and sends them one message, with 1 to hold their activation and 0 to
 * release it; the in-place variant collects them only while its manager reports that it is active
 * in place.
 */
#include "frames/ActivationPreventer.h"

#include "frames/IUserInterfaceMgr.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

namespace {

constexpr UINT holdActivation = 0xB433;

}  // namespace

void ActivationPreventer::Send(WPARAM hold) {
    for (HWND window : windows)
        if (window && IsWindow(window)) SendMessageW(window, holdActivation, hold, 0);
}

IPFrameActivationPreventer::IPFrameActivationPreventer(const IUserInterfaceMgr* manager) : manager(manager) {
    if (manager && manager->IsInPlaceActive())
        ActivationPreventer::AddFrame(
            const_cast<IUserInterfaceMgr*>(manager)->GetMainFrameHandle().GetWindow());
}

void IPFrameActivationPreventer::AddFrame(HWND window) {
    if (manager && manager->IsInPlaceActive()) ActivationPreventer::AddFrame(window);
}
