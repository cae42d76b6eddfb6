/*
 * Draws the line that separates items. `CreateItem` adds a native element in menus and flyouts
 * before the item is bound. `GetItemAppearance` asks the base class first, and a bound orientation
 * other than "auto" then overrides part of its answer.
 */
#include "items/Separator.h"

#include "binding/ControlProp.h"
#include "core/PlatformCreators.h"
#include "frames/Element.h"
#include "items/AttributeNames.h"
#include "items/ElementFactory.h"
#include "items/UIItemContainer.h"

namespace {

const ElementRegistration<ElementFactory<WSeparator>> separator_factoryfactory(L"separator");
const AttributeNames ofSeparators(L"orientation", {L"auto"});

}  // namespace

BindingMap WSeparator::GetBindingMap() {
    static const BindingMapDestructor map{Prop(L"orientation", &WSeparator::orientation, L"auto")};
    return map;
}

void WSeparator::SetBinds(WBindCollection& binds) {
    WItemControl::SetBinds(binds);
    orientation.InitValue();
}

int WSeparator::CreateItem(_ICmnUI_UIItemContainer& container) {
    IElement* const element = container.GetElement();
    if (!element) return 0;
    const TmsStringT<wchar_t> name = element->GetNode().GetName();
    const auto& creator = Framework::UI::Experimental::GetPlatformElementCreators().menuSeparator;
    // The creator may be empty, and containers other than menus, menu bars and flyouts do not use
    // it. The item is bound in either case.
    if (creator && (name == L"menubar" || name == L"menu" || container.IsInFlyout())) {
        Framework::PEHandle window;
        container.GetPlatformWindow(window);
        nativeElement = creator(window);
    }
    return CreateBoundItem(container);
}

int WSeparator::GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const {
    const int result = WCmnUI_UIItem_Spacer::GetItemAppearance(appearance);
    // Keeps the answer and the return value of the base class. Below, any text other than
    // "vertical" counts as horizontal.
    if (orientation.GetValue() == L"auto") return result;
    const bool isVertical = orientation.GetValue() == L"vertical";
    // `appearance.orientation` is that of the row of items: a vertical line separates items in a horizontal
    // row.
    appearance.orientation = isVertical ? Row_Horizontal : Row_Vertical;
    appearance.line = isVertical ? 12 : 3;
    return 1;
}
