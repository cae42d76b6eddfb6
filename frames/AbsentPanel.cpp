#include "frames/AbsentPanel.h"

#include "frames/UserInterfaceMgr.h"

WAbsentPanel::WAbsentPanel(IParent* parent, const WXmlNode& node) : IElement(parent, node, nullptr) {
    SetId(Attribute(L"@guidRef").GetString());
    userVisible = false;
}

int WAbsentPanel::GetDock() {
    return DockPositionFromString(Attribute(L"@dock").GetString(), DockPosition_Top);
}

WXmlNode WAbsentPanel::Save(const WXmlNode& parentNode) {
    WUserInterfaceMgr* const manager = GetUIManager();
    const bool hasComeElsewhere = manager && manager->FindFrame(GetId(), ResolveDataContext());
    return hasComeElsewhere ? WXmlNode() : parentNode.Graft(node.Clone(true));
}

bool WAbsentPanel::IsShownAtNextStart() { return Attribute(L"@userVisibility").GetBool(true); }
