/*
 * Loads the settings of command bars from the application's and the user's documents and passes
 * changes on to the windows that show a bar. Loaded data is owned by `bars`, found by GUID and
 * data context and read on demand; `instances` lists the registered windows by GUID. Resetting or
 * rebuilding a bar commits pending input, then makes its windows drop and recreate their data. For
 * flyouts, `flyoutCopies` owns a copy for one opening, while `generatedMenus` maps entries of
 * `bars` to the dialog that shows them. Calls into a window can close it, so ForEachInstance works
 * on a copied set.
 */
#include "commandbars/BarDataMgr.h"

#include "binding/IDataContext.h"
#include "buttons/PopupDialogOwner.h"
#include "commandbars/BarInstance.h"
#include "commandbars/CommandHandlingEmulator.h"
#include "commandbars/ConfigNode.h"
#include "commandbars/ToolBarData.h"
#include "core/AppEventBroadcaster.h"
#include "core/DocumentLog.h"
#include "frames/UserInterfaceMgr.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItem.h"
#include "items/ItemIterator.h"
#include "items/LayoutMgr.h"
#include "items/UIItemContainerWnd.h"
#include "platform/glazier/services.h"
#include "platform/host.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/desktop.h"
#include "platform/windows/window.h"
#include "uiconfig/AddonUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/ShippedItems.h"

using Framework::Internal::IBarData;
using Framework::Internal::IBarInstance;
using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t newBarNameFormat[] = L"c0fe88e4-2838-4b8d-9f24-a276e4c893a6";
constexpr int unlimitedWidth = 0x7FFFFFFF;
// The parentheses are needed because callers append further conditions with `and`, which binds
// tighter than `or` in XPath; without them only the touchbar test would be narrowed.
constexpr wchar_t kindsOfBars[] = L"(@type='toolbar' or @type='menubar' or @type='menu' or @type='touchbar')";

WXPath PathOfBar(const WCmnUI_Guid& bar) {
    return WXPath::Format(L"commandBars/commandBarData[@guid='%s']", bar.GetString());
}

void InvalidateLayoutOf(IBarInstance& instance) {
    if (_ICmnUI_UIItemContainer* const container = instance.AsItemContainer())
        if (Framework::WLayoutItem* const item = container->AsLayoutItem()) item->InvalidateLayout();
}

// Text still being typed belongs to the current data, so callers run this for all windows before
// any of them drops its data.
void CommitInputOf(IBarInstance& instance) {
    if (auto* const window = dynamic_cast<WCmnUI_UIItemContainerWnd*>(instance.AsItemContainer()))
        window->CommitInput();
}

void NotifyToolbarListChanged() { IAppEventBroadcaster::Announce(L"ToolbarListChanged"); }

bool Contains(const std::vector<Str>& guids, const Str& guid) {
    return std::any_of(guids.begin(), guids.end(),
                       [&](const Str& known) { return EqualsNoCase(known, guid); });
}

}  // namespace

WCmnUI_BarDataMgr::WCmnUI_BarDataMgr(ICmnUI_FrameWrkMgr* frameworkManager)
    : frameworkManager(frameworkManager),
      commandEmulator(std::make_unique<WCommandHandlingEmulator>(frameworkManager)) {}

WCmnUI_BarDataMgr::~WCmnUI_BarDataMgr() {
    for (WCmnUI_ToolBarData* bar : std::exchange(bars, {})) delete bar;
}

template <class F>
void WCmnUI_BarDataMgr::ForEachInstance(const WCmnUI_Guid& bar, F&& call) {
    // `call` may close windows and so change the registered set. The loop therefore walks a copy
    // and checks before each call that the window is still registered; a window opened meanwhile
    // is not visited, and an empty GUID reaches none.
    for (IBarInstance* instance : Instances(GetBarInstances(bar)))
        if (FindBarInstance(bar, instance)) call(*instance);
}

// The data of bars

WCmnUI_ToolBarData* WCmnUI_BarDataMgr::FindCachedBarData(const WCmnUI_Guid& bar,
                                                         IDataContext* context) const {
    for (WCmnUI_ToolBarData* known : bars)
        if (known->GetGuid() == bar && known->GetContainerDataContext() == context) return known;
    return nullptr;
}

// Takes ownership only of data that loads; otherwise the unique_ptr destroys it and the result is
// null. The pointer is released after push_back, so a throwing push_back does not leak the data.
WCmnUI_ToolBarData* WCmnUI_BarDataMgr::Adopt(std::unique_ptr<WCmnUI_ToolBarData> bar) {
    if (!bar->Load()) return nullptr;
    bars.push_back(bar.get());
    return bar.release();
}

