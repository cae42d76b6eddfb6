/*
 * Reports an empty tooltip, and presents itself to visitors as a kind of its own.
 */
#include "buttons/UIItem_InvisibleButton.h"

#include "items/AbstractItemVisitor.h"

int WCmnUI_UIItem_InvisibleButton::GetToolTipText(TmsStringT<wchar_t>& text) const {
    text = {};
    return 0;
}

void WCmnUI_UIItem_InvisibleButton::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitInvisibleButton(*this);
}
