/*
 * Lets drawing code that expects a window work on a platform element. Calls go down to a single
 * owned IPlatformDocumentView, while events and requests come up through handlers that the host
 * can replace. That pointer is null before creation and after DestroyPlatformElement, and the
 * getters then answer with null, zero or an empty value. The host's view is kept as a plain
 * pointer, through which liquid zoom and the data source are found.
 */
#pragma once

#include <memory>

#include "platform/clipboard.h"
#include "platform/drawing/tms2d.h"
#include "platform/elements/touch.h"
#include "platform/glazier/services.h"
#include "platform/mfc/buttons.h"
#include "xplatform/CWndReplacement.h"

class ITamsoCmn_View;
class WDocumentViewDS;

// Implemented by views of the host application that support liquid zoom, which follows the fingers.
class ILiquidZoomPanView {
public:
    // Asks the view for the interface by its id. `view` may be null, which gives null.
    static ILiquidZoomPanView* Of(ITamsoCmn_View* view);  // null: no liquid zoom

    // WDocumentViewDS calls this and StopZoomPan when a program uses its methods. The notices
    // below come from WDocumentView.
    virtual void StartZoomPan(const MATRIX& logicalToDevice) = 0;
    virtual void StopZoomPan() = 0;
    // Comes before the platform view is asked to start, so no zoom is certain yet.
    // OnZoomPanStarted follows only if one is really underway.
    virtual void OnZoomPanStarting() = 0;
    virtual void OnZoomPanStarted() = 0;
    // The two notices arrive only while a zoom is underway: this one when OnZoomPanNotice gets
    // false, the next one when it gets true.
    virtual void OnUnderwayNotice0() = 0;
    virtual void OnUnderwayNotice1() = 0;
    // Gets the matrix reached so far, and OnZoomPanEnded gets the same one. Both may also come
    // when no zoom was underway, then with the identity matrix.
    virtual void OnZoomPanEnding(const MATRIX& matrix) = 0;
    virtual void OnZoomPanEnded(const MATRIX& matrix) = 0;

protected:
    // Protected and not virtual, so nobody can delete a host view through this interface.
    ~ILiquidZoomPanView() = default;
};

namespace Framework::UI::Experimental {

// The surface that a document is drawn on. The host application sets the handlers, calls
// CreatePlatformElement, and paints in onPaint.
class WDocumentView : public ICWndReplacement, public IElementThatCaptures {
public:
    using DragHandler =
        std::function<uint32_t(const IPlatformElement::DragEvent&, const TmsClip::MimeDataView&, UINT keys)>;
    using DropHandler =
        std::function<uint32_t(const IPlatformElement::DropEvent&, const TmsClip::MimeDataView&,
                               uint32_t buttons, uint32_t modifiers)>;
    // Each request has a default, so a host needs to replace only those it wants to answer itself.
    struct RequestHandlers {
        std::function<bool()> request0 = [] { return false; };
        std::function<bool()> request1 = [] { return false; };
        std::function<LayerSettings()> getLayerSettings = [] { return LayerSettings(); };
        std::function<MATRIX(double)> getZoomPanMatrix = [](double) { return TmsMath::IdentityMatrix; };
        std::function<bool(CSize)> request4 = [](CSize) { return false; };
        std::function<CSize()> request5 = [] { return CSize(); };
        // The default is an empty optional. That of request7 is not empty but holds 0, which a
        // caller can tell apart.
        std::function<std::optional<MATRIX>()> request6 = [] { return std::optional<MATRIX>(); };
        std::function<std::optional<unsigned>()> request7 = [] { return std::optional<unsigned>(0u); };
        std::function<bool(SkCanvas*)> request8 = [](SkCanvas*) { return false; };
        // The default drops both callbacks and returns default tokens, so neither callback is ever
        // run by it.
        std::function<IPlatformDocumentView::RequestHandlers::Tokens(std::function<void()>,
                                                                     std::function<void()>)>
            request9 = [](const std::function<void()>&, const std::function<void()>&) {
                return IPlatformDocumentView::RequestHandlers::Tokens();
            };
        std::function<bool()> request10 = [] { return false; };
    };

    // The host application may replace these handlers. Those that have a default are called without a check,
    // so they must never be empty.
    IPlatformDocumentView::MessageHandlers messageHandlers;
    std::function<bool(const IPlatformElement::MouseEvent&)> wheelFilter =
        [](const IPlatformElement::MouseEvent&) { return false; };
    std::function<void(const IPlatformElement::TooltipEvent&)> onTooltip =
        [](const IPlatformElement::TooltipEvent&) {};
    std::function<void(const DCXCDC&)> onPaint = [](const DCXCDC&) {};
    // This handler, onDragOver, onDrop and onPen have no default and are empty until the host sets
    // them. They need a check before a call, since calling an empty std::function throws
    // std::bad_function_call.
    DragHandler onDragEnter;
    std::function<void()> onDragLeave = [] {};
    DragHandler onDragOver;
    DropHandler onDrop;
    std::function<PenFakeMouse(const IPlatformElement::PenEvent&)> onPen;
    std::function<void(const IPlatformElement::PenProximityEvent&)> onPenProximity =
        [](const IPlatformElement::PenProximityEvent&) {};
    std::function<bool(const IPlatformElement::TouchEvent&)> onTouch =
        [](const IPlatformElement::TouchEvent&) { return false; };
    // Unlike the other handlers here that return bool, this one answers true by default.
    std::function<bool(bool)> onBoolEvent = [](bool) { return true; };
    std::function<bool(Gesture)> onGesture = [](Gesture) { return false; };
    RequestHandlers requestHandlers;

