#include "items/GroupButtonEnd.h"

#include "core/PlatformCreators.h"
#include "items/ElementFactory.h"

namespace {

const ElementRegistration<ElementFactory<WGroupButtonEnd>> groupButtonEnd_factoryfactory(L"groupButtonEnd");

}  // namespace

// The end of a group needs no width.
Framework::LayoutProperties WGroupButtonEnd::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    Framework::LayoutProperties properties = WGroupMark::CalculateLayoutProperties(dock);
    properties.preferred.cx = 0;
    properties.minimum.cx = std::min<LONG>(properties.minimum.cx, 0);
    properties.maximum.cx = std::max<LONG>(properties.maximum.cx, 0);
    return properties;
}

WSpacer::NativeElement WGroupButtonEnd::CreateNativeElement(bool inToolbar, bool inTouchbar,
                                                            const Framework::PEHandle& parent) {
    using Framework::UI::Experimental::GroupLabels;
    const auto& creators = Framework::UI::Experimental::GetPlatformElementCreators();
    if (inToolbar)
        return creators.toolbarGroupEnd ? creators.toolbarGroupEnd(parent, GroupLabels()) : nullptr;
    if (inTouchbar) return creators.touchbarGroupEnd ? creators.touchbarGroupEnd(parent, GetGUID()) : nullptr;
    return creators.groupEnd ? creators.groupEnd(parent, GroupLabels()) : nullptr;
}
