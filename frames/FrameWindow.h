#pragma once

#include <utility>

#include "binding/IDataBind.h"
#include "frames/Container.h"
#include "frames/IFrameWindow.h"
#include "platform/glazier/frame-place.h"

class IInPlaceCallback;
class WKeptContent;
struct FloatingPanels;
class WViewHost;
class WorkspaceComparison;

// The root of an element tree: a frame or dialog with a top-level window.
class WFrameWindow : public IElement,
                     public IParent,
                     public Framework::IDockTarget,
                     public Framework::Internal::IFrameWindow {
public:
    using IElement::DropZones;
    using IElement::Str;
    // Keeps an object of the caller alive as long as the frame exists.
    using FrameHolder = std::unique_ptr<void, void (*)(void*)>;
    static FrameHolder NoHolder() { return {nullptr, nullptr}; }

    // The edges, or the center, that stay in place when the frame follows the size of its content.
    enum Anchor : unsigned {
        Anchor_Left = 0,
        Anchor_Top = 1,
        Anchor_Right = 2,
        Anchor_Bottom = 3,
        Anchor_Center = 6
    };
    enum WindowKind : unsigned { Ordinary = 0, DocumentFrame = 1, ToolWindow = 2, DialogWindow = 3 };

    WFrameWindow(IParent* parent, const WXmlNode& node, IDataContext* context,
                 FrameHolder holder = NoHolder());
    ~WFrameWindow() override;

    // IElement
    bool Initialize() override;
    bool Show() override;
    void Hide() override;
    bool Update() override;
    IElement* FindElement(const Str& id, bool mustBeVisible, bool mustHaveVisual) override;
    bool Walk(Visitor visitor) override;
    Str GetCaption() override { return IElement::GetCaption(); }
    IElement* GetFrame() override { return this; }
    bool IsTracked() override { return true; }
    DropZones CollectDockTargets(Framework::IDockItem* dragged) override;
    WXmlNode Save(const WXmlNode& parentNode) override;
    Str GetTypeName() override { return L"frame"; }

    // IParent
    IVisual* GetVisual() override { return visual; }
    IElement* GetElement() override { return this; }
    ICmnUI_FrameWrkMgr* GetFrameWrkMgr() override { return GetFrameworkManager(); }
    IDataContext* GetDataContext() override { return ResolveDataContext(); }

    // Drags of items that can float are passed on to the application frame, which overrides these functions.
    void DragEnter(const DropZone& zone, Framework::IDockItem* item) override;
    bool DragOver(const DropZone& zone, Framework::IDockItem* item, CPoint start, CPoint current) override;
    void DragLeave(const DropZone& zone, Framework::IDockItem* item) override;
    bool AcceptsModifiers(Framework::Modifier) override { return true; }
    bool Drop(const DropZone& zone, Framework::IDockItem* item, CPoint start, CPoint current) override;

    // IFrameWindow
    const Str& GetId() const override { return IElement::GetId(); }
    Framework::PEHandle GetNativeHandle() override;
    bool IsFlyout() override { return false; }
    void ConstrainSizingRect(unsigned edge, RECT* rect) override;
    IFrameWindow* FloatItem(Framework::IDockItem*, CPoint, CPoint, const CRect*) override { return nullptr; }
    void Close() override;
    void Tile(const Str& category, bool horizontal) override;
    Framework::Internal::IViewHost* CombineViewHosts(const Str& category) override;
    std::vector<Framework::Internal::IDockHost*> GetDockHosts(const Str& category) override;
    std::vector<Framework::Internal::IViewHost*> GetViewHosts(const Str& category) override;

    virtual bool IsResizable() { return true; }
    virtual bool IsMainFrame() { return false; }
    virtual bool IsSubFrame() { return false; }
    virtual void OnVisualShown();
    virtual void InvalidateContentLayout(CSize size);
    virtual void OnHelp();
    virtual void OnDlgZoomIn() { FireEvent(L"onDlgZoomIn", true); }
    virtual void OnDlgZoomOut() { FireEvent(L"onDlgZoomOut", true); }
    virtual void OnSetFocus() { FireEvent(L"onSetFocus", false); }
    virtual void OnKillFocus() { FireEvent(L"onKillFocus", false); }
    virtual void OnActivated() {}
    virtual void OnEnable(int enabled);
    virtual void SuspendLayout() { layoutSuspended = true; }
    virtual void OnMoved() {}
    virtual void ResumeLayout() { layoutSuspended = false; }
    virtual void BroadcastFontChange(const Str& text);
    // Returns the anchors for horizontal and for vertical growth.
    virtual std::pair<unsigned, unsigned> GetGrowthAnchors() { return {Anchor_Left, Anchor_Top}; }
    virtual bool IsWidthUserSized() { return false; }
    virtual bool IsHeightUserSized() { return false; }
    virtual void SetWidthUserSized(bool) {}
    virtual void SetHeightUserSized(bool) {}
    virtual void InflateFrame(const CRect& insets);
    virtual bool IsToolWindow() { return false; }
    virtual void SetTitle(const Str& docTitle);
    virtual bool HasSeveralViews(const Str& category);
    virtual bool HasSeveralViewHosts(const Str& category);
    virtual void DockTopmostFloatingDocument(const Str&) {}
    virtual bool HasFloatingDocumentFrames() { return false; }
    virtual void InPlaceActivateFrame(CWnd*, CWnd*, CWnd*, IInPlaceCallback*) {}

    // A change of workspace calls ReadNextLayout(), then DeleteFormerLayout(), then BuildNextLayout(), each
    // for the application frame and all frames that GetDocumentFrames() returns. At the end it calls the
    // application frame's EndLayoutReload(), even after a failure. If `comparison` is null, no panels or bars
    // are kept.
    virtual std::vector<WFrameWindow*> GetDocumentFrames() { return {}; }
    virtual std::unique_ptr<WKeptContent> ReadNextLayout(const WorkspaceComparison* comparison);
    virtual void DeleteFormerLayout(WKeptContent& kept);
    virtual void BuildNextLayout(WKeptContent& kept);
    virtual void EndLayoutReload() {}
    virtual void SaveAndHide();
    virtual void LoadPlacement();
    virtual IVisual* CreateVisual() = 0;
    virtual void OnClosing() { content.Hide(); }
    void OnWindowDestroying();  // hides the content while its windows still exist
    // Called after the window was closed. Hides the content, then fires `event`.
    void CloseWith(FrameEvent event);

    // The result of FireEvent. Handlers are attributes of the frame's node, like "onShow".
    enum EventResult { NoHandler, Handled, HandlerFailed };
    EventResult FireEvent(FrameEvent event, bool track);
    void SetActiveView(const Str& viewId);
    const Str& GetActiveViewId() const { return activeViewId; }
    Framework::Internal::IViewHost* FindViewHostFor(const Str& category);
    int GetDockPositionOf(const Str& id);
    Framework::Internal::IDockHost* FindDockHostForSide(const Str& category, int side);
    static bool IsRectZero(const RECT& rect) {
        return !rect.left && !rect.top && !rect.right && !rect.bottom;
    }

    // Called by programs that use this library, never by the library itself.
    virtual bool IsTooltip() { return false; }
    virtual bool IsWelcomeFrame() { return false; }
    virtual bool CanHostDocuments() { return false; }
    // Returns `oldRect` with the size of `newRect`. The anchors stay in place.
    virtual CRect AdjustRectToAnchors(const CRect& oldRect, const CRect& newRect);

    WContainer& GetContent() { return content; }
    Glazier::FrameType GetChromeKind() const { return chromeKind; }
    void SetChromeKind(Glazier::FrameType kind) { chromeKind = kind; }
    unsigned GetWindowKind() const { return windowKind; }
    // Whether this is a floating frame with a toolbar.
    bool IsToolbarFrame() { return IsToolWindow() && chromeKind != Glazier::FrameType::Docker; }
    bool IsSDIFrame() const { return windowKind == DocumentFrame && IsSDIMode(); }
    bool IsInPlaceActive() const { return inPlaceActive; }
    void SetInPlaceActive(bool active) { inPlaceActive = active; }
    const CRect& GetInitialRect() const { return initialRect; }
    // The place that this workspace has saved for the window; nullopt: none.
    std::optional<Glazier::RememberedPlace> ReadPlace();
    void WritePlace(const Glazier::RememberedPlace& place);
    double GetPlacementScale() const { return placementScale; }
    void SetPlacementScale(double scale) { placementScale = scale; }
    CSize GetFactorySize() const { return factorySize; }
    bool IsMaximized() const { return maximized; }
    void KeepDataContext(const std::shared_ptr<void>& ended) { endedContext = ended; }
    // Marks the frame's state as saved. Content that is hidden afterwards does not save its own state again.
    void MarkSaved(bool saved) { isSaved = saved; }
    bool IsSaved() const { return isSaved; }
    // Ends the modal loop of a dialog, after which the dialog closes. False: no such loop is running.
    virtual bool EndModalLoop() { return false; }
    Framework::IDataBind<int>* GetVisibleBind() const { return visibleBind.get(); }
    // If code of the frame is running, postpones a message that would close the frame, and sends it again
    // afterwards. False: the frame may close now.
    bool PostponeClosing(UINT message, WPARAM wParam);
    bool IsClosingPostponed() const { return isClosingPostponed; }

protected:
    WFrameWindow* FindMainFrame();
    void ReturnOtherViews(const WKeptContent& kept);
    void ReactivateView(const Str& viewId);
    virtual FloatingPanels FindFloatingPanels();  // the panels that belong to the document in this frame

    Glazier::FrameType chromeKind = Glazier::FrameType::Frame;
    unsigned windowKind = Ordinary;
    bool inPlaceActive = false;
    bool initialized = false;

private:
    static WXmlNode ContentNode(const WXmlNode& node);
    // Sends the message to this frame after the current message, or later if the frame is still at work then.
    void SendAfterWork(UINT message, WPARAM wParam);
    WContainer* FindLayout();  // the container that a change of workspace rearranges; null: none

    std::shared_ptr<void> endedContext;  // keeps an ended data context for items that still use it
    std::unique_ptr<Framework::IDataBind<int>> visibleBind;
    WContainer content;
    FrameHolder holder;
    Str activeViewId;
    bool layoutSuspended = false;
    CRect initialRect;
    double placementScale = -1;
    CSize factorySize;
    bool maximized = false;
    bool isSaved = false;
    bool isClosingPostponed = false;
};
