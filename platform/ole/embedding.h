#pragma once
// Interfaces for in-place activation: an object is used inside a window of its container, which may be
// another program.

#include "platform/ole/values.h"

struct MSG;

struct IOleWindow : IUnknown {
    virtual HRESULT GetWindow(HWND* window) = 0;

protected:
    ~IOleWindow() = default;
};
struct IOleInPlaceUIWindow : IOleWindow {
protected:
    ~IOleInPlaceUIWindow() = default;
};
struct IOleInPlaceFrame : IOleInPlaceUIWindow {
protected:
    ~IOleInPlaceFrame() = default;
};
struct OLEINPLACEFRAMEINFO {
    UINT cb = sizeof(OLEINPLACEFRAMEINFO);
    BOOL fMDIApp = 0;
    HWND hwndFrame = nullptr;
    HACCEL haccel = nullptr;
    UINT cAccelEntries = 0;
};
static_assert(sizeof(OLEINPLACEFRAMEINFO) == 32);

struct IOleInPlaceSite : IOleWindow {
    // The caller releases `*frame` and `*document`. `*document` may be null.
    virtual HRESULT GetWindowContext(IOleInPlaceFrame** frame, IOleInPlaceUIWindow** document, RECT* position,
                                     RECT* clip, OLEINPLACEFRAMEINFO* info) = 0;

protected:
    ~IOleInPlaceSite() = default;
};

struct IOleInPlaceActiveObject : IOleWindow {
    virtual HRESULT TranslateAccelerator(MSG* message) = 0;  // S_OK: the object has handled the message

protected:
    ~IOleInPlaceActiveObject() = default;
};
