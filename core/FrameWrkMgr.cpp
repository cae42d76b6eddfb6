/*
 * Runs the life of a framework manager: creates the parts of the user interface, loads and reloads
 * their documents, saves them and takes everything down. At the start, InitXmlUI(0) loads the
 * documents, and Load(0) then loads the keys and shows the frame. Load(1) does the whole reload
 * through ReloadUI, which calls InitXmlUI(1) itself. The flags `workspaceChanging` and
 * `startupFinished` hold back background saves until a load has ended. ShutDown runs the closing
 * steps once, and the destructor makes up for them only if ShutDown was not called.
 */
#include "core/FrameWrkMgr.h"

#include <cstdlib>
#include <mutex>
#include <thread>

#include "binding/IDataContext.h"
#include "binding/XmlNodeDataSource.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/ModifierKeyMgr.h"
#include "commandbars/ShortCutKeyMgr.h"
#include "commandbars/ToolBarData.h"
#include "core/AppEventBroadcaster.h"
#include "core/AppFramework.h"
#include "core/ControlTypeRegistrar.h"
#include "core/Customize.h"
#include "core/DynamicCommandsMgr.h"
#include "core/EventMgr.h"
#include "core/ExtensionXsltApplier.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/ItemRemaker.h"
#include "core/LogicalDrawingMgr.h"
#include "core/Module.h"
#include "core/QuietSaver.h"
#include "core/RadialCtlMgr.h"
#include "core/RecentFilesList.h"
#include "core/UIItemFactory.h"
#include "frames/KeptContent.h"
#include "frames/MFCFlyoutVisual.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Win7Taskbar.h"
#include "items/DragMgr.h"
#include "items/KnownGuids.h"
#include "items/UIItemContainer.h"
#include "platform/display.h"
#include "platform/glazier/images.h"
#include "platform/kernel/process.h"
#include "platform/kernel/registry.h"
#include "platform/resources.h"
#include "platform/tmsctl/application.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/hooks.h"
#include "platform/utils/log.h"
#include "uiconfig/AddonUIConfig.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemPropMgr.h"
#include "uiconfig/Saving.h"
#include "uiconfig/UserUIConfig.h"
#include "uiconfig/WorkspaceComparison.h"

namespace {

using Str = TmsStringT<wchar_t>;

constexpr int recentFilesCapacity = 15;

// The constructor sets this to the newest manager. ShutDown and the destructor hand it on to
// another manager that is still registered, and the destructor leaves null if there is none.
ICmnUI_FrameWrkMgr* currentManager = nullptr;

template <class T>
T* As(const std::unique_ptr<ICmnUI_Unknown>& object) {
    // An empty pointer gives null as well, so callers can ask for managers that were never created
    // or are already deleted.
    return dynamic_cast<T*>(object.get());
}

// Keeps programs of the same user from running SaveUserConfig at the same time. After a minute of waiting,
// saves without the lock.
class SaveLock {
public:
    // If another process has already created a mutex with this name, CreateMutexW opens that one,
    // so the programs wait for the same object.
    SaveLock() : mutex(CreateMutexW(nullptr, FALSE, L"CMNUIFrmWkMgrMutex")) {
        constexpr DWORD patience = 60000;
        isHeld = WaitForSingleObject(mutex, patience) == WAIT_OBJECT_0;
    }
    ~SaveLock() {
        if (isHeld) ReleaseMutex(mutex);
        CloseHandle(mutex);
    }
    SaveLock(const SaveLock&) = delete;
    SaveLock& operator=(const SaveLock&) = delete;

private:
    HANDLE mutex;
    bool isHeld = false;
};

}  // namespace

ICmnUI_FrameWrkMgr* GetFrameworkManager() { return currentManager; }
void SetFrameworkManagerForTests(_ICmnUI_FrameWrkMgr* manager) { currentManager = manager; }

Str GetAppNameFromXMLConfig() {
    auto* manager = InternalMgrOf(GetFrameworkManager());
    const WXmlNode info = manager->GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc().GetRootNode().GetNode(
        L"//uiConfig/applicationInfo");
    return info.IsValid() ? info.Attribute(L"@name").GetString(manager->GetAppName()) : manager->GetAppName();
}

