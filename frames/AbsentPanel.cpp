/*
 * Puts a placeholder into the layout where a panel or bar is missing. KeepPlaceOf saves an element
 * that is about to go, and inserts a WAbsentPanel with the saved node at its index; if there
 * already is a placeholder, it only marks that one as closed. When the layout is saved, Save
 * writes the stored node back, unless the element exists again by then.
 */
#include "frames/AbsentPanel.h"

#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "frames/Docker.h"
#include "frames/MainFrame.h"
#include "frames/Toolbar.h"
#include "frames/UserInterfaceMgr.h"
#include "uiconfig/AppUIConfig.h"

WAbsentPanel::WAbsentPanel(IParent* parent, const WXmlNode& node) : IElement(parent, node, nullptr) {
    SetId(Attribute(L"@guidRef").GetString());
    // Keeps WContainer::ShowChildren from showing it. What counts for the next start is the
    // attribute "@userVisibility" of the node instead.
    userVisible = false;
}

// If another WAbsentPanel already keeps a place for this element, marks that place as closed and returns
// true. The caller then adds no second place, which could keep an empty floating frame in the layout.
static bool MarkExistingPlaceClosed(IElement& closed) {
    WUserInterfaceMgr* const manager = closed.GetUIManager();
    auto* const main = manager ? dynamic_cast<WMainFrame*>(manager->GetMainFrame()) : nullptr;
    if (!main) return false;
    std::vector<WFrameWindow*> frames = main->GetFloatingFrames();
    // The main frame is searched as well as the floating ones.
    frames.push_back(main);
    bool isFound = false;
    for (WFrameWindow* const frame : frames)
        if (frame->ResolveDataContext() == closed.GetFrame()->ResolveDataContext())
            frame->Walk([&](IElement* each) {
                if (!dynamic_cast<WAbsentPanel*>(each) || !EqualsNoCase(each->GetId(), closed.GetId()))
                    return true;
                each->Attribute(L"@userVisibility").SetBool(false);
                // True lets the walk go on, so further places with the same id are marked, too.
                return isFound = true;
            });
    return isFound;
}

void WAbsentPanel::KeepPlaceOf(IElement& closed) {
    auto* const above = dynamic_cast<WContainer*>(closed.GetParent());
    WCmnUI_FrameWorkMgrPriv* const priv = PrivOf(closed.GetFrameworkManager());
    const bool isPanel = dynamic_cast<WDocker*>(&closed), isBar = dynamic_cast<WToolbar*>(&closed);
    if (!above || !priv || !(isPanel || isBar)) return;
    const WXPath definition = isPanel
                                  ? WView::FormatDockerDataXPath(closed.GetId())
                                  : WXPath::Format(L"commandBars/commandBarData[@guid='%s']", closed.GetId());
    // The order matters: MarkExistingPlaceClosed changes the layout, so it runs only if the
    // definition exists.
    if (!priv->GetAppUIConfig().GetDoc().GetRootNode().DoesNodeExist(definition) ||
        MarkExistingPlaceClosed(closed))
        return;
    // Save needs a parent to write to. This temporary element serves as one, and the clone below
    // detaches the result from it.
    const WXmlNode place = closed.Save(closed.GetNode().GetOwnerDocument().CreateNode(L"closed"));
    // The closed element is still a child here. If its index is 2, the placeholder gets index 2
    // and the element moves to 3. The container owns the placeholder and deletes it with its other
    // children.
    above->InsertChild(new WAbsentPanel(above, place.Clone(true)), above->IndexOfChild(&closed));
}

int WAbsentPanel::GetDock() {
    return DockPositionFromString(Attribute(L"@dock").GetString(), DockPosition_Top);
}

WXmlNode WAbsentPanel::Save(const WXmlNode& parentNode) {
    WUserInterfaceMgr* const manager = GetUIManager();
    const bool existsElsewhere = manager && manager->FindFrame(GetId(), ResolveDataContext());
    // WContainer::Save skips an invalid node, so the element does not get a second place in the
    // layout.
    return existsElsewhere ? WXmlNode() : parentNode.Graft(node.Clone(true));
}

// A place without the attribute counts as shown.
bool WAbsentPanel::IsShownAtNextStart() { return Attribute(L"@userVisibility").GetBool(true); }
