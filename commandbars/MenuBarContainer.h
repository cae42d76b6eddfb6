#pragma once

#include "commandbars/ToolbarContainer.h"
#include "frames/FrameMessageFilter.h"

// The element "menubar". Alt or F10 alone moves the focus to it and back, wherever the focus is in the frame.
class WMenuBarContainer : public WToolbarContainer, public IFrameMessageFilter {
public:
    explicit WMenuBarContainer(WCmnUI_GlobalItemProperties& properties)
        : WToolbarContainer(properties), menuLayoutMgr(*this, CSize(0, 0)) {}
    ~WMenuBarContainer() override;

    Framework::ILayoutMgr* GetItemLayoutMgr(int) override { return &menuLayoutMgr; }
    int GetContainerKind() override { return Menu; }
    bool IsNavigationKey(unsigned key) override;
    Glazier::Font ContainerGetItemFont() override;
    bool GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) override;
    _ICmnUI_UIItem* SetFocusItem(_ICmnUI_UIItem* item, NavigateBy how) override;
    void KillItemFocus() override;
    Str ShowItemDialog(const WCmnUI_Guid& bar, IDataContext* context, IPopupDialogOwner& owner) override;
    const AFX_MSGMAP* GetMessageMap() const override;

    int FilterFrameMessage(MSG* message) override;
    void FocusWithoutActivating();  // activating the frame would move the focus to the document
    void OnShortcut() override { altPending = false; }  // Alt was part of a shortcut

protected:
    void GetWindowClassName(Str& name) override;
    void GetDefaultItemDrawInfo(CMNUI_ITEM_APPEARANCE& info) override;
    void PaintBackground(const Framework::DCXCDC& dc) override;
    bool HandleKeyMessage(MSG* message) override;
    void ActivateDocument() override;

private:
    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnKillFocus(CWnd* next);
    LRESULT OnToolTipQuery(WPARAM request, LPARAM query);
    void ToggleFocus();
    void ReturnFocusToFormerControl();
    void ShowMnemonics(bool show);
    bool HandlesKeysOf(HWND window);
    class IFrameVisual* GetMainFrameVisual();

    // Lets the menu bar take its whole row.
    struct MenuLayoutMgr : RowsLayoutMgr {
        using RowsLayoutMgr::RowsLayoutMgr;
        void Measure(Framework::LayoutProperties& properties) override {
            RowsLayoutMgr::Measure(properties);
            properties.MaximumWidthAtLeast(65535);
        }
    };

    MenuLayoutMgr menuLayoutMgr;
    bool altPending = false;  // Alt or F10 is down, and no other input has followed
    // The focused window, and the rectangle of the active window, when Alt or F10 was pressed.
    HWND altFocus = nullptr;
    CRect altPlace;
    // The window outside the menu bar that had the focus when Alt or F10 was pressed. The menu bar gives the
    // focus back to this window.
    HWND focusBeforeMenu = nullptr;
    // The control that contains the window `focusBeforeMenu`. The menu bar returns the focus to that window,
    // or to this control if the window has been destroyed.
    HWND controlAroundFocus = nullptr;
    CPoint lastPointerPosition;  // in screen coordinates
    bool mnemonicsShown = false;
};