// Returns the cached data or reads the bar from the documents and caches it. A failure is logged
// and gives null, as does an unknown bar, so callers have to test the result.
WCmnUI_ToolBarData* WCmnUI_BarDataMgr::FindBarData(const WCmnUI_Guid& bar, IDataContext* context) try {
    if (WCmnUI_ToolBarData* const known = FindCachedBarData(bar, context)) return known;
    const ConfigDocuments documents = Config(frameworkManager);
    const WXmlCompositeNode node(documents.application, documents.user, PathOfBar(bar));
    if (!node.Validate() || IsLeftoverBar(bar.GetString(), documents.user, documents.application))
        return nullptr;
    return Adopt(std::make_unique<WCmnUI_ToolBarData>(frameworkManager, context, node, WXPath(), false));
} catch (...) {
    TmsPlatform::LogCaught();
    return nullptr;
}

WCmnUI_ToolBarData* WCmnUI_BarDataMgr::FindAppBarData(const WCmnUI_Guid& bar) {
    return FindBarData(bar, frameworkManager->GetDataContext());
}

WCmnUI_ToolBarData* WCmnUI_BarDataMgr::FindBarDataByName(const Str& name) {
    return TmsPlatform::Guarded([&] {
        const WXmlCompositeNode node = ConfigNode(
            frameworkManager, WXPath::Format(L"commandBars/commandBarData[@nonLocalizableName='%s']", name));
        if (!node.Validate()) return static_cast<WCmnUI_ToolBarData*>(nullptr);
        const WCmnUI_Guid guid = node.ReadableAttribute(L"@guid").GetString();
        const auto known = std::ranges::find(bars, guid, &WCmnUI_ToolBarData::GetGuid);
        return known != bars.end() ? *known : FindAppBarData(guid);
    });
}

IBarData* WCmnUI_BarDataMgr::GetBarData(const WCmnUI_Guid& bar) { return FindAppBarData(bar); }
IBarData* WCmnUI_BarDataMgr::GetBarDataByName(const Str& name) { return FindBarDataByName(name); }

// Destroys data that `bars` owns, taking it out of both collections first so that nothing called
// meanwhile can find it. A pointer that is not in `bars` is not dereferenced and gives true, so a
// second removal does nothing. With `prune`, the bar's own Delete() runs instead of a plain
// delete.
bool WCmnUI_BarDataMgr::RemoveBarData(WCmnUI_ToolBarData* bar, bool prune) {
    generatedMenus.erase(bar);
    if (!std::erase(bars, bar)) return true;
    return TmsPlatform::Guarded([&] {
        if (prune)
            bar->Delete();
        else
            delete bar;
        return true;
    });
}

// The keys of `generatedMenus` point to objects in `bars`, so the map is cleared before they are
// deleted. Copies whose flyout dialog still exists stay in `flyoutCopies`.
void WCmnUI_BarDataMgr::DeleteAll() {
    DeleteClosedFlyoutBars();
    generatedMenus.clear();
    for (WCmnUI_ToolBarData* bar : std::exchange(bars, {})) delete bar;
}

void WCmnUI_BarDataMgr::OnDataContextEnding(IDataContext* context) {
    std::erase_if(flyoutCopies, [&](const FlyoutCopy& copy) { return copy.context == context; });
    for (WCmnUI_ToolBarData* bar : std::vector(bars)) {
        if (bar->GetContainerDataContext() != context) continue;
        RemoveBarData(bar, bar->GetState() == IBarData::TemporaryBar);
    }
}

// Nothing is pruned, so FindBarData can load the bar again when it is next needed. Temporary bars
// and bars with a registered window are passed over before `select` is asked.
void WCmnUI_BarDataMgr::DeleteDataOfClosedBars(TmsUtils::function_view<bool(WCmnUI_ToolBarData&)> select) {
    for (WCmnUI_ToolBarData* bar : std::vector(bars))
        if (bar->GetState() != IBarData::TemporaryBar && GetBarInstances(bar->GetGuid()).empty() &&
            select(*bar))
            RemoveBarData(bar, false);
}

std::vector<Str> WCmnUI_BarDataMgr::GetTemporaryBarGuids() const {
    std::vector<Str> guids;
    for (WCmnUI_ToolBarData* bar : bars)
        if (bar->GetState() == IBarData::TemporaryBar) guids.push_back(bar->GetGuid());
    return guids;
}

