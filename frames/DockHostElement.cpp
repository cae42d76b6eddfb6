#include "frames/DockHostElement.h"

#include <algorithm>

#include "binding/BindParser.h"
#include "containers/ICompositeItem.h"
#include "containers/IDockHost.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "items/AttributeNames.h"

namespace {

using Str = TmsStringT<wchar_t>;

constexpr const wchar_t* sizeName = L"@dockHost.size";
constexpr const wchar_t* documentCategories = L"host+view+document";
const AttributeForm ofSize(sizeName + 1, L"a size like \"(320,300)\"", [](const Str& text) {
    const wchar_t* end = text.c_str();
    CSize size;
    return Framework::ParseSize(end, size) && !*end && size.cx >= 0 && size.cy >= 0;
});
constexpr const wchar_t* documentViewHost = L"d38a5970-4fc7-4daf-a5de-1002c876cd53";

bool IsInMainFrame(IElement& element) {
    WUserInterfaceMgr* manager = element.GetUIManager();
    return manager && manager->GetMainFrame() && element.GetFrame() == manager->GetMainFrame();
}

WXmlValueAccessor SizeIn(IElement& element) {
    auto* container = dynamic_cast<WContainer*>(&element);
    return (container ? container->GetSourceNode() : element.GetNode()).Attribute(sizeName);
}

}  // namespace

bool WDockHostElement::Initialize() {
    const bool result = WContainer::Initialize();
    if (userVisible || sourceNode.Attribute(L"@categories").GetString() != documentCategories ||
        !IsInMainFrame(*this))
        return result;
    // Shows the area for documents in the application frame, even if it was saved as hidden. Hosts inside
    // this area may stay hidden.
    auto* above = dynamic_cast<WDockHostElement*>(parent->GetElement());
    if (above && above->GetSourceNode().Attribute(L"@categories").GetString() != documentCategories)
        userVisible = true;
    return result;
}

// Returns the size of a child from the host's window, or from the layout while there is no window.
CSize WDockHostElement::GetSizeOf(IElement& child) {
    auto* host = GetCompositeItem() ? GetCompositeItem()->AsDockHost() : nullptr;
    return host ? host->GetStoredChildSize(child.GetId()) : SizeIn(child).GetSize(CSize());
}

CSize WDockHostElement::TakeSavedSize(const Str& childId) {
    const auto child = std::ranges::find_if(
        GetChildren(), [&](const IElement* each) { return EqualsNoCase(each->GetId(), childId); });
    if (child == GetChildren().end()) return {};
    WXmlValueAccessor saved = SizeIn(**child);
    const CSize size = saved.GetSize(CSize());
    saved.Delete();
    return size;
}

void WDockHostElement::Hide() {
    for (IElement* child : GetChildren()) SizeIn(*child).SetSize(GetSizeOf(*child), CSize());
    WContainer::Hide();
}

WXmlNode WDockHostElement::Save(const WXmlNode& parentNode) {
    if (!visual && GetChildren().empty()) return {};
    const WXmlNode saved = parentNode.CreateChild(node.GetName());
    for (const wchar_t* name : {L"@guid", L"@orientation", L"@categories"})
        saved.Attribute(name).SetString(sourceNode.Attribute(name).GetString());
    saved.Attribute(L"@contentNode").SetBool(sourceNode.Attribute(L"@contentNode").GetBool(), false);
    saved.Attribute(L"@userVisibility").SetBool(IsShownAtNextStart(), true);
    for (IElement* child : GetChildren()) {
        const WXmlNode below = child->Save(saved);
        if (!below.IsValid()) continue;
        below.Attribute(L"@dock").SetString(
            DockPositionToString(static_cast<DockPosition>(child->GetDock())));
        below.Attribute(sizeName).SetSize(GetSizeOf(*child), CSize());
    }
    if (saved.Attribute(L"@categories").GetString() == documentCategories && IsInMainFrame(*this)) {
        const WXmlNode views = saved.CreateChild(L"viewHost");
        views.Attribute(L"@dock").SetString(L"fill");
        views.Attribute(L"@guid").SetString(documentViewHost);
        views.Attribute(L"@categories").SetString(L"view+document");
    }
    return saved;
}
