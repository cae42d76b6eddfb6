/*
 * Rebuilds an old exported layout as a <states> element in the current format. The constructor
 * loads a built-in layout and looks up the hosts for the four sides in it; `Convert` then walks
 * the old <dockBar> elements and fills these hosts, or creates floating frames. Positions and
 * sizes of floating frames do not go into the XML but into the caller's `placements`, under the
 * GUID of the new frame. Finally the old <frame> in `exported` is replaced by the result, so
 * everything must be read from it before that.
 */
#include "uiconfig/DefaultStatesDocument.h"

#include <algorithm>

#include "core/AppFramework.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "items/KnownGuids.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/ImportNamespaces.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr const wchar_t* dynamicPalette = L"dynamicPalette";

// The constructor finds the hosts by these GUIDs, so both places must change together. The nesting
// decides which side reaches furthest: top lanes go into the outermost host, then left, bottom and
// right, with the documents in the middle.
constexpr const wchar_t* defaultStates =
    LR"(<states>
 <state name="frame">
  <frame guidRef="Framework_MainFrame"><placement maximized="true"/></frame>
  <container guidRef="Framework_MainFrame-layout" saveLayout="true"><layout>
   <dockHost guid="894bf987-2ec1-8f83-41d8-68f6797d0db4" orientation="vertical" categories="toolbar,toolbar+palette" dock="fill">
    <dockHost guid="37e6ad0c-6acd-4694-493a-f77a4bd47b20" orientation="horizontal" categories="toolbar,toolbar+palette" dock="fill">
     <dockHost guid="54bbf23a-a416-4ad9-be3c-0d14738fe3d1" orientation="vertical" categories="host+view+docker,toolbar+palette" dock="fill">
      <dockHost guid="10acccb6-f194-a092-4d65-88c8a5b9baed" orientation="horizontal" categories="host+view+docker,toolbar+palette" dock="fill">
       <dockHost guid="eec9fa42-f525-9da8-46da-c5f8e3a08d27" orientation="horizontal" categories="host+view+document" dock="fill">
        <viewHost dock="fill" guid="d38a5970-4fc7-4daf-a5de-1002c876cd53" categories="view+document"/>
       </dockHost></dockHost></dockHost></dockHost></dockHost>
  </layout></container>
 </state>
 <state name=""/>
</states>)";

// Whether the application still has this panel.
bool HasApplicationDocker(const Str& guid) {
    // Without a framework manager no panel counts as existing, so all of them are left out of the
    // converted layout.
    WCmnUI_FrameWorkMgrPriv* documents = PrivOf(AppFramework().GetFrameworkManager());
    return documents && documents->GetAppUIConfig().GetDoc().GetRootNode().DoesNodeExist(
                            WXPath::Format(L"dockers/dockerData[@guid='%s']", guid));
}

// The lane is returned without a parent; the caller has to graft it. A null `orientation` leaves
// the attribute out.
WXmlNode CreateLane(WXmlDoc& document, const wchar_t* orientation, const wchar_t* categories,
                    const wchar_t* dock) {
    const WXmlNode lane = document.CreateNode(L"dockHost");
    lane.Attribute(L"@guid").SetString(WCmnUI_Guid::NewGuid().GetString());
    if (orientation) lane.Attribute(L"@orientation").SetString(orientation);
    lane.Attribute(L"@categories").SetString(categories);
    lane.Attribute(L"@dock").SetString(dock);
    return lane;
}

void AddPalette(const WXmlNode& host, const wchar_t* dock, const Str& name) {
    const WXmlNode bar = host.CreateChild(L"toolbar");
    bar.Attribute(L"@dock").SetString(dock);
    // The reference is a binding rather than a GUID, such as
    // "*Bind(DataSource=PaletteMgr;Path=palettebar:dynamicPalette)".
    bar.Attribute(L"@guidRef").SetString(L"*Bind(DataSource=PaletteMgr;Path=palettebar:" + name + L")");
}

}  // namespace