// An invalid `existingNode` asks for a new element in the user's document. A valid one only
// signals that the element exists: the data is read through the bar's path, not through this node.
bool WCmnUI_BarDataMgr::CreateBar(const WCmnUI_Guid& bar, IDataContext* context, int kind, const Str& name,
                                  const WXmlNode& existingNode) {
    const bool isNew = !existingNode.IsValid();
    if (isNew) {
        const WXmlNode commandBars =
            Config(frameworkManager).user.GetRootNode().EnsureDescendantExists(L"commandBars");
        if (!commandBars.IsValid() || !WCmnUI_ToolBarData::CreateBarElement(commandBars, bar, kind, name))
            return false;
    }
    constexpr const wchar_t* items[] = {L"/toolbar", L"/menu", L"/menubar", L"/touchbar"};
    const WXPath itemsPath = kind >= Toolbar && kind <= Touchbar ? WXPath(items[kind]) : WXPath();
    const WXmlCompositeNode node = ConfigNode(frameworkManager, PathOfBar(bar));
    WCmnUI_ToolBarData* const created = TmsPlatform::Guarded([&] {
        return Adopt(std::make_unique<WCmnUI_ToolBarData>(frameworkManager, context, node, itemsPath, false));
    });
    if (!created) {
        // Takes back the element created above, so a failed call leaves no bar behind in the
        // user's document. An element that existed before is kept.
        if (isNew) node.GetReadWriteNode().Prune();
        return false;
    }
    if (kind == Toolbar) NotifyToolbarListChanged();
    return true;
}

// Removes a bar in steps that depend on each other: the frames go while the data still exists,
// then the references in saved layouts, then the data, and last the items that opened the bar.
// Application bars are refused.
bool WCmnUI_BarDataMgr::DeleteBar(const WCmnUI_Guid& bar) {
    WCmnUI_ToolBarData* const data = FindAppBarData(bar);
    if (!data || data->GetState() == IBarData::ApplicationBar) return false;
    if (auto* const uiMgr = frameworkManager->GetInterface<IUserInterfaceMgr>()) {
        // A bar that has no window may still have a hidden frame.
        if (GetBarInstances(bar).empty()) uiMgr->DestroyFrame(bar, data->GetContainerDataContext());
        ForEachInstance(bar,
                        [&](IBarInstance& instance) { uiMgr->DestroyFrame(bar, instance.GetDataContext()); });
    }
    const WXmlNode users = Config(frameworkManager).user.GetRootNode();
    // Removes the bar from all saved layouts.
    users.DeleteNodes(WXPath::Format(L"states//*[@guidRef='%s']", bar.GetString()));
    const bool isRemoved = RemoveBarData(data, true);
    // Items that open the deleted bar as a flyout would lead nowhere, so they are taken out of the
    // bars that contain them. Their itemData stays in the document.
    for (const WXmlNode& opener :
         users.GetNodes(WXPath::Format(L"items/itemData[@flyoutBarRef='%s']", bar.GetString())))
        RemoveFromBars(opener.Attribute(L"@guid").GetString());
    // Closing the bar's windows also notifies the listeners, but at that time the bar still exists.
    NotifyToolbarListChanged();
    return isRemoved;
}

void WCmnUI_BarDataMgr::RemoveFromBars(const Str& item) {
    for (const Str& bar :
         CollectBarGuids(WXPath::Format(L"commandBars/commandBarData[.//item/@guidRef='%s']", item))) {
        WCmnUI_ToolBarData* const data = FindAppBarData(bar);
        if (!data) continue;
        // An item can occur several times in one mode, so removal repeats until IndexOfGuid
        // reports a negative index.
        for (_ICmnUI_ModeData* const mode : data->GetModes(true))
            while (mode->IndexOfGuid(item) >= 0) mode->RemoveItem(item);
        RebuildBarInstances(bar);
    }
}

// Lists of bars

