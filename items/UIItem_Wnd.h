#pragma once

#include "items/UIItem_Wnd_NoWnd.h"

// An item whose control is a window. Usually the derived class is both the item and this window.
class WCmnUI_UIItem_Wnd : public WCmnUI_UIItem_Wnd_NoWnd {
public:
    int InitItem(CMNUI_ITEM_INIT_INFO* info) override;
    // The window must exist already, as a child of `parent`.
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    int SetItemContainer(_ICmnUI_UIItemContainer* container) override;
    Glazier::Font GetItemFont() override;
    int EnableItem(int enable) override;
    void ShowItem(int show, Framework::IWindowMover& mover) override;
    void DestroyItem() override;
    int DrawSelectionRect(CDC* dc) override;
    int OnItemSetFocus() override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

    CWnd* GetItemWindow() const { return window; }
    bool HasWindow() const;

protected:
    bool IsLabelEnabled(CMNUI_UIITEM_LABEL_POSITION position) override;
    void UpdateWindowSize(CRect rect, Framework::IWindowMover& mover) override;
    void FixupFonts() override;
    // For controls of several parts: the part that a label belongs to. Null: the whole item.
    virtual CWnd* GetLabeledPart(CMNUI_UIITEM_LABEL_POSITION) { return nullptr; }
    virtual void OnDestroyingWindow() {}
    // Makes a field flat or framed, as its container wants. CreateItem calls this for the item's window.
    void SetFieldLook(CWnd* field) const;

    CWnd* window = nullptr;
};
