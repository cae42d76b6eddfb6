#pragma once

#include "buttons/PopupDialogOwner.h"
#include "frames/MFCDialogVisual.h"
#include "frames/Popup.h"
#include "items/LayoutItem.h"

// Keeps the caption of a frame looking active while a window that floats over the frame is active.
namespace FloatStatus {
// Handles WM_FLOATSTATUS. Sets `syncActive` to false while it sends WM_NCACTIVATE to the window.
LRESULT Handle(CWnd& window, WPARAM status, bool& syncActive);
}  // namespace FloatStatus

// A dialog that opens beside the control which launched it, and closes on clicks elsewhere.
class WMFCPopupDialogVisual : public WMFCDialogVisual, public IPopup, public Framework::WLayoutItem {
public:
    WMFCPopupDialogVisual(WDialog* dialog, IPopupDialogOwner* owner, bool focusOnShow);
    ~WMFCPopupDialogVisual() override;

    // Posts a mouse move to the window under the pointer, which got none while the mouse hook was installed.
    static void ReportPointer();
    // Keeps the pop-ups that contain or own the window `used`.
    static void CloseAll(IPopupDialogOwner::CloseUpCriteria criteria, HWND used = nullptr);
    static void CloseBeside(HWND launcher);  // closes the pop-ups that neither contain nor own `launcher`
    static bool IsAnyOpen() { return !open.empty(); }
    // Whether a control inside `window` has a pop-up open. With `onlyLists`, only lists of combo boxes count.
    static bool HasOpenPopup(HWND window, bool onlyLists = false);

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
    // Hides a pop-up that can only be destroyed later, and notifies the owner as if the pop-up were already
    // destroyed.
    void DetachFromOwner();
    IPopupDialogOwner* LockOwner() override { return ownerLife.expired() ? nullptr : owner; }

    virtual bool InstallMouseHook();
    virtual void RemoveMouseHook();
    virtual void OnAfterShow() {}
    virtual CWnd* GetSyncFrame(CWnd* window);

    // ILayoutItem: the layout of the content, within the limits that the owner sets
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
    virtual void OnInterrupted();  // called when another program becomes active or the monitors change
    void StopFollowingLaunchSite();
    bool HasFocusInside() const;
    bool IsOwnerUsable();

private:
    bool CommitsTextOnClose();
    void HideAndReturnFocus();
    void NotifyOwner(void (IPopupDialogOwner::*event)());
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
    bool CloseList(bool movesFocusOn);  // returns false if this pop-up is not a list

    static inline std::vector<WMFCPopupDialogVisual*> open;  // the last opened one comes last
    static inline HHOOK hook = nullptr;

    IPopupDialogOwner* owner;
    std::weak_ptr<void> ownerLife;
    bool syncActive = true;
    bool followsLaunchSite = false;
    bool movesFocusOn = false;  // true: closing sends a Tab key to the launcher, so that the focus moves on
    bool isCloseQueued = false;
    // Whether the mouse button that opened the list is still pressed. The user may release it over an entry
    // to choose that entry.
    bool isOpeningPressHeld = false;
    CSize placedContent;  // the content's preferred size when the pop-up was placed
    CRect placedSite;     // the launch site when the pop-up was placed
    bool takesFocus;      // false: the pop-up must not take the focus while it opens
};
