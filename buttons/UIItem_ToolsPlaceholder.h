#pragma once

#include "buttons/UIItem_PlaceHolder.h"

class WCmnUI_UIItem_ToolsPlaceholder : public WCmnUI_UIItem_PlaceHolder {
public:
    virtual void PrepareItems(_ICmnUI_UIItemContainer&) {}
    virtual bool AddToolsMenuEntry(CCmdUI&) { return false; }  // true: the placeholder adds none of its own

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    void AddOwnMenuEntry(CCmdUI& update) override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;
};
