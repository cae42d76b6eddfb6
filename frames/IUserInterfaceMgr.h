#pragma once

#include <functional>
#include <future>
#include <memory>

#include "frames/FrameWindow.h"
#include "platform/elements/kinds.h"
#include "platform/host/unknown.h"
#include "platform/mfc/window.h"
#include "platform/utils/files.h"

class IInPlaceCallback;
class IPopupDialogOwner;
struct IOleInPlaceSite;

// Shows and closes everything that has an id: dialogs, panels, toolbars, views, pop-ups. An empty id as
// result means that nothing was shown.
class IUserInterfaceMgr : public ICmnUI_Unknown {
public:
    using Str = TmsStringT<wchar_t>;
    using Task = std::shared_ptr<std::packaged_task<void()>>;
    using SystemDialogCreator = std::function<std::unique_ptr<Framework::UI::ISystemDialogQuery>()>;
    enum CloseCode : int { CloseWithOK = 0, CloseWithCancel = 1, CloseAtOnce = 2 };
    enum HideKind : int { HideKind_Toolbars = 0, HideKind_Dockers = 1, HideKind_FloatingFrames = 2 };

    virtual Str ShowDialog(const WCmnUI_Guid& guid, IDataContext* context) = 0;
    virtual Str ShowPopupDialog(const WCmnUI_Guid& guid, IPopupDialogOwner* owner, bool focusOnShow,
                                bool showArrow) = 0;
    virtual Str ShowDocker(const WCmnUI_Guid& guid, IDataContext* context, bool floating,
                           const CPoint* position) = 0;
    virtual Str ShowPopupWidget(const WCmnUI_Guid& guid, CWnd* owner, const CRect& rect, bool cursorFade,
                                bool clipToHost, bool hoverWatch, IDataContext* context) = 0;
    virtual Str ShowFlyoutMenu(const WCmnUI_Guid& bar, CPoint point, IDataContext* context,
                               const CRect& anchor) = 0;
    virtual Str ShowToolbar(const WCmnUI_Guid& bar, const WCmnUI_Guid& reference, IDataContext* context,
                            const CPoint* position) = 0;
    // `mode` 0 shows and activates the view, 1 opens it in the background.
    virtual Str ShowView(const WCmnUI_Guid& viewTemplate, IDataContext* context, const Str& hostId, int mode,
                         const CRect* position, WFrameWindow::FrameHolder holder) = 0;
    // If `context` is null, the view may belong to any data context.
    virtual void ActivateView(const WCmnUI_Guid& view, IDataContext* context) = 0;
    virtual Str GetActiveDocumentViewId() = 0;  // the id of the document's frame, not of its view
    virtual IDataContext* GetActiveViewDataContext() = 0;
    // The window of the dialog is destroyed later, not by this call.
    virtual void CloseDialog(const WCmnUI_Guid& guid, int code, IDataContext* context) = 0;
    // HideOrDestroyFrame, DestroyFrame and CloseAllPopups take effect immediately, unless code of the closed
    // element is still running.
    virtual void HideOrDestroyFrame(const Str& id, IDataContext* context) = 0;
    virtual void DestroyFrame(const Str& id, IDataContext* context) = 0;
    virtual void CloseAllPopups() = 0;
    virtual bool IsFrameOpen(const Str& id, IDataContext* context) = 0;
    virtual bool IsPointInDialog(CPoint point) = 0;
    virtual Framework::PEHandle GetFrameHandle(const Str& id, IDataContext* context) = 0;
    virtual Framework::PEHandle GetMainFrameHandle() = 0;
    virtual CWnd* GetMainFrameWnd() = 0;
    virtual bool FocusItem(const WCmnUI_Guid& barOrItem, const Str& barPath) = 0;
    virtual void ActivateViewHostOf(const Str& category) = 0;

    // Work for the user-interface thread. Other threads may only call InvokeOnUIThread, QueueUITask,
    // MarkShuttingDown and MarkUIReady.
    virtual bool InvokeOnUIThread(TmsUtils::Delegate<bool()> call) = 0;  // waits; returns false at shutdown
    // The caller keeps the returned pointer until the task has run; without it the task is dropped.
    [[nodiscard]] virtual Task QueueUITask(TmsUtils::Delegate<void()> call) = 0;
    [[nodiscard]] virtual Task QueueUITask(std::function<void()> call) = 0;
    virtual bool PumpMessagesUntil(TmsUtils::Delegate<bool()> predicate) = 0;

    virtual Framework::Internal::IViewContainer* FindViewInHost(const Str& hostId,
                                                                const WCmnUI_Guid& viewId) = 0;
    virtual void InPlaceDeactivate() = 0;
    virtual void SetInPlacePosRect(const CRect& rect) = 0;
    virtual bool IsInPlaceActive() const = 0;
    virtual bool IsSDIMode() const = 0;
    virtual bool RunMessageLoop(bool argument) = 0;
    virtual bool IsHidden(int kind) = 0;
    virtual void SetHidden(int kind, bool hide) = 0;
    virtual void OnTileHorizontally() = 0;
    virtual void OnTileVertically() = 0;
    virtual void OnCombineWindows() = 0;
    virtual void OnDockWindow() = 0;
    virtual void OnCascadeWindows() = 0;
    virtual CRect GetCascadeRect(int index, bool shrink) = 0;  // index -1: the place for a new frame
    virtual void OnIdleUpdate() = 0;
    // Each of these two functions returns whether it was called before.
    virtual bool MarkShuttingDown() = 0;
    virtual bool MarkUIReady() = 0;
    virtual void RefreshViewHosts(const Str& category) = 0;
    virtual void ProcessPendingTasks() = 0;

    // Called by programs that use this library, never by the library itself.
    virtual SystemDialogCreator GetPlatformCreator() = 0;
    virtual bool QueryPopupWidget(const Str& id, IDataContext* context) = 0;
    virtual bool InvokeUIItem(const Str& path) = 0;
    virtual bool ShowTooltipAtItem(const Str& text, const Str& path, int icon, void (*callback)(unsigned),
                                   unsigned number, bool stays) = 0;
    virtual void RefreshFrameLayouts() = 0;
    virtual bool InPlaceActivate(IOleInPlaceSite* site, IInPlaceCallback* callback) = 0;
    virtual void SetInPlaceUIActive(bool active) = 0;
    virtual CRect OffsetByInPlaceBorder(const CRect& rect) = 0;
    virtual void SetInPlaceBorderSpace(const CRect& rect) = 0;
    virtual HMENU GetMainMenuBar() = 0;
    virtual bool BuildDockerLayout(const WCmnUI_Guid& docker, const Str& hostedType, const Str& assembly) = 0;
    virtual bool RemoveDockerLayout(const WCmnUI_Guid& docker) = 0;
    virtual Framework::UI::IPlatformElement* GetViewHostPlatformElement(const Str& hostId) = 0;
    virtual void SetDocumentDisplayType(PEDisplayType type) = 0;
    virtual PEDisplayType GetDocumentDisplayType() = 0;
};
