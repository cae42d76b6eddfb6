#include "frames/Container.h"

#include <algorithm>
#include <chrono>
#include <ranges>

#include "binding/ReadBind.h"
#include "commandbars/BarDataMgr.h"
#include "containers/CompositeItemBase.h"
#include "containers/ICompositeItem.h"
#include "containers/IDockHost.h"
#include "core/ControlTypeRegistrar.h"
#include "core/DocumentCheck.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/PrefObject.h"
#include "frames/AbsentPanel.h"
#include "frames/Dialog.h"
#include "frames/DockHostElement.h"
#include "frames/Docker.h"
#include "frames/FrameWindow.h"
#include "frames/Item.h"
#include "frames/KeptContent.h"
#include "frames/MFCContainerVisual.h"
#include "frames/Toolbar.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/ViewHostElement.h"
#include "items/AttributeNames.h"
#include "items/Control.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/UIItemContainer.h"
#include "platform/kernel/text.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/ShippedItems.h"
#include "uiconfig/UserUIConfig.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Names = std::initializer_list<const wchar_t*>;

CSecretAppPrefObject<bool> macOSStyle(L"Styleguide", L"MacOS", false);

int ValueOf(const Str& text, Names names, int unknown) {
    int value = 0;
    for (const wchar_t* name : names) {
        if (text == name) return value;
        ++value;
    }
    return unknown;
}

constexpr Names roles = {L"notRead",
                         L"singleColumnRoot",
                         L"optionspagesection",
                         L"subsection",
                         L"optionspage",
                         L"contentarea",
                         L"commandarea",
                         L"tmsfrmwkLayoutOnly",
                         L"tmsfrmwkToolBar",
                         L"tmsfrmwkPropertyBar",
                         L"tmsfrmwkDockerRoot",
                         L"tmsfrmwkTabbedPropertySheet",
                         L"tmsfrmwkAdvancedSection",
                         L"tmsfrmwkDialogRoot",
                         L"tmsfrmwkPopupDialogRoot",
                         L"tmsfrmwkGroupBox",
                         L"tmsfrmwkListBoxFrame",
                         L"tmsfrmwkListBoxFrameMacOSOnly",
                         L"tmsfrmwkSpecialExternalTabStrip"};
constexpr Names headerStyles = {L"notRead",
                                L"none",
                                L"groupbox",
                                L"flat",
                                L"flatCollapsible",
                                L"superflat",
                                L"superflatCollapsible",
                                L"superflatSeparator",
                                L"dialogCollapsible",
                                L"lightborder",
                                L"lineCollapsible",
                                L"triangleCollapsible"};
constexpr Names itemBorders = {L"notRead", L"none", L"raised", L"toolbar", L"control"};
constexpr Names textJustifications = {L"notRead", L"notSet", L"left", L"center", L"right"};
constexpr Names backgroundColors = {
    L"notRead",        L"transparent", L"toolBar",      L"doNotUseMenuBar",  L"doNotUseDockHost",
    L"doNotUseDocker", L"dialog",      L"propertyPage", L"doNotUseGroupBox", L"list",
    L"highlighted",    L"shadowed",    L"tooltip",      L"optionspage"};
const AttributeNames ofRole(L"role", roles), ofPlacedItems(L"role", {L"actionbutton"}),
    ofHeaderStyle(L"headerStyle", headerStyles), ofItemBorder(L"itemBorder", itemBorders),
    ofTextJustification(L"textJustification", textJustifications),
    ofBackgroundColor(L"backgroundColour", backgroundColors);

Str IdentityOf(const WXmlNode& element) {
    return element.Attribute(L"@guid").GetString(element.Attribute(L"@guidRef").GetString());
}

void AddIdentities(const WXmlNodeList& attributes, std::set<Str>& known) {
    for (const WXmlNode& attribute : attributes) known.insert(attribute.GetValue());
}

bool IsSavedWithLayout(const WXmlNode& element) {
    const Str name = element.GetName(), category = element.Attribute(L"@category").GetString();
    if (name == L"viewHost") return category == L"view+docker" || category == L"view+document";
    return name != L"item" && (name == L"dockHost" || !IdentityOf(element).IsEmpty());
}

// Searches the user's whole layout, although `layout` may be only a part of it: the user may have moved the
// element. Invalid: the layout does not contain it, or `id` is empty.
WXmlNode FindByGuid(const WXmlNode& layout, const Str& id) {
    if (id.IsEmpty()) return {};
    WXmlNode top = layout;
    while (top.GetParent().IsValid()) top = top.GetParent();
    return top.GetNode(WXPath::Format(L".//*[@guid='%s']", id));
}

// Removes from a copy of a shipped part what the user already has: the bars, panels and containers in
// `known`, and the hosts in `layout`, to which AddNewParts has added what is new. Other hosts stay, because
// they may contain something new.
void RemoveKnownParts(const WXmlNode& copy, const WXmlNode& layout, const std::set<Str>& known) {
    for (const WXmlNode& part :
         copy.GetNodes(L".//*[@guid or @guidRef][not(self::item or self::viewTemplate)]")) {
        const Str name = part.GetName(), id = IdentityOf(part);
        const bool isHost = name == L"dockHost" || name == L"viewHost";
        if (isHost ? FindByGuid(layout, id).IsValid() : known.contains(id)) part.Prune();
    }
}

// Returns the index after the saved part that corresponds to `shipped`, or `next` if there is no such part
// from this index on.
size_t FindEndOf(const WXmlNode& shipped, const WXmlNodeList& saved, size_t next) {
    for (size_t i = saved.Count(); i > next; --i)
        if (IdentityOf(saved[i - 1]) == IdentityOf(shipped)) return i;
    if (next >= saved.Count()) return next;
    // Docking may have replaced the shipped host with another one, and a container with a bound GUID is saved
    // with the value of the binding. Then the next saved part is none of the shipped parts beside `shipped`.
    const Str id = IdentityOf(saved[next]);
    return shipped.GetParent().DoesNodeExist(WXPath::Format(L"*[@guid='%s' or @guidRef='%s']", id, id))
               ? next
               : next + 1;
}

// Adds to a saved layout what is never saved: items, containers without a GUID, and view hosts for anything
// but documents and panels. Copies these parts from the shipped layout, but leaves out what is in `known`.
void AddShippedParts(const WXmlNode& container, const WXmlNode& shipped, const std::set<Str>& known) {
    const WXmlNodeList saved = container.GetNodes(L"*");
    size_t next = 0;
    for (const WXmlNode& child : shipped.GetNodes(L"*")) {
        if (IsSavedWithLayout(child)) {
            next = FindEndOf(child, saved, next);
            continue;
        }
        const WXmlNode part = child.Clone(true);
        RemoveKnownParts(part, container, known);
        next < saved.Count() ? container.Graft(part, saved[next]) : container.Graft(part);
    }
}