// Searches for a dial, an input device that the user turns, on a thread of its own. The destructor waits for
// the thread.
struct WCmnUI_FrameWrkMgr::RadialSupport {
    using Create = IRadialCtlMgr*(bool onScreenDial);
    using Destroy = void(IRadialCtlMgr*);

    TmsUtils::TmsLibrary module{L"Win10Interop.dll"};
    std::atomic<IRadialCtlMgr*> manager = nullptr;
    std::thread thread;
    std::atomic<bool> isSearching = false;

    // Joins first, because the thread uses `module` and writes `manager`. Only then is it certain
    // whether an object was made. The object goes back to the library that created it, and
    // `module` is declared first so that it outlives the other members.
    ~RadialSupport() {
        if (thread.joinable()) thread.join();
        IRadialCtlMgr* made = manager.exchange(nullptr);
        if (auto* destroy =
                reinterpret_cast<Destroy*>(made ? module.GetEntryPoint("DestroyRadialCtlMgr") : nullptr))
            destroy(made);
    }
    void Search(HWND frameWindow, void* dialControl) {
        // Assigning to a std::thread that is still joinable ends the program, so an earlier search
        // is joined even if it has long finished.
        if (thread.joinable()) thread.join();
        isSearching = true;
        thread = std::thread([this, frameWindow, dialControl] {
            auto* create = reinterpret_cast<Create*>(
                module.Load() ? module.GetEntryPoint("CreateRadialCtlMgr") : nullptr);
            if (IRadialCtlMgr* made = create ? create(true) : nullptr) {
                made->SetFrameWindow(frameWindow);
                made->SetDialControl(dialControl);
                // Published only after both setters, so GetRadialControlMgr returns either null or
                // an object that has its window and control. The event is queued rather than sent,
                // because this is the search thread: listeners run in the next idle pass instead.
                manager = made;
                IAppEventBroadcaster::GetInstance().NotifyListenersOnIdle(L"OnRadialCtlMgrReady");
            }
            // Cleared after `manager` is set. In the opposite order, InitIRadialCtlMgr could see
            // neither a search nor a result for a moment and start a second search.
            isSearching = false;
        });
    }
};

WCmnUI_FrameWrkMgr::WCmnUI_FrameWrkMgr(IDataContext* root) {
    recentFiles = std::make_unique<RecentFilesList>(this, recentFilesCapacity);
    // Set before the members below are made, so code that their constructors run can already reach
    // this manager through GetFrameworkManager. It is not complete at that point: `priv`, for
    // example, is still null.
    currentManager = this;
    UTLInitialize();
    priv = std::make_unique<WCmnUI_FrameWorkMgrPriv>(this, root);
    xsltApplier = std::make_unique<WCmnUI_ExtensionXsltApplier>(this);
    barDataMgr = std::make_unique<WCmnUI_BarDataMgr>(this);
    itemRemaker = std::make_unique<WItemRemaker>(*this);
    quietSaver = std::make_unique<WQuietSaver>(*this);
    drawingMgr = std::make_unique<WLogicalDrawingMgr>();
    drawingMgr->imageList = Framework::ImageList(new Framework::ImageListBase);
    AppFramework().PushFrameworkManager(*this);
}

WCmnUI_FrameWrkMgr::~WCmnUI_FrameWrkMgr() {
    ReleaseIRadialCtlMgr();
    if (!isShutDown) {  // ShutDown is not called if the main frame could not be created
        xsltApplier->Cancel();
        xsltApplier->Wait();
        if (WUserInterfaceMgr* uiManager = priv->GetUIMgr()) uiManager->CloseAllFrames();
        DeleteManagers();
        AppFramework().RemoveFrameworkManager(*this);
        UTLUninitialize();
    }
    // Has to precede the deletion of `priv`, since the data source is removed from the context
    // that `priv` owns.
    DestroyUserUIConfigDataSource();
    // Not `priv.reset()`, which would clear the pointer first: data sources and their threads may still use
    // `priv` during its destruction.
    delete priv.get();
    static_cast<void>(priv.release());
    // Passes the control factories of this framework manager to another one. If there is none, deletes them.
    currentManager = AppFramework().GetFrameworkManager();
    WControlTypeRegistrar::GetInstance().OnFrameworkManagerDestroyed(*this, currentManager);
}

