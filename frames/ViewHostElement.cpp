#include "frames/ViewHostElement.h"

#include "containers/ICompositeItem.h"
#include "containers/IViewHost.h"

WViewHostElement::WViewHostElement(IParent* parent, const WXmlNode& layoutNode)
    : WContainer(parent, layoutNode), category(layoutNode.Attribute(L"@category").GetString()) {
    kind = category == L"view+document" || category == L"view+docker" ? Kind::Pages
           : category == L"view+tab"                                  ? Kind::Tabs
                                                                      : Kind::Other;
    userVisible = layoutNode.Attribute(L"@userVisibility").GetBool(true);
}

bool WViewHostElement::Initialize() {
    if (!WContainer::Initialize()) return false;
    selectedView = sourceNode.Attribute(L"@selectedView").GetString();
    userCollapsed = sourceNode.Attribute(L"@userCollapsed").GetBool();
    return true;
}

int WViewHostElement::GetRole() {
    if (category == L"view+docker") return Role_DockerRoot;
    return category == L"view+tab" ? Role_TabbedPropertySheet : Role_LayoutOnly;
}

bool WViewHostElement::UpdateChild(IElement* child) {
    if (kind == Kind::Other) return child->Update();
    if (userCollapsed) return true;
    if (kind == Kind::Pages) {
        if (!EqualsNoCase(child->GetId(), selectedView)) return true;
        auto* host = GetCompositeItem() ? GetCompositeItem()->AsViewHost() : nullptr;
        if (host && host->IsCollapsed()) return true;
    }
    return child->Update();
}

WXmlNode WViewHostElement::Save(const WXmlNode& parentNode) {
    if (category != L"view+docker" || (!visual && GetChildren().empty())) return {};
    const WXmlNode saved = parentNode.CreateChild(node.GetName());
    saved.Attribute(L"@guid").SetString(sourceNode.Attribute(L"@guid").GetString());
    saved.Attribute(L"@category").SetString(category);
    saved.Attribute(L"@selectedView").SetString(selectedView, Str());
    saved.Attribute(L"@userCollapsed").SetBool(userCollapsed, false);
    saved.Attribute(L"@userVisibility").SetBool(IsShownAtNextStart(), true);
    for (IElement* child : GetChildren()) child->Save(saved);
    return saved;
}
