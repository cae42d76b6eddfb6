#pragma once

#include "buttons/PopupDialogOwner.h"
#include "frames/MFCDialogVisual.h"
#include "frames/Popup.h"
#include "items/LayoutItem.h"

// What windows that float over a frame have in common: the frame's caption stays active while they are.
namespace FloatStatus {
// Answers WM_FLOATSTATUS; `syncActive` is off while a change of activation passes.
LRESULT Handle(CWnd& window, WPARAM status, bool& syncActive);
}  // namespace FloatStatus

// A dialog that opens beside the control which launched it, and closes on clicks elsewhere.
class WMFCPopupDialogVisual : public WMFCDialogVisual, public IPopup, public Framework::WLayoutItem {
public:
    WMFCPopupDialogVisual(WDialog* dialog, IPopupDialogOwner* owner, bool focusOnShow);
    ~WMFCPopupDialogVisual() override;

    // After a mouse hook has gone: what lies under the pointer has not heard of its moves.
    static void ReportPointer();
    static void CloseAll(IPopupDialogOwner::CloseUpCriteria criteria);
    static void CloseBeside(HWND launcher);  // those that it does not lie in
    static bool IsOneOpen() { return !open.empty(); }
    static bool HangsOpenFrom(HWND window, bool onlyLists = false);  // from something inside it

    using WMFCDialogVisual::Create;
    bool Create() override;
    void Destroy() override;
    void Focus() override;
    void Update() override;
    Framework::ILayoutItem* GetLayoutItem() override { return this; }
    bool OnNavigateLoop(bool forward) override;
    bool HasShortcuts(const MSG& message) override;

    // IPopup
    void Close(bool now) override;
    void LeaveOwner();  // which need not know that it is still at work
    IPopupDialogOwner* LockOwner() override { return ownerLife.expired() ? nullptr : owner; }

    virtual bool InstallMouseHook();
    virtual void RemoveMouseHook();
    virtual void OnAfterShow() {}
    virtual CWnd* GetSyncFrame(CWnd* window);

    // ILayoutItem. The content keeps its measures, this adds the owner's bounds.
    std::vector<Framework::ILayoutItem*> GetChildrenLayoutItems() override;
    Framework::LayoutProperties GetLayoutProperties(CMNUI_DOCK_POSITION dock) override {
        return CalculateLayoutProperties(dock);
    }
    void LayoutInRect(CRect rect, Framework::IWindowMover& mover) override {
        PerformLayoutInRect(rect, mover);
    }
    bool IsLayoutCacheValid() const override;
    void InvalidateLayoutMetrics() override;
    int GetHeightForSpecificWidth(int width, bool minimum) override;
    int GetWidthForSpecificHeight(int height, bool minimum) override;

    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;
    const Glazier::IMetrics& GetLayoutMetrics() const override;

    void OnOK() override;
    void OnCancel() override;
    void OnReturnUnused() override;
    void OnDestroy();
    virtual void GiveWay();  // to another program, or because the screen is no longer the same
    void StopFollowingLaunchSite();
    bool HasFocusInside() const;
    bool IsOwnerUsable();

private:
    bool IsTypingMeant();
    void Leave();
    void TellOwner(void (IPopupDialogOwner::*event)());
    static LRESULT MouseHook(int code, WPARAM message, LPARAM record);
    Framework::ILayoutItem* GetContentItem() const;
    CRect GetLaunchSite(IPopupDialogOwner& launcher) const;
    void Place();
    void ShowLaunchSite();
    CSize GetWindowSize();
    void NotifyFloatingWindows(WPARAM status);
    void OnActivateApp(BOOL active, DWORD thread);
    void OnDisplayChange();
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    BOOL OnNcCreate(CREATESTRUCTW* create);
    void OnActivate(UINT state, CWnd* other, BOOL minimized);
    BOOL OnNcActivate(BOOL active);
    void OnSysCommand(UINT command, LPARAM lParam);
    LRESULT OnFloatStatus(WPARAM status, LPARAM);
    bool Owns(HWND window) const;
    bool EndList(bool goesOn);

    static inline std::vector<WMFCPopupDialogVisual*> open;  // the latest last
    static inline HHOOK hook = nullptr;

    IPopupDialogOwner* owner;
    std::weak_ptr<void> ownerLife;
    bool syncActive = true;
    bool followsLaunchSite = false;
    bool goesOn = false;  // to what follows the launcher
    bool isCloseQueued = false;
    bool isOpeningPressHeld = false;  // it may go on to an entry of the list
    CSize placedContent;              // the size that its content wanted when it was placed
    CRect placedSite;                 // and what it was placed by
    bool takesFocus;                  // false while one is shown that leaves the keyboard where it is
};