// What a newer document may add: bars, panels, other parts that are defined elsewhere, and the hosts and
// containers around parts that are never saved with the layout. A panel or container with a bound GUID does
// not count: it is saved with the value of the binding, so it would seem new at each start.
constexpr const wchar_t* possibleParts =
    L"descendant-or-self::*[@guidRef][not(self::item)]"
    L"[self::toolbar or not(starts-with(@guidRef, '*'))]|"
    L"descendant-or-self::*[self::dockHost or @guid][item or viewHost[@category='view+tab'] or "
    L"*[not(@guid or @guidRef or self::dockHost or self::viewHost)]]";

// Copies a shipped part without what the user already has. Invalid: nothing is left, or the part contains
// documents.
WXmlNode CopyNewParts(const WXmlNode& shipped, const WXmlNode& layout, const std::set<Str>& known) {
    constexpr const wchar_t* documents =
        L"descendant-or-self::viewHost[not(@category='view+docker' or @category='view+tab')]";
    // The user's layout has its own place for documents, so parts with documents are not copied.
    if (shipped.DoesNodeExist(documents)) return {};
    const WXmlNode copy = shipped.Clone(true);
    RemoveKnownParts(copy, layout, known);
    copy.DeleteNodes(L".//viewHost[@category='view+docker'][not(dockerData)]");
    return copy.DoesNodeExist(possibleParts) ? copy : WXmlNode();
}

// Whether the panels of a column are collapsed. They share their width, so all are open or none is.
bool IsCollapsedColumn(const WXmlNode& host) {
    return host.Attribute(L"@orientation").GetString() == L"vertical" && host.DoesNodeExist(L"viewHost") &&
           !host.DoesNodeExist(L"*[not(self::viewHost[@userCollapsed='true'])]");
}

// Finds or creates the host in the user's layout that corresponds to `shipped`. The user's layout does not
// contain the GUID of `shipped`, so this function searches the user's layout for the hosts and containers
// inside `shipped`, one after the other:
// - If such a part is directly in `layout`, moves this part into a new, empty copy of `shipped`, and returns
// the copy.
// - If a dock host is elsewhere in the user's layout, returns the parent of this dock host.
// - Ignores a panel host or container that is elsewhere in the user's layout.
WXmlNode FindOrAddByContent(const WXmlNode& layout, const WXmlNode& shipped) {
    for (const WXmlNode& child :
         shipped.GetNodes(L"*[@guid][not(self::viewHost) or @category='view+docker']")) {
        WXmlNode own = FindByGuid(layout, IdentityOf(child));
        if (!own.IsValid()) own = FindOrAddByContent(layout, child);
        if (!own.IsValid()) continue;
        if (own.GetParent() != layout) {
            if (child.GetName() == L"dockHost") return own.GetParent();
            continue;
        }
        const WXmlNode around = layout.Graft(shipped.Clone(false), own);
        around.Graft(own);
        for (const wchar_t* const name : {L"@dock", L"@dockHost.size"}) {
            around.Attribute(name).SetString(own.Attribute(name).GetString(), Str());
            own.Attribute(name).SetString(child.Attribute(name).GetString(), Str());
        }
        return around;
    }
    return {};
}

// Writes the defaults of the attributes that a container would inherit from the containers around it. A
// container that is defined elsewhere does not inherit them, but the copy of it in a saved layout would.
void StopInheritance(const WXmlNode& container) {
    for (const auto& [name, absent] :
         {std::pair(L"@itemFace", L"notSet"), {L"@itemBorder", L"none"}, {L"@textJustification", L"center"}})
        container.Attribute(name).SetString(container.Attribute(name).GetString(absent));
}

// Replaces each use of a container that is defined elsewhere with a copy of the definition, because a saved
// layout contains such a copy, too. `around`: the definitions that contain `layout`.
void InsertDefinitions(const WXmlNode& layout, const WXmlNode& definitions,
                       const std::set<Str>& around = {}) {
    for (const WXmlNode& use :
         layout.GetNodes(L".//*[@guidRef][not(self::item or self::dockerData or self::viewTemplate)]")) {
        const Str id = IdentityOf(use);
        const WXmlNode definition = definitions.GetNode(WXPath::Format(L"container[@guid='%s'][*]", id));
        if (!definition.IsValid() || IsCommandBarName(use.GetName())) continue;
        if (!around.contains(id)) {
            const WXmlNode copy = use.GetParent().Graft(definition.Clone(true), use);
            copy.Attribute(L"@dock").Delete();
            StopInheritance(copy);
            for (const WXmlNode& place :
                 use.GetNodes(L"@dock|@dockHost.size|@*[starts-with(name(), 'Grid.')]"))
                copy.CopyAttributeFrom(use, L"@" + place.GetName());
            std::set<Str> inside = around;
            inside.insert(id);
            InsertDefinitions(copy, definitions, inside);
        }
        use.Prune();
    }
}

// Whether the element is inside a part that is never saved, such as a container without a GUID.
bool IsInUnsavedPart(WXmlNode element, const WXmlNode& layout) {
    while ((element = element.GetParent()) != layout)
        if (!IsSavedWithLayout(element)) return true;
    return false;
}

// Gives each host and container its own GUID, the same one in the shipped layout and in the user's layouts:
// the shipped layout may contain several copies of a definition. Returns the former GUID for each new one.
std::map<Str, Str> SeparateParts(const WXmlNode& shipped, const std::vector<WXmlNode>& layouts) {
    std::multimap<Str, WXmlNode> own;
    for (const WXmlNode& layout : layouts)
        for (const WXmlNode& part : layout.GetNodes(L".//*[@guid]")) own.emplace(IdentityOf(part), part);
    std::map<Str, Str> former;
    // Begins with the parts that are in the same host or container as before. Parts that are not saved come
    // last, otherwise they would take the place of a saved copy of the same definition.
    enum Kind { InSamePlace, Moved, Unsaved };
    for (const Kind kind : {InSamePlace, Moved, Unsaved})
        for (const WXmlNode& part : shipped.GetNodes(L".//*[@guid]")) {
            const Str id = IdentityOf(part);
            if (former.contains(id) || (kind != Unsaved && IsInUnsavedPart(part, shipped))) continue;
            const WXmlNode place = part.GetParent();
            const auto [first, last] = own.equal_range(id);
            auto found = std::find_if(first, last, [&](const auto& each) {
                const WXmlNode ownPlace = each.second.GetParent();
                if (ownPlace == layouts[0]) return place == shipped;
                return former.contains(IdentityOf(place)) && IdentityOf(ownPlace) == IdentityOf(place);
            });
            if (found == last && kind == InSamePlace) continue;
            if (found == last) found = first;
            const Str unique = WCmnUI_Guid::NewGuid().GetString();
            former[unique] = id;
            part.Attribute(L"@guid").SetString(unique);
            if (found == last) continue;
            found->second.Attribute(L"@guid").SetString(unique);
            own.erase(found);
        }
    return former;
}

