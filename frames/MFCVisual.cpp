#include "frames/MFCVisual.h"

#include "core/IFrameWrkMgr.h"
#include "frames/Element.h"
#include "frames/MFCContainerVisual.h"
#include "frames/Parent.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/UIItemContainer.h"
#include "items/WindowMover.h"

using Str = TmsStringT<wchar_t>;

WMFCVisual::WMFCVisual(IElement* element)
    : WCmnUI_TmpItemBundle(element->GetFrameworkManager(), element->ResolveDataContext(), element->GetId()),
      element(element) {}

IVisual* WMFCVisual::GetParentVisual() const {
    IVisual* above = element->GetParent()->GetVisual();
    return above == this ? nullptr : above;
}

bool WMFCVisual::Create() {
    if (auto* above = dynamic_cast<WMFCContainerVisual*>(GetParentVisual());
        above && above->GetContainerWindow())
        above->GetContainerWindow()->InsertChild(this, -1);
    const WXmlNode item = GetNode();
    if (const int face = element->GetItemFace())
        item.Attribute(L"@itemFace").SetString(ItemFaceToString(face));
    if (const int dock = element->GetDock())
        item.Attribute(L"@dock").SetString(DockPositionToString(static_cast<DockPosition>(dock)));
    item.Attribute(L"@margin").SetRect(element->GetMargins());
    static constexpr struct {
        const wchar_t* name;
        const wchar_t* absent;
    } copied[] = {{L"@Grid.Column", L""},
                  {L"@Grid.Row", L""},
                  {L"@Grid.ColumnSpan", L"1"},
                  {L"@Grid.RowSpan", L"1"},
                  {L"@dockHost.size", L""}};
    // Where a shared definition goes stands at the reference to it.
    auto* container = dynamic_cast<WContainer*>(element);
    const WXmlNode placement = container ? container->GetSourceNode() : element->GetNode();
    for (const auto& [name, absent] : copied) {
        const Str value =
            container
                ? placement.Attribute(name).GetString(element->GetNode().Attribute(name).GetString(absent))
                : placement.Attribute(name).GetString(absent);
        if (value != absent) item.Attribute(name).SetString(value);
    }
    if (element->GetNode().Attribute(L"@captionRef").Exists())
        item.CopyAttributeFrom(element->GetNode(), L"@captionRef");

    CMNUI_ITEM_INIT_INFO info;
    Load(&info);
    Framework::WWindowMover mover;
    if (ShowItem(&mover)) return true;
    Destroy();
    return false;
}

void WMFCVisual::Destroy() {
    if (auto* above = dynamic_cast<WMFCContainerVisual*>(GetParentVisual());
        above && above->GetContainerWindow())
        return above->GetContainerWindow()->RemoveChild(this);  // which deletes this
    delete this;
}

void WMFCVisual::Focus() {
    _ICmnUI_UIItem* item = GetItem(1, true);
    if (item && GetContainer()) GetContainer()->SetFocusItem(item, NavigateBy_NativeFocus);
}

Str WMFCVisual::GetFocusId() {
    _ICmnUI_UIItem* item = GetItem(1, false);
    return item && item->IsKeyboardFocusOnItem() ? Str(item->GetGUID().GetString()) : Str();
}

Framework::ILayoutItem* WMFCVisual::GetLayoutItem() {
    return GetItem(!GetContainer() || GetContainer()->ContainerIsHorizontal(), true);
}

bool WMFCVisual::AreMnemonicsShown() {
    IVisual* above = GetParentVisual();
    return above && above->AreMnemonicsShown();
}

void WMFCVisual::FocusItem(IElement* focused) {
    _ICmnUI_UIItem* item = GetItem(1, true);
    if (item && item->DoesItemAcceptFocus()) Focus();
    OnElementFocused(focused);
}

void WMFCVisual::OnElementFocused(IElement* focused) {
    if (IVisual* above = GetParentVisual()) above->OnElementFocused(focused);
}

bool WMFCVisual::ReturnKeyThrowsFocus() {
    IVisual* above = GetParentVisual();
    return !above || above->ReturnKeyThrowsFocus();
}
