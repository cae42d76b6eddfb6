#pragma once

#include "buttons/UIItem_PlaceHolder.h"

class WCmnUI_UIItem_ToolsPlaceholder : public WCmnUI_UIItem_PlaceHolder {
public:
    virtual void PrepareItems(_ICmnUI_UIItemContainer&) {}
    // Adds an entry to the menu from which the items are generated. False: no entry was added, so the
    // placeholder adds one with its own caption.
    virtual bool AddToolsMenuEntry(CCmdUI&) { return false; }

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    void AddOwnMenuEntry(CCmdUI& update) override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;
};
