#pragma once

#include <memory>

#include "binding/BaseBind.h"
#include "binding/IDataContext.h"
#include "containers/BasePopupDialogOwner.h"
#include "core/AppEventListener.h"
#include "uiconfig/XmlContainer.h"

class WUserInterfaceMgr;
class WViewHost;

// Owns the list in which the user opens and closes the dockers of a host.
class WViewAddRemovePopupOwner : public WBasePopupDialogOwner {
public:
    explicit WViewAddRemovePopupOwner(IUserInterfaceMgr* manager) { uiManager = manager; }

    IDataContext* PopupGetDataContext() override { return context; }
    Framework::LayoutProperties PopupGetLayoutProperties() override;
    // Opening a docker activates a page, which closes the ordinary pop-ups.
    CloseUpCriteria PopupGetCloseUpCriteria() override { return CloseWithHosts; }

    IDataContext* context = nullptr;
};

// Behind two pop-ups of view hosts: the list of dockers to open or close, and the list of tabs that do not
// fit.
class ViewHostDS : public DataSource<ViewHostDS>, public AppEventListener {
public:
    using Str = TmsStringT<wchar_t>;

    ViewHostDS();

    void FillDataSourceMap();
    static ViewHostDS* Find(IDataContext* context);  // null: there is none

    // The list of the panels in a menu. A second call closes it again.
    void ShowAddRemovePopup(const Str& bar, const Str& host, const Framework::PEHandle& owner,
                            const CRect& launchSite, IPopupDialogOwner::LaunchDirection direction);
    void SetTabList(const std::vector<Str>& captions, const Str& activeCaption, WViewHost* host);

private:
    void ShowPanels(const Str& bar, WCmnUI_Guid host, CPoint button);  // "ShowPanels:GUID of the menu"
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
    TmsUtils::Weak<WViewHost> viewHost;  // whose tabs are listed
    Str hostId;
    Str barId;
    std::vector<Str> openBars;  // whose menus are being read
    std::unique_ptr<WViewAddRemovePopupOwner> popupOwner;
};
