/*
 * Makes gaps between items. `CreateItem` looks for a native element that suits the container, and
 * `CalculateLayoutProperties` turns the bound `sizeType` into a size. The native element depends
 * on the GUID of the item but the size on `sizeType`, so a change to one does not affect the
 * other.
 */
#include "items/Spacer.h"

#include "binding/ControlProp.h"
#include "core/PlatformCreators.h"
#include "frames/Toolbar.h"
#include "items/AttributeNames.h"
#include "items/ControlSize.h"
#include "items/ElementFactory.h"
#include "items/LayoutAxis.h"
#include "items/UIItemContainer.h"

using Framework::LayoutProperties;

namespace {

const AttributeNames ofSpacers(L"sizeType", {L"flexible", L"separator", L"tmsfrmwkPopupDialogRoot.padding",
                                             L"tmsfrmwkHairline.padding"});

const ElementRegistration<ElementFactory<WSpacer>> spacer_factoryfactory(L"spacer");

constexpr int horizontalLayout = 0, verticalLayout = 7;

}  // namespace

BindingMap WSpacer::GetBindingMap() {
    static const BindingMapDestructor map{Prop(L"sizeType", &WSpacer::sizeType, L"normal")};
    return map;
}

void WSpacer::SetBinds(WBindCollection& binds) {
    WItemControl::SetBinds(binds);
    sizeType.InitValue();
}

int WSpacer::CreateItem(_ICmnUI_UIItemContainer& container) {
    IElement* const element = container.GetElement();
    if (!element) return 0;
    // Null if the element is not a `WContainer`. The item then counts as outside a toolbar.
    auto* const holder = dynamic_cast<WContainer*>(element);
    Framework::PEHandle window;
    container.GetPlatformWindow(window);
    nativeElement = CreateNativeElement(holder && holder->GetToolbarFlag(), IsTouchbar(element), window);
    return CreateBoundItem(container);
}

WSpacer::NativeElement WSpacer::CreateNativeElement(bool inToolbar, bool inTouchbar,
                                                    const Framework::PEHandle& parent) {
    const auto& creators = Framework::UI::Experimental::GetPlatformElementCreators();
    const bool isFlexible = GetGUID() == L"tmsfrmwk_spacer_flexible";
    // The toolbar takes precedence: an item in a toolbar never gets the element for a touchbar,
    // even if the toolbar creator is empty. Each creator is tested before the call because a
    // platform need not supply it.
    if (inToolbar && isFlexible && creators.toolbarFlexibleSpacer)
        return creators.toolbarFlexibleSpacer(parent);
    if (inToolbar && GetGUID() == L"tmsfrmwk_spacer" && creators.toolbarSpacer)
        return creators.toolbarSpacer(parent);
    if (!inToolbar && inTouchbar && isFlexible && creators.touchbarFlexibleSpacer)
        return creators.touchbarFlexibleSpacer(parent);
    return nullptr;
}

LayoutProperties WSpacer::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    if (!IsItemVisible()) return {};
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const TmsStringT<wchar_t>& size = sizeType;
    LayoutProperties properties;
    // These two sizes do not depend on the base class, so they return before it is asked. Both
    // directions get the same padding, scaled horizontally.
    if (size == L"tmsfrmwkPopupDialogRoot.padding" || size == L"tmsfrmwkHairline.padding") {
        const int padding = metrics.ScaleH(
            size == L"tmsfrmwkHairline.padding" ? 3 : Glazier::LogicalDimensions::DialogPadding);
        properties.SetFixed({padding, padding});
        return properties;
    }

    properties = WCmnUI_UIItem_InvisibleButton::CalculateLayoutProperties(dock);
    // `sizes` gives access to `properties` by direction, so changes made through it are part of
    // the returned value.
    auto sizes =
        LayoutAxis::MakeOrientedAccessors(IsHorizontal() ? horizontalLayout : verticalLayout, properties);
    if (size == L"flexible") {
        sizes.along.Stretch();
    } else if (size == L"separator") {
        properties.SetFixed({metrics.ScaleH(5), metrics.ScaleV(5)});
    } else if (size == L"normal") {
        CMNUI_ITEM_APPEARANCE appearance;
        GetItemAppearance(appearance);
        // Adds space only if the text flag is set and the menu row flag is not. With an icon size
        // of 16, the gap grows by 8.
        if ((appearance.faceFlags & (ItemFace_Text | ItemFace_MenuRow)) == ItemFace_Text)
            sizes.along.Add(metrics.IconSize(0) / 2);
    } else {
        // Any other text is looked up as the name of a control size.
        properties.SetFixed(metrics.ControlSize(ControlSize::FromName(size), properties));
    }
    return properties;
}