    WDocumentView();
    ~WDocumentView() override;
    // The constructor registers the address of this object and the destructor removes it. A copy
    // made without the constructor would never have been registered.
    WDocumentView(const WDocumentView&) = delete;
    WDocumentView& operator=(const WDocumentView&) = delete;

    // `view` may be null. It is not owned, so it has to stay valid for as long as this object may
    // use it.
    bool CreatePlatformElement(const IPlatformElement& parent, ITamsoCmn_View* view);
    bool CreatePlatformElement(PEHandle parent);
    void DestroyPlatformElement();
    IPlatformElement* GetPlatformElement() const {
        return platformView ? platformView->GetElement() : nullptr;
    }
    bool IsWindowVisible() const;
    // Nothing is stored here: the platform view is asked each time, so the answer can change
    // between two calls in the same method.
    bool IsLiquidZoomPanUnderway() const { return platformView && platformView->GetLiquidZoomPanMatrix(); }
    bool SetPaintHelperLPtoDPMatrix(const MATRIX& matrix);
    void RepaintFromCanvas(CRect* rect);
    void InvalidateRgn(Tms2D::Region* region, int erase);
    int GetUpdateRgn(Tms2D::Region& region, int erase);
    // Returns 0 if liquid zoom is switched off or did not start, otherwise the platform view's
    // value.
    double StartLiquidZoomPan(MATRIX matrix);
    void EndLiquidZoomPan();
    int OpenClipboard() { return 1; }
    int PostMessageW(UINT, WPARAM, LPARAM) { return 1; }
    CScrollBar* GetScrollBarCtrl(int) const { return nullptr; }

    // ICWndReplacement
    PEHandle GetSafeHwnd() const override {
        return platformView ? platformView->GetViewHandle() : PEHandle();
    }
    // Callers must be ready for null. To draw outside onPaint, they can use GetDCXDC.
    CDC* GetDC() override { return nullptr; }
    int ReleaseDC(CDC*) override { return 0; }
    CWnd* GetTopLevelParent() const override { return nullptr; }
    __DCXDC* GetDCXDC() override;
    void ReleaseDCXDC(__DCXDC* dc) override;
    void SetCapture() override;
    void SetFocus() override;
    IPlatformScrollbar* GetScrollbar(ScrollbarOrientation orientation) override;
    int GetScrollbarExtent() const override { return platformView ? platformView->GetScrollbarExtent() : 0; }
    // In Win32, 0 means that no timer was set, so callers must not wait for one.
    UINT_PTR SetTimer(UINT_PTR, UINT, TIMERPROC) override { return 0; }
    int KillTimer(UINT_PTR) override { return 0; }
    int GetUpdateRect(RECT* rect, int erase) override;
    void Invalidate(int erase) override;
    void InvalidateRect(const RECT* rect, int erase) override;
    void ValidateRect(const RECT* rect) override;
    void UpdateWindow() override;
    void ScrollWindow(int dx, int dy, const RECT* scroll, const RECT* clip) override;
    void AutopanProcessEvents(int flags) override;
    void GetWindowRect(RECT* rect) const override;
    void GetClientRect(RECT* rect) const override;
    void ScreenToClient(POINT* point) const override;
    void ClientToScreen(RECT* rect) const override;
    void ClientToScreen(POINT* point) const override;
    void OnHScroll(UINT code, UINT position, CScrollBar* bar) override {
        messageHandlers.onHScroll(code, position, bar);
    }
    void OnVScroll(UINT code, UINT position, CScrollBar*) override {
        messageHandlers.onVScroll(code, position, nullptr);
    }
    void GetMousePosition(CPoint& point) const override;

    // IElementThatCaptures
    bool HasMouseCapture() const override { return platformView && platformView->HasMouseCapture(); }
    void ReleaseMouseCapture() override;

private:
    void DefineEventHandlers();
    void DefineMouseHandlers();
    void DefineDragHandlers();
    void OnKey(const IPlatformElement::KeyEvent& event, EventResult& result);
    void CreatePlatformElementHandlers(IPlatformDocumentView::RequestHandlers& requests,
                                       IPlatformDocumentView::EventHandlers& events);
    // Takes ownership of `created`, publishes its display type and invalidates everything. False
    // means that there is no platform view afterwards.
    bool ReplacePlatformView(std::unique_ptr<IPlatformDocumentView> created);
    void OnSize(int width, int height);
    void OnZoomPanNotice(bool ended);
    CRect ClampRectToClientRect(const CRect& rect) const;
    // To be called before updateRegion is read, since the client area may have become smaller
    // since the last change.
    void ClampUpdateRegionToClientRect();
    void PaintContent(SkCanvas* canvas);
    WDocumentViewDS* GetDocumentViewDS() const;
    // Looked up anew at each call and null for a view without liquid zoom, so each result needs
    // its own check.
    ILiquidZoomPanView* GetLiquidZoomPanView() const { return ILiquidZoomPanView::Of(view); }

    std::unique_ptr<IPlatformDocumentView> platformView;
    IPlatformElement::EventHandlers eventHandlers;
    IPlatformElement::CommonEventHandlers commonEventHandlers;
    Tms2D::Region updateRegion;  // still to be painted, in client coordinates
    // ClampUpdateRegionToClientRect does not touch this region. Parts outside a view that has
    // shrunk are cut off later, once they have become updateRegion.
    Tms2D::Region nextUpdate;    // what was invalidated since the last paint began
    CSize lastSize;              // last size reported to the host application
    // Its pan interval is changed only for views that support liquid zoom; others keep the
    // converter's own.
    MouseWheelToPanGestureConverter wheelPanConverter;
    ITamsoCmn_View* view = nullptr;
    // Whether `platformView` was created in a PEHandle. Such a view calls handlers such as onKeyDown itself,
    // so OnKey must not call them again.
    bool createdWithHandle = false;
};

}  // namespace Framework::UI::Experimental