// Gives bars in containers that are never saved their own GUIDs, unless the user has moved them elsewhere.
// Otherwise a bar that is also used in another container would count as known, and be missing.
void SeparateUnsavedBars(const WXmlNode& shipped, const std::vector<WXmlNode>& layouts,
                         std::map<Str, Str>& former) {
    constexpr const wchar_t* bars = L".//toolbar[@guidRef]";
    std::map<Str, int> moved;  // how often the user's layouts contain a bar more often than the shipped one
    for (const WXmlNode& layout : layouts)
        for (const WXmlNode& bar : layout.GetNodes(bars)) ++moved[IdentityOf(bar)];
    std::vector<WXmlNode> unsaved;
    for (const WXmlNode& bar : shipped.GetNodes(bars))
        if (IsInUnsavedPart(bar, shipped))
            unsaved.push_back(bar);
        else
            --moved[IdentityOf(bar)];
    for (const WXmlNode& bar : unsaved) {
        const Str id = IdentityOf(bar);
        if (moved[id]-- > 0) continue;
        const Str unique = WCmnUI_Guid::NewGuid().GetString();
        former[unique] = id;
        bar.Attribute(L"@guidRef").SetString(unique);
    }
}

// Takes the attributes of a saved part from the shipped layout, except those that the user can change by
// arranging the layout. Leaves out cells of a grid, which CopyCells copies.
void CopyAttributes(const WXmlNode& saved, const WXmlNode& shipped) {
    const bool isHost = saved.GetName() == L"dockHost" || saved.GetName() == L"viewHost";
    const WXPath attributes = WXPath::Format(
        L"@*[not(starts-with(name(), 'Grid.') or "
        L"contains(' guid guidRef dock dockHost.size userVisibility %s ', concat(' ', name(), ' ')))]",
        isHost ? L"orientation categories category contentNode selectedView userCollapsed" : L"");
    saved.DeleteNodes(attributes);
    for (const WXmlNode& attribute : shipped.GetNodes(attributes))
        saved.CopyAttributeFrom(shipped, L"@" + attribute.GetName());
}

// Takes the cells of all parts of grids from the shipped layout: users cannot change them, and bars are saved
// without their cells. A part that a newer document has moved to another of the user's grids keeps its cell,
// because it stays in its grid.
void CopyCells(const WXmlNode& layout, const WXmlNode& shipped) {
    constexpr const wchar_t* cells = L"@*[starts-with(name(), 'Grid.')]";
    for (const WXmlNode& part : shipped.GetNodes(L".//gridContainer/*[@guid or @guidRef][not(self::item)]")) {
        const Str id = IdentityOf(part);
        const WXmlNode own =
            layout.GetNode(WXPath::Format(L".//*[@guid='%s' or @guidRef='%s'][not(self::item)]", id, id));
        const WXmlNode place = FindByGuid(layout, IdentityOf(part.GetParent()));
        if (place.IsValid() && place != own.GetParent()) continue;
        own.DeleteNodes(cells);
        for (const WXmlNode& cell : part.GetNodes(cells)) own.CopyAttributeFrom(part, L"@" + cell.GetName());
    }
}

// Adds the items of `shipped` to `host`, which FindOrAddByContent has found or created for it. Does nothing
// if `known` contains `shipped`: either its items were already added, or the user's layout contained it
// before, and UpdateLayout adds them.
void AddItemsOfNewHost(const WXmlNode& host, const WXmlNode& shipped, std::set<Str>& known) {
    if (!known.insert(IdentityOf(shipped)).second) return;
    AddShippedParts(host, shipped, known);
    // The pages and containers that were added already have their items.
    for (const WXmlNode& child : shipped.GetNodes(L"*"))
        if (!IsSavedWithLayout(child)) AddIdentities(child.GetNodes(L"descendant-or-self::*/@guid"), known);
}

// Adds the bars, panels and containers that are new in the shipped layout, at the same places. Those in
// `known` are not added again: the user has them, or has closed or moved them.
void AddNewParts(const WXmlNode& layout, const WXmlNode& shipped, std::set<Str>& known) {
    const WXmlNodeList children = shipped.GetNodes(L"*");
    for (size_t i = 0; i < children.Count(); ++i) {
        const WXmlNode& child = children[i];
        const Str id = IdentityOf(child);
        const bool isKnown = known.contains(id), isHolder = child.DoesNodeExist(L"*");
        if (isKnown && !isHolder) continue;
        if (const WXmlNode own = FindByGuid(layout, id); own.IsValid()) {
            if (!isHolder) continue;
            AddNewParts(own, child, known);
            AddItemsOfNewHost(own, child, known);
            continue;
        }
        for (const WXmlNode& inner : child.GetNodes(L".//*[@guid]"))
            if (const WXmlNode own = FindByGuid(layout, IdentityOf(inner)); own.IsValid())
                AddNewParts(own, inner, known);
        if (id.IsEmpty() || !IsSavedWithLayout(child)) continue;
        const WXmlNodeList parts = child.GetNodes(possibleParts);
        if (std::ranges::all_of(parts,
                                [&](const WXmlNode& part) { return known.contains(IdentityOf(part)); }))
            continue;
        if (const WXmlNode own = FindOrAddByContent(layout, child); own.IsValid()) {
            AddNewParts(own, child, known);
            AddItemsOfNewHost(own, child, known);
            continue;
        }
        const WXmlNode added = CopyNewParts(child, layout, known);
        if (!added.IsValid()) continue;
        // If `isKnown` is true, the user has moved a host with the GUID of `added` to a floating frame. So
        // `added` needs a different GUID.
        if (isKnown) added.Attribute(L"@guid").SetString(WCmnUI_Guid::NewGuid().GetString());
        if (added.GetName() == L"viewHost" && IsCollapsedColumn(layout))
            added.Attribute(L"@userCollapsed").SetBool(true);
        WXmlNode next;  // the next sibling that the user's layout also contains
        for (size_t j = i + 1; j < children.Count() && !next.IsValid(); ++j)
            next = layout.GetNode(WXPath::Format(L"*[@guid='%s' or @guidRef='%s']", IdentityOf(children[j]),
                                                 IdentityOf(children[j])));
        next.IsValid() ? layout.Graft(added, next) : layout.Graft(added);
        // Without the items: an item may have the same GUID as a new bar or panel.
        AddIdentities(
            added.GetNodes(L"descendant-or-self::*[not(self::item)]/@*[name()='guid' or name()='guidRef']"),
            known);
        // Shows the containers around the new part, in case they are hidden. Other parts that the user has
        // closed stay closed.
        for (WXmlNode above = layout; above.IsValid(); above = above.GetParent())
            above.Attribute(L"@userVisibility").Delete();
    }
}

