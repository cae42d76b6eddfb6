#pragma once

#include "buttons/UIItem_Button.h"
#include "platform/glazier/layout-properties.h"
#include "platform/mfc/menu.h"
#include "platform/mfc/message-map.h"
#include "platform/utils/delegate.h"

// Holds the place of a run of items that are made at run time and stand right after it. This one makes them
// from the menu that the host's frame fills for its command.
class WCmnUI_UIItem_PlaceHolder : public WCmnUI_UIItem_Button {
public:
    ~WCmnUI_UIItem_PlaceHolder() override;

    virtual void AddOwnMenuEntry(CCmdUI& update);
    virtual bool IsRefreshNeeded();
    virtual int GenerateItems();
    int RemoveGeneratedItems();  // 0: something stopped it

    int EnableItem(int enable) override;  // it is never disabled
    void UpdateItem() override;
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    void DestroyItem() override;
    int DoesItemAcceptFocus() const override;
    int OnItemSetFocus() override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

    // Puts an item into the container; false when it was refused. The two answer what stands there then.
    bool InsertItemAt(const WCmnUI_Guid& item, int position);
    bool InsertGenerated(const WCmnUI_Guid& item, int position);         // and counts it
    _ICmnUI_UIItem* GetItemAt(int position);                             // made when missing
    void DropWithRun(const WCmnUI_Guid& item) { made.push_back(item); }  // which nobody else knows
    void AdoptGenerated(int position);                                   // the item learns who made it
    bool IsRunPressed();  // somebody holds one of the items, which has to stand until the mouse lets go
    bool CanChangeRun();  // nor in another mode of the bar
    // Who has chosen one of the items keeps it as long as there is one like it.
    void RemakeRun(TmsUtils::function_view<void()> generate);
    void RelayoutRow();
    void FollowCustomizing();  // in each update

    unsigned generatedCount = 0;

private:
    void DropMade();
    _ICmnUI_UIItem* FindInRun(TmsUtils::function_view<bool(_ICmnUI_UIItem&)> is);  // null: none

    std::vector<WCmnUI_Guid> made;
    bool hasFace = false;
    CMenu cachedList;  // what the present run was made from
};
