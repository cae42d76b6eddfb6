#pragma once

#include "buttons/UIItem_Button.h"
#include "platform/glazier/layout-properties.h"
#include "platform/mfc/menu.h"
#include "platform/mfc/message-map.h"
#include "platform/utils/delegate.h"

// Marks the place in a bar or panel after which items are inserted at run time. This class creates an item
// for each entry of a menu, which the host's frame fills when it updates the placeholder's command.
class WCmnUI_UIItem_PlaceHolder : public WCmnUI_UIItem_Button {
public:
    ~WCmnUI_UIItem_PlaceHolder() override;

    virtual void AddOwnMenuEntry(CCmdUI& update);
    virtual bool IsRefreshNeeded();
    virtual int GenerateItems();
    int RemoveGeneratedItems();  // 0: an exception stopped it

    int EnableItem(int enable) override;  // always enabled
    void UpdateItem() override;
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    void DestroyItem() override;
    int DoesItemAcceptFocus() const override;
    int OnItemSetFocus() override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

    // Inserts an item into the container. False: it was refused.
    bool InsertItemAt(const WCmnUI_Guid& item, int position);
    bool InsertGenerated(const WCmnUI_Guid& item, int position);  // also increases `generatedCount`
    _ICmnUI_UIItem* GetItemAt(int position);                      // creates the item if necessary
    // Marks a generated item that no document defines. Its properties are deleted when the generated items
    // are removed, unless the item is still shown elsewhere.
    void MarkAsTemporary(const WCmnUI_Guid& item) { temporaryItems.push_back(item); }
    // Makes this placeholder the "placeholder parent" of the generated item at the position.
    void AdoptGenerated(int position);
    // Whether a generated item is pressed. It must exist until the mouse button is released.
    bool IsGeneratedItemPressed();
    // False: a generated item is pressed, or the bar's present mode does not contain this placeholder.
    bool CanReplaceGeneratedItems();
    // Replaces the generated items. If one had the focus, the new item with the same command and caption gets
    // it.
    void ReplaceGeneratedItems(TmsUtils::function_view<void()> generate);
    void RelayoutRow();
    void UpdateOwnFace();  // shows this item only while the user customises; called in each update

    unsigned generatedCount = 0;

private:
    void DeleteTemporaryItems();
    _ICmnUI_UIItem* FindGeneratedItem(TmsUtils::function_view<bool(_ICmnUI_UIItem&)> matches);  // null: none

    std::vector<WCmnUI_Guid> temporaryItems;
    bool hasFace = false;
    CMenu cachedList;  // the menu from which the present items were made
};
