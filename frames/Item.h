#pragma once

#include "frames/Element.h"

// An item in a layout. The layout refers to the item's definition by GUID.
class WItem : public IElement {
public:
    WItem(IParent* parent, const WXmlNode& node) : IElement(parent, node, nullptr) {}
    ~WItem() override { Hide(); }

    bool Initialize() override;
    bool Show() override;
    void Hide() override;
    bool Update() override;
    Str GetFocusItemId() override;
    int GetItemFace() override;
    int GetDock() override;
    void SetDock(int position) override { dock = position; }
    bool Walk(Visitor visitor) override { return visitor(this); }
    bool UsesItemDataContext() override { return true; }

private:
    std::optional<int> itemFace;
    std::optional<int> dock;
};
