#include "datasources/FrameWndDataSource.h"

#include <algorithm>

#include "binding/IDataContext.h"
#include "containers/IViewContainer.h"
#include "containers/IViewHost.h"
#include "core/IFrameWrkMgr.h"
#include "core/IRecentFilesList.h"
#include "core/PlatformCreators.h"
#include "frames/UserInterfaceMgr.h"
#include "items/KnownGuids.h"
#include "items/UIItemCmdUpdate.h"
#include "platform/bindery/provider.h"
#include "platform/drawing/text.h"
#include "platform/host.h"
#include "platform/kernel/shell.h"
#include "platform/mfc/window.h"
#include "platform/resources.h"
#include "platform/utils/services.h"

using Framework::Resources;
using Framework::Internal::IViewContainer;
using Framework::UI::Experimental::IPlatformApplicationMenu;
using Str = TmsStringT<wchar_t>;

namespace {

DataSourceFactory<FrameWndDataSource> frameWndDataSourceFactory(L"frame");

constexpr wchar_t launcherKey[] = L"HKEY_LOCAL_MACHINE\\SOFTWARE\\Tamso\\AppLauncher";
constexpr unsigned maxLauncherEntries = 30;
constexpr wchar_t companion[] = L"Tamso Glintrae HDR";
constexpr wchar_t companionCaption[] = L"61472c75-af80-43af-ade5-a28f642b641e";
constexpr wchar_t companionIcon[] = L"4f20e7a6-a51d-3987-454c-0a5af5221bfe";
constexpr wchar_t getMore[] = L"21fbcbb4-227f-43b6-aa3e-82f2b5dcabfd";
constexpr wchar_t windowCategory[] = L"92fa5ba8-178b-43fc-980f-2310049caea5";
constexpr int noWindows = 0xFF00, noRecentFiles = 0xE110;  // ids of texts, see LegacyCaption
constexpr unsigned firstOleVerb = 0xE210, lastOleVerb = 0xE21F;
constexpr int mnemonics = 9;
constexpr int longestPath = 600;  // in pixels at 96 dpi

std::unique_ptr<IPlatformApplicationMenu> MakeApplicationMenu() {
    const auto& create = Framework::UI::Experimental::GetPlatformElementCreators().applicationMenu;
    return create ? create() : nullptr;
}

Str LegacyCaption(int number) {
    Str caption;
    Framework::TextParser::GetCaptionText(
        Resources::GetLegacyString(Resources::GetLegacyGuid(L"TmsFrmWk", number)), caption);
    return caption;
}

void SetText(const WXmlNode& node, const wchar_t* attribute, const Str& text) {
    node.Attribute(attribute).SetString(text);
}

// Adds a disabled entry with a text, for instance that there are no files.
WXmlNode AddStatusText(const XmlContainer& list, const Str& text) {
    const WXmlNode item = list.GetNode().CreateChild(L"itemData");
    SetText(item, L"@type", L"statusText");
    SetText(item, L"@enable", L"false");
    SetText(item, L"@text", text);
    return item;
}

Str IdOf(IViewContainer& view) {
    Str id;
    if (auto* const item = view.GetAbstractDockItem()) item->GetGuid(id);
    return id;
}

// The caller destroys the icon. Null: the file has none.
HICON LoadFileIcon(const Str& path) {
    HICON icon = nullptr;
    if (ExtractIconExW(path, 0, nullptr, &icon, 1) > 0 && icon) return icon;
    icon = ExtractIconW(nullptr, path, 0);
    if (reinterpret_cast<uintptr_t>(icon) > 1) return icon;
    SHFILEINFOW info;
    return SHGetFileInfoW(path, 0, &info, sizeof(info), SHGFI_ICON) ? info.hIcon : nullptr;
}

}  // namespace

FrameWndDataSource::FrameWndDataSource() {
    document.LoadFromString(L"<FrameWndDataSource/>");
    BuildLauncherList();
    getMoreItem = BuildFixedItem(getMore, getMore, nullptr);
    companionItem = BuildFixedItem(companionCaption, companionIcon, L"button");
}

