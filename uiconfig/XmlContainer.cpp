/*
 * Creates, finds and orders the elements of a UI document through thin wrappers around XML nodes.
 * New elements pass through `MakeChild`, which also creates the parent if the wrapper has none
 * yet. Searches are XPath queries below the wrapped node, and a search without a result gives an
 * invalid wrapper, which callers test with `IsValid`. Sorting and sorted insertion compare the
 * displayed texts from `GetText`, ignoring case, and move the nodes themselves.
 */
#include "uiconfig/XmlContainer.h"

#include <algorithm>

#include "core/IFrameWrkMgr.h"
#include "platform/host.h"

using Str = TmsStringT<wchar_t>;

Str XmlItem::GetText() const {
    // An attribute that exists but is empty counts as the text. The resources are asked only if
    // the attribute is missing, and without an application or manager the result is empty.
    if (text().Exists()) return text();
    ITamsoCmn_App* const app = TmsComponent::GetAppInterface();
    ICmnUI_FrameWrkMgr* const manager = app ? app->GetFrameworkManager() : nullptr;
    Str caption;
    if (manager) manager->LoadStringW(guid().Get().GetString(), nullptr, caption);
    return caption;
}

bool XmlItem::operator==(const WXmlNode& other) const {
    return node.Attribute(L"@guid").GetString() == other.Attribute(L"@guid").GetString();
}

WXmlNode XmlParent::MakeChild(const wchar_t* name) {
    if (!node.IsValid()) node = document.CreateNode(L"container");
    return node.CreateChild(name);
}

XmlContainer XmlParent::CreateContainer(const wchar_t* guid, const wchar_t* guidRef) {
    XmlContainer child(MakeChild(L"container"));
    if (guid) child.guid() = guid;
    if (guidRef) child.guidRef() = guidRef;
    return child;
}

XmlContainer::XmlContainer(const WXmlNode& parent, const Str& modeGuid, bool create) : XmlParent(parent) {
    // The path starts with "//", so the mode is found even if it lies outside `parent`.
    node = parent.GetNode(WXPath::Format(L"//modeData[@guid='%s']", modeGuid));
    if (node.IsValid() || !create) return;
    node = parent.CreateChild(L"modeData");
    node.Attribute(L"@guid").SetString(modeGuid);
}

XmlItem XmlContainer::CreateItem(const wchar_t* text, const wchar_t* guid, const wchar_t* type) {
    const XmlItem item(MakeChild(L"itemData"));
    item.type() = type ? type : L"statusText";
    item.guid() = guid ? WCmnUI_Guid(guid) : WCmnUI_Guid::NewGuid();
    if (text) item.text() = text;
    return item;
}

XmlCommandBar XmlContainer::CreateCommandBar(const wchar_t*, const wchar_t* guid, const wchar_t* type,
                                             bool flyout) {
    const XmlCommandBar bar(MakeChild(L"commandBarData"));
    bar.type() = type ? type : L"menu";
    bar.guid() = guid ? WCmnUI_Guid(guid) : WCmnUI_Guid::NewGuid();
    bar.flyout() = flyout;
    return bar;
}

XmlItemRef XmlContainer::CreateItemRef(const wchar_t* guidRef) {
    const XmlItemRef item(MakeChild(L"item"));
    if (guidRef) item.guidRef() = guidRef;
    return item;
}

XmlItem XmlContainer::FindItem(const WCmnUI_Guid& guid) const {
    return guid.IsEmpty()
               ? XmlItem()
               : XmlItem(node.GetNode(WXPath::Format(L".//itemData[@guid='%s']", guid.GetString())));
}
XmlItem XmlContainer::First() const { return XmlItem(node.GetNode(L".//itemData")); }
XmlItem XmlContainer::Last() const { return XmlItem(node.GetNode(L".//itemData[last()-1]")); }
XmlItem XmlContainer::Next(const Str& guid) const {
    if (guid.IsEmpty()) return {};
    return XmlItem(node.GetNode(WXPath::Format(L".//itemData[@guid='%s']/following-sibling::*[1]", guid)));
}
XmlItem XmlContainer::Previous(const Str& guid) const {
    if (guid.IsEmpty()) return {};
    return XmlItem(node.GetNode(WXPath::Format(L".//itemData[@guid='%s']/preceding-sibling::*[1]", guid)));
}

bool XmlContainer::InsertSorted(const XmlItem& item, bool allowEqual) {
    const Str text = item.GetText();
    for (const WXmlNode& child : ChildItems()) {
        if (item == child) return false;
        const int order = text.CollateNoCase(XmlItem(child).GetText().AsView());
        if (order == 0 && !allowEqual) return false;
        // The item goes before the first child with a greater text. With B and the list A, C, the
        // loop passes A and inserts before C. If equal texts are allowed, the new item follows
        // those already there.
        if (order < 0) return node.Graft(item.GetNode(), child).IsValid();
    }
    return node.Graft(item.GetNode()).IsValid();
}

void XmlContainer::Sort() {
    std::vector<std::pair<Str, WXmlNode>> items;
    for (const WXmlNode& child : ChildItems()) items.emplace_back(XmlItem(child).GetText(), child);
    // The sort is stable, so items with equal texts keep their order.
    std::stable_sort(items.begin(), items.end(), [](const auto& a, const auto& b) {
        return a.first.CollateNoCase(b.first.AsView()) < 0;
    });
    // Each item is appended in turn, which leaves the items in sorted order behind children of
    // other kinds.
    for (const auto& [text, item] : items) node.Graft(item);
}

void XmlContainer::RemoveAllChildren() {
    for (const WXmlNode& child : ChildItems()) child.Prune();
}