int WCmnUI_FrameWrkMgr::InitializeFrmWk(const CMNUI_FRMWK_INITDATA& data) {
    initData = data;
    workspaceManager = dynamic_cast<IWorkspaceManager*>(GetWorkspaceManagerCore());
    if (!TmsFrmWk::HostModuleState()) TmsFrmWk::HostModuleState() = AfxGetModuleState();
    if (!initData.configDir.IsEmpty()) initData.configDir = SystemIO::Path::AddBackslash(initData.configDir);
    drawingMgr->word = 0;
    drawingMgr->imageList->SetInstance(nullptr);
    return 1;
}

// Queries

CWnd* WCmnUI_FrameWrkMgr::GetFrameWnd() {
    // A program may derive its frame window from this class. Then this object itself is the frame window.
    if (!frameWindow) frameWindow = dynamic_cast<CWnd*>(this);
    return frameWindow;
}

ICmnUI_Unknown* WCmnUI_FrameWrkMgr::GetInterface(CMNUI_INTERFACE_TYPE type) {
    // The event manager and the item factory are made at the first request, whatever `features`
    // says. They stay owned by this object, so callers must not delete them.
    if (type == CMNUI_EVENT_MGR) {
        if (!eventMgr) eventMgr = std::make_unique<WCmnUI_EventMgr>();
        return eventMgr.get();
    }
    if (type != CMNUI_UIITEM_FACTORY) return nullptr;
    if (!itemFactory) itemFactory = std::make_unique<WCmnUI_UIItemFactory>(this);
    return itemFactory.get();
}

ICmnUI_Unknown* WCmnUI_FrameWrkMgr::GetInterface(CMNUI_FRAMEWRK_TYPE type) {
    const auto provide = [&](std::unique_ptr<ICmnUI_Unknown>& manager, auto make) {
        // Makes a manager at the first request, and only if its bit is set in `features`. A
        // manager that exists is returned even after its bit has been cleared.
        if (!manager && features & type) manager = make();
        return manager.get();
    };
    switch (type) {
        case CMNUI_USER_INTERFACE_MGR:
            return priv ? priv->GetUIMgr() : nullptr;
        case CMNUI_WORKSPACE_MGR:
            return GetWorkspaceManager();
        case CMNUI_WORKSPACE_MGR_CORE:
            return GetWorkspaceManagerCore();
        case CMNUI_SHORTCUT_KEY_MGR:
            return provide(shortCutKeyMgr, [this] { return std::make_unique<WCmnUI_ShortCutKeyMgr>(this); });
        case CMNUI_MODIFIER_KEY_MGR:
            return provide(modifierKeyMgr, [this] { return std::make_unique<WCmnUI_ModifierKeyMgr>(this); });
        case CMNUI_DYNAMIC_COMMANDS_MGR:
            return provide(dynamicCommandsMgr,
                           [this] { return std::make_unique<WCmnUI_DynamicCommandsMgr>(this); });
        default:
            return nullptr;
    }
}

int WCmnUI_FrameWrkMgr::SetAvailableFeatures(CMNUI_FRAMEWRK_TYPE newFeatures) {
    features = newFeatures;
    // These calls create the managers at once, and their results are not needed. Load looks at the
    // members of the key managers directly instead of calling GetInterface, so it would skip a
    // manager that nobody has requested by then.
    GetInterface(CMNUI_SHORTCUT_KEY_MGR);
    GetInterface(CMNUI_MODIFIER_KEY_MGR);
    GetInterface(CMNUI_DYNAMIC_COMMANDS_MGR);
    return 1;
}

int WCmnUI_FrameWrkMgr::IsCustomizeModeOn() { return priv && priv->DragMgr().IsDragAllowed(); }
IDataContext* WCmnUI_FrameWrkMgr::GetDataContext() { return priv ? priv->GetDataContext() : nullptr; }
IRecentFilesList* WCmnUI_FrameWrkMgr::GetRecentFileList() { return recentFiles.get(); }
IRadialCtlMgr* WCmnUI_FrameWrkMgr::GetRadialControlMgr() { return radial ? radial->manager.load() : nullptr; }