// Gives the area for documents in the user's layout the GUID that it has in the shipped layout. Earlier
// versions saved this area without a GUID if it had none in the document, and a newer document may have
// renamed it. The area would then seem to be missing in the user's layout, and with it the place of the new
// parts beside it.
void RenameDocumentHost(const WXmlNode& layout, const WXmlNode& shippedLayout) {
    constexpr const wchar_t* documents = L".//dockHost[contains(@categories, 'host+view+document')]";
    const WXmlNode own = layout.GetNode(documents), shipped = shippedLayout.GetNode(documents);
    if (own.IsValid() && shipped.IsValid() && !FindByGuid(layout, IdentityOf(shipped)).IsValid() &&
        !FindByGuid(shippedLayout, IdentityOf(own)).IsValid())
        own.Attribute(L"@guid").SetString(IdentityOf(shipped));
}

// Adds to a saved layout what is never saved with it, and what a newer UI document has added or changed.
// Changes `shippedLayout`, which must be a copy.
void UpdateLayout(const WXmlNode& layout, const WXmlNode& shippedLayout, WCmnUI_FrameWorkMgrPriv& priv) {
    const WXmlNode definitions = priv.GetAppUIConfig().GetDoc().GetRootNode().GetNode(L"containers");
    // The user's layout, and the floating frames. Searches all `state` elements, because panels that float
    // over a document are saved with the application frame.
    std::vector<WXmlNode> layouts = {layout};
    for (const WXmlNode& floating :
         priv.GetUserUIConfig().GetDoc().GetRootNode().GetNodes(L"states/state/frame/float"))
        layouts.push_back(floating.Clone(true));
    InsertDefinitions(shippedLayout, definitions);
    RenameDocumentHost(layout, shippedLayout);
    std::map<Str, Str> former = SeparateParts(shippedLayout, layouts);
    SeparateUnsavedBars(shippedLayout, layouts, former);
    std::set<Str> known;  // the parts that the user already has
    for (const WXmlNode& each : layouts) AddIdentities(each.GetNodes(L".//*/@guid|.//*/@guidRef"), known);
    const WXmlNodeList containers = layout.GetNodes(L".//*[@guid][not(item)]");
    // Must be called first, otherwise the new parts would be on the wrong side of parts that are never saved.
    AddNewParts(layout, shippedLayout, known);
    AddShippedParts(layout, shippedLayout, known);
    const bool hasBoundContainers = shippedLayout.DoesNodeExist(
        L".//*[starts-with(@guidRef, '*')][not(self::item or self::toolbar or self::dockerData)]");
    std::vector<WXmlNode> removed;  // the shipped layout does not contain them
    for (const WXmlNode& saved : containers) {
        const Str id = IdentityOf(saved);
        WXmlNode shipped = shippedLayout.GetNode(WXPath::Format(L".//*[@guid='%s']", id));
        // A container with a bound GUID is saved with the value of the binding.
        if (!shipped.IsValid() && hasBoundContainers) {
            const WXmlNode definition = definitions.GetNode(WXPath::Format(L".//*[@guid='%s']", id));
            shipped = definition.Clone(true);
            if (shipped.IsValid() && definition.GetParent() == definitions) StopInheritance(shipped);
            AddNewParts(saved, shipped, known);
        }
        if (!shipped.IsValid()) {
            removed.push_back(saved);
            continue;
        }
        CopyAttributes(saved, shipped);
        AddShippedParts(saved, shipped, known);
    }
    // Deletes hosts that only contained items of an older document or of a removed add-on. They would stay as
    // empty strips. Begins with the inner hosts.
    for (const WXmlNode& host : removed | std::views::reverse)
        if (host.DoesNodeExist(L"self::dockHost[not(* or contains(@categories, 'document'))]")) host.Prune();
    CopyCells(layout, shippedLayout);
    for (const WXmlNode& guid : layout.GetNodes(L".//*/@guid|.//toolbar/@guidRef"))
        if (const auto own = former.find(guid.GetValue()); own != former.end()) guid.SetValue(own->second);
}

}  // namespace

bool IsCommandBarName(const Str& name) {
    return name == L"menubar" || name == L"menu" || name == L"toolbar" || name == L"touchbar";
}

WContainer::WContainer(IParent* parent, const WXmlNode& layoutNode, IDataContext* context)
    : IElement(parent, layoutNode, context), sourceNode(layoutNode) {
    SetId(Attribute(L"@guid").GetString());
    if (GetId().IsEmpty()) {
        const Str reference = Attribute(L"@guidRef").GetString();
        SetId(reference);
        if (reference.IsEmpty()) {
            hasOwnId = false;
            SetId(WCmnUI_Guid::NewGuid());
        } else if (const WXmlNode resolved = ResolveReference(reference, sourceNode.GetName());
                   resolved.IsValid()) {
            node = resolved;
        } else {
            definition = WXPath();
        }
    }
    if (macOSStyle.Get())
        if (const WXmlNode button = node.GetNode(L"child::item[@role = 'actionbutton']"); button.IsValid())
            node.Graft(button);
    childNode = node;
}

WContainer::~WContainer() { ClearChildren(); }

WXmlNode WContainer::ResolveReference(Str guidRef, const Str& elementName) {
    if (guidRef.BeginsWith(L"*Bind(")) {
        const std::unique_ptr<Framework::IDataBind<WCmnUI_Guid>> bind =
            Framework::TryCreateDataBind<WCmnUI_Guid>(ResolveDataContext(), guidRef);
        if (!bind) return {};
        dataContext = nullptr;  // the definition may name another data context
        WCmnUI_Guid guid;
        if (!Framework::CallAndLogFault(guidRef, [&] { bind->Read(guid); })) return {};
        guidRef = guid.GetString();
        SetId(guidRef);
    }
    WCmnUI_FrameWorkMgrPriv* priv = PrivOf(GetFrameworkManager());
    if (!priv || !priv->GetUserUIConfig().GetDoc().IsLoaded()) return {};
    const WXmlDoc& application = priv->GetAppUIConfig().GetDoc();
    const WXmlDoc& user = priv->GetUserUIConfig().GetDoc();
    if (IsCommandBarName(elementName)) {
        if (IsLeftoverBar(guidRef, user, application)) return {};
        key = L"toolbar:" + guidRef;
        definition = WXPath::Format(L"commandBars/commandBarData[@guid='%s']/*", guidRef);
        return WXmlCompositeNode(application, user, definition).GetNode(L".");
    }
    const WXPath path = definition = elementName == L"dockerData"
                                         ? WView::FormatDockerDataXPath(guidRef)
                                         : WXPath::Format(L"containers/container[@guid='%s']", guidRef);
    if (const WXmlNode found = application.GetRootNode().GetNode(path); found.IsValid()) return found;
    const WXmlNode own = user.GetRootNode().GetNode(path);
    return own.Attribute(L"@userCaption").GetString().IsEmpty() ? WXmlNode() : own;
}

// Whether this container is inside the definition that it refers to. Building it would never end.
bool WContainer::IsInsideItself() const {
    if (definition.IsEmpty()) return false;
    for (IElement* above = parent->GetElement(); above;
         above = above->GetParent() ? above->GetParent()->GetElement() : nullptr)
        if (auto* container = dynamic_cast<WContainer*>(above);
            container && EqualsNoCase(container->definition.GetText(), definition.GetText()))
            return true;
    return false;
}

