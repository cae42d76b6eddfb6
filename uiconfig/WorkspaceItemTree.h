#pragma once

#include <map>

#include "platform/xml.h"

// A tree of check boxes for the parts of a workspace. The tree control first calls `OnItemReported` for every
// item, and later for each item whose check mark changes.
class WorkspaceItemTree {
public:
    using Str = TmsStringT<wchar_t>;

    explicit WorkspaceItemTree(const wchar_t* documentName);

    WXmlNode Restart();  // clears the tree and returns its top item
    static WXmlNode AddItem(const WXmlNode& parent, const Str& text, const Str& guid = {});
    static WXmlNode AddGroup(const WXmlNode& parent, const wchar_t* textId);
    // Returns an invalid node if the application has no name.
    static WXmlNode AddApplicationPart(const WXmlNode& parent);

    WXmlNode GetCopy() const { return root.Clone(true); }
    void OnItemReported(const WXmlNode& item);
    const std::map<Str, WXmlNode>& GetChecked() const { return checked; }
    bool IsChecked(const WXmlNode& item) const;

    static constexpr const wchar_t* toolbarsText = L"825b2e7e-44d3-43b4-81af-3cf36d9f0213";
    static constexpr const wchar_t* menuBarsText = L"4cd1e8c7-7d97-4bbf-b09e-486240372a5d";
    static constexpr const wchar_t* shortcutKeysText = L"6bb26a42-d9f1-4d3f-aa37-a41718bc2bc0";
    static constexpr const wchar_t* layoutText = L"ad84af19-78a4-4d05-9332-6ac7dcf96e16";

private:
    WXmlDoc document;
    WXmlNode root;
    std::map<Str, WXmlNode> checked;
};
