// Imports parts of another workspace. An imported bar or item replaces the present one, without a merge.

#include <cmath>

#include "core/IFrameWrkMgr.h"
#include "frames/UserInterfaceMgr.h"
#include "items/KnownGuids.h"
#include "platform/glazier/metrics.h"
#include "platform/kernel/text.h"
#include "platform/utils/workspace.h"
#include "platform/windows/window.h"
#include "uiconfig/AddonUIConfig.h"
#include "uiconfig/FloatFrameExtractor.h"
#include "uiconfig/ShippedItems.h"
#include "uiconfig/UIItemBmp.h"
#include "uiconfig/UserUIConfig.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr const wchar_t* kBarTypes[] = {L"toolbar", L"menu", L"touchbar"};

void ReplaceAttributeValue(const WXmlDoc& doc, const wchar_t* path, const wchar_t* attribute,
                           const wchar_t* from, const wchar_t* to) {
    for (const WXmlNode& node : doc.GetRootNode().GetNodes(path)) {
        WXmlValueAccessor value = node.Attribute(attribute);
        if (value.GetString() == from) value.SetString(to);
    }
}

// Older versions used other GUIDs for some views and items. Replaces these by the current ones.
void RenameViewReferences(const WXmlDoc& doc) {
    constexpr wchar_t newView[] = L"174b4265-e813-4427-a8ce-5eb17b327888";
    for (const wchar_t* oldView :
         {L"73675757-b6d9-44fb-87b8-f86089d94e87", L"5a3cd3e4-4c3e-43a1-8fd1-4eb84f075da7"}) {
        ReplaceAttributeValue(
            doc,
            L"states/state[@name='frame']/container[@guidRef='Framework_MainFrame-layout']/layout/"
            L"dockHost/dockHost/dockHost/dockHost/viewHost",
            L"@selectedView", oldView, newView);
        ReplaceAttributeValue(doc, L"states/state[@name='frame']//dockerData ", L"@guidRef", oldView,
                              newView);
        ReplaceAttributeValue(doc, L"states/state[@name='']/container", L"@guidRef", oldView, newView);
    }
    constexpr wchar_t oldItem[] = L"e0364b97-4326-410c-ae12-63b37a0c4aac";
    constexpr wchar_t newItem[] = L"2f0b4656-78e8-499e-8c5f-a5bae8f11ddd";
    const WXmlNode root = doc.GetRootNode();
    if (root.DoesNodeExist(WXPath::Format(L"//item[@guidRef='%s']", newItem)))
        root.DeleteNodes(WXPath::Format(L"//item[@guidRef='%s']", oldItem));
    else
        ReplaceAttributeValue(doc, L"//item", L"@guidRef", oldItem, newItem);
}

void RemoveObsoleteToolbarItems(const WXmlDoc& doc) {
    struct {
        const wchar_t* bar;
        std::vector<const wchar_t*> items;
    } const obsolete[] = {
        {L"f73ae712-b4e1-4fee-acb8-1bcaa44efecd",
         {L"fb587552-ca1b-08a4-4950-a50a7a0083bc", L"4e560b2f-b1c3-f9a5-4012-4e74770e5e0c"}},
        {L"02c8f79f-fad0-cda4-4f96-11a69b37e8f2",
         {L"07d6737c-4412-b082-44bf-ec884a943b78", L"52514481-6801-efbc-4573-7e322821b836",
          L"e305fd14-53a6-2fb7-4c0d-f3e256de62dc", L"5d1bfc90-7cd8-7cb5-4a10-889185cee4f5",
          L"17f75158-4d5e-23a3-4096-01b207431139"}},
        {L"6bdbeac5-5c59-450a-a7f8-f9f840f2067d",
         {L"EC1B0083-680D-427a-AE47-D3EBE77735C0", L"14F57248-D6D4-463d-A7C4-221CEB1B652E"}},
        {L"07ca231e-505a-442a-a7d7-d750e811a2e7",
         {L"1597ce95-d39d-4135-92d1-f3dbcaecd8bc", L"f18c88cf-521a-404d-8dfd-f094e75e494c",
          L"44e4cc8b-d33b-4937-a206-f4b58656c6bd", L"2b5936c5-adb7-4601-adb0-86e941bbd2ae",
          L"2e84769a-0be6-48ac-80cc-ae3d1fa03c24"}}};
    for (const auto& [bar, items] : obsolete)
        for (const wchar_t* item : items)
            doc.GetRootNode()
                .GetNode(WXPath::Format(L"commandBars/commandBarData[@guid='%s']/toolbar/item[@guidRef='%s']",
                                        bar, item))
                .Prune();
}