// Whether this container only refers to a bar or panel that no UI document defines.
bool WContainer::LacksDefinition() {
    const Str reference = sourceNode.Attribute(L"@guidRef").GetString(), name = sourceNode.GetName();
    if (!definition.IsEmpty() || reference.IsEmpty() || reference.BeginsWith(L"*")) return false;
    if (name == L"dockerData") return true;
    WCmnUI_BarDataMgr* const bars = IsCommandBarName(name) ? BarDataMgrOf(GetFrameworkManager()) : nullptr;
    return bars && !bars->FindBarData(WCmnUI_Guid(reference), ResolveDataContext());
}

std::unique_ptr<IElement> WContainer::MakeElement(const WXmlNode& child) {
    const Str name = child.GetName();
    const auto withVisibility = [&](std::unique_ptr<WContainer> element) {
        element->SetUserVisible(child.Attribute(L"@userVisibility").GetBool(true));
        return element;
    };
    if (name == L"item") return std::make_unique<WItem>(this, child);
    if (name == L"viewTemplate") return std::make_unique<WView>(this, child, ResolveDataContext());
    if (name == L"dockerData") return std::make_unique<WDocker>(this, child, ResolveDataContext());
    if (name == L"toolbar" || name == L"menubar" || name == L"touchbar")
        return withVisibility(std::make_unique<WToolbar>(this, child));
    if (name == L"dockHost") return withVisibility(std::make_unique<WDockHostElement>(this, child));
    if (name == L"viewHost") return std::make_unique<WViewHostElement>(this, child);
    if (name == L"modeData" || name == kFormerItem) return nullptr;
    if (!WControlTypeRegistrar::GetInstance().GetFactory(*GetInternalFrameworkManager(), name))
        throw Str(L"unknown element");
    return std::make_unique<WContainer>(this, child);
}

// Whether a missing panel or bar keeps its place in the layout. While the add-on that defines it is missing,
// the place is always kept. Otherwise the place is kept for `maxDaysMissing` days. After that, the saved
// state of the panel or bar is deleted, too.
static bool MayReappear(const WXmlNode& panel, ICmnUI_FrameWrkMgr* manager) {
    WCmnUI_FrameWorkMgrPriv* const priv = PrivOf(manager);
    if (!priv) return false;
    const TmsStringT<wchar_t> addOn = panel.Attribute(L"@addOn").GetString();
    if (!addOn.IsEmpty() && !priv->GetAppUIConfig().GetAppliedFragments().contains(addOn)) return true;
    constexpr int maxDaysMissing = 100;
    const auto age = std::chrono::system_clock::now().time_since_epoch();
    const int today = static_cast<int>(std::chrono::duration_cast<std::chrono::days>(age).count());
    WXmlValueAccessor since = panel.Attribute(L"@absentSince");
    if (!since.Exists()) since.SetInt(today);
    if (today - since.GetInt() <= maxDaysMissing) return true;
    priv->GetUserUIConfig().GetDoc().GetRootNode().DeleteNodes(
        WXPath::Format(L"states//*[@guidRef='%s']", panel.Attribute(L"@guidRef").GetString()));
    return false;
}

// An element that fails, or is not allowed here, is logged and skipped: its siblings are still shown.
IElement* WContainer::CreateChildElement(const WXmlNode& child, bool keepsPlaceOfAbsent) {
    if (IElement* const kept = keptContent ? keptContent->Take(child, *this) : nullptr) return kept;
    const auto skip = [&](const Str& reason) -> IElement* {
        Framework::LogLeftOut(child, reason);
        return nullptr;
    };
    try {
        std::unique_ptr<IElement> element = MakeElement(child);
        if (!element) return nullptr;
        auto* container = AsContainer(element.get());
        if (container && container->IsInsideItself()) return skip(L"it would contain itself");
        if (container && container->LacksDefinition()) {
            skip(L"there is no " + child.GetName() + L" with this GUID");
            return keepsPlaceOfAbsent && MayReappear(child, GetFrameworkManager())
                       ? new WAbsentPanel(this, child)
                       : nullptr;
        }
        if (container) container->keptContent = keptContent;
        const bool isReady = element->Initialize();
        if (container) container->keptContent = nullptr;
        if (isReady) return element.release();
        Framework::LogInvalidPlacedItem(child, nullptr);
        return nullptr;
    } catch (...) {
        return skip(TmsPlatform::DescribeException());
    }
}

bool WContainer::Initialize() {
    if (initialized) ClearChildren();
    Register();
    LoadState();
    BuildChildren();
    return true;
}

void WContainer::BuildChildren() {
    initialized = true;
    for (const WXmlNode& child : childNode.GetNodes(L"*"))
        if (IElement* element = CreateChildElement(child, true)) children.push_back(element);
    childrenChanged = true;
}

void WContainer::LoadState() {
    WXmlCompositeNode* state = hasOwnId ? FindStateNode() : nullptr;
    if (!state) return;
    if (const auto attribute = state->ReadableAttribute(L"@collapsed"); attribute.Exists())
        SetCollapsed(attribute.GetBool());
    const WXmlNode layout = state->GetNode(L"layout");
    // Deletes the empty state that FindStateNode may have created. Hide does this, too, but not for an
    // element that is never shown.
    DropEmptyState();
    childNode = layout.IsValid() ? layout : node;
    // Works on a copy of `childNode`, because docking changes its nodes. The copy keeps these changes out of
    // the other document frames, and out of the shipped layout, which the next workspace needs unchanged.
    if (layout.IsValid() || Attribute(L"@saveLayout").GetBool() || IsSDIMode() ||
        (!definition.IsEmpty() && node.DoesNodeExist(L".//dockHost")))
        childNode = childNode.Clone(true);
    if (WCmnUI_FrameWorkMgrPriv* const priv = layout.IsValid() ? PrivOf(GetFrameworkManager()) : nullptr)
        UpdateLayout(childNode, node.Clone(true), *priv);
}

WCmnUI_Control* WContainer::GetControl() const { return dynamic_cast<WCmnUI_Control*>(compositeItem); }

bool WContainer::Show() {
    if (nextParent && !MoveToNextParent()) return false;
    if (childrenShown) return true;
    if (!MarkShown()) return false;
    const Busy opening(this);
    if (!parent->GetVisual()) {
        IElement* above = parent->GetElement();
        if (!above || !above->Show()) return false;
    }
    if (!visual) {
        visual = CreateVisual();
        if (!visual) return false;
        userVisible = true;
        if (!visual->Create()) {
            visual = nullptr;
            compositeItem = nullptr;
            MarkHidden();  // otherwise the container would still count as shown
            return false;
        }
        // The container around this one may have been empty until now, and have requested to be hidden.
        if (IElement* above = parent->GetElement()) above->CancelHiding();
    }
    _ICmnUI_UIItemContainer* window = compositeItem ? compositeItem->AsItemContainer() : nullptr;
    if (window && window->IsCommandBarContainer()) return true;  // a command bar shows its items itself
    ShowChildren();
    childrenChanged = true;
    if (!parent->GetVisual()) Update();
    return true;
}