std::vector<Str> WCmnUI_BarDataMgr::CollectBarGuids(const WXPath& path) const {
    std::vector<Str> guids;
    const ConfigDocuments documents = Config(frameworkManager);
    for (const WXmlDoc& document : {documents.application, documents.user})
        for (const WXmlNode& bar : document.GetRootNode().GetNodes(path))
            guids.push_back(bar.Attribute(L"@guid").GetString());
    // A bar defined in both documents is found twice. Sorting without regard to case makes such
    // pairs adjacent for std::unique, and the stable sort keeps the application's spelling first:
    // B, a from the application and A, C from the user become a, A, B, C and then a, B, C.
    std::stable_sort(guids.begin(), guids.end(),
                     [](const Str& a, const Str& b) { return a.CompareNoCase(b.AsView()) < 0; });
    const auto isSame = [](const Str& a, const Str& b) { return EqualsNoCase(a, b); };
    guids.erase(std::unique(guids.begin(), guids.end(), isSame), guids.end());
    return guids;
}

std::vector<Str> WCmnUI_BarDataMgr::GetAllBarGuids() {
    return CollectBarGuids(Str(L"commandBars/commandBarData[") + kindsOfBars + L"]");
}

// All bars of a group lead to the same master. If X and Y share the settings of M, then X asks for
// M and gets M, X and Y; M names itself as master and gets the same list. A bar without data
// counts as its own master.
std::vector<Str> WCmnUI_BarDataMgr::GetSynchronizedBarGuids(const WCmnUI_Guid& bar) {
    WCmnUI_ToolBarData* const data = FindAppBarData(bar);
    const Str master = WXPath::Literal(data ? data->GetSynchAttributesWith() : Str(bar.GetString()));
    return CollectBarGuids(Str(L"commandBars/commandBarData[") + kindsOfBars +
                           L" and (@synchAttributesWith=" + master + L" or @guid=" + master + L")]");
}

bool WCmnUI_BarDataMgr::LoadAllBars() {
    for (const Str& guid : GetAllBarGuids()) FindAppBarData(guid);
    return true;
}

Str WCmnUI_BarDataMgr::GetNewBarName() {
    LoadAllBars();
    Str format = Framework::Resources::GetString(newBarNameFormat);
    // Both numbers giving the same text means that the format ignores the number. The loop below
    // would then never end once a bar had that name.
    if (Str::Format(format, 1) == Str::Format(format, 2)) format += L" %d";  // a translation may lack the %d
    // Gaps are filled: with the format "Bar %d" and the captions "Bar 1" and "Bar 3", the result
    // is "Bar 2".
    for (int number = 1;; ++number) {
        const Str name = Str::Format(format, number).Trim();
        if (std::none_of(bars.begin(), bars.end(),
                         [&](WCmnUI_ToolBarData* bar) { return bar->GetCaption() == name; }))
            return name;
    }
}

std::vector<Str> WCmnUI_BarDataMgr::GetFlyoutBarGuids(const WCmnUI_Guid& bar) {
    std::vector<Str> found;
    CollectFlyoutBars(bar, bar, found);
    return found;
}

// Walks the flyouts depth first and records each GUID before descending, which ends the recursion
// when menus refer to each other. If A opens B, and B opens C and A, the result is B, C, A: the
// root can appear in it, but is not walked a second time.
void WCmnUI_BarDataMgr::CollectFlyoutBars(const WCmnUI_Guid& bar, const WCmnUI_Guid& root,
                                          std::vector<Str>& found) {
    WCmnUI_ToolBarData* const data = FindAppBarData(bar);
    if (!data) return;
    WCmnUI_ItemIterator items(data, data->GetCurrentMode());
    items.Start();
    for (_ICmnUI_ItemBundle* bundle = nullptr; items.Next(&bundle);) {
        if (!bundle->IsApplicable() || !bundle->GetPrimaryItemProperties().HasFlyoutBarRef()) continue;
        const Str flyout = bundle->GetPrimaryItemProperties().GetFlyoutBarRef();
        if (Contains(found, flyout)) continue;
        found.push_back(flyout);
        if (!(root == flyout)) CollectFlyoutBars(flyout, root, found);
    }
}

// Resetting bars

BarReloadState WCmnUI_BarDataMgr::RefreshBarInstances(WCmnUI_ToolBarData& bar) {
    // The caller deletes `bar` afterwards, so what ReloadBar needs is copied out first, and the
    // windows let go of the data before this method returns.
    BarReloadState state;
    state.guid = bar.GetGuid().GetString();
    state.mode = bar.GetCurrentMode();
    state.context = bar.GetContainerDataContext();
    ForEachInstance(state.guid, CommitInputOf);
    ForEachInstance(state.guid, [](IBarInstance& instance) { instance.DropBarData(); });
    return state;
}