int WCmnUI_FrameWrkMgr::LoadStringW(const wchar_t* id, const wchar_t*, Str& text) {
    text = Framework::Resources::GetCaption(id);
    return !text.IsEmpty();
}

Str WCmnUI_FrameWrkMgr::GetIniFile() {
    return GetWorkspaceManagerCore() ? GetWorkspaceManagerCore()->GetIniFile() : Str();
}

Str WCmnUI_FrameWrkMgr::GetFrameWrkInstanceName() {
    // The address tells apart several managers with the same framework name in one process.
    // PublishUserUIConfig builds the name of its data source from it.
    return Str::Format(L"%s%p", GetFrameWrkName(), static_cast<const void*>(this));
}

int WCmnUI_FrameWrkMgr::IsPopupWindow(CWnd* window) {
    // A window counts as a popup only if it is a container for command bars, is attached to an
    // element, and the visual of its frame is a flyout. Other windows, null included, give 0.
    auto* container = dynamic_cast<_ICmnUI_UIItemContainer*>(window);
    if (!container || !container->IsCommandBarContainer() || !container->GetElement()) return 0;
    IElement* top = container->GetElement()->GetFrame();
    return top && dynamic_cast<WMFCFlyoutVisual*>(top->GetVisual());
}

// ITamsoCmn_Frame

ITamsoCmn_Document* WCmnUI_FrameWrkMgr::ActiveDocument() {
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    return app ? app->ActiveDocument() : nullptr;
}
ITamsoCmn_View* WCmnUI_FrameWrkMgr::ActiveView() {
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    return app ? app->ActiveView() : nullptr;
}
const std::vector<ITamsoCmn_Document*>* WCmnUI_FrameWrkMgr::GetDocumentList() {
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    return app ? app->GetDocumentList() : nullptr;
}
CWnd* WCmnUI_FrameWrkMgr::GetActiveWnd() {
    CWnd* window = GetFrameWnd();
    return window ? window->GetLastActivePopup() : nullptr;
}
ICmnUI_ModifierKeyMgr* WCmnUI_FrameWrkMgr::GetModifierKeyMgr() {
    return GetInterface<ICmnUI_ModifierKeyMgr>();
}
ICmnUI_ShortCutKeyMgr* WCmnUI_FrameWrkMgr::GetShortCutKeyMgr() {
    return GetInterface<ICmnUI_ShortCutKeyMgr>();
}
const ICmnUI_ShortCutKeyMgr* WCmnUI_FrameWrkMgr::GetShortCutKeyMgr() const {
    return const_cast<WCmnUI_FrameWrkMgr*>(this)->GetShortCutKeyMgr();
}
Str WCmnUI_FrameWrkMgr::GetModifierKeyString(const WCmnUI_Guid& item) {
    Str text;
    ICmnUI_ModifierKeyMgr* keys = GetModifierKeyMgr();
    return keys && keys->GetModifierKeyString(item.GetString(), text) ? text : Str();
}

// Documents

IDataSource* WCmnUI_FrameWrkMgr::GetUserUIConfigDS() { return userConfigSource; }

// Exposes the user's UI configuration as a data source. When the configuration is loaded again, the data
// source stays and only gets the new root node, so that existing bindings stay valid.
void WCmnUI_FrameWrkMgr::PublishUserUIConfig() {
    const WXmlNode root = priv->GetUserUIConfig().GetDoc().GetRootNode();
    if (userConfigSource) return userConfigSource->SetNode(root);
    userConfigSource = new WXmlNodeDataSource(root, GetFrameWrkInstanceName() + L".UserUIConfig");
    GetDataContext()->AddDataSource(userConfigSource);
}

void WCmnUI_FrameWrkMgr::DestroyUserUIConfigDataSource() {
    // ShutDown only removes the source from the context and keeps the pointer, so the object
    // itself is destroyed here.
    IDataSource* former = std::exchange(userConfigSource, nullptr);
    if (!former) return;
    if (GetDataContext()) GetDataContext()->RemoveDataSource(former);
    IDataSource::Destroy(former);
}

