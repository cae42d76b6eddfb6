#include "frames/Toolbar.h"

#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "commandbars/ToolBarData.h"
#include "containers/ICompositeItem.h"
#include "core/IFrameWrkMgr.h"

WCmnUI_ToolBarData* WToolbar::GetBarData() {
    WCmnUI_BarDataMgr* bars = BarDataMgrOf(GetFrameworkManager());
    return bars ? bars->FindBarData(GetId(), ResolveDataContext()) : nullptr;
}

// Reads the item face from the bar's data, since the user may have changed it after the layout was read.
int WToolbar::GetItemFace() {
    WCmnUI_ToolBarData* const data = GetBarData();
    return data ? data->GetItemFace() : WContainer::GetItemFace();
}

bool WToolbar::Show() {
    // Set first: WContainer::Show may open the toolbar's frame, which would otherwise at first appear without
    // the toolbar.
    userVisible = true;
    return WContainer::Show();
}

void WToolbar::Hide() {
    if (!visual) return;
    WContainer::Hide();
    MarkClosedByUser();
}

IElement::Str WToolbar::GetCaption() {
    const Str caption = IElement::GetCaption();
    if (!caption.IsEmpty()) return caption;
    WCmnUI_ToolBarData* data = GetBarData();
    return data ? data->GetCaption() : Str();
}

WXmlNode WToolbar::Save(const WXmlNode& parentNode) {
    const WXmlNode saved = parentNode.CreateChild(sourceNode.GetName());
    saved.Attribute(L"@guidRef").SetString(sourceNode.Attribute(L"@guidRef").GetString());
    saved.Attribute(L"@userVisibility").SetBool(IsShownAtNextStart(), true);
    saved.Attribute(L"@addOn").SetString(node.Attribute(L"@addOn").GetString(), Str());
    return saved;
}

int WToolbar::GetRole() {
    return WContainer::GetRole() == Role_PropertyBar ? Role_PropertyBar : Role_ToolBar;
}

bool WToolbar::UpdateChild(IElement* child) {
    auto* bar = GetCompositeItem() ? GetCompositeItem()->AsBarInstance() : nullptr;
    return !bar || !bar->IsVisible() || child->Update();
}

bool IsTouchbar(IElement* element) { return element && element->GetNode().GetName() == L"touchbar"; }