void WCmnUI_BarDataMgr::ReloadBar(const BarReloadState& state) {
    WCmnUI_ToolBarData* const bar = FindAppBarData(state.guid);
    if (!bar) return;
    bar->SetCurrentMode(state.mode);
    ForEachInstance(state.guid, [](IBarInstance& instance) { instance.RecreateBarData(); });
}

bool WCmnUI_BarDataMgr::ResetBar(const WCmnUI_Guid& bar, bool withFlyoutBars) {
    for (const Str& member : GetSynchronizedBarGuids(bar)) {
        std::optional<BarReloadState> state;
        // The cached data must be gone before the documents change, since it was read from the
        // nodes that RestoreFromWorkspace may prune. ReloadBar then reads the bar anew, and only
        // for a bar that had data.
        if (WCmnUI_ToolBarData* const data = FindAppBarData(member)) {
            state = RefreshBarInstances(*data);
            RemoveBarData(data, false);
        }
        RestoreFromWorkspace(member);
        ResetItemLengths(member);
        if (state) ReloadBar(*state);
        if (!withFlyoutBars) continue;
        const UTL_WaitCursorObject wait;
        // GetFlyoutBarGuids already includes nested flyouts, so each is reset without going
        // deeper. The `false` also keeps menus that open each other from recursing forever.
        for (const Str& flyout : GetFlyoutBarGuids(member)) ResetBar(flyout, false);
    }
    if (!withFlyoutBars) {
        IAppEventBroadcaster::Announce(L"TargetBarChanged", static_cast<IBarInstance*>(nullptr));
        IAppEventBroadcaster::Announce(L"TargetItemChanged", static_cast<_ICmnUI_UIItem*>(nullptr));
    }
    return true;
}

// Resets the widths that the user has given to the fields of a shipped bar.
void WCmnUI_BarDataMgr::ResetItemLengths(const WCmnUI_Guid& bar) {
    const ConfigDocuments documents = Config(frameworkManager);
    const WXmlNode shipped = documents.application.GetRootNode().GetNode(PathOfBar(bar));
    for (const WXmlNode& item : shipped.GetNodes(L".//item")) {
        const Str guid = item.Attribute(L"@guidRef").GetString();
        WXmlValueAccessor length = documents.user.GetRootNode()
                                       .GetNode(WXPath::Format(L"items/itemData[@guid='%s']", guid))
                                       .Attribute(L"@length");
        if (!length.Exists()) continue;
        // The length is stored with the item, not the bar, so other bars that show this item lose
        // the user's width too. The loaded properties are reset separately below, as deleting the
        // attribute acts on the document alone.
        length.Delete();
        WCmnUI_GlobalItemProperties* properties = nullptr;
        if (frameworkManager->GetDataContext()->GetGIPMgr()->FindItemProperties(guid, properties, false) &&
            properties)
            properties->ResetLength();
    }
}

// Discards the user's changes to a bar. The bar is then taken from the original workspace, on which the
// current workspace is based, and from add-ons. If the bar is not defined there, the application's version
// applies. Bars that the user has created stay as they are.
void WCmnUI_BarDataMgr::RestoreFromWorkspace(const WCmnUI_Guid& bar) {
    const WXPath path = PathOfBar(bar);
    const WXmlNode users = Config(frameworkManager).user.GetRootNode().GetNode(path);
    if (!users.IsValid()) return;
    bool isShipped = Config(frameworkManager).application.GetRootNode().DoesNodeExist(path);
    try {
        auto* const workspaces = frameworkManager->GetInterface<IWorkspaceManagerCore>();
        const auto basedOn =
            workspaces ? workspaces->GetCurrentWorkspaceFile().GetBasedOn() : std::vector<Str>();
        const auto base = basedOn.empty() ? std::nullopt : workspaces->FindWorkspaceFile(basedOn.back());
        WXmlDoc shipped;
        if (!base || !base->LoadUIConfigIntoXML(shipped)) shipped.LoadFromString(L"<uiConfig/>");
        WAddonUIConfig(InternalMgrOf(frameworkManager), shipped, false).Apply(true);
        if (shipped.GetRootNode().DoesNodeExist(path)) {
            // The user's node marks where the new one is grafted, so it is pruned only afterwards.
            users.GetParent().Graft(shipped.GetRootNode().GetNode(path), users);
            isShipped = true;
        }
    } catch (...) {  // the workspace is unreadable: the application's own definition is used
        TmsPlatform::LogCaught();
    }
    if (!isShipped) return;  // the user has created this bar
    users.Prune();
    WCmnUI_GlobalItemProperties* shown = nullptr;
    if (frameworkManager->GetDataContext()->GetGIPMgr()->FindItemProperties(bar, shown, false) && shown)
        shown->ResetCache();  // the cache refers to deleted nodes
    InternalMgrOf(frameworkManager)->GetFrameWorkMgrPriv()->GetUserUIConfig().AddNewItems();
}