namespace {

// Ends the program because its UI documents cannot be loaded. On a headless display, the error has already
// been printed. On any other display, a message box has shown the error, and this function also prints it for
// users of a terminal.
[[noreturn]] void EndWithoutDocuments() {
    if (!IDisplay::Get().IsHeadless()) TmsPlatform::WriteToStandardError(GetLastLoadError().ToStdString());
    TerminateProcess(GetCurrentProcess(), EXIT_FAILURE);
    // Not reached once TerminateProcess has ended the process. The call keeps the promise of
    // [[noreturn]], which the compiler cannot derive from TerminateProcess.
    std::abort();
}

}  // namespace

int WCmnUI_FrameWrkMgr::InitXmlUI(int reload) {
    // The applier's thread loads and saves workspace files, which are also read below. Cancel
    // makes it stop at its next check, and Wait returns at once if no task has been started.
    if (xsltApplier) {
        xsltApplier->Cancel();
        xsltApplier->Wait();
    }
    WUserUIConfig& user = priv->GetUserUIConfig();
    // Registers the icons of the workspaces. Otherwise items that use them would lose their icons.
    if (IWorkspaceManagerCore* const workspaces = GetWorkspaceManagerCore())
        RegisterIconResources(workspaces);
    // A failed reload leaves the program running and reports 0 to the caller. At the start there
    // is no former configuration to go on with, so a failure ends the process.
    if (reload) {
        if (!user.Load()) return 0;
    } else if (!priv->GetAppUIConfig().Load() || !user.LoadOrStartEmpty()) {
        EndWithoutDocuments();
    }
    WAddonUIConfig addons(this, user.GetDoc(), true);
    addons.Apply(false);
    user.AddNewItems();
    // Saves the elements that add-ons have added. Then the next save can recognize which of these elements
    // the user has removed. Otherwise, a removed element could reappear, because a save keeps the elements
    // that another program has saved in the same workspace.
    if (addons.IsModified()) user.Save();
    // Comes last, so that bindings get the document with the changes of add-ons and the new items.
    PublishUserUIConfig();
    return 1;
}

int WCmnUI_FrameWrkMgr::Load(IElement* newFrame) {
    frame = newFrame;
    return Load(0);
}

bool WCmnUI_FrameWrkMgr::FlushAndReload() {
    if (!Load(1)) return false;
    if (WFrameWindow* main = priv->GetUIMgr() ? priv->GetUIMgr()->GetMainFrame() : nullptr)
        main->LoadCaption();
    return true;
}

namespace {

// While such an object exists, the window is not painted. The destructor repaints it once.
class RedrawPause {
public:
    // A hidden window is left alone, because WM_SETREDRAW with TRUE makes a window visible. The
    // handle is kept instead of the CWnd, so the destructor does not touch an object that may be
    // gone.
    explicit RedrawPause(CWnd* shown) : window(shown && shown->IsWindowVisible() ? shown->m_hWnd : nullptr) {
        if (window) SendMessageW(window, WM_SETREDRAW, FALSE);
    }
    ~RedrawPause() {
        if (!window) return;
        SendMessageW(window, WM_SETREDRAW, TRUE);
        RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
    }
    RedrawPause(const RedrawPause&) = delete;
    RedrawPause& operator=(const RedrawPause&) = delete;

private:
    HWND window;
};

// Returns the states of the menu bar, the status bar and the bars that are synchronized with the status bar.
// These bars keep their current mode when the layout is reloaded.
std::vector<BarReloadState> GetMenuAndStatusBarStates(WCmnUI_BarDataMgr& bars) {
    std::vector<Str> guids = bars.GetSynchronizedBarGuids(WCmnUI_Guid(kStatusBar));
    guids.push_back(kMenuBar);
    std::vector<BarReloadState> states;
    for (const Str& guid : guids)
        if (WCmnUI_ToolBarData* bar = bars.FindAppBarData(WCmnUI_Guid(guid)))
            states.push_back({guid, bar->GetCurrentMode(), bar->GetContainerDataContext()});
    return states;
}

// Adds to `states` the shown bars that belong to no layout. Otherwise they would keep the items of the former
// workspace.
void AddBarsOutsideLayouts(WCmnUI_BarDataMgr& bars, const WKeptContent::Guids& kept,
                           std::vector<BarReloadState>& states) {
    for (const WCmnUI_Guid& guid : bars.GetShownBars()) {
        // Bars in `kept` go on living with their bindings, and those in `states` are already due
        // for a reload, so neither may be added again.
        const bool isKnown =
            kept.contains(guid) ||
            std::ranges::any_of(states, [&](const BarReloadState& state) { return guid == state.guid; });
        WCmnUI_ToolBarData* const bar = isKnown ? nullptr : bars.FindAppBarData(guid);
        if (bar) states.push_back({guid.GetString(), bar->GetCurrentMode(), bar->GetContainerDataContext()});
    }
}

// Ends the reload of the layout even after an exception. Otherwise floating frames would stay closed.
class LayoutReload {
public:
    explicit LayoutReload(WFrameWindow* main) : main(main) {}
    ~LayoutReload() {
        if (main) TmsPlatform::Guarded([this] { main->EndLayoutReload(); });
    }
    LayoutReload(const LayoutReload&) = delete;
    LayoutReload& operator=(const LayoutReload&) = delete;

private:
    WFrameWindow* main;
};

}  // namespace

