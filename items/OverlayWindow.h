#pragma once

#include "platform/kernel/types.h"

class CWnd;

// A transparent window at the place of an item. It marks the item as new, or outlines it for debugging.
class IOverlayWindow {
public:
    enum Kind : unsigned { Nothing = 0, NewItem = 2, Outline = 4 };
    static constexpr int FieldFrame = 2;  // width of the frame around an item with a window of its own

    virtual ~IOverlayWindow() = default;
    virtual bool Create(bool visible) = 0;
    virtual void SetParentWindow(CWnd* parent) = 0;
    virtual bool IsCoveringItem() = 0;  // true: the overlay also paints the item
    virtual void SetTakesClicks(bool takesClicks) = 0;
    virtual void SetKind(unsigned kind) = 0;
    virtual void InvalidateScreenRect(RECT rect) = 0;
    virtual HWND GetWindowHandle() = 0;
};