void WContainer::ForEachChild(TmsUtils::function_view<void(IElement*)> action) {
    size_t index = 0;
    for (IElement* child : std::vector(children)) {
        const bool isInPlace = index < children.size() && children[index] == child;
        ++index;
        if (!isInPlace && IndexOfChild(child) < 0) continue;
        action(child);
    }
}

void WContainer::ShowChildren() {
    WCmnUI_Control* control = GetControl();
    if (control && control->VisibleBinding().GetValue() && !IsCollapsed()) {
        ForEachChild([](IElement* child) {
            if (child->IsUserVisible()) child->Show();
        });
        childrenShown = true;
        return;
    }
    if (GetHeaderStyle() != Header_Flat && GetHeaderStyle() != Header_LineCollapsible) return;
    ForEachChild([](IElement* child) {
        if (child->GetDock() == DockPosition_Header) child->Show();
    });
}

void WContainer::HideChildren() {
    // Marks this container as hidden first. Otherwise the bars and views in it would count as closed by the
    // user.
    const bool wasShown = std::exchange(shown, false);
    ForEachChild([](IElement* child) { child->Hide(); });
    shown = wasShown;
    childrenShown = false;
    childrenChanged = true;
}

void WContainer::Hide() {
    if (!visual) return;
    const Busy closing(this, Busy::Closing);
    if (auto* const window = dynamic_cast<WCompositeItemBase*>(compositeItem)) window->CommitInput();
    if (!visual) return;
    MarkHidden();
    ICmnUI_FrameWrkMgr* const manager = GetFrameworkManager();
    auto* const frame = dynamic_cast<WFrameWindow*>(GetFrame());
    const bool isForNextWorkspace = manager && manager->IsWorkspaceChanging();
    if (!isForNextWorkspace) frame && frame->IsSaved() ? DropEmptyState() : SaveUserState();
    HideChildren();
    if (visual) std::exchange(visual, nullptr)->Destroy();
    compositeItem = nullptr;
}

// Marks the element as closed, but only if its parent is still shown. An element that is hidden together with
// its parent is also shown again with the parent.
void WContainer::MarkClosedByUser() {
    const IElement* const above = parent->GetElement();
    if (above && above->IsShown()) userVisible = false;
}

bool WContainer::Update() {
    if (!ConsumeRequests()) return false;
    UpdateContent();
    return true;
}

void WContainer::UpdateContent() {
    const Busy updating(this);
    const auto putItemsInOrder = [this] {
        if (std::exchange(childrenChanged, false) && compositeItem) compositeItem->ReorderChildren(children);
    };
    putItemsInOrder();
    if (visual) visual->Update();
    putItemsInOrder();  // Update() shows the children when the program makes the container visible
    ForEachChild([this](IElement* child) {
        if (UpdateChild(child) || IndexOfChild(child) < 0) return;
        // If the child's place in the layout was deleted, nothing will read its saved state again.
        if (dynamic_cast<WContainer*>(child) && child->GetNode().GetParent().GetName().IsEmpty())
            child->DeleteSavedState();
        RemoveChild(child);
        delete child;
    });
}

void WContainer::SaveUserState() {
    WXmlCompositeNode* state = hasOwnId ? FindStateNode() : nullptr;
    if (!state) return;
    // While the container is hidden, its state stays as it was saved by Hide, or by another document's frame
    // that has the same container.
    if (visual && IsCollapsible()) state->WriteableAttribute(L"@collapsed").SetBool(IsCollapsed());
    if (compositeItem) compositeItem->SaveLayout(*state);
    DropEmptyState();
}

// Deletes the saved state if it is empty: most containers have nothing to save, and many ids are never used
// again.
void WContainer::DropEmptyState() {
    WXmlCompositeNode* const state = hasOwnId ? FindStateNode() : nullptr;
    const WXmlNode written = state ? state->GetReadWriteNode() : WXmlNode();
    if (written.IsValid() && !written.GetNode(L"*|@*[name()!='guidRef']").IsValid()) written.Prune();
}

void WContainer::InvalidateLayout() {
    if (compositeItem) compositeItem->InvalidateLayout();
}

IElement::Str WContainer::GetFocusItemId() {
    _ICmnUI_UIItemContainer* window = compositeItem ? compositeItem->AsItemContainer() : nullptr;
    if (!window) return {};
    WCmnUI_Guid guid;
    window->GetFocusItemGuid(guid);
    return guid;
}

IElement* WContainer::FindElement(const Str& id, bool mustBeVisible, bool mustHaveVisual) {
    if (IElement* self = IElement::FindElement(id, mustBeVisible, mustHaveVisual)) return self;
    if (!IsVisualFit(mustBeVisible, mustHaveVisual)) return nullptr;
    for (IElement* child : children)
        if (IElement* found = child->FindElement(id, mustBeVisible, mustHaveVisual)) return found;
    return nullptr;
}

bool WContainer::Walk(Visitor visitor) {
    if (!visitor(this)) return false;
    ForEachChild([&](IElement* child) { child->Walk(visitor); });
    return true;
}

IElement::DropZones WContainer::CollectDockTargets(Framework::IDockItem* dragged) {
    DropZones zones;
    const auto append = [&](const DropZones& more) { zones.insert(zones.end(), more.begin(), more.end()); };
    for (IElement* child : children) append(child->CollectDockTargets(dragged));
    if (compositeItem) append(compositeItem->CollectDropZones(dragged));
    return zones;
}

int WContainer::IndexOfChild(const IElement* child) const {
    const auto found = std::find(children.begin(), children.end(), child);
    return found == children.end() ? -1 : static_cast<int>(found - children.begin());
}

bool WContainer::HasChildShownAtNextStart() const {
    return std::ranges::any_of(children, [](IElement* child) { return child->IsShownAtNextStart(); });
}

void WContainer::InsertChild(IElement* child, int index) {
    // An empty container may have requested to be hidden or closed. It stays open now, because it gets a
    // child.
    if (children.empty()) CancelRequests();
    const bool append = index < 0 || static_cast<size_t>(index) >= children.size();
    children.insert(append ? children.end() : children.begin() + index, child);
    childrenChanged = true;
}

void WContainer::RemoveChild(IElement* child) {
    std::erase(children, child);
    std::erase_if(contentCache, [&](const auto& entry) { return entry.second == child; });
    if (auto* above = dynamic_cast<WContainer*>(parent->GetElement()))
        std::erase_if(above->contentCache, [&](const auto& entry) { return entry.second == child; });
    if (Framework::ILayoutItem* item = visual ? visual->GetLayoutItem() : nullptr) item->InvalidateLayout();
    childrenChanged = true;
}