// Loads the documents first, so that panels and bars that are the same in the next workspace can be kept,
// with all their bindings.
bool WCmnUI_FrameWrkMgr::ReloadUI() {
    WFrameWindow* const main = priv->GetUIMgr() ? priv->GetUIMgr()->GetMainFrame() : nullptr;
    // Declared first and so destroyed last: the window is repainted only after LayoutReload has
    // ended the reload, and the user does not see the steps between.
    const RedrawPause painting(main && main->IElement::GetVisual() ? main->IElement::GetVisual()->GetWindow()
                                                                   : nullptr);
    std::vector<BarReloadState> states = GetMenuAndStatusBarStates(*barDataMgr);
    WUserUIConfig& user = priv->GetUserUIConfig();
    // Both nodes are taken before InitXmlUI loads the next documents. `saved` is the former side
    // of the comparison, and `shown` supplies the kept bars to TakeOverBar.
    const WXmlNode saved = user.GetSavedRoot(), shown = user.GetDoc().GetRootNode();
    // A reference, so its size after InitXmlUI includes fragments that were applied meanwhile.
    // With 3 fragments before and 4 after, no comparison is made and the functions below get null.
    const std::set<Str>& fragments = priv->GetAppUIConfig().GetAppliedFragments();
    const size_t formerFragments = fragments.size();

    const LayoutReload reload(main);
    if (!InitXmlUI(1)) return false;
    startupFinished = 0;
    std::optional<WorkspaceComparison> comparison;
    // The exchange comes first in the condition, so the flag is cleared even if the counts differ,
    // and it cannot affect a later reload.
    if (std::exchange(isSavedForChange, false) && fragments.size() == formerFragments)
        comparison.emplace(saved, user.GetDoc().GetRootNode());
    struct Layout {
        TmsUtils::Weak<IElement> frame;
        std::unique_ptr<WKeptContent> kept;
    };
    std::vector<Layout> layouts;
    WKeptContent::Guids bars;
    const auto readNext = [&](WFrameWindow* frame) {
        layouts.push_back(
            {TmsUtils::GetWeak<IElement>(frame), frame->ReadNextLayout(comparison ? &*comparison : nullptr)});
        const WKeptContent::Guids& kept = layouts.back().kept->GetBars();
        bars.insert(kept.begin(), kept.end());
    };
    if (main) readNext(main);
    if (main) TmsUtils::ForEachLiving(main->GetDocumentFrames(), readNext);
    for (const WCmnUI_Guid& bar : bars) user.TakeOverBar(shown, bar.GetString());
    // All layouts have been read by now, so `bars` is complete. The bars in it stay as they are
    // and leave the list of those to reload.
    std::erase_if(states, [&](const BarReloadState& bar) { return bars.contains(bar.guid); });
    // Skips frames that no longer exist: closing a panel may have closed a document with its frame.
    for (const Layout& layout : layouts)
        if (auto* const frame = static_cast<WFrameWindow*>(layout.frame.Lock()))
            frame->DeleteFormerLayout(*layout.kept);
    // Follows the deletion of the former layouts, whose own bars would otherwise still count as
    // shown.
    AddBarsOutsideLayouts(*barDataMgr, bars, states);
    for (const BarReloadState& state : states)
        if (WCmnUI_ToolBarData* const bar = barDataMgr->FindAppBarData(state.guid))
            barDataMgr->RefreshBarInstances(*bar);
    // From here on the former bar data is gone. `states` holds the modes and contexts that were
    // read from it before, which ReloadBar gets below.
    barDataMgr->DeleteAll();
    GetDataContext()->GetGIPMgr()->InvalidateAll(comparison ? &*comparison : nullptr, bars);
    for (const BarReloadState& state : states) barDataMgr->ReloadBar(state);
    for (const Layout& layout : layouts)
        if (auto* const frame = static_cast<WFrameWindow*>(layout.frame.Lock()))
            frame->BuildNextLayout(*layout.kept);
    return true;
}

