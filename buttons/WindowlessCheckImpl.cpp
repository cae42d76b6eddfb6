/*
 * Updates the size type before a check button is created, because the layout reads it. The layout
 * applies the size type to the base class's measurements, then adds margins.
 */
#include "buttons/WindowlessCheckImpl.h"

int WWindowlessCheckImpl::CreateItem(_ICmnUI_UIItemContainer& container) {
    CheckButton().SizeTypeBinding().Update(true);
    return CreateBoundItem(container);
}

Framework::LayoutProperties WWindowlessCheckImpl::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    auto properties = WCmnUI_UIItem_Button::CalculateLayoutProperties(dock);
    const TmsStringT<wchar_t>& sizeType = CheckButton().SizeTypeBinding();
    ApplySizeType(properties, GetLayoutMetrics(), sizeType);
    AddButtonMargins(properties, GetSystemEdgeMargins(), sizeType);
    return properties;
}
