#pragma once

#include "items/OverlayWindow.h"
#include "platform/mfc/window.h"

class _ICmnUI_UIItem;

// A child window of the container, at the place of an item. It tints or frames the item, and lets clicks
// through to it, except after `SetTakesClicks(true)`.
class WOverlayWnd : public CWnd, public IOverlayWindow {
public:
    WOverlayWnd(_ICmnUI_UIItem* owner, CWnd* parent) : owner(owner), parent(parent) {}
    ~WOverlayWnd() override { DestroyWindow(); }

    bool Create(bool visible) override;
    using CWnd::Create;
    void SetParentWindow(CWnd* newParent) override;
    bool IsCoveringItem() override { return m_hWnd && !paintingItem && kind == NewItem; }
    void SetTakesClicks(bool takes) override { takesClicks = takes; }
    void SetKind(unsigned newKind) override;
    void InvalidateScreenRect(RECT rect) override;
    HWND GetWindowHandle() override { return m_hWnd; }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void OnPaint();
    void PaintItem(CDC& dc);

    _ICmnUI_UIItem* owner;
    CWnd* parent;
    bool takesClicks = false;
    unsigned kind = Nothing;
    bool paintingItem = false;
};