int WCmnUI_FrameWrkMgr::Load(int reload) {
    try {
        bool isLoaded = true;
        if (reload) {
            // The import takes effect with this reload, so StoreArrangement may store the shown
            // layout again.
            reloadAfterImport.reset();
            // Makes SaveInBackground do nothing until the load has ended. The flag is cleared on
            // each way out, exceptions included, or background saves would stay off.
            workspaceChanging = 1;
            isLoaded = ReloadUI();
        }
        workspaceChanging = 0;
        if (!isLoaded) return 0;
        if (auto* keys = As<_ICmnUI_ModifierKeyMgr>(modifierKeyMgr)) keys->Load();
        if (auto* keys = As<_ICmnUI_ShortCutKeyMgr>(shortCutKeyMgr)) keys->Load();
        if (reload) GetDataContext()->GetGIPMgr()->NotifyShortcutsChanged();
        if (!reload && frame) frame->Show();
        quietSaver->OnLoaded();
        StartupFinished();
        return 1;
    } catch (...) {
        TmsPlatform::LogCaught();
        workspaceChanging = 0;
        return 0;
    }
}

int WCmnUI_FrameWrkMgr::SaveUserConfig() {
    // Held until the function returns, so it covers both the update of the document and the
    // writing of the file.
    const SaveLock lock;
    StoreArrangement();
    return priv->GetUserUIConfig().Save();
}

void WCmnUI_FrameWrkMgr::SaveInBackground() {
    // Does nothing before the first load has finished or during a reload, when the frames do not
    // yet show the loaded layout.
    if (GetWorkspaceManagerCore() && startupFinished && !workspaceChanging)
        priv->GetUserUIConfig().SaveInBackground([this] { StoreArrangement(); });
}

void WCmnUI_FrameWrkMgr::RememberFirstArrangement() {
    priv->GetUserUIConfig().RememberFirstArrangement([this] { StoreArrangement(); });
}

void WCmnUI_FrameWrkMgr::StoreArrangement() {
    if (reloadAfterImport) return;  // the imported layout is not shown yet and would be replaced
    if (WFrameWindow* main = priv->GetUIMgr() ? priv->GetUIMgr()->GetMainFrame() : nullptr)
        main->ForAll(&IElement::SaveUserState);
}

// Start and end

void WCmnUI_FrameWrkMgr::NotifyFrameWindow() {
    if (auto* window = dynamic_cast<CFrameWnd*>(GetFrameWnd())) window->OnContentChanged(TRUE);
}

void WCmnUI_FrameWrkMgr::StartupFinished() {
    NotifyFrameWindow();
    RecordChangesAsUserChanges(1);
    // Opens the way for SaveInBackground. ReloadUI sets the flag back to 0, so this function has
    // to run after each successful load.
    startupFinished = 1;
    IAppEventBroadcaster::Announce(L"FrameworkManagerListChanged");
    InitIRadialCtlMgr();
}

int WCmnUI_FrameWrkMgr::RemoveComponent(const wchar_t* name) {
    if (auto* keys = As<_ICmnUI_ShortCutKeyMgr>(shortCutKeyMgr)) keys->RemoveComponent(name);
    if (auto* factory = As<_ICmnUI_UIItemFactory>(itemFactory)) factory->RemoveComponentItems(name);
    NotifyFrameWindow();
    return 1;
}

void WCmnUI_FrameWrkMgr::DeleteManagers() {
    // Afterwards the pointers are null, and callers that go through As skip them. The event
    // manager and the item factory are kept until this object itself is destroyed.
    quietSaver.reset();
    itemRemaker.reset();
    barDataMgr.reset();
    shortCutKeyMgr.reset();
    modifierKeyMgr.reset();
    dynamicCommandsMgr.reset();
}

