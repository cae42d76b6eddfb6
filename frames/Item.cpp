/*
 * Shows one item of a layout through a visual that exists only while the item is shown. Show
 * creates it and Hide destroys it, so the other methods take a null visual to mean hidden, and
 * both calls may be repeated. Face and dock position are read from the attributes on first use and
 * then cached.
 */
#include "frames/Item.h"

#include "frames/MFCVisual.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/UIItem_Wnd.h"
#include "platform/utils/typing.h"

bool WItem::Initialize() {
    Register();
    SetId(Attribute(L"@guidRef").GetString());
    return !GetId().IsEmpty();
}

bool WItem::Show() {
    if (visual) return true;
    if (!MarkShown()) return false;
    const Busy opening(this);
    visual = new WMFCVisual(this);
    userVisible = true;
    if (visual->Create()) return true;
    visual = nullptr;
    return false;
}

void WItem::Hide() {
    if (!visual) return;
    const Busy closing(this, Busy::Closing);
    auto* const bundle = dynamic_cast<_ICmnUI_ItemBundle*>(visual);
    auto* const windowed = dynamic_cast<WCmnUI_UIItem_Wnd*>(bundle ? bundle->GetItem(1, false) : nullptr);
    const HWND window = windowed ? AfxSafeHwnd(windowed->GetItemWindow()) : nullptr;
    if (window && (window == GetFocus() || IsChild(window, GetFocus()))) FinishTyping();
    // Tested again, because finishing the typing may have hidden the item in the meantime.
    if (!visual) return;
    MarkHidden();
    // The member is cleared before Destroy runs, so a nested Hide returns at its first test.
    if (visual) std::exchange(visual, nullptr)->Destroy();
}

bool WItem::Update() {
    const bool stays = ConsumeRequests();
    if (visual) visual->Update();
    return stays;
}

IElement::Str WItem::GetFocusItemId() { return visual ? visual->GetFocusId() : Str(); }

int WItem::GetItemFace() {
    // A missing attribute is cached as 0, so it is not looked up again.
    if (!itemFace) {
        const Str text = Attribute(L"@itemFace").GetString();
        itemFace = text.IsEmpty() ? 0 : ItemFaceFromString(text);
    }
    return *itemFace;
}

int WItem::GetDock() {
    // A position from SetDock fills the same cache, and therefore takes precedence over the
    // attribute.
    if (!dock) dock = DockPositionFromString(Attribute(L"@dock").GetString(), DockPosition_NotRead);
    return *dock;
}