void FrameWndDataSource::FillDataSourceMap() {
    using Self = FrameWndDataSource;
    using Menu = IPlatformApplicationMenu;
    RegisterMethod<&Self::OnHelpIndex>(L"OnHelpIndex");
    RegisterMethod<&Self::OnHelp>(L"OnHelp");
    RegisterMethod<&Self::OnContextHelp>(L"OnContextHelp");
    RegisterMethod<&Self::OnAppLaunchClick>(L"OnAppLaunchClick");
    RegisterMethod<&Self::OnRecentFileListClear>(L"OnRecentFileListClear");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::ShowPreviousTab>>(L"OnShowPreviousTab");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::ShowNextTab>>(L"OnShowNextTab");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::Hide>>(L"OnHideApp");
    RegisterMethod<&Self::OnHideOtherApps>(L"OnHideOtherApps");
    RegisterMethod<&Self::OnShowAllApps>(L"OnShowAllApps");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::Minimize>>(L"OnMinimizeApp");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::ToggleFullScreen>>(L"OnToggleFullScreen");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::ToggleToolbar>>(L"OnToggleNativeToolbarShown");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::CustomizeToolbar>>(
        L"OnRunNativeToolbarCustomizationPalette");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::Zoom>>(L"OnZoomApp");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::ArrangeInFront>>(L"OnArrangeInFront");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::MoveTabToNewWindow>>(L"OnMoveTabToNewWindow");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::MergeAllWindows>>(L"OnMergeAllWindows");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::ToggleTabBar>>(L"OnToggleTabBar");
    RegisterMethod<&Self::RunApplicationMenu<&Menu::ToggleTabOverview>>(L"OnToggleTabBarOverview");

    RegisterXmlNodeProperty<&Self::GetWindowListItems>(L"WindowListItems");
    RegisterUIntProperty<&Self::GetNoNumber, &Self::OnPHMenuItemClick>(L"OnPHMenuItemClick");
    RegisterUIntProperty<&Self::GetNoNumber, &Self::OnWindowListItemClick>(L"OnWindowListItemClick");
    RegisterUIntProperty<&Self::GetNoNumber, &Self::OnRecentFileItemClick>(L"OnRecentFileItemClick");
    RegisterUIntProperty<&Self::GetNoNumber, &Self::OnInvokeOleMenuCommand>(L"OnInvokeOleMenuCommand");
    RegisterXmlNodeProperty<&Self::GetSelectedApp, &Self::SetSelectedApp>(L"SelectedApp");
    RegisterXmlNodeProperty<&Self::GetRecentFilesList>(L"RecentFilesList");
    RegisterIntProperty<&Self::GetEnableRecentFileListClear>(L"EnableRecentFileListClear");
    RegisterIntProperty<&Self::GetHasMultipleTabs>(L"HasMultipleTabs");
    RegisterIntProperty<&Self::GetHasMultipleTabs>(L"HasMultipleWindows");
    RegisterXmlNodeProperty<&Self::GetAppLaunchItems>(L"AppLaunchItems");
    RegisterStringProperty<&Self::GetNoText, &Self::LaunchApplication>(L"OnAppLaunchItemClick");
    RegisterProperty<&Self::GetAppLaunchImageList>(L"AppLaunchImageList");
    RegisterXmlNodeProperty<&Self::GetGetMoreButtonItem>(L"GetMoreButtonItem");
    RegisterXmlNodeProperty<&Self::GetGlintraeButtonItem>(L"GlintraeButtonItem");
    RegisterIntProperty<&Self::GetIsGlintraeButtonItem>(L"IsGlintraeButtonItem");
    RegisterIntProperty<&Self::GetShowAllEnabled, &Self::SetShowAllEnabled>(L"AppMenuShowAllEnabled");
    RegisterIntProperty<&Self::GetHideAppEnabled, &Self::SetHideAppEnabled>(L"AppMenuHideAppEnabled");
    RegisterIntProperty<&Self::GetHideOtherAppsEnabled, &Self::SetHideOtherAppsEnabled>(
        L"AppMenuHideOtherAppsEnabled");
    RegisterStringProperty<&Self::GetHideAppTitle>(L"AppMenuHideAppMenuItemTitle");
    RegisterStringProperty<&Self::GetAboutTitle>(L"AppMenuHelpAppMenuItemTitle");
    RegisterStringProperty<&Self::GetQuitTitle>(L"AppMenuQuitAppMenuItemTitle");
    RegisterStringProperty<&Self::GetApplicationName>(L"AppMenuTitle");
}

