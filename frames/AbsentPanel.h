#pragma once

#include "frames/Element.h"

// The place of a panel or bar that no document has now. It comes back with its add-on. Or of one that the
// program has destroyed: without a place it would count as new at the next start.
class WAbsentPanel : public IElement {
public:
    WAbsentPanel(IParent* parent, const WXmlNode& node);
    static void StandInFor(IElement& closed);  // if it was shipped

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