// Bars that are shown

std::vector<WCmnUI_Guid> WCmnUI_BarDataMgr::GetShownBars() const {
    std::vector<WCmnUI_Guid> shown;
    for (const auto& [bar, windows] : instances)
        if (!windows.empty()) shown.push_back(bar);
    return shown;
}

// The reference is to the live set, which changes whenever a window registers or unregisters. Copy
// it before calling anything that may open or close windows.
const WCmnUI_BarDataMgr::Instances& WCmnUI_BarDataMgr::GetBarInstances(const WCmnUI_Guid& bar) {
    static const Instances none;
    const auto known = instances.find(bar);
    return known == instances.end() ? none : known->second;
}

void WCmnUI_BarDataMgr::RegisterBarInstance(IBarInstance* instance) {
    Str guid;
    instance->GetGuid(guid);
    instances[guid].insert(instance);
    NotifyToolbarListChanged();
}

void WCmnUI_BarDataMgr::UnregisterBarInstance(IBarInstance* instance) {
    // The instance is not asked for its GUID; its pointer serves only as a key, which also works
    // while the window is being destroyed.
    for (auto& [guid, live] : instances) live.erase(instance);
    NotifyToolbarListChanged();
}

// `instance` is compared but not dereferenced, so a caller may pass a pointer to a window that has
// since been closed.
IBarInstance* WCmnUI_BarDataMgr::FindBarInstance(const WCmnUI_Guid& bar, IBarInstance* instance) {
    return !bar.IsEmpty() && GetBarInstances(bar).contains(instance) ? instance : nullptr;
}

Str WCmnUI_BarDataMgr::GetBarCurrentMode(const WCmnUI_Guid& bar) {
    const Instances& live = GetBarInstances(bar);
    IBarData* const data = live.empty() ? nullptr : (*live.begin())->GetBarData();
    return data ? data->GetCurrentMode() : Str();
}

std::vector<IBarData*> WCmnUI_BarDataMgr::GetBarInstanceData(const WCmnUI_Guid& bar) {
    std::vector<IBarData*> found;
    for (IBarInstance* instance : GetBarInstances(bar))
        if (IBarData* const data = instance->GetBarData()) found.push_back(data);
    return found;
}

bool WCmnUI_BarDataMgr::IsBarVisible(const WCmnUI_Guid& bar) {
    const Instances& live = GetBarInstances(bar);
    return std::any_of(live.begin(), live.end(),
                       [](IBarInstance* instance) { return instance->IsVisible(); });
}

void WCmnUI_BarDataMgr::RebuildBarInstances(const WCmnUI_Guid& bar) {
    ForEachInstance(bar, CommitInputOf);
    ForEachInstance(bar, [](IBarInstance& instance) {
        instance.DropBarData();
        instance.RecreateBarData();
    });
}

// Works in one of two ways. With `rebuild`, or if no window shows the bar, the entry is removed
// from the stored mode and the windows are rebuilt. Otherwise each window keeps the entry and only
// marks its item as excluded. Whether windows exist is checked after the input is committed,
// because committing can close them.
void WCmnUI_BarDataMgr::RemoveBarItem(const WCmnUI_Guid& bar, const Str& mode, unsigned index, bool rebuild) {
    ForEachInstance(bar, CommitInputOf);
    if (rebuild || GetBarInstances(bar).empty()) {
        WCmnUI_ToolBarData* const data = FindAppBarData(bar);
        _ICmnUI_ModeData* const items = data ? data->GetModeData(mode) : nullptr;
        if (items) items->RemoveAt(index, true);
        return RebuildBarInstances(bar);
    }
    ForEachInstance(bar, [&](IBarInstance& instance) {
        _ICmnUI_UIItemContainer* const container = instance.AsItemContainer();
        _ICmnUI_UIItemContainerData* const data = container ? container->GetContainerData() : nullptr;
        _ICmnUI_ModeData* const items = data ? data->GetModeData(mode) : nullptr;
        _ICmnUI_ItemBundle* bundle = nullptr;
        if (!items || !items->GetBundleAt(index, &bundle)) return;
        if (_ICmnUI_UIItem* const item = bundle->GetItem(1, true)) item->SetExcluded(true);
        container->NotifyCustomizeChanged();
    });
}