// Removes event bindings from the imported layout unless the application has the same ones. Panels and views
// fire events just by opening, and a workspace may come from an untrusted source.
void DropForeignEvents(const WXmlNode& incoming, const WXmlNode& application) {
    const Str events = L"//@*[starts-with(name(), 'on') or starts-with(name(), 'query')]";
    const auto describe = [](const WXmlNode& event) { return event.GetName() + L"=" + event.GetValue(); };
    std::set<Str> existing;
    for (const WXmlNode& event : application.GetNodes(events)) existing.insert(describe(event));
    for (const WXmlNode& event : incoming.GetNodes(L"states" + events))
        if (!existing.contains(describe(event))) event.Prune();
}

// Adds an item to an imported bar or mode. Does nothing if the bar or mode has a record of the shipped items:
// then AddNewItems adds the new items after the import, at their places, but not those that the user has
// removed.
void AddWhenMissing(const WXmlNode& element, const Str& guid) {
    if (element.Attribute(kShippedItems).Exists() ||
        element.DoesNodeExist(WXPath::Format(L"item[@guidRef='%s']", guid)))
        return;
    element.CreateChild(L"item").Attribute(L"@guidRef").SetString(guid);
}

WXmlNode FindCounterpart(const WXmlNode& own, const WXmlNode& other) {
    return own.GetNode(WXPath::Format(L".//%s[string(@guid)='%s'][string(@guidRef)='%s']", other.GetName(),
                                      other.Attribute(L"@guid").GetString(),
                                      other.Attribute(L"@guidRef").GetString()));
}

// Copies `bar` from another layout to the same place in the layout `own`. If `own` lacks elements that
// contain the bar, also copies these elements, but without their other children.
void PlaceBar(const WXmlNode& own, const WXmlNode& bar) {
    WXmlNode added = bar.Clone(true), from = bar;
    for (WXmlNode holder = bar.GetParent(); holder.IsValid(); from = holder, holder = holder.GetParent()) {
        const WXmlNode place = holder.GetName() == L"state" ? own : FindCounterpart(own, holder);
        if (place.IsValid()) {
            for (const WXmlNode& next : from.GetNodes(L"following-sibling::*"))
                if (const WXmlNode before = FindCounterpart(own, next);
                    before.IsValid() && before.GetParent() == place) {
                    place.Graft(added, before);
                    return;
                }
            place.Graft(added);
            return;
        }
        const WXmlNode copy = holder.Clone(false);
        copy.Graft(added);
        added = copy;
    }
}

// Returns the highest "newForVersion" of the items, or `version` if that is higher.
double GetEffectiveVersion(const WXmlNode& items, double version, const Str& versionText) {
    for (const WXmlNode& item : items.GetNodes(L"itemData[@newForVersion > " + versionText + L"]"))
        version = std::max(version, item.Attribute(L"@newForVersion").GetDouble());
    return version;
}

}  // namespace

WXmlNode WUserUIConfig::EnsureSection(const wchar_t* path) {
    return doc.GetRootNode().EnsureDescendantExists(path);
}

void WUserUIConfig::PreImportFixups(const WorkspaceFileExportSettings& settings, WXmlDoc& incoming) {
    if (settings.layout) RenameViewReferences(incoming);
    if (!settings.toolbars.empty()) RemoveObsoleteToolbarItems(incoming);
    const WXmlNode root = incoming.GetRootNode();
    DropForeignEvents(root, GetAppDocument().GetRootNode());
    root.DeleteNodes(
        L"commandBars/commandBarData[@guid='6f114d89-1b8c-4877-a4af-a3624ddd95f6' or "
        L"@guid='047941a0-0130-4343-951c-d5942c50609d']");
    if (settings.version != L"16" && settings.version != L"17") return;
    root.DeleteNodes(L"items/itemData[@guid='b0b0ef14-4158-278d-4679-412235e71438']");
    root.DeleteNodes(L"commandBars//item[@guidRef='b0b0ef14-4158-278d-4679-412235e71438']");
    root.DeleteNodes(L"shortcutKeyTables//keySequence[@itemRef='b0b0ef14-4158-278d-4679-412235e71438']");
    root.GetNode(WXPath::Format(L"commandBars/commandBarData[@guid='%s']/menubar/"
                                L"modeData[@guid='6d1d9e94-13f3-4517-a976-ba9154671db4']/"
                                L"item[@guidRef='4081cd53-2157-4227-bd4b-b9238f86ce51']",
                                kMenuBar))
        .Prune();
    ConvertUserBitmaps(incoming, *frameworkManager);
}

