#include "frames/DockHostElement.h"

#include "containers/ICompositeItem.h"
#include "containers/IDockHost.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"

namespace {

constexpr const wchar_t* documentCategories = L"host+view+document";
constexpr const wchar_t* documentViewHost = L"d38a5970-4fc7-4daf-a5de-1002c876cd53";

bool IsInMainFrame(IElement& element) {
    WUserInterfaceMgr* manager = element.GetUIManager();
    return manager && manager->GetMainFrame() && element.GetFrame() == manager->GetMainFrame();
}

}  // namespace

bool WDockHostElement::Initialize() {
    const bool result = WContainer::Initialize();
    if (userVisible || sourceNode.Attribute(L"@categories").GetString() != documentCategories ||
        !IsInMainFrame(*this))
        return result;
    // The application frame always shows its documents.
    auto* above = dynamic_cast<WDockHostElement*>(parent->GetElement());
    if (above && above->GetSourceNode().Attribute(L"@categories").GetString() != documentCategories)
        userVisible = true;
    return result;
}

WXmlNode WDockHostElement::Save(const WXmlNode& parentNode) {
    if (!visual && GetChildren().empty()) return {};
    const WXmlNode saved = parentNode.CreateChild(node.GetName());
    for (const wchar_t* name : {L"@guid", L"@orientation", L"@categories"})
        saved.Attribute(name).SetString(sourceNode.Attribute(name).GetString());
    saved.Attribute(L"@userVisibility").SetBool(visual != nullptr, true);
    auto* host = visual && GetCompositeItem() ? GetCompositeItem()->AsDockHost() : nullptr;
    for (IElement* child : GetChildren()) {
        const WXmlNode below = child->Save(saved);
        if (!below.IsValid()) continue;
        below.Attribute(L"@dock").SetString(
            DockPositionToString(static_cast<DockPosition>(child->GetDock())));
        if (host)
            below.Attribute(L"@dockHost.size").SetSize(host->GetChildSizeToSave(child->GetId()), CSize());
    }
    if (saved.Attribute(L"@categories").GetString() == documentCategories && IsInMainFrame(*this)) {
        const WXmlNode views = saved.CreateChild(L"viewHost");
        views.Attribute(L"@dock").SetString(L"fill");
        views.Attribute(L"@guid").SetString(documentViewHost);
        views.Attribute(L"@categories").SetString(L"view+document");
    }
    return saved;
}