WUserUIConfig::DefaultStatesDocument::DefaultStatesDocument(WXmlDoc& exported, FloatingFrames& placements)
    : exported(exported), placements(placements) {
    states.LoadFromString(defaultStates);
    // This covers `states` only. The query for `oldFrame` below uses the prefix "export" too, so
    // `exported` must already know it.
    states.SetSelectionNamespaces(ExportNamespaces());
    const WXmlNode root = states.GetRootNode();
    const WXmlNode layout =
        root.GetNode(L"state[@name='frame']/container[@guidRef='Framework_MainFrame-layout']/layout");
    emptyState = root.GetNode(L"state[@name='']");
    oldFrame = exported.GetRootNode().GetNode(L"//export:data/uiConfig/frame[1]");
    topHost = layout.GetNode(L"dockHost[@guid='894bf987-2ec1-8f83-41d8-68f6797d0db4']");
    leftHost = layout.GetNode(L".//dockHost[@guid='37e6ad0c-6acd-4694-493a-f77a4bd47b20']");
    rightHost = layout.GetNode(L".//dockHost[@guid='10acccb6-f194-a092-4d65-88c8a5b9baed']");
    bottomHost = layout.GetNode(L".//dockHost[@guid='54bbf23a-a416-4ad9-be3c-0d14738fe3d1']");
    mainFrameState = root.GetNode(L"state[@name='frame']/frame[@guidRef='Framework_MainFrame']");
}

void WUserUIConfig::DefaultStatesDocument::Convert() {
    const WXmlNodeList dockBars = oldFrame.GetNodes(L"dockBar");
    // Without a <dockBar> there is nothing to convert, and `exported` keeps its contents.
    if (dockBars.Count() == 0) return;
    // New lanes at the top and left go before the host's existing content, those at the right and
    // bottom after it. Each entry refers to a host member of this object instead of copying it.
    const std::pair<const wchar_t*, Side> sides[] = {
        {L"top", {topHost, L"horizontal", L"top", true}},
        {L"left", {leftHost, L"vertical", L"left", true}},
        {L"right", {rightHost, L"vertical", L"right", false}},
        {L"bottom", {bottomHost, L"horizontal", L"bottom", false}},
    };
    for (const WXmlNode& dockBar : dockBars) {
        const Str position = dockBar.Attribute(L"@position").GetString();
        // A position that is neither one of the four sides nor "float" is ignored.
        for (const auto& [name, side] : sides)
            if (position == name) ConvertSide(dockBar, side);
        if (position == L"float") ConvertFloating(dockBar);
    }
    // The palettes are added after all lanes, so they come last in their hosts.
    AddPalette(rightHost, L"right", dynamicPalette);
    AddPalette(bottomHost, L"bottom", L"activeDocPalette");

    const WXmlNode config = exported.GetRootNode().GetNode(L"//uiConfig");
    // This removes the element that `oldFrame` refers to, so it has to stay behind the conversion.
    config.DeleteNodes(L"frame[1]");
    config.Graft(states.GetRootNode());
}

void WUserUIConfig::DefaultStatesDocument::ConvertSide(const WXmlNode& dockBar, const Side& side) {
    // Taken once, before the loop, so that the lanes keep their order. With lanes A and B before
    // content X, the host becomes A X and then A B X; looking up the first child again for each
    // lane would give B A X.
    const WXmlNode next = side.inFront ? side.host.GetNode(L"*") : WXmlNode();
    for (const WXmlNode& oldLane : dockBar.GetNodes(L"dockLane|cmdBarLane")) {
        const bool holdsPanels = oldLane.GetName() == L"dockLane";
        const wchar_t* const categories = holdsPanels ? L"host+view+docker" : L"toolbar";
        const WXmlNode lane =
            side.host.Graft(CreateLane(states, side.orientation, categories, side.dock), next);
        // The result can be ignored here, because a lane that received no panels is removed below.
        if (holdsPanels)
            for (const WXmlNode& sheet : oldLane.GetNodes(L"dockSheet")) AddViewHost(sheet, lane, side.dock);
        else
            AddBars(oldLane, lane, side.dock);
        if (!lane.DoesNodeExist(L"*")) lane.Prune();  // no panel or toolbar was added to it
    }
}