void WContainer::ClearChildren() {
    WContainer::Hide();
    padding.reset();
    minItemHeight.reset();
    minItemWidth.reset();
    maxItemHeight.reset();
    maxItemWidth.reset();
    collapsed.reset();
    contentCache.clear();
    for (IElement* child : std::exchange(children, {})) delete child;
    initialized = false;
}

void WContainer::SetParent(WContainer* newParent) {
    parent = newParent;
    if (visual && compositeItem) compositeItem->SetParentVisual(newParent->GetVisual());
}

IVisual* WContainer::CreateVisual() { return new WMFCContainerVisual(this); }

// Attributes of the layout

int WContainer::InheritedAttribute(int& cache, LayoutAttribute name, const WXmlNode& from, int absent,
                                   int (*parse)(const Str&)) {
    if (cache) return cache;
    cache = absent;
    for (WXmlNode at = from; at.IsValid(); at = at.GetParent())
        if (const auto attribute = at.Attribute(name.path); attribute.Exists())
            return cache = parse(attribute.GetString());
    return cache;
}

int WContainer::GetItemFace() {
    return InheritedAttribute(itemFace, L"@itemFace", node, CMNUI_ITEMFACE_NOTSET, ItemFaceFromString);
}
int WContainer::GetItemBorder() {
    return InheritedAttribute(itemBorder, L"@itemBorder", node, 1,
                              [](const Str& text) { return ValueOf(text, itemBorders, 1); });
}
int WContainer::GetTextJustification() {
    return InheritedAttribute(textJustification, L"@textJustification", node, 3,
                              [](const Str& text) { return ValueOf(text, textJustifications, 1); });
}
int WContainer::GetDock() {
    return InheritedAttribute(dock, L"@dock", sourceNode, DockPosition_Top, [](const Str& text) {
        return static_cast<int>(DockPositionFromString(text, DockPosition_Top));
    });
}

void WContainer::SetDock(int position) {
    if (dock == position) return;
    dock = position;
    if (compositeItem) compositeItem->SetDock(static_cast<DockPosition>(position));
    if (Framework::ILayoutItem* item = visual ? visual->GetLayoutItem() : nullptr) item->InvalidateLayout();
}

int WContainer::GetHeaderStyle() {
    if (headerStyle) return headerStyle;
    headerStyle = Header_None;  // prevents endless recursion: GetRole and bindings may call this function
    const Str text = Attribute(L"@headerStyle").GetString();
    if (text.IsEmpty()) return headerStyle = GetRole() == Role_GroupBox ? Header_GroupBox : Header_None;
    const Str value = Framework::ReadBoundValue<Str>(ResolveDataContext(), text);
    if (!value.IsEmpty()) headerStyle = ValueOf(value, headerStyles, Header_NotRead);
    return headerStyle;
}

int WContainer::GetRole() {
    if (!role) role = ValueOf(Attribute(L"@role").GetString(), roles, Role_LayoutOnly);
    if (!role) role = Role_LayoutOnly;
    return role == Role_LayoutOnly && GetHeaderStyle() == Header_GroupBox ? Role_GroupBox : role;
}

void WContainer::SetTooltipBackground() {
    Attribute(L"@backgroundColour").SetString(L"tooltip");
    backgroundColour = ValueOf(L"tooltip", backgroundColors, Background_Transparent);
}

int WContainer::GetBackgroundColour() {
    if (backgroundColour) return backgroundColour;
    const int own =
        ValueOf(Attribute(L"@backgroundColour").GetString(), backgroundColors, Background_Transparent);
    switch (GetRole()) {
        case Role_OptionsPageSection:
        case Role_TabbedPropertySheet:
        case Role_SpecialExternalTabStrip:
            return backgroundColour = Background_Page;
        case Role_ToolBar:
        case Role_PropertyBar:
            return backgroundColour = Background_ToolBar;
        case Role_DockerRoot:
            return backgroundColour = Background_Docker;
        case Role_AdvancedSection:
            return backgroundColour = Background_Shadowed;
        case Role_DialogRoot:
            return backgroundColour = Background_Dialog;
        case Role_ListBoxFrame:
            return backgroundColour = Background_List;
        case Role_PopupDialogRoot:
            return backgroundColour = own == Background_List ? Background_List : Background_Dialog;
        default:
            return backgroundColour = own == Background_Dialog || !own ? Background_Transparent : own;
    }
}

bool WContainer::IsCollapsible() {
    const int style = GetHeaderStyle();
    return style > Header_LightBorder || style == Header_NotRead || style == Header_FlatCollapsible ||
           style == Header_SuperflatCollapsible || style == Header_DialogCollapsible;
}

bool WContainer::IsCollapsed() {
    if (!IsCollapsible()) return false;
    if (!collapsed) collapsed = Attribute(L"@collapsed").GetBool();
    return *collapsed;
}

void WContainer::SetCollapsed(bool collapse) {
    if (collapse == IsCollapsed() || !collapsed) return;
    collapsed = collapse;
    if (compositeItem) compositeItem->SetCollapsed(collapse);
    // Updates the content at once: the present idle pass may not reach this element any more, and the next
    // pass may come much later.
    if (!collapse && initialized && visual && !childrenShown && Show()) UpdateContent();
}

int WContainer::SizeAttribute(std::optional<int>& cache, LayoutAttribute name, int absent) {
    if (!cache) {
        const Str text = Attribute(name).GetString();
        cache = text.IsEmpty() ? absent : static_cast<int>(TmsKernel::ReadUnsignedLong(text, nullptr, 0));
    }
    return *cache;
}

int WContainer::GetMinItemHeight() {
    return GetRole() == Role_PropertyBar ? 42 : SizeAttribute(minItemHeight, L"@minItemHeight", 0);
}
int WContainer::GetMinItemWidth() {
    return SizeAttribute(minItemWidth, L"@minItemWidth", GetRole() == Role_SingleColumnRoot ? 260 : 0);
}
int WContainer::GetMaxItemHeight() { return SizeAttribute(maxItemHeight, L"@maxItemHeight", 0); }
int WContainer::GetMaxItemWidth() { return SizeAttribute(maxItemWidth, L"@maxItemWidth", 0); }

CRect WContainer::GetPadding() {
    if (!padding) padding = CalculatePadding();
    return *padding;
}

