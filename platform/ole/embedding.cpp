/*
 * Lets an object be activated inside a window of its container: the site reports its own window,
 * and on request the frame and the area the object may use.
 */
#include "platform/ole/embedding.h"

#include "platform/ole/counted.h"
#include "platform/windows.h"

namespace {

using TmsOle::Counted;

class FrameWindow final : public Counted<IOleInPlaceFrame> {
public:
    explicit FrameWindow(HWND window) : window(window) {}
    // The handle is stored in `*result` even when the call fails.
    HRESULT GetWindow(HWND* result) override { return *result = window, window ? S_OK : E_FAIL; }

private:
    HWND window;
};

class Site final : public Counted<IOleInPlaceSite> {
public:
    Site(HWND site, HWND frame) : site(site), frame(frame) {}
    HRESULT GetWindow(HWND* result) override { return *result = site, IsWindow(site) ? S_OK : E_FAIL; }
    HRESULT GetWindowContext(IOleInPlaceFrame** frameWindow, IOleInPlaceUIWindow** document, RECT* position,
                             RECT* clip, OLEINPLACEFRAMEINFO* info) override {
        *frameWindow = nullptr;
        *document = nullptr;
        // Both results are already null here, so a caller that releases what it gets has nothing
        // to release after a failure.
        if (!IsWindow(site) || !IsWindow(frame)) return E_FAIL;
        // The object gets the whole client area, unclipped: a site of 200 by 100 gives {0, 0, 200,
        // 100} for both rectangles.
        GetClientRect(site, position);
        *clip = *position;
        info->fMDIApp = FALSE;
        info->hwndFrame = frame;
        info->haccel = nullptr;
        info->cAccelEntries = 0;
        *frameWindow = new FrameWindow(frame);
        return S_OK;
    }

private:
    HWND site, frame;
};

}  // namespace

IOleInPlaceSite* TmsOle::MakeInPlaceSite(HWND site, HWND frame) { return new Site(site, frame); }
