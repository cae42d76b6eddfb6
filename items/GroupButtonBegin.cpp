#include "items/GroupButtonBegin.h"

#include "binding/ControlProp.h"
#include "core/PlatformCreators.h"
#include "items/ElementFactory.h"
#include "items/WindowMover.h"
#include "platform/resources.h"

using Str = TmsStringT<wchar_t>;

namespace {

const ElementRegistration<ElementFactory<WGroupButtonBegin>> groupButtonBegin_factoryfactory(
    L"groupButtonBegin");

}  // namespace

void WGroupMark::ShowItem(int show, Framework::IWindowMover& mover) {
    WSpacer::ShowItem(show, mover);
    if (Framework::UI::IPlatformElement* const element =
            nativeElement ? nativeElement->GetElement() : nullptr)
        mover.Show(*element, show && VisibleBinding());
}

void WGroupMark::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    WSpacer::PerformLayoutInRect(rect, mover);
    if (Framework::UI::IPlatformElement* const element =
            nativeElement ? nativeElement->GetElement() : nullptr)
        mover.SetPosition(*element, rect);
}

BindingMap WGroupButtonBegin::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"shortLabelRef", &WGroupButtonBegin::shortLabelRef),
        Prop(L"longLabelRef", &WGroupButtonBegin::longLabelRef),
    };
    return map;
}
void WGroupButtonBegin::SetBinds(WBindCollection& binds) {
    WGroupMark::SetBinds(binds);
    shortLabelRef.InitValue();
    longLabelRef.InitValue();
}
Str WGroupButtonBegin::GetLabel(const ITamsoBinding<WCmnUI_Guid>& reference) const {
    Str text;
    if (reference->IsEmpty())
        GetCaptionText(text);
    else
        text = Framework::Resources::GetCaption(reference.GetValue());
    return text;
}

WSpacer::NativeElement WGroupButtonBegin::CreateNativeElement(bool inToolbar, bool inTouchbar,
                                                              const Framework::PEHandle& parent) {
    using Framework::UI::Experimental::GroupLabels;
    const auto& creators = Framework::UI::Experimental::GetPlatformElementCreators();
    if (inToolbar) {
        if (!creators.toolbarGroupBegin) return nullptr;
        const GroupLabels labels{[this] { return GetLabel(shortLabelRef); },
                                 [this] {
                                     const Str text = GetLabel(longLabelRef);
                                     return text.IsEmpty() ? GetLabel(shortLabelRef) : text;
                                 }};
        return creators.toolbarGroupBegin(parent, labels);
    }
    if (inTouchbar)
        return creators.touchbarGroupBegin ? creators.touchbarGroupBegin(parent, GetGUID()) : nullptr;
    return creators.groupBegin ? creators.groupBegin(parent, GroupLabels()) : nullptr;
}
