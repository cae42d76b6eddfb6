#pragma once

#include <functional>
#include <map>

#include "buttons/IFlyoutConductor.h"
#include "core/AppEventListener.h"
#include "frames/DockDrag.h"
#include "frames/ElementRegister.h"
#include "frames/IUserInterfaceMgr.h"
#include "frames/UIMgr.h"
#include "frames/UIThreadTasks.h"
#include "platform/bindery/provider.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/mfc/window.h"
#include "platform/utils/files.h"

class WApplication;
class WCustomTooltip;
class WDialog;
class WDocker;
class WMainFrame;
class WView;

// Shows, finds and closes every frame, dialog, panel, toolbar and view by its id. The only object of this
// class is also the data source "UIMgr".
class WUserInterfaceMgr : public DataSourceListener<WUserInterfaceMgr>,
                          public IUserInterfaceMgr,
                          public IParent,
                          public AppEventListener,
                          public Framework::Internal::IUIMgr {
public:
    using Str = TmsStringT<wchar_t>;

    explicit WUserInterfaceMgr(ICmnUI_FrameWrkMgr* frameworkManager);
    ~WUserInterfaceMgr() override;

    // Catches exceptions of listeners, so that windows still open and close.
    void UpdateListeners(const Str& names) override;

    Framework::Internal::IFlyoutConductor& FlyoutConductor() { return *flyoutConductor; }
    WDialog* GetDialog(const WCmnUI_Guid& guid, IDataContext* context) const;

    // IUserInterfaceMgr
    Str ShowDialog(const WCmnUI_Guid& guid, IDataContext* context) override;
    Str ShowPopupDialog(const WCmnUI_Guid& guid, IPopupDialogOwner* owner, bool focusOnShow,
                        bool showArrow) override;
    SystemDialogCreator GetPlatformCreator() override;
    Str ShowDocker(const WCmnUI_Guid& guid, IDataContext* context, bool floating,
                   const CPoint* position) override;
    Str ShowPopupWidget(const WCmnUI_Guid& guid, CWnd* owner, const CRect& rect, bool cursorFade,
                        bool clipToHost, bool hoverWatch, IDataContext* context) override;
    Str ShowFlyoutMenu(const WCmnUI_Guid& bar, CPoint point, IDataContext* context,
                       const CRect& anchor) override;
    Str ShowToolbar(const WCmnUI_Guid& bar, const WCmnUI_Guid& reference, IDataContext* context,
                    const CPoint* position) override;
    Str ShowView(const WCmnUI_Guid& viewTemplate, IDataContext* context, const Str& hostId, int mode,
                 const CRect* position, WFrameWindow::FrameHolder holder) override;
    void ActivateView(const WCmnUI_Guid& view, IDataContext* context) override;
    Str GetActiveDocumentViewId() override;
    IDataContext* GetActiveViewDataContext() override;
    void CloseDialog(const WCmnUI_Guid& guid, int code, IDataContext* context) override;
    void HideOrDestroyFrame(const Str& id, IDataContext* context) override {
        if (IElement* const element = FindFrame(id, context)) CloseElement(element);
    }
    void DestroyFrame(const Str& id, IDataContext* context) override {
        if (IElement* const element = FindFrame(id, context))
            elements.Close(element, ElementRegister::StaysClosed);
    }
    void CloseAllPopups() override;
    bool IsFrameOpen(const Str& id, IDataContext* context) override { return elements.IsOpen(id, context); }
    bool IsPointInDialog(CPoint point) override;
    bool QueryPopupWidget(const Str&, IDataContext*) override { return false; }  // widgets support no queries
    bool InvokeUIItem(const Str& path) override;
    Framework::PEHandle GetFrameHandle(const Str& id, IDataContext* context) override;
    Framework::PEHandle GetMainFrameHandle() override;
    CWnd* GetMainFrameWnd() override;
    bool ShowTooltipAtItem(const Str& text, const Str& path, int icon, void (*callback)(unsigned),
                           unsigned number, bool stays) override;
    bool FocusItem(const WCmnUI_Guid& barOrItem, const Str& barPath) override;
    void ActivateViewHostOf(const Str& category) override;
    bool InvokeOnUIThread(TmsUtils::Delegate<bool()> call) override { return tasks.Invoke(call); }
    Task QueueUITask(TmsUtils::Delegate<void()> call) override {
        return tasks.Queue([call] { call(); });
    }
    Task QueueUITask(std::function<void()> call) override { return tasks.Queue(std::move(call)); }
    bool PumpMessagesUntil(TmsUtils::Delegate<bool()> predicate) override;
    void RefreshFrameLayouts() override;
    Framework::Internal::IViewContainer* FindViewInHost(const Str& hostId,
                                                        const WCmnUI_Guid& viewId) override;
    bool InPlaceActivate(IOleInPlaceSite* site, IInPlaceCallback* callback) override;
    void InPlaceDeactivate() override;
    void SetInPlaceUIActive(bool active) override;
    CRect OffsetByInPlaceBorder(const CRect& rect) override;
    void SetInPlacePosRect(const CRect& rect) override;
    void SetInPlaceBorderSpace(const CRect& rect) override;
    HMENU GetMainMenuBar() override;
    bool IsInPlaceActive() const override;
    bool IsSDIMode() const override;
    bool RunMessageLoop(bool argument) override;
    bool IsHidden(int kind) override;
    void SetHidden(int kind, bool hide) override;
    void OnTileHorizontally() override { TileAll(true); }
    void OnTileVertically() override { TileAll(false); }
    void OnCombineWindows() override;
    void OnDockWindow() override;
    void OnCascadeWindows() override;
    CRect GetCascadeRect(int index, bool shrink) override;
    bool BuildDockerLayout(const WCmnUI_Guid& docker, const Str& hostedType, const Str& assembly) override;
    bool RemoveDockerLayout(const WCmnUI_Guid& docker) override;
    void OnIdleUpdate() override;
    void OnLoopIdle();  // like OnIdleUpdate, but skips what cannot have changed
    bool MarkShuttingDown() override { return tasks.MarkShuttingDown(); }
    bool MarkUIReady() override { return tasks.MarkReady(); }
    void RefreshViewHosts(const Str& category) override;
    void ProcessPendingTasks() override { tasks.RunInvoked(); }
    Framework::UI::IPlatformElement* GetViewHostPlatformElement(const Str& hostId) override;
    void SetDocumentDisplayType(PEDisplayType type) override;
    PEDisplayType GetDocumentDisplayType() override;

    // IUIMgr
    void InvokeDialogItem(const Str& dialogId, const Str& itemGuid, IDataContext* context) override;
    std::vector<Framework::Internal::IFrameWindow*> GetAllFrameWindows() override;
    Framework::Internal::IFrameWindow* GetMainFrameWindow() override { return GetMainFrame(); }
    Framework::Internal::IViewContainer* FindViewContainer(const WCmnUI_Guid& viewId) override;

    // IParent
    ICmnUI_FrameWrkMgr* GetFrameWrkMgr() override { return frameworkManager; }
    IDataContext* GetDataContext() override;

    // AppEventListener
    void InitEventMap() override;

    // The register of elements
    void RegisterFrame(IElement* element) { elements.Add(element); }
    void UnregisterFrame(IElement* element) { elements.Remove(element); }
    IElement* FindFrame(const Str& id, IDataContext* context) const { return elements.Find(id, context); }
    WFrameWindow* GetMainFrame() const;
    void FlushClosedFrames() { elements.CloseWaiting(); }
    void DestroyElement(IElement* element) { elements.Close(element, ElementRegister::Destroys); }
    // Closes exactly this element. HideOrDestroyFrame might find another element with the same id.
    void CloseElement(IElement* element) { elements.Close(element); }
    void CloseElementLater(IElement* element) { elements.CloseLater(element); }
    bool IsToBeDestroyed(const IElement* element) const { return elements.IsToBeDestroyed(element); }
    void CancelClosing(IElement* element) { elements.Keep(element); }
    void OnDataContextEnding(IDataContext* context, const std::shared_ptr<void>& owner) {
        elements.OnDataContextEnding(context, owner);
    }
    // Searches the application's UI document, then the user's.
    WXmlNode FindDefinition(const WXPath& path) const;
    void OnElementShown(IElement* element, const Str& key);
    void OnElementHidden(IElement* element, const Str& key);
    void AddOpenFrame(WFrameWindow* frame);
    void RemoveOpenFrame(WFrameWindow* frame);
    const std::vector<WFrameWindow*>& GetOpenFrames() const { return elements.GetOpenFrames(); }
    template <class Action>
    void ForEachOpenFrame(Action action) const {
        elements.ForEachOpenFrame(action);
    }

    // Start and end
    WMainFrame* CreateMainFrame(const WXmlNode& node, IDataContext* context, WApplication* application,
                                bool embedded);
    void CloseAllFrames();
    void SetCloseQuery(TmsUtils::Delegate<bool(bool)> query) { closeQuery = query; }
    bool QueryClose(bool sessionEnds);

    // Dialogs, flyouts, tooltips
    WDialog* CreateDialogElement(IParent* parent, const WCmnUI_Guid& guid, IDataContext* context);
    WCustomTooltip* CreateCustomTooltipElement(IParent* parent, const WCmnUI_Guid& guid,
                                               IDataContext* context);
    WXmlNode SynthesizePopupDialog(const WCmnUI_Guid& guid);
    // Opens a bar as a flyout, in a dialog that is created for it. Returns the dialog's id. Empty: the flyout
    // did not open.
    Str SynthesizeFlyoutDialog(const WCmnUI_Guid& bar, IPopupDialogOwner* owner, WCmnUI_ToolBarData* barData,
                               int animation);
    void ClosePopupByName(const Str& id);
    void CancelPopupByName(const Str& id);  // posts Cancel, whereas ClosePopupByName may send OK

    // View hosts
    void AddViewHost(Framework::Internal::IViewHost* host);
    void RemoveViewHost(Framework::Internal::IViewHost* host);
    const std::vector<Framework::Internal::IViewHost*>& GetViewHosts() const { return viewHosts; }
    void ActivateRecentDocument();  // activates the last used document that is visible
    void OnViewHostActivated(const Str& category, const Str& hostId, const Str& viewId);
    const Str& GetActiveHostId(const Str& category) const;
    void SetViewAlias(const Str& hostName, const Str& hostId);
    Framework::Internal::IViewHost* GetViewHost(const Str& hostName);
    Framework::Internal::IViewHost* FindViewHostById(const Str& id);
    WFrameWindow* FindActiveViewFrame();
    // Returns the window of the active document's frame. Returns null in these cases:
    // - There is no active document, or the document is in the main frame.
    // - The document's frame is minimized or hidden by the desktop, but the main frame is not.
    // - The main frame is active, and the program is not in single-document mode.
    CWnd* FindDocumentFrameWnd();
    WXmlNode FindHostTemplate(const WXPath& path);
    bool QueryCloseViewHostsOfFrame(IElement* frame, bool askViews);

    // Docking drags
    void BeginDockDrag(Framework::IDockItem* item, CPoint start) { dockDrag.Begin(item, start); }
    bool DockDragOver(CPoint point) { return dockDrag.DragOver(point); }
    bool DropDockDrag(CPoint point) { return dockDrag.Drop(point); }
    void CancelDockDrag() { dockDrag.Cancel(); }

    // The data source
    void FillDataSourceMap();
    TmsStringT<wchar_t> GetDataSourceName() override { return L"UIMgr"; }
    void InitDataListeners() override;
    void ReadCollapseDockers();   // "CollapseDockers" becomes 1 if all open panels are collapsed, else 0
    void ResetCollapseDockers();  // called when a panel was expanded

private:
    void RunIdlePass(bool maySkip);
    void UpdateFrames();
    void UpdateFrame(WFrameWindow* frame);
    bool UpdateChangedValues();
    template <class Element>
    Element* CreateElement(IParent* parent, const wchar_t* path, const WCmnUI_Guid& guid,
                           IDataContext* context);
    WFrameWindow* FindSingleDocumentFrame(IDataContext* context) const;
    IDataContext* FindOwningContext(IDataContext* context, bool floating);
    // Tells the data sources of the frames and documents (SDIFrameDS) that the window `key` may have opened
    // or closed. The key "*" means any window.
    void NotifyWindowListeners(const Str& key);
    CPoint NextCascadePosition();
    void GraftDialog(const WXmlNode& dialog);
    void ArrangeDocuments(const std::function<void(WFrameWindow*)>& arrange);
    void TileAll(bool horizontal);
    void CascadeDocumentFrames();  // for single-document mode
    void OnWorkspaceChanged(bool first, bool second);
    Framework::Internal::IViewHost* FindHostOfActiveDocument();
    void ActivateVisibleDocument();
    class WInPlaceFrame* GetInPlaceFrame() const;

    int GetHideToolbars() { return hideToolbars; }
    void SetHideToolbars(int hide) { SetHidden(HideKind_Toolbars, hide != 0); }
    int GetHideDockers() { return hideDockers; }
    void SetHideDockers(int hide) { SetHidden(HideKind_Dockers, hide != 0); }
    int GetHideFloatingFrames() { return hideFloatingFrames; }
    void SetHideFloatingFrames(int hide) { SetHidden(HideKind_FloatingFrames, hide != 0); }
    Str GetActiveStatusBarSize();
    void SetActiveStatusBarSize(const Str& size);
    Str GetActiveStatusBarPosition();
    void SetActiveStatusBarPosition(const Str& position);
    int GetEnableTileWindows();
    int GetEnableCombineWindows();
    int GetEnableDockWindow();
    void CloseWindow();
    int GetCanCloseWindow();
    void CloseAllWindows();
    void AfterCloseAllWindows();
    int GetCanCloseAllWindows();
    int GetCollapseDockers() { return collapseDockers; }
    void SetCollapseDockers(int collapse);
    int GetNumDockers();
    int GetNumDocViews();
    int GetMaximizeWorkArea();
    void SetMaximizeWorkArea(int maximize);
    int GetInSDIMode() { return IsSDIMode(); }
    WXmlNode GetMainFramePanel() { return mainFramePanel.Clone(true); }
    void OnShowHideDocker() { SetHidden(HideKind_Dockers, !IsHidden(HideKind_Dockers)); }
    void OnShowHideStatusBar();
    Str GetShowHideDockerText();
    Str GetShowHideStatusBarText();
    void OnStatusBarSizeChanged() { UpdateListeners(L"ActiveStatusBarSize"); }
    void OnStatusBarPositionChanged() { UpdateListeners(L"ActiveStatusBarPosition"); }
    void OnStatusBarVisibleChanged() { UpdateListeners(L"ShowHideStatusBarText"); }

    ICmnUI_FrameWrkMgr* frameworkManager;
    ElementRegister elements;
    UIThreadTasks tasks;
    DockDrag dockDrag{*this};
    std::vector<Framework::Internal::IViewHost*> viewHosts;
    std::map<Str, Str> activeHostByCategory;
    std::map<Str, Str> viewAliases;
    std::unique_ptr<Framework::Internal::IFlyoutConductor> flyoutConductor;
    bool hideToolbars = false;
    bool hideDockers = false;
    bool hideFloatingFrames = false;
    Task pendingCloseAll;
    int collapseDockers = 0;
    unsigned lastActivity = 0;  // GetActivity() when UpdateChangedValues last began
    bool isUpdatingChangedValues = false;
    bool isWorkAreaMaximized = false;
    Str activeDocumentViewId;
    TmsUtils::Delegate<bool(bool)> closeQuery;
    bool isQueryingClose = false;
    HMENU mainMenuBar = nullptr;
    WXmlDoc privateDoc;
    WXmlNode mainFramePanel;
};

// Null if the argument is null or has no user-interface manager.
WUserInterfaceMgr* UIMgrOf(ICmnUI_FrameWrkMgr* manager);
WUserInterfaceMgr* UIMgrOf(IDataContext* context);

extern template WDocker* WUserInterfaceMgr::CreateElement<WDocker>(IParent*, const wchar_t*,
                                                                   const WCmnUI_Guid&, IDataContext*);
extern template WView* WUserInterfaceMgr::CreateElement<WView>(IParent*, const wchar_t*, const WCmnUI_Guid&,
                                                               IDataContext*);