void FrameWndDataSource::InitEventMap() {
    if (!BeginEventMap()) return;
    Listen<&FrameWndDataSource::OnActiveViewChange>(L"ActiveViewChange", this);
    Listen<&FrameWndDataSource::OnNewWindowCreated>(L"NewWindowCreated", this);
}

void FrameWndDataSource::OnActiveViewChange() {
    UpdateListeners(L"WindowListItems,HasMultipleTabs,HasMultipleWindows");
    InvalidateRecentFiles();
}

void FrameWndDataSource::OnNewWindowCreated() {
    BuildWindowList();
    UpdateListeners(L"HasMultipleTabs,HasMultipleWindows");
}

// Help

void FrameWndDataSource::OnHelpIndex() { IAppEventBroadcaster::Announce(L"OnHelp", int{ID_HELP_INDEX}); }
void FrameWndDataSource::OnHelp() { IAppEventBroadcaster::Announce(L"OnHelp", int{ID_HELP}); }
void FrameWndDataSource::OnContextHelp() { IAppEventBroadcaster::Announce(L"OnHelp", int{ID_CONTEXT_HELP}); }

// The application's menu

template <auto command>
void FrameWndDataSource::RunApplicationMenu() {
    if (const auto menu = MakeApplicationMenu()) (*menu.*command)();
}

void FrameWndDataSource::OnHideOtherApps() {
    const auto menu = MakeApplicationMenu();
    if (!menu) return;
    menu->HideOthers();
    SetShowAllEnabled(1);
    SetHideAppEnabled(0);
    SetHideOtherAppsEnabled(0);
}

void FrameWndDataSource::OnShowAllApps() {
    const auto menu = MakeApplicationMenu();
    if (!menu) return;
    menu->ShowAll();
    SetShowAllEnabled(0);
    SetHideAppEnabled(1);
    SetHideOtherAppsEnabled(1);
}

void FrameWndDataSource::SetFlag(int& flag, int value, const wchar_t* property) {
    if (flag == value) return;
    flag = value;
    UpdateListeners(property);
}
void FrameWndDataSource::SetShowAllEnabled(int enabled) {
    SetFlag(showAllEnabled, enabled, L"AppMenuShowAllEnabled");
}
void FrameWndDataSource::SetHideAppEnabled(int enabled) {
    SetFlag(hideAppEnabled, enabled, L"AppMenuHideAppEnabled");
}
void FrameWndDataSource::SetHideOtherAppsEnabled(int enabled) {
    SetFlag(hideOtherAppsEnabled, enabled, L"AppMenuHideOtherAppsEnabled");
}

Str FrameWndDataSource::GetApplicationName() {
    const auto menu = MakeApplicationMenu();
    return menu ? menu->GetApplicationName() : Str();
}
Str FrameWndDataSource::GetHideAppTitle() {
    return Resources::GetCaption(L"tmsfrmwk_macOS_app_menu_hide_app") + L" " + GetApplicationName();
}
Str FrameWndDataSource::GetAboutTitle() {
    return Resources::GetCaption(L"tmsfrmwk_macOS_app_menu_about") + L" " + GetApplicationName();
}
Str FrameWndDataSource::GetQuitTitle() {
    return Resources::GetCaption(L"tmsfrmwk_macOS_app_menu_quit_app") + L" " + GetApplicationName();
}

// Menu commands of the program and of embedded objects

void FrameWndDataSource::OnPHMenuItemClick(unsigned command) {
    ITamsoCmn_App* const app = TmsComponent::GetAppInterface();
    CWnd* const window = app && static_cast<int>(command) >= 1 ? app->GetMainWnd() : nullptr;
    if (window) window->PostMessage(WM_COMMAND, MAKEWPARAM(LOWORD(command), CN_FROMITEM), 0);
}