void WCmnUI_BarDataMgr::InvalidateBarLayouts(const WCmnUI_Guid& bar) {
    ForEachInstance(bar, [](IBarInstance& instance) {
        if (auto* const layoutMgr = dynamic_cast<Framework::ILayoutMgr*>(&instance))
            layoutMgr->ResetMeasure();
    });
}

bool WCmnUI_BarDataMgr::MoveFloatingBar(const WCmnUI_Guid& bar, POINT point) {
    const bool isShown = !GetBarInstances(bar).empty();
    ForEachInstance(bar, [&](IBarInstance& instance) { instance.MoveTo(point); });
    return isShown;
}

void WCmnUI_BarDataMgr::SetBarItemFace(const WCmnUI_Guid& bar, unsigned faceFlags) {
    ForEachInstance(bar, [&](IBarInstance& instance) {
        if (IBarData* const data = instance.GetBarData()) data->SetFaceFlags(faceFlags);
        InvalidateLayoutOf(instance);
    });
}

void WCmnUI_BarDataMgr::SetBarImageSize(const WCmnUI_Guid& bar, unsigned size) {
    ForEachInstance(bar, [&](IBarInstance& instance) {
        _ICmnUI_UIItemContainer* const holder = instance.GetItemContainer();
        // OnBarImageSizeChanged sets this value to 0 for floating bars, so it is saved here and
        // written back after the size has changed.
        const unsigned valueB = holder ? holder->GetValueB() : 0;
        if (IBarData* const data = instance.GetBarData()) data->SetBarImageSize(size);
        InvalidateLayoutOf(instance);
        if (holder) holder->SetValueB(valueB);
    });
}

void WCmnUI_BarDataMgr::SetBarCaptionVisible(const WCmnUI_Guid& bar, bool visible) {
    ForEachInstance(bar, [&](IBarInstance& instance) {
        if (IBarData* const data = instance.GetBarData()) data->SetHasCaption(visible);
        instance.UpdateFrameChrome();
        InvalidateLayoutOf(instance);
    });
}

void WCmnUI_BarDataMgr::SetBarMode(const WCmnUI_Guid& bar, const Str& mode) {
    ForEachInstance(bar, [&](IBarInstance& instance) {
        if (_ICmnUI_UIItemContainer* const container = instance.AsItemContainer())
            container->SetCurrentMode(mode);
        // SetCurrentMode commits text that the user was typing. That may have closed the bar's window.
        if (FindBarInstance(bar, &instance)) InvalidateLayoutOf(instance);
    });
}

// Other data of the same bar exists in two places: under other data contexts in `bars`, and in
// windows that hold a flyout copy, which `bars` does not list. Both loops walk the live
// collections, so ReadSettings must not load bars or open or close windows.
void WCmnUI_BarDataMgr::OnBarSettingsChanged(WCmnUI_ToolBarData& changed) {
    for (WCmnUI_ToolBarData* bar : bars)
        if (bar != &changed && bar->GetGuid() == changed.GetGuid()) bar->ReadSettings();
    for (IBarInstance* instance : GetBarInstances(changed.GetGuid())) {
        auto* const bar = dynamic_cast<WCmnUI_ToolBarData*>(instance->GetBarData());
        if (bar && bar != &changed) bar->ReadSettings();
    }
}

void WCmnUI_BarDataMgr::OnBarImageSizeChanged(const WCmnUI_Guid& bar, int) {
    ForEachInstance(bar, [](IBarInstance& instance) {
        instance.InvalidateItemLayouts();
        if (!instance.IsFloating()) return;
        if (_ICmnUI_UIItemContainer* const holder = instance.GetItemContainer()) holder->SetValueB(0);
    });
}

// Flyouts

// Deletes the data that PrepareFlyoutBar and GenerateMenu have created for a flyout, if the flyout's dialog
// has been destroyed.
void WCmnUI_BarDataMgr::DeleteClosedFlyoutBars() {
    auto* const uiMgr = UIMgrOf(frameworkManager);
    const auto isDestroyed = [&](const Str& dialog, IDataContext* context) {
        // An empty name means that the dialog has not been opened yet, so such data is kept.
        // Without a UI manager, any named dialog counts as destroyed.
        return !dialog.IsEmpty() && !(uiMgr && uiMgr->FindFrame(dialog, context));
    };
    std::erase_if(flyoutCopies,
                  [&](const FlyoutCopy& copy) { return isDestroyed(copy.dialogGuid, copy.context); });
    for (const auto& [menu, dialog] : std::map(generatedMenus))
        if (isDestroyed(dialog, menu->GetContainerDataContext())) RemoveBarData(menu, false);
}