void WUserUIConfig::DefaultStatesDocument::AddBars(const WXmlNode& oldLane, const WXmlNode& lane,
                                                   const wchar_t* dock) {
    for (const WXmlNode& bar : oldLane.GetNodes(L"commandBar[@guidRef]")) {
        const Str guid = bar.Attribute(L"@guidRef").GetString();
        // The status bar does not go into a lane. It becomes a container that is not collapsed, in
        // the state with the empty name. The menu bar is left out altogether.
        if (guid == kStatusBar) {
            const WXmlNode container = emptyState.CreateChild(L"container");
            container.Attribute(L"@guidRef").SetString(guid);
            container.Attribute(L"@collapsed").SetBool(false);
        } else if (guid != kMenuBar) {
            AddToolbar(bar, lane, dock);
        }
    }
}

bool WUserUIConfig::DefaultStatesDocument::AddViewHost(const WXmlNode& sheet, const WXmlNode& lane,
                                                       const wchar_t* dock) {
    // The host is created first and removed again if none of its pages refers to a panel that the
    // application still has.
    const WXmlNode host = lane.CreateChild(L"viewHost");
    host.Attribute(L"@guid").SetString(WCmnUI_Guid::NewGuid().GetString());
    host.Attribute(L"@category").SetString(L"view+docker");
    host.Attribute(L"@dock").SetString(dock);
    for (const WXmlNode& page : sheet.GetNodes(L"dockPage")) {
        const Str guid = page.Attribute(L"@guidRef").GetString();
        if (guid.IsEmpty() || !HasApplicationDocker(guid)) continue;
        const WXmlNode docker = host.CreateChild(L"dockerData");
        docker.Attribute(L"@guidRef").SetString(guid);
        const bool isVisible = page.Attribute(L"@visible").GetBool();
        // A page without @visible gets no @userVisibility, so that a missing value is not recorded
        // as hidden by the user.
        if (page.Attribute(L"@visible").Exists()) docker.Attribute(L"@userVisibility").SetBool(isVisible);
        docker.Attribute(L"@category").SetString(L"view+docker");
        // A hidden page is never made the selected view. If several visible pages are marked, the
        // last one wins, as each overwrites the attribute.
        if (isVisible && !page.Attribute(L"@selected").GetString().IsEmpty())
            host.Attribute(L"@selectedView").SetString(guid);
    }
    if (host.DoesNodeExist(L"dockerData")) return true;
    host.Prune();
    return false;
}

void WUserUIConfig::DefaultStatesDocument::AddToolbar(const WXmlNode& oldBar, const WXmlNode& lane,
                                                      const wchar_t* dock) {
    const WXmlNode toolbar = lane.CreateChild(L"toolbar");
    // Unlike panels, toolbars are not checked against the application's document; the reference is
    // taken over as it is.
    toolbar.CopyAttributeFrom(oldBar, L"@guidRef");
    if (oldBar.Attribute(L"@visible").Exists())
        toolbar.Attribute(L"@userVisibility").SetBool(oldBar.Attribute(L"@visible").GetBool());
    toolbar.Attribute(L"@dock").SetString(dock);
}

// Floating frames

void WUserUIConfig::DefaultStatesDocument::ConvertFloating(const WXmlNode& dockBar) {
    // Stays outside the layout until the end, so that no empty <float> is added if every sheet is
    // dropped.
    const WXmlNode floating = states.CreateNode(L"float");
    // Each sheet and each bar gets a floating frame of its own, even if several shared a lane.
    for (const WXmlNode& old : dockBar.GetNodes(L"dockLane/dockSheet|cmdBarLane/commandBar[@guidRef]")) {
        const bool holdsPanels = old.GetName() == L"dockSheet";
        const WXmlNode frame = CreateFloatingFrame(holdsPanels ? L"host+view+docker" : L"toolbar");
        // This path must match the structure that `CreateFloatingFrame` builds.
        const WXmlNode host = frame.GetNode(L"container/dockHost");
        if (!holdsPanels) {
            AddToolbar(old, host, L"fill");
            RecordBarPlacement(old, frame);
        } else if (AddViewHost(old, host, L"fill")) {
            // Recorded only once a panel was added, so that `placements` gets no entry for a frame
            // that is thrown away by the `continue` below.
            RecordSheetPlacement(old, frame);
        } else {
            continue;
        }
        floating.Graft(frame);
    }
    if (floating.DoesNodeExist(L"*")) mainFrameState.Graft(floating);
}

