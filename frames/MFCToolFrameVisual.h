#pragma once

#include "containers/DockItem.h"
#include "frames/MFCFrameVisual.h"
#include "frames/MovingMixin.h"

class WMainFrame;

// The window of a floating frame. If its content is a single dock item, the user can dock this item by
// dragging the frame's caption.
class WMFCToolFrameVisual : public WMFCFrameVisual, public WMovingMixin, public Framework::IDockItem {
public:
    using WMFCFrameVisual::Str;

    WMFCToolFrameVisual(WFrameWindow* frame, WMainFrame& main);
    ~WMFCToolFrameVisual() override;

    void OnFrameActivated(UINT state) override;
    void OnWindowPosChanged(const WINDOWPOS* position) override;
    BOOL PreCreateWindow(CREATESTRUCTW& create) override;
    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

    // WMovingMixin
    void OnMoveStart(CPoint point) override;
    void OnMove(CPoint point) override;
    void OnMoveEnd(CPoint point) override;
    void OnMoveCancel() override;

    // IDockItem: calls are passed on to the dock item in the content. DockPosition_Float is always refused,
    // because the item floats already.
    void GetCategory(Str& category) override { dockItem->GetCategory(category); }
    Framework::IDockSource* GetDockSource() override { return dockItem->GetDockSource(); }
    void GetGuid(Str& guid) override { dockItem->GetGuid(guid); }
    bool CanDockAt(DockPosition position) override {
        return position != DockPosition_Float && dockItem->CanDockAt(position);
    }
    bool MatchesCategory(const Str& category) override { return dockItem->MatchesCategory(category); }
    bool PrefersFill() override { return dockItem->PrefersFill(); }
    _ICmnUI_UIItem* AsUIItem() override { return dockItem->AsUIItem(); }
    void SetDockPosition(DockPosition position) override { dockItem->SetDockPosition(position); }
    void SetDockTarget(Framework::IDockTarget* target) override { dockItem->SetDockTarget(target); }
    void GetScreenRect(CRect& rect) override { dockItem->GetScreenRect(rect); }
    void GetLayoutProperties(Framework::LayoutProperties& properties) override {
        dockItem->GetLayoutProperties(properties);
    }
    bool SharesFillSpace() override { return dockItem->SharesFillSpace(); }
    const Glazier::IMetrics& GetLayoutMetrics() const override { return dockItem->GetLayoutMetrics(); }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    Framework::IDockItem* FindContentDockItem();
    void RestoreZOrder();
    LRESULT OnNcHitTest(CPoint point);
    BOOL OnNcActivate(BOOL active);

    MixinList ownMixins;
    WMainFrame& main;
    Framework::IDockItem* dockItem = nullptr;  // the dock item in the content, during a drag
};
