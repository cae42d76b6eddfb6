/*
 * Builds an XML tree of check box items and records which of them are ticked. `Restart` makes the
 * top item, and further items go below the node that it returns. A new item is ticked in the XML
 * from the start, but it enters the map `checked` only when `OnItemReported` receives it.
 * `IsChecked` asks that map by the item's GUID and does not read the mark in the XML.
 */
#include "uiconfig/WorkspaceItemTree.h"

#include "core/FrameWrkMgr.h"
#include "items/Guid.h"
#include "platform/resources.h"

WorkspaceItemTree::WorkspaceItemTree(const wchar_t* documentName) {
    document.LoadFromNode(document.CreateNode(documentName));
}

WXmlNode WorkspaceItemTree::Restart() {
    // The map holds nodes of the tree that is pruned next, so it must be emptied together with
    // that tree.
    checked.clear();
    root.Prune();
    root = document.GetRootNode().CreateChild(L"container");
    return AddItem(root, Framework::Resources::GetString(L"tmsfrmwk_workspace_elements"));
}

WXmlNode WorkspaceItemTree::AddItem(const WXmlNode& parent, const Str& text, const Str& guid) {
    const Str own = guid.IsEmpty() ? Str(WCmnUI_Guid::NewGuid().GetString()) : guid;
    const WXmlNode item = parent.CreateChild(L"itemData");
    // The top item is its own parent.
    item.Attribute(L"@guidParent").SetString(parent.Attribute(L"@guid").GetString(own));
    item.Attribute(L"@type").SetString(L"checkButton");
    item.Attribute(L"@guid").SetString(own);
    item.Attribute(L"@text").SetString(text);
    item.Attribute(L"@check").SetBool(true);
    return item;
}

WXmlNode WorkspaceItemTree::AddGroup(const WXmlNode& parent, const wchar_t* textId) {
    return AddItem(parent, Framework::Resources::GetString(textId));
}

WXmlNode WorkspaceItemTree::AddApplicationPart(const WXmlNode& parent) {
    const Str name = GetAppNameFromXMLConfig();
    if (name.IsEmpty()) return {};
    // Names other than these two share the last text.
    return AddGroup(parent, name == L"Brevanto"         ? L"ccfb100f-eef1-dd8c-4465-9d63c911f315"
                            : name == L"Tamso Pixmoria" ? L"86df61d8-906e-938a-49db-74f586c84c24"
                                                        : L"65313fa8-535e-4e0f-94ad-a8cf37e39f80");
}

void WorkspaceItemTree::OnItemReported(const WXmlNode& item) {
    const Str guid = item.Attribute(L"@guid").GetString();
    if (item.Attribute(L"@check").GetBool())
        checked.try_emplace(guid, item);
    else
        checked.erase(guid);
}

bool WorkspaceItemTree::IsChecked(const WXmlNode& item) const {
    return item.IsValid() && checked.contains(item.Attribute(L"@guid").GetString());
}