void FrameWndDataSource::OnInvokeOleMenuCommand(unsigned command) {
    if (command < firstOleVerb || command > lastOleVerb) return;
    ITamsoCmn_App* const app = TmsComponent::GetAppInterface();
    if (IOleCommandHandler* const handler = app ? app->GetOleCommandHandler() : nullptr)
        handler->InvokeOleMenuCommand(command);
}

// Open windows

std::vector<IViewContainer*> FrameWndDataSource::GetDocumentViews() {
    std::vector<IViewContainer*> views;
    IDataContext* const context = GetDataContext();
    auto* const manager = UIMgrOf(context);
    if (!manager) return views;
    for (Framework::Internal::IViewHost* host : manager->GetViewHosts()) {
        if (!host->GetCategory().Contains(L"document")) continue;
        for (int i = 0; i < host->ViewCount(); ++i)
            if (IViewContainer* const view = host->GetViewContainerAt(i)) views.push_back(view);
    }
    return views;
}

int FrameWndDataSource::GetHasMultipleTabs() { return GetDocumentViews().size() > 1; }

WXmlNode FrameWndDataSource::GetWindowListItems() {
    BuildWindowList();
    return windowList;
}

void FrameWndDataSource::BuildWindowList() {
    windowIds.clear();
    windowList = NewList();
    const std::vector<IViewContainer*> views = GetDocumentViews();
    if (views.empty()) {
        const Str text = LegacyCaption(noWindows);
        SetText(AddStatusText(windowList, text), L"@caption", text);
        return;
    }

    const WFrameWindow* const frame = UIMgrOf(GetDataContext())->GetMainFrame();
    const Str activeId = frame ? frame->GetActiveViewId() : Str();
    for (IViewContainer* view : views) {
        const Str id = IdOf(*view), caption = view->GetCaption();
        const bool isActive = frame && EqualsNoCase(id, activeId);
        const WXmlNode item = windowList.GetNode().CreateChild(L"itemData");
        item.Attribute(L"@placeholderCommandID").SetInt(static_cast<int>(windowIds.size()));
        SetText(item, L"@type", L"checkButton");
        item.Attribute(L"@check").SetBool(isActive);
        item.Attribute(L"@radio").SetBool(isActive);
        for (const wchar_t* attribute : {L"@text", L"@caption", L"@tooltip"})
            SetText(item, attribute, caption);
        SetText(item, L"@dynamicCategory", windowCategory);
        windowIds.push_back(id);
    }
}

void FrameWndDataSource::OnWindowListItemClick(unsigned index) {
    IDataContext* const context = GetDataContext();
    IUserInterfaceMgr* const manager = context ? context->GetUIMgr() : nullptr;
    if (manager && index < windowIds.size()) manager->ActivateView(WCmnUI_Guid(windowIds[index]), nullptr);
}

// Recent files

IRecentFilesList* FrameWndDataSource::FindRecentFiles() {
    IDataContext* const context = GetDataContext();
    ICmnUI_FrameWrkMgr* const manager = context ? context->GetFrameworkManager() : nullptr;
    return manager ? manager->GetRecentFileList() : nullptr;
}

void FrameWndDataSource::InvalidateRecentFiles() {
    recentFiles = XmlContainer();
    UpdateListeners(L"RecentFilesList,EnableRecentFileListClear");
}

WXmlNode FrameWndDataSource::GetRecentFilesList() {
    if (!recentFiles.IsValid()) BuildRecentFiles();
    return recentFiles;
}

