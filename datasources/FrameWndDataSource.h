#pragma once

#include <unordered_map>
#include <vector>

#include "core/AppEventListener.h"
#include "platform/bindery/data-source.h"
#include "platform/glazier/images.h"
#include "uiconfig/XmlContainer.h"

class IRecentFilesList;
namespace Framework::Internal {
class IViewContainer;
}

// Provides the menus that every frame has: help, windows, recent files, the suite's other applications, and
// the application menu of desktops that have one.
class FrameWndDataSource : public DataSource<FrameWndDataSource>, public AppEventListener {
public:
    using Str = TmsStringT<wchar_t>;

    FrameWndDataSource();
    void FillDataSourceMap();

    void InvalidateRecentFiles();  // to be called after every change of the list

    // AppEventListener
    void InitEventMap() override;

private:
    // Events
    void OnActiveViewChange();
    void OnNewWindowCreated();

    // Commands
    void OnHelpIndex();
    void OnHelp();
    void OnContextHelp();
    void OnAppLaunchClick();
    void OnRecentFileListClear();
    template <auto command>
    void RunApplicationMenu();
    void OnHideOtherApps();
    void OnShowAllApps();

    // Properties for menus. A click on a menu item writes the item's number or name to a property such as
    // `OnRecentFileItemClick`.
    WXmlNode GetWindowListItems();
    unsigned GetNoNumber() { return 0; }
    void OnPHMenuItemClick(unsigned command);
    void OnWindowListItemClick(unsigned index);
    void OnRecentFileItemClick(unsigned index);
    void OnInvokeOleMenuCommand(unsigned command);
    WXmlNode GetSelectedApp() { return selectedApp; }
    void SetSelectedApp(const WXmlNode& app);
    WXmlNode GetRecentFilesList();
    int GetEnableRecentFileListClear();
    int GetHasMultipleTabs();
    WXmlNode GetAppLaunchItems() { return launcherList; }
    Str GetNoText() { return {}; }
    void LaunchApplication(const Str& name);
    Framework::ImageList GetAppLaunchImageList() { return launcherImages; }
    WXmlNode GetGetMoreButtonItem() { return getMoreItem; }
    WXmlNode GetGlintraeButtonItem() { return companionItem; }
    int GetIsGlintraeButtonItem() { return companionPresent; }
    int GetShowAllEnabled() { return showAllEnabled; }
    void SetShowAllEnabled(int enabled);
    int GetHideAppEnabled() { return hideAppEnabled; }
    void SetHideAppEnabled(int enabled);
    int GetHideOtherAppsEnabled() { return hideOtherAppsEnabled; }
    void SetHideOtherAppsEnabled(int enabled);
    Str GetHideAppTitle();
    Str GetAboutTitle();
    Str GetQuitTitle();
    Str GetApplicationName();

    // Building the lists of the menus
    XmlContainer NewList() { return XmlContainer(document.CreateNode(L"placeholderData")); }
    std::vector<Framework::Internal::IViewContainer*> GetDocumentViews();
    void BuildWindowList();
    void BuildRecentFiles();
    void BuildLauncherList();
    void AddLauncherEntry(const Str& name, const Str& path);
    XmlContainer BuildFixedItem(const wchar_t* guid, const wchar_t* icon, const wchar_t* type);
    IRecentFilesList* FindRecentFiles();
    void SetFlag(int& flag, int value, const wchar_t* property);

    WXmlDoc document;
    XmlContainer windowList;
    XmlContainer launcherList;
    XmlContainer getMoreItem;
    XmlContainer recentFiles;  // invalid: has to be built
    XmlContainer companionItem;
    WXmlNode selectedApp;
    Framework::ImageList launcherImages{new Framework::ImageListBase};
    std::unordered_map<Str, Str> launchTable;  // executables by the name of the application
    std::vector<Str> windowIds;                // of the windows in `windowList`, in the same order
    int companionPresent = 0;
    int showAllEnabled = 0;
    int hideAppEnabled = 1;
    int hideOtherAppsEnabled = 1;
};
