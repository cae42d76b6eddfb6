#pragma once

#include "buttons/UIItem_Button.h"
#include "platform/glazier/layout-properties.h"
#include "platform/mfc/menu.h"
#include "platform/mfc/message-map.h"
#include "platform/utils/delegate.h"
#include "platform/xml.h"

// Marks the place in a bar or panel where items are inserted at run time. By default, these items are made
// from the menu entries that the host adds when it updates the placeholder's command.
class WCmnUI_UIItem_PlaceHolder : public WCmnUI_UIItem_Button {
public:
    ~WCmnUI_UIItem_PlaceHolder() override;

    virtual void AddOwnMenuEntry(CCmdUI& update);
    virtual bool IsRefreshNeeded();
    virtual int GenerateItems();
    int RemoveGeneratedItems();  // 0: an exception stopped it

    int EnableItem(int enable) override;  // enables the item whatever `enable` says
    void UpdateItem() override;
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    void DestroyItem() override;
    int DoesItemAcceptFocus() const override;
    int OnItemSetFocus() override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

    // Inserts an item into the container. False: the container refused the item.
    bool InsertItemAt(const WCmnUI_Guid& item, int position);
    bool InsertGenerated(const WCmnUI_Guid& item, int position);  // also adds the item to `generated`
    _ICmnUI_UIItem* GetItemAt(int position);                      // creates the item if necessary
    // Marks a generated item that no document defines. Its properties are deleted when the generated items
    // are removed, unless the item is still shown elsewhere.
    void MarkAsTemporary(const WCmnUI_Guid& item) { temporaryItems.push_back(item); }
    // Links the generated item at `position` to this placeholder. If the item is a dynamic button without
    // images of its own, it uses those of the placeholder.
    void AdoptGenerated(int position);
    // Whether the user presses a generated item. That item must not be removed before the mouse button is
    // released.
    bool IsGeneratedItemPressed();
    // False: a generated item is pressed, or the current mode of the bar does not contain this placeholder.
    bool CanReplaceGeneratedItems();
    // Replaces the generated items. If one had the focus, the new item with the same command and caption gets
    // it.
    void ReplaceGeneratedItems(TmsUtils::function_view<void()> generate);
    void RelayoutRow();
    void UpdateOwnFace();  // shows the placeholder itself only while the user customizes

    // The elements that stand for the generated items in the container. The user may put other items between
    // these items, or remove some of them.
    std::vector<WXmlNode> generated;

private:
    void DeleteTemporaryItems();
    int FindGenerated(int position);  // the first generated item from `position` on; -1: none
    _ICmnUI_UIItem* FindGeneratedItem(TmsUtils::function_view<bool(_ICmnUI_UIItem&)> matches);  // null: none

    std::vector<WCmnUI_Guid> temporaryItems;
    bool hasFace = false;
    CMenu cachedList;  // the menu from which the generated items were made
};