WXmlNode WUserUIConfig::DefaultStatesDocument::CreateFloatingFrame(const Str& category) {
    const WXmlNode frame = states.CreateNode(L"frame");
    frame.Attribute(L"@guid").SetString(WCmnUI_Guid::NewGuid().GetString());
    frame.Attribute(L"@category").SetString(category);
    const WXmlNode container = frame.CreateChild(L"container");
    container.Attribute(L"@guid").SetString(WCmnUI_Guid::NewGuid().GetString());
    // The comma makes a list with an empty second entry, for example "toolbar,". The temporary
    // string lives until the whole statement ends, so its pointer is valid during the call.
    container.Graft(CreateLane(states, nullptr, (category + L",").c_str(), L"fill"));
    return frame;
}

void WUserUIConfig::DefaultStatesDocument::RecordPlacement(const WXmlNode& frame, CPoint position,
                                                           CSize size) {
    const WCmnUI_Guid guid(frame.Attribute(L"@guid").GetString());
    if (!guid.IsEmpty()) placements.emplace(guid, FloatingFramePlacement{position, size});
}

void WUserUIConfig::DefaultStatesDocument::RecordSheetPlacement(const WXmlNode& sheet,
                                                                const WXmlNode& frame) {
    // A position needs both coordinates. Without them the frame is still part of the layout but
    // has no entry in `placements`.
    if (!sheet.Attribute(L"@floatX").Exists() || !sheet.Attribute(L"@floatY").Exists()) return;
    CSize size;
    bool isSized = false;
    // The frame must hold its largest panel, so width and height are maximized separately: pages
    // of 200x300 and 250x100 give 250x300. Pages of panels that the application no longer has do
    // not count.
    for (const WXmlNode& page : sheet.GetNodes(L"dockPage[@guidRef and @floatWidth and @floatHeight]")) {
        if (!HasApplicationDocker(page.Attribute(L"@guidRef").GetString())) continue;
        isSized = true;
        size.cx = std::max(size.cx, page.Attribute(L"@floatWidth").GetInt());
        size.cy = std::max(size.cy, page.Attribute(L"@floatHeight").GetInt());
    }
    // If no remaining page has a size, the position is not recorded either.
    if (isSized)
        RecordPlacement(frame, {sheet.Attribute(L"@floatX").GetInt(), sheet.Attribute(L"@floatY").GetInt()},
                        size);
}

void WUserUIConfig::DefaultStatesDocument::RecordBarPlacement(const WXmlNode& oldBar, const WXmlNode& frame) {
    if (!oldBar.Attribute(L"@floatX").Exists() || !oldBar.Attribute(L"@floatY").Exists()) return;
    constexpr int unlimited = 32767;
    // The old format keeps the position at the bar in the layout, but the width at the bar's
    // definition under <commandBars>.
    const WXmlNode toolbar = exported.GetRootNode().GetNode(
        WXPath::Format(L"//export:data/uiConfig/commandBars/commandBarData[@guid='%s']/toolbar[1]",
                       oldBar.Attribute(L"@guidRef").GetString()));
    const int width = toolbar.Attribute(L"@floatWidth").GetInt();
    RecordPlacement(frame, {oldBar.Attribute(L"@floatX").GetInt(), oldBar.Attribute(L"@floatY").GetInt()},
                    CSize(width == unlimited ? 0 : width, 0));
}
