/*
 * Puts a layout element as an item into the container window of the visual above it. Create
 * inserts the visual there, copies the element's placement to the item's node, then loads and
 * shows the item. Destroy takes it out again and ends its life. Questions about mnemonics and the
 * Return key, and news of a focused element, travel up the chain of parent visuals.
 */
#include "frames/MFCVisual.h"

#include <algorithm>

#include "core/IFrameWrkMgr.h"
#include "frames/Element.h"
#include "frames/MFCContainerVisual.h"
#include "frames/Parent.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/UIItemContainer.h"
#include "items/WindowMover.h"

using Str = TmsStringT<wchar_t>;

namespace {

void CopyPlacement(const WXmlNode& source, const WXmlNode& item, bool withCaption) {
    constexpr const wchar_t* copied[] = {L"Grid.Column", L"Grid.Row", L"Grid.ColumnSpan", L"Grid.RowSpan",
                                         L"dockHost.size"};
    for (const Str& name : source.GetAttributeNames())
        if (std::find(std::begin(copied), std::end(copied), name) != std::end(copied) ||
            (withCaption && name == L"captionRef"))
            item.CopyAttributeFrom(source, L"@" + name);
}

}  // namespace

WMFCVisual::WMFCVisual(IElement* element)
    : WCmnUI_TmpItemBundle(element->GetFrameworkManager(), element->ResolveDataContext(), element->GetId()),
      element(element) {}

IVisual* WMFCVisual::GetParentVisual() const {
    // The parent element can report this same visual as its own. Null then ends the chain;
    // otherwise AreMnemonicsShown and similar methods would call themselves endlessly.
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
    // Must run before the second copy, because the later value wins: with Grid.Row 0 in the
    // definition and 2 in the reference, the item ends up in row 2. The caption reference is
    // copied only here.
    CopyPlacement(element->GetNode(), item, true);
    // If an element refers to a shared definition, the grid cell and size in the reference override those in
    // the definition.
    if (const auto* container = AsContainer(element);
        container && container->GetSourceNode() != element->GetNode())
        CopyPlacement(container->GetSourceNode(), item, false);

    CMNUI_ITEM_INIT_INFO info;
    Load(&info);
    Framework::WWindowMover mover;
    // If ShowItem returns 0, Destroy deletes this visual, so a caller must not use it after Create
    // returns false.
    if (ShowItem(&mover)) return true;
    Destroy();
    return false;
}

void WMFCVisual::Destroy() {
    if (auto* above = dynamic_cast<WMFCContainerVisual*>(GetParentVisual());
        above && above->GetContainerWindow())
        return above->GetContainerWindow()->RemoveChild(this);  // this also deletes the visual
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
    // Without a container, the item is requested for a horizontal layout.
    return GetItem(!GetContainer() || GetContainer()->ContainerIsHorizontal(), true);
}

bool WMFCVisual::AreMnemonicsShown() {
    IVisual* above = GetParentVisual();
    return above && above->AreMnemonicsShown();
}

void WMFCVisual::FocusItem(IElement* focused) {
    _ICmnUI_UIItem* item = GetItem(1, true);
    if (item && item->DoesItemAcceptFocus()) Focus();
    // The parents are told even if the item does not accept the focus.
    OnElementFocused(focused);
}

void WMFCVisual::OnElementFocused(IElement* focused) {
    if (IVisual* above = GetParentVisual()) above->OnElementFocused(focused);
}

bool WMFCVisual::ReturnKeyThrowsFocus() {
    IVisual* above = GetParentVisual();
    // At the top of the chain the answer is true, whereas AreMnemonicsShown answers false there.
    return !above || above->ReturnKeyThrowsFocus();
}