void FrameWndDataSource::BuildRecentFiles() {
    recentFiles = NewList();
    IRecentFilesList* const files = FindRecentFiles();
    if (!files) return;
    const int count = files->GetCount();
    if (count == 0) {
        AddStatusText(recentFiles, LegacyCaption(noRecentFiles));
        return;
    }
    for (int i = 0; i < count; ++i) {
        // Shortens long paths, which would make the menu too wide, but keeps the file's name if it fits.
        const Str path = ToMenuText(TmsDrawing::ShortenText(
            static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)), files->GetFileName(i).AsView(), longestPath,
            TmsDrawing::Ellipsis::BeforeName));
        const WXmlNode item = recentFiles.GetNode().CreateChild(L"itemData");
        SetText(item, L"@enable", L"true");
        SetText(item, L"@text", i < mnemonics ? Str::Format(L"&%d ", i + 1) + path : path);
        item.Attribute(L"@placeholderCommandID").SetInt(i);
    }
    recentFiles.CreateItem(L"", kSeparatorItem, L"statusText");
    recentFiles.CreateItem(L"", L"6cce5c0d-b383-4923-9d54-6cfccbd08034", L"statusText");
}

int FrameWndDataSource::GetEnableRecentFileListClear() {
    IRecentFilesList* const files = FindRecentFiles();
    return files && files->GetCount() > 0;
}

void FrameWndDataSource::OnRecentFileItemClick(unsigned index) {
    IRecentFilesList* const files = FindRecentFiles();
    if (files && index < static_cast<unsigned>(files->GetCount()))
        IAppEventBroadcaster::Announce(L"OpenRecentFile", files->GetFileName(static_cast<int>(index)));
}

void FrameWndDataSource::OnRecentFileListClear() {
    IRecentFilesList* const files = FindRecentFiles();
    if (!files) return;
    files->RemoveAll();
    InvalidateRecentFiles();
}

// The suite's other applications

void FrameWndDataSource::BuildLauncherList() {
    launcherList = NewList();
    const WUTLRegistry key{launcherKey};
    std::vector<Str> names;
    Str name;
    while (names.size() < maxLauncherEntries && key.GetValueName(static_cast<unsigned>(names.size()), name))
        names.push_back(name);
    std::sort(names.begin(), names.end());
    for (const Str& application : names) {
        Str path;
        if (key.GetString(application, path) && SystemIO::File::Exists(path))
            AddLauncherEntry(application, path);
    }
}

void FrameWndDataSource::AddLauncherEntry(const Str& name, const Str& path) {
    if (name.Contains(companion)) companionPresent = 1;
    const Str key = Str::Format(L"%d", static_cast<int>(launchTable.size()));
    const WXmlNode item = launcherList.GetNode().CreateChild(L"itemData");
    SetText(item, L"@enable", L"true");
    SetText(item, L"@text", ToMenuText(name));
    SetText(item, L"@guid", name);
    SetText(item, L"@icon", key);

    const auto image =
        TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(Framework::ImageListBase::CreateNewIcon());
    const HICON icon = LoadFileIcon(path);
    image->SetIconHandle(icon);
    launcherImages->SetItem(key, image.get());
    if (icon) DestroyIcon(icon);
    launchTable[name] = path;
}

void FrameWndDataSource::SetSelectedApp(const WXmlNode& app) {
    if (!app.IsValid()) return;
    selectedApp = app;
    UpdateListeners(L"SelectedApp");
}

void FrameWndDataSource::OnAppLaunchClick() {
    if (selectedApp.IsValid()) LaunchApplication(selectedApp.Attribute(L"@guid").GetString());
}

void FrameWndDataSource::LaunchApplication(const Str& name) {
    const auto found = launchTable.find(name);
    if (found == launchTable.end()) return;
    const Str& path = found->second;
    ShellExecuteW(nullptr, L"open", path, nullptr, SystemIO::Path::GetFolderName(path), SW_SHOWNORMAL);
}

XmlContainer FrameWndDataSource::BuildFixedItem(const wchar_t* guid, const wchar_t* icon,
                                                const wchar_t* type) {
    const XmlContainer list = NewList();
    const WXmlNode item = list.GetNode().CreateChild(L"itemData");
    if (type) SetText(item, L"@type", type);
    SetText(item, L"@enable", L"true");
    SetText(item, L"@text", Resources::GetCaption(guid));
    SetText(item, L"@guid", guid);
    SetText(item, L"@icon", L"guid://" + Str(icon));
    return list;
}
