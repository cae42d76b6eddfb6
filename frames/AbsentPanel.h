#pragma once

#include "frames/Element.h"

// The place of a panel or bar that no document has now. It comes back with its add-on.
class WAbsentPanel : public IElement {
public:
    WAbsentPanel(IParent* parent, const WXmlNode& node);

    bool Initialize() override { return true; }
    bool Show() override { return false; }
    void Hide() override {}
    bool Update() override { return true; }
    IElement* FindElement(const Str&, bool, bool) override { return nullptr; }
    int GetDock() override;
    bool Walk(Visitor visitor) override { return visitor(this); }
    WXmlNode Save(const WXmlNode& parentNode) override;
    bool IsShownAtNextStart() override;
};
