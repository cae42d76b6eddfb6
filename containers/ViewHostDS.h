#pragma once

#include <memory>

#include "binding/BaseBind.h"
#include "binding/IDataContext.h"
#include "containers/BasePopupDialogOwner.h"
#include "core/AppEventListener.h"
#include "uiconfig/XmlContainer.h"

class WUserInterfaceMgr;
class WViewHost;

// The owner of the list in which the user opens and closes the panels of a host.
class WViewAddRemovePopupOwner : public WBasePopupDialogOwner {
public:
    explicit WViewAddRemovePopupOwner(IUserInterfaceMgr* manager) { uiManager = manager; }

    IDataContext* PopupGetDataContext() override { return context; }
    Framework::LayoutProperties PopupGetLayoutProperties() override;
    // Keeps the list open after the user has opened a panel with it, so that the user can open more panels.
    // Otherwise the list would close when the panel becomes active.
    CloseUpCriteria PopupGetCloseUpCriteria() override { return CloseWithHosts; }

    IDataContext* context = nullptr;
};

// The data of two pop-ups of view hosts: the list of panels that can be opened and closed, and the list of
// tabs.
class ViewHostDS : public DataSource<ViewHostDS>, public AppEventListener {
public:
    using Str = TmsStringT<wchar_t>;

    ViewHostDS();

    void FillDataSourceMap();
    static ViewHostDS* Find(IDataContext* context);  // null: the context has no such data source

    // Opens a pop-up with the panels that the menu `bar` contains, or closes it if it is open.
    void ShowAddRemovePopup(const Str& bar, const Str& host, const Framework::PEHandle& owner,
                            const CRect& launchSite, IPopupDialogOwner::LaunchDirection direction);
    void SetTabList(const std::vector<Str>& captions, const Str& activeCaption, WViewHost* host);

private:
    // The `onAddButton` of a panel host binds to this method, as "ShowPanels:GUID of the menu".
    void ShowPanels(const Str& bar, WCmnUI_Guid host, CPoint button);
    WXmlNode GetActiveDockerList() { return tabList.Clone(true); }
    int GetActiveDockerPos() { return activePosition; }
    void SetActiveDockerPos(int position);
    WXmlNode GetUIItemsList();
    WXmlNode GetCheckedUIItemsList();
    void SetCheckedUIItemsList(const WXmlNode& checkedItems);
    WXmlNode GetItemColumns();
    void DockerListHidden();

    void BuildDockerList();
    void AddMenu(const Str& bar, int indent);
    void AddDefinition(const WXmlNode& item, int indent);
    void CheckItem(const Str& guid, bool check);
    Framework::IBaseBind* FindBind(const Str& guid, const wchar_t* name);
    bool ReadsNonZero(Framework::IBaseBind* bind);
    WUserInterfaceMgr* GetUIManager();

    WXmlDoc document;
    WXmlNode tabList;
    XmlContainer checked;
    XmlContainer dockers;
    XmlContainer columns;
    int activePosition = 0;
    TmsUtils::Weak<WViewHost> viewHost;  // the view host whose tabs are listed
    Str hostId;
    Str barId;
    std::vector<Str> openBars;  // the menus that AddMenu is reading, to detect a menu that contains itself
    std::unique_ptr<WViewAddRemovePopupOwner> popupOwner;
};
