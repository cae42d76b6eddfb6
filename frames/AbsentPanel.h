#pragma once

#include "frames/Element.h"

// Keeps the place of a panel or bar in the layout while no UI document defines it, for instance because its
// add-on is missing. Also keeps the place of a panel or bar that the program has destroyed. Without a place
// in the saved layout, the panel or bar could count as new at the next start, and be shown again.
class WAbsentPanel : public IElement {
public:
    WAbsentPanel(IParent* parent, const WXmlNode& node);
    // Keeps the place of a panel or bar that is about to be destroyed. Does nothing unless the application's
    // UI document defines it.
    static void KeepPlaceOf(IElement& closed);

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