WCmnUI_ToolBarData* WCmnUI_BarDataMgr::GenerateMenu(const WCmnUI_Guid& bar, IDataContext* context,
                                                    const Str& name) {
    DeleteClosedFlyoutBars();
    for (const auto& [menu, dialog] : std::map(generatedMenus))
        if (dialog.IsEmpty()) RemoveBarData(menu, false);  // this menu was generated, but never opened
    WCmnUI_ToolBarData* const data =
        CreateBar(bar, context, Menu, name, WXmlNode()) ? FindCachedBarData(bar, context) : nullptr;
    if (!data) return nullptr;
    data->SetState(IBarData::TemporaryBar);
    data->SetFlyout(true);
    // The empty name marks the menu as not yet opened. PrepareFlyoutBar replaces it; if that does
    // not happen, the next GenerateMenu deletes the menu.
    generatedMenus[data] = Str();
    return data;
}

Str WCmnUI_BarDataMgr::PrepareFlyoutBar(const WCmnUI_Guid& bar, IDataContext* context,
                                        IPopupDialogOwner* owner, const FlyoutBarOptions& options) {
    WCmnUI_ToolBarData* shown = FindBarData(bar, context);
    if (!shown) {
        Framework::LogDocumentFault(Str(), Str(L"there is no menu \"") + bar.GetString() + L"\"");
        return {};
    }

    // `options` must apply to this flyout only, so they are set on a copy of the bar's data. But for a
    // temporary bar, they are set on the data itself: a copy of this data would delete the bar's element from
    // the user's document when the copy is destroyed.
    std::unique_ptr<WCmnUI_ToolBarData> copy;
    if (shown->GetState() != IBarData::TemporaryBar) {
        DeleteClosedFlyoutBars();
        copy = std::make_unique<WCmnUI_ToolBarData>(frameworkManager, context, *shown);
        shown = copy.get();
        _ICmnUI_ModeData* const mode = shown->GetCurrentModeData();
        if (mode && mode->GetFloatWidth() != unlimitedWidth) mode->SetFloatWidth(unlimitedWidth);
    }
    shown->SetRect(options.rect);
    shown->SetValue(options.isFromHorizontalBar);
    shown->SetFlyoutFlag(options.hidesDisabledItems);
    // An owner that is a touch bar takes precedence over `isMenu`. If neither applies, the bar
    // keeps its own type.
    if (owner && owner->PopupIsTouchBar())
        shown->SetType(L"touchbar");
    else if (options.isMenu)
        shown->SetType(L"menu");

    // The copy is stored before the dialog opens, since the dialog uses it from then on. Its name
    // is still empty, so DeleteClosedFlyoutBars does not take it for closed if another flyout
    // opens meanwhile.
    if (copy) flyoutCopies.push_back({Str(), context, std::move(copy)});
    const Str dialogGuid = SynthesizeFlyoutBar(owner, shown, options.opening);
    if (const auto menu = generatedMenus.find(shown); menu != generatedMenus.end()) menu->second = dialogGuid;
    // Searched for anew by address because `flyoutCopies` may have changed while the dialog
    // opened. Nothing is found for a temporary bar, or if OnDataContextEnding has removed the
    // copy.
    const auto opened = std::find_if(flyoutCopies.begin(), flyoutCopies.end(),
                                     [&](const FlyoutCopy& entry) { return entry.bar.get() == shown; });
    if (opened == flyoutCopies.end()) return dialogGuid;
    // DeleteClosedFlyoutBars passes over entries with an empty name, so a copy that got no dialog
    // is deleted at once.
    if (dialogGuid.IsEmpty())
        flyoutCopies.erase(opened);
    else
        opened->dialogGuid = dialogGuid;
    return dialogGuid;
}

Str WCmnUI_BarDataMgr::SynthesizeFlyoutBar(IPopupDialogOwner* owner, WCmnUI_ToolBarData* bar,
                                           unsigned opening) {
    auto* const uiMgr = UIMgrOf(frameworkManager);
    return uiMgr ? uiMgr->SynthesizeFlyoutDialog(bar->GetGuid(), owner, bar, static_cast<int>(opening))
                 : Str();
}