// Collects a bar, the bars that synchronize with it, and those that its items open, recursively.
void WUserUIConfig::CollectRelatedBars(const WXmlCompositeNode& bars, const WXmlCompositeNode& items,
                                       std::set<Str>& barGuids, std::set<Str>& itemGuids, const Str& guid) {
    if (!barGuids.insert(guid).second) return;
    for (const WXmlNode& item : bars.GetNodes(
             WXPath::Format(L"commandBarData[@guid='%s']//item/descendant-or-self::*[@guidRef]", guid))) {
        const Str itemGuid = item.Attribute(L"@guidRef").GetString();
        if (!itemGuids.insert(itemGuid).second) continue;
        // The application's <itemData> may have the attribute "flyoutBarRef" while the imported one lacks it.
        // A search for the element would return only the imported one. So this search is for the attribute
        // itself, and finds it in either document. For the same reason, the loop below searches for the
        // attribute "guid".
        const Str flyoutBar =
            items.GetNode(WXPath::Format(L"itemData[@guid='%s']/@flyoutBarRef", itemGuid)).GetValue();
        if (!flyoutBar.IsEmpty()) CollectRelatedBars(bars, items, barGuids, itemGuids, flyoutBar);
    }
    for (const WXmlNode& follower :
         bars.GetNodes(WXPath::Format(L"commandBarData[@synchAttributesWith='%s']/@guid", guid)))
        CollectRelatedBars(bars, items, barGuids, itemGuids, follower.GetValue());
}

void WUserUIConfig::AddNewForVersionItems(const WXmlDoc& incoming) {
    const WXmlNode application = GetAppDocument().GetRootNode(), root = incoming.GetRootNode();
    const WXmlNode items = application.GetNode(L"items");
    const WXmlValueAccessor version = application.GetNode(L"applicationInfo").Attribute(L"@version");
    double ours = version.GetDouble();
    const double theirs = root.GetNode(L"applicationInfo").Attribute(L"@version").GetDouble();
    if (ours == theirs && ours == std::floor(ours))
        ours = GetEffectiveVersion(items, ours, version.GetString());
    if (ours <= theirs) return;

    const int tenths = TmsKernel::TruncateToInt(theirs * 10);
    const Str since =
        tenths % 10 ? Str::Format(L"%d.%d", tenths / 10, tenths % 10) : Str::Format(L"%d", tenths / 10);
    const WXmlNode ourBars = application.GetNode(L"commandBars"), bars = root.GetNode(L"commandBars");
    for (const WXmlNode& item : items.GetNodes(L"itemData[@newForVersion > " + since + L"]")) {
        const Str guid = item.Attribute(L"@guid").GetString();
        if (guid.IsEmpty()) continue;
        for (const wchar_t* type : kBarTypes)
            for (const WXmlNode& bar :
                 ourBars.GetNodes(WXPath::Format(L"commandBarData[%s/item[@guidRef='%s']]", type, guid))) {
                const Str barGuid = bar.Attribute(L"@guid").GetString();
                const WXmlNode element =
                    bars.GetNode(WXPath::Format(L"commandBarData[@guid='%s']/%s", barGuid, type));
                if (element.IsValid()) AddWhenMissing(element, guid);
            }
        for (const wchar_t* type : kBarTypes)
            for (const WXmlNode& mode : ourBars.GetNodes(
                     WXPath::Format(L"commandBarData/%s/modeData[item[@guidRef='%s']]", type, guid))) {
                const Str barGuid =
                    mode.GetNode(L"ancestor::commandBarData[1]").Attribute(L"@guid").GetString();
                const WXmlNode element =
                    bars.GetNode(WXPath::Format(L"commandBarData[@guid='%s']/%s", barGuid, type));
                if (!element.IsValid()) continue;
                const WXmlNode existing = element.GetNode(
                    WXPath::Format(L"modeData[@guid='%s']", mode.Attribute(L"@guid").GetString()));
                if (existing.IsValid())
                    AddWhenMissing(existing, guid);
                else
                    element.Graft(mode.Clone(true));
            }
    }
}

void WUserUIConfig::ImportBar(const WXmlDoc& incoming, const WXPath& path) {
    WXmlNode source = incoming.GetRootNode().GetNode(path);
    if (!source.IsValid()) source = GetAppDocument().GetRootNode().GetNode(path);
    if (!source.IsValid()) return;  // nothing to replace the user's bar with
    doc.GetRootNode().DeleteNodes(path);
    EnsureSection(L"commandBars").Graft(source.Clone(true));
    MarkAsChanged(path);
}