CRect WContainer::CalculatePadding() {
    using Glazier::LogicalDimensions;
    constexpr int top = LogicalDimensions::TopLevelPadding, dialog = LogicalDimensions::DialogPadding,
                  bar = LogicalDimensions::ToolbarPadding, group = LogicalDimensions::GroupBoxPadding;
    const auto flag = [](const WXmlNode& of, LayoutAttribute name) {
        return of.Attribute(name.path).GetBool();
    };
    const WXmlNode above = node.GetParent();
    // In a resizable dialog, the strip with the size grip already widens the right and lower margins, so its
    // width is subtracted here.
    const auto besideBand = [&](CRect margins) {
        auto* const window = dynamic_cast<WDialog*>(GetFrame());
        if (window && &window->GetContent() == this && window->IsResizable())
            margins.DeflateRect(0, 0, WDialog::gripperBand, WDialog::gripperBand);
        return margins;
    };
    CRect result;
    switch (GetRole()) {
        case Role_SingleColumnRoot: {
            const int side = macOSStyle.Get() ? 15 : 5;
            result = CRect(side, 15, side, 5);
            break;
        }
        case Role_OptionsPageSection:
            result = CRect(15, 0, 0, 0);
            break;
        case Role_Subsection:
        case Role_ContentArea:
            result = CRect(24, 0, 24, 0);
            break;
        case Role_OptionsPage:
            result = CRect(10, 15, 10, 15);
            break;
        case Role_ToolBar:
            return {bar, bar, bar, bar};
        case Role_PropertyBar:
            return {bar, 0, bar, 1};
        case Role_DockerRoot:
            return {};
        case Role_TabbedPropertySheet:
            return {16, 16 - dialog, 16, 16 - dialog};
        case Role_DialogRoot:
            return besideBand({dialog, dialog, dialog, dialog});
        case Role_ListBoxFrame:
            return {top + 1, top + 1, top + 1, top + 1};
        case Role_SpecialExternalTabStrip:
            return {1, 1, 1, 1};
        case Role_PopupDialogRoot:
            if (flag(above, L"@noPadding")) return {};
            return besideBand({8, flag(above, L"@closeButtonPadding") ? 0 : 8, 8, 8});
        case Role_GroupBox:
            return {group, GetCaption().IsEmpty() ? group : group / 2, group, group};
        default:
            break;
    }
    switch (GetHeaderStyle()) {
        case Header_Flat:
        case Header_FlatCollapsible:
            result = CRect(top, top, top, top);
            break;
        case Header_Superflat:
        case Header_SuperflatCollapsible:
        case Header_SuperflatSeparator:
        case Header_DialogCollapsible:
        case Header_LineCollapsible:
        case Header_TriangleCollapsible:
            result = CRect(0, 0, 0, top);
            break;
        default:
            break;
    }
    const auto widened = [&](int left, int upper, int right, int lower) {
        return CRect(result.left + left, result.top + upper, result.right + right, result.bottom + lower);
    };
    if (flag(node, L"@topLevelPadding")) return widened(top, top, top, top);
    const Str border = Attribute(L"@itemBorder").GetString();
    if ((node.GetName() == L"toolbar" || border == L"toolbar") && !flag(node, L"@noPadding"))
        return {bar, bar, bar, bar};
    if (node.GetName() == L"menubar") return {bar, bar - 1, bar, bar};
    if (border == L"control") return {1, 1, 1, 1};
    if (flag(above, L"@noPadding")) return result;
    if (above.GetName() == L"dockerData") return widened(top, top, top, top);
    if (above.GetName() == L"dialog")
        return widened(dialog, flag(above, L"@closeButtonPadding") ? 0 : dialog, dialog, dialog);
    return result;
}

// Placeholder content

bool WContainer::CanSwapContent() const { return children.size() < 2 || !children[1]->IsAtWork(); }

void WContainer::SetPlaceholderContent(const WXmlNode& placeholder, const Str& placeholderId) {
    if (children.empty() || children.size() > 2 || !EqualsNoCase(children[0]->GetId(), placeholderId)) return;
    const WXmlNode content = placeholder.GetNode(L"container");
    if (!content.IsValid()) return;
    const Str guid = content.Attribute(L"@guid").GetString();
    auto* former = children.size() > 1 ? dynamic_cast<WContainer*>(children[1]) : nullptr;
    if (former && !guid.IsEmpty() && EqualsNoCase(former->GetId(), guid))
        return RefreshContent(*former, content);

    ForEachChild([&](IElement* child) {
        if (EqualsNoCase(child->GetId(), placeholderId)) return;
        RemoveChild(child);
        delete child;
    });
    contentCache.clear();
    childrenChanged = true;
    if (IElement* element = CreateChildElement(content)) {
        children.push_back(element);
        element->Show();
    }
}

void WContainer::RefreshContent(WContainer& shownContent, const WXmlNode& content) {
    const auto isReference = [](IElement* child) {
        const auto* const container = AsContainer(child);
        return (container ? container->GetSourceNode() : child->GetNode()).Attribute(L"@guidRef").Exists();
    };
    shownContent.ForEachChild([&](IElement* child) {
        if (child->Attribute(L"@doNotCache").GetBool() || !isReference(child)) {
            shownContent.RemoveChild(child);
            delete child;
        } else {
            child->SetCachedHidden(true);
            contentCache[child->GetId()] = child;
        }
    });
    std::vector<IElement*> order;
    for (const WXmlNode& child : content.GetNodes(L"*")) {
        const Str reference = child.Attribute(L"@guidRef").GetString();
        if (const auto cached = contentCache.find(reference); cached != contentCache.end()) {
            cached->second->SetCachedHidden(false);
            order.push_back(cached->second);
            continue;
        }
        if (IElement* element = shownContent.CreateChildElement(child)) {
            shownContent.children.push_back(element);
            element->Show();
            order.push_back(element);
        }
    }
    if (!shownContent.compositeItem || order.empty()) return;
    shownContent.compositeItem->ReorderChildren(order);
    shownContent.childrenChanged = false;
}

// Saving

WXmlNode WContainer::SaveAttributes(const WXmlNode& parentNode) {
    // A bar keeps the element name that it has in the layout, even if its definition has another one.
    const WXmlNode saved = parentNode.CreateChild(
        IsCommandBarName(sourceNode.GetName()) ? sourceNode.GetName() : node.GetName());
    for (const WXmlNode& attribute : node.GetNodes(L"@*"))
        saved.CopyAttributeFrom(node, L"@" + attribute.GetName());
    return saved;
}

WXmlNode WContainer::Save(const WXmlNode& parentNode) {
    if (!hasOwnId) return {};
    const WXmlNode saved = SaveAttributes(parentNode);
    for (IElement* child : children)
        if (const WXmlNode below = child->Save(saved); below.IsValid())
            below.Attribute(L"@dock").SetString(
                DockPositionToString(static_cast<DockPosition>(child->GetDock())));
    return saved;
}

// The documents' dock host

Framework::Internal::IDockHost* WContainer::FindDocumentDockHost() {
    auto* const own = compositeItem ? compositeItem->AsDockHost() : nullptr;
    if (own && own->IsDockable() && node.GetName() == L"dockHost" &&
        Attribute(L"@categories").GetString() == L"host+view+document")
        return own;
    for (IElement* child : children) {
        auto* const container = AsContainer(child);
        if (auto* const host = container ? container->FindDocumentDockHost() : nullptr) return host;
    }
    return nullptr;
}