int WCmnUI_FrameWrkMgr::ShutDown(CMNUI_FRAMEWRK_TYPE) {
    if (isShutDown) return 1;
    // Set before the work starts, so a nested call while frames are closing returns at once, and
    // the destructor does not repeat these steps.
    isShutDown = true;
    if (userConfigSource) GetDataContext()->RemoveDataSource(userConfigSource);
    xsltApplier->Cancel();
    xsltApplier->Wait();
    if (WUserInterfaceMgr* uiManager = priv->GetUIMgr()) {
        uiManager->FlushClosedFrames();
        uiManager->CloseAllFrames();
    }
    DeleteManagers();
    IAppEventBroadcaster::Announce(L"FrameworkManagerListChanged");
    AppFramework().RemoveFrameworkManager(*this);
    priv->Shutdown();
    // Without another manager, `currentManager` goes on pointing to this object, which still has
    // its `priv`, so late callers of GetFrameworkManager do not get null before the destructor
    // runs.
    if (ICmnUI_FrameWrkMgr* const other = AppFramework().GetFrameworkManager()) currentManager = other;
    UTLUninitialize();
    Win7Taskbar::GetInstance().Shutdown();
    return 1;
}

void WCmnUI_FrameWrkMgr::InitIRadialCtlMgr() {
    // A search that ended without a dial leaves no manager and no running search, so the next load
    // tries again.
    if (radial && (radial->manager || radial->isSearching)) return;
    constexpr const wchar_t* dialClass =
        L"SOFTWARE\\Microsoft\\WindowsRuntime\\ActivatableClassId\\Windows.UI.Input.RadialController";
    HKEY key = nullptr;
    // Tests only whether the key exists, which avoids loading a library and starting a thread on
    // systems without dials.
    if (RegOpenKeyExW(HKEY_LOCAL_MACHINE, dialClass, 0, KEY_READ, &key) != ERROR_SUCCESS)
        return;  // the system does not support dials
    RegCloseKey(key);
    constexpr GUID dialInterface = {
        0x4FDA88E6, 0x96AD, 0x465B, {0xAF, 0x75, 0x1B, 0x83, 0x55, 0x88, 0x70, 0x02}};
    void* dialControl = nullptr;
    GetDataContext()
        ->GetDataSourceInterface(L"DialControlDS")
        .FindInterfaceByIID(dialInterface, &dialControl);
    if (!radial) radial = std::make_unique<RadialSupport>();
    // The window handle and the interface are fetched here, on the calling thread, and the new
    // thread gets plain values. AfxSafeHwnd gives null if there is no frame window.
    radial->Search(AfxSafeHwnd(GetFrameWnd()), dialControl);
}

// Waits for a running search, since the destructor of RadialSupport joins its thread.
void WCmnUI_FrameWrkMgr::ReleaseIRadialCtlMgr() { radial.reset(); }

// Messages of the host's frame

int WCmnUI_FrameWrkMgr::_FrmWkHandleWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT*) {
    constexpr UINT sessionChange = 689;
    // Only listens: the function returns 0 for each message and leaves the LRESULT untouched, so
    // no message is reported as handled.
    if (message == WM_SYSCOLORCHANGE || message == WM_DISPLAYCHANGE) {  // closes the tooltip
        TMSCTL_OnSysColorChange();
    } else if (message == WM_SETTINGCHANGE) {
        TMSCTL_OnSettingChange(wParam, lParam);
        IAppEventBroadcaster::Announce(L"SystemSettingsChange");
    } else if (message == sessionChange) {
        IAppEventBroadcaster::Announce(L"OnWindowsTerminalServerSesssionChange");
    }
    return 0;
}

LRESULT WCmnUI_FrameWrkMgr::OnNotifyApp(WPARAM code, LPARAM) {
    constexpr WPARAM exportWorkspace = 18, importWorkspace = 19;
    if (code == exportWorkspace)
        Framework::Internal::Customize().ShowExportWorkspaceDialog(GetDataContext());
    else if (code == importWorkspace)
        Framework::Internal::Customize().ShowImportWorkspaceDialog(GetDataContext());
    else
        return 0;
    return 1;
}