void WUserUIConfig::ImportItems(const WXmlDoc& incoming) {
    const WXmlNode target = EnsureSection(L"items");
    for (const WXmlNode& item : incoming.GetRootNode().GetNodes(L"items/itemData")) {
        const WXPath path =
            WXPath::Format(L"items/itemData[@guid='%s']", item.Attribute(L"@guid").GetString());
        doc.GetRootNode().DeleteNodes(path);
        target.Graft(item.Clone(true));
        MarkAsChanged(path);
    }
}

void WUserUIConfig::ImportStates(const WorkspaceFileExportSettings& settings, const WXmlDoc& incoming) {
    if (!settings.layout && settings.toolbars.empty()) return;
    MarkAsChanged(L"states/state/container/layout/replaced");
    const WXmlNode states = EnsureSection(L"states");
    for (const WXmlNode& state : incoming.GetRootNode().GetNodes(L"states/state")) {
        WFloatFrameExtractor::RemoveUnselectedToolbars(state, settings);
        const Str name = state.Attribute(L"@name").GetString();
        const WXPath path = WXPath::Format(L"state[@name='%s']", name);
        if (!name.IsEmpty() && !settings.layout) {  // import without layout: only adds missing toolbars
            const WXmlNode own = states.GetNode(path);
            for (const auto& bar : settings.toolbars) {
                const WXPath toolbar = WXPath::Format(L".//toolbar[@guidRef='%s']", bar.guid);
                const WXmlNode incomingBar = state.GetNode(toolbar);
                if (bar.selected && own.IsValid() && incomingBar.IsValid() && !own.DoesNodeExist(toolbar))
                    PlaceBar(own, incomingBar);
            }
            continue;
        }
        if (!name.IsEmpty()) {
            const WXmlNode next = state.Clone(true);
            // If the imported layout lacks a bar that the user has outside of the dock hosts, such as the
            // menu bar, this bar is kept. Otherwise the user could not show it again.
            for (const WXmlNode& bar : states.GetNode(path).GetNodes(L"container/layout/*[@guidRef]"))
                if (!next.DoesNodeExist(
                        WXPath::Format(L".//*[@guidRef='%s']", bar.Attribute(L"@guidRef").GetString())))
                    PlaceBar(next, bar);
            states.DeleteNodes(path);
            states.Graft(next);
            continue;
        }
        // This state has no name. It contains the entries of all elements without the attribute "state". The
        // import adds or replaces single entries, not the whole state. Otherwise the user would lose the
        // entries that the imported workspace lacks.
        WXmlNode own = states.GetNode(path);
        if (!own.IsValid()) {
            own = states.CreateChild(L"state");
            own.Attribute(L"@name").SetString(L"");
        }
        for (const wchar_t* kind : {L"dialog", L"container", L"frame"})
            for (const WXmlNode& child : state.GetNodes(kind)) {
                const WXPath former =
                    WXPath::Format(L"%s[@guidRef='%s']", kind, child.Attribute(L"@guidRef").GetString());
                if (!settings.layout && own.DoesNodeExist(former)) continue;
                own.DeleteNodes(former);
                own.Graft(child.Clone(true));
            }
    }
}

bool WUserUIConfig::ImportWorkspace(const WorkspaceFileExportSettings& settings, WXmlDoc incoming) {
    PreImportFixups(settings, incoming);
    AddNewForVersionItems(incoming);
    WAddonUIConfig(frameworkManager, incoming, false).Apply(true);

    const WXmlCompositeNode bars(GetAppDocument(), incoming, L"commandBars");
    const WXmlCompositeNode items(GetAppDocument(), incoming, L"items");
    std::set<Str> barGuids, itemGuids;
    for (const auto* list : {&settings.toolbars, &settings.menuBars, &settings.statusBars})
        for (const auto& bar : *list)
            if (bar.selected) CollectRelatedBars(bars, items, barGuids, itemGuids, bar.guid);
    for (const Str& guid : barGuids)
        ImportBar(incoming, WXPath::Format(L"commandBars/commandBarData[@guid='%s']", guid));
    ImportItems(incoming);
    if (settings.shortcutKeys) {
        doc.GetRootNode().DeleteNodes(L"shortcutKeyTables");
        const WXmlNode tables = incoming.GetRootNode().GetNode(L"shortcutKeyTables");
        if (tables.IsValid()) doc.GetRootNode().Graft(tables);
    }
    ImportStates(settings, incoming);
    if (auto* const userInterface = frameworkManager->GetInterface<IUserInterfaceMgr>())
        WFloatFrameExtractor(Glazier::Metrics(userInterface->GetMainFrameWnd()), settings, incoming,
                             floatingFrames);
    return true;
}
