#pragma once

#include "commandbars/ToolbarContainer.h"
#include "frames/FrameMessageFilter.h"

// The element "menubar". Alt and F10 alone lead into it and out again, wherever the focus is in the frame.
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
    void TakeKeyboard();                                // without a word to the document in its frame
    void OnShortcut() override { altPending = false; }  // with F10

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
    void ReturnToField();
    void ShowMnemonics(bool show);
    bool ServesWindow(HWND window);
    class IFrameVisual* GetMainFrameVisual();

    // The bar takes the whole of its row.
    struct MenuLayoutMgr : RowsLayoutMgr {
        using RowsLayoutMgr::RowsLayoutMgr;
        void Measure(Framework::LayoutProperties& properties) override {
            RowsLayoutMgr::Measure(properties);
            properties.MaximumWidthAtLeast(65535);
        }
    };

    MenuLayoutMgr menuLayoutMgr;
    bool altPending = false;      // nothing has happened since Alt went down
    HWND altFocus = nullptr;      // where the keyboard was then
    CRect altPlace;               // and its window
    HWND cameFrom = nullptr;      // where keys are given back to, when one led here
    HWND aroundField = nullptr;
    CPoint lastPointerPosition;   // on the screen
    bool mnemonicsShown = false;  // from Alt on, until the keyboard leaves the bar
};
