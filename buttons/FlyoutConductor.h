#pragma once

#include <map>
#include <vector>

#include "buttons/IFlyoutConductor.h"
#include "containers/BasePopupDialogOwner.h"
#include "platform/glazier/timer.h"
#include "platform/mfc/values.h"
#include "platform/utils/lifetime.h"
#include "platform/utils/string.h"

class CWnd;
class WUserInterfaceMgr;

class WFlyoutConductor : public Framework::Internal::IFlyoutConductor {
public:
    explicit WFlyoutConductor(WUserInterfaceMgr& uiMgr);
    ~WFlyoutConductor() override;

    void OpenFlyout(WMFCFlyoutVisual* visual, const TmsStringT<wchar_t>& name,
                    IPopupDialogOwner* owner) override;
    bool OnFlyoutClosing(const TmsStringT<wchar_t>& name) override;
    void BeginPianoMode(_ICmnUI_UIItemContainer* container) override;
    void CloseAll(bool now) override;
    bool IsPianoMode(_ICmnUI_UIItemContainer* container) override;
    bool IsFlyoutOwner(INavigableItem* item) override;
    INavigableItem* GetFlyoutOwner(_ICmnUI_UIItemContainer* container) override;
    void OnItemPressed(_ICmnUI_UIItemContainer* container, INavigableItem* item) override;
    _ICmnUI_UIItemContainer* GetLaunchContainer(const TmsStringT<wchar_t>& name) override;
    void OnFlyoutShown(WMFCFlyoutVisual* visual) override;
    void FocusFlyout(const TmsStringT<wchar_t>& name) override;
    bool PostToFlyout(_ICmnUI_UIItemContainer* container, WPARAM wParam, LPARAM lParam) override;
    void CloseFlyout(const TmsStringT<wchar_t>& name, bool now) override;
    IPopupDialogOwner* GetPopupOwner() override { return &popupOwner; }
    void CloseFlyouts(bool now) override;
    void OnPointerCrossedBar(_ICmnUI_UIItemContainer* container, bool entered) override;

private:
    // A weak reference to an item that was pressed.
    class PressedItem {
    public:
        PressedItem() = default;
        explicit PressedItem(INavigableItem* item);
        INavigableItem* Lock() const { return token.expired() ? nullptr : item; }

    private:
        INavigableItem* item = nullptr;
        std::weak_ptr<const void> token;
    };
    using Visual = TmsUtils::Weak<WMFCFlyoutVisual>;
    struct Record {
        TmsStringT<wchar_t> parentName;
        IPopupDialogOwner* owner = nullptr;  // valid while `ownerToken` is alive
        std::weak_ptr<void> ownerToken;

        IPopupDialogOwner* LockOwner() const { return ownerToken.expired() ? nullptr : owner; }
        PressedItem pressedItem;
    };

    void CloseChainFrom(WMFCFlyoutVisual* visual, bool now);
    WMFCFlyoutVisual* FindFlyoutVisual(CWnd* window);
    bool IsInFlyoutChain(CWnd* window);
    WMFCFlyoutVisual* GetRootFlyout();
    void UnhookMouse();
    void StopHoverCheck();
    void OnHoverTimer();
    bool IsItemDragInProgress();
    Record* FindRecord(const TmsStringT<wchar_t>& name);
    WMFCFlyoutVisual* FindChildFlyout(const TmsStringT<wchar_t>& parentName);
    WMFCFlyoutVisual* FindOpenFlyout(const TmsStringT<wchar_t>& name);
    void RemoveDestroyedFlyouts();

    LRESULT OnMouseHook(int code, WPARAM message, LPARAM info);
    // `HandleHookedMove` and `HandleHookedPress` return true to keep the message from the window below the
    // pointer.
    bool HandleHookedMove(CWnd* window, CPoint point);
    void KeepOwnerPressed(WMFCFlyoutVisual& flyout);
    void CheckHoveredItem(WMFCFlyoutVisual* flyout, _ICmnUI_UIItemContainer* launchBar, CWnd* window,
                          CPoint point);
    bool HandleHookedPress(UINT message, CWnd* window, CPoint point);
    static LRESULT FlyoutMouseHookProc(int code, WPARAM message, LPARAM info);

    static WFlyoutConductor* current;  // gets the events of the mouse hook; null: no hook is installed

    HHOOK mouseHook = nullptr;
    Visual root;
    bool hasRoot = false;
    CPoint lastMovePoint{-1, -1};
    TmsStringT<wchar_t> rootBeforeMove;
    std::map<TmsStringT<wchar_t>, Record, LessNoCase> flyouts;  // by name
    // The open flyouts, by the name of the flyout or frame from which they were opened.
    std::map<TmsStringT<wchar_t>, Visual, LessNoCase> childFlyouts;
    std::vector<Visual> openStack;   // the open flyouts, bottom first
    HWND pianoBar = nullptr;         // the window of the bar in piano mode
    bool openedInPianoMode = false;  // whether a flyout opened since piano mode began
    PressedItem pressedOwner;        // the item pressed last on a bar that is not in a flyout
    Glazier::WTimer hoverTimer;
    Visual pendingFlyout;  // the hover timer closes it, unless the pointer is on it or on its button
    WBasePopupDialogOwner popupOwner;
    WUserInterfaceMgr& uiMgr;
};
