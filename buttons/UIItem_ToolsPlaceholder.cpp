/*
 * Prepares a placeholder's items before the base class creates the placeholder itself. The
 * placeholder gets one menu entry: the one that the hook adds or, failing that, the base class's
 * own.
 */
#include "buttons/UIItem_ToolsPlaceholder.h"

#include "items/AbstractItemVisitor.h"
#include "platform/utils/exceptions.h"

int WCmnUI_UIItem_ToolsPlaceholder::CreateItem(_ICmnUI_UIItemContainer& container) {
    PrepareItems(container);
    return WCmnUI_UIItem_PlaceHolder::CreateItem(container);
}

void WCmnUI_UIItem_ToolsPlaceholder::AddOwnMenuEntry(CCmdUI& update) {
    TmsPlatform::Guarded([&] {
        if (!AddToolsMenuEntry(update)) WCmnUI_UIItem_PlaceHolder::AddOwnMenuEntry(update);
    });
}

void WCmnUI_UIItem_ToolsPlaceholder::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitToolsPlaceholder(*this);
}
