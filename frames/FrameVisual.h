#pragma once

#include <array>

#include "frames/TopLevelVisual.h"
#include "platform/glazier/frame-chrome.h"

class IFrameMessageFilter;

// Messages that every frame window handles.
inline constexpr UINT WM_GETFRAMEWORKMGR = 0x8200;  // returns the framework manager as a pointer
// wParam 0: another window wants the frame's caption to look active; 1: a window no longer wants that.
// Returns how many windows still want it.
inline constexpr UINT WM_HOLDCAPTION = 0x8201;
inline constexpr UINT WM_NOTIFYAPP = 0xB408;  // WMFCFrameVisual passes it on to the framework manager

namespace Framework {
struct IconId;
}
// The icons of a frame's window. They are loaded again for each scale: stretched, they would be blurred.
class WFrameIcons {
public:
    WFrameIcons() = default;
    WFrameIcons(const WFrameIcons&) = delete;
    WFrameIcons& operator=(const WFrameIcons&) = delete;
    ~WFrameIcons();

    bool Show(CWnd& window, const Framework::IconId& icon);  // false: an icon is missing

private:
    std::array<HICON, 2> icons{};  // small, large
};

// Broadcasts messages about pen input, a change of theme and the end of the session as application events.
// False: `message` is none of these.
bool RelayFrameMessage(UINT message, WPARAM wParam, LPARAM lParam);

class IFrameVisual : public ITopLevelVisual {
public:
    virtual void SetGeometry(CPoint position, CSize size) = 0;
    virtual void ConstrainSizingRect(unsigned edge, RECT* rect) = 0;
    virtual void AdjustWindowRectUp(CRect& rect) = 0;
    virtual void SetIncreaseOnly(bool increaseOnly) = 0;
    virtual void InflateSavedRect(const CRect& insets) = 0;
    virtual bool IsApplicationActive() = 0;
    virtual void AddMessageFilter(IFrameMessageFilter* filter) = 0;
    virtual void RemoveMessageFilter(IFrameMessageFilter* filter) = 0;

protected:
    ~IFrameVisual() override = default;
};
