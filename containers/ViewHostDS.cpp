/*
 * Supplies the data for two pop-ups of a view host: the panels of a menu with their check marks,
 * and the tabs of a host. ShowAddRemovePopup stores the menu, and the panel list is built from the
 * UI configuration when a binding first reads it. Check marks come from the `check` bindings of
 * the items, and a changed selection is compared with the last one so that just the differences
 * are written back. For the tabs, SetTabList pushes the captions in, and a chosen position returns
 * to the host through a weak reference.
 */
#include "containers/ViewHostDS.h"

#include <algorithm>

#include "binding/ActiveViewDataContextDS.h"
#include "binding/BindingTracker.h"
#include "binding/ReadBind.h"
#include "containers/ViewHost.h"
#include "core/DocumentLog.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "frames/UserInterfaceMgr.h"
#include "items/BoundTexts.h"
#include "items/KnownGuids.h"
#include "platform/resources.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

static DataSourceFactory<ViewHostDS> viewHostDS_factory(L"frame");

namespace {

using Str = TmsStringT<wchar_t>;

constexpr const wchar_t* addRemoveDialog = L"798a8920-5de0-4015-8600-f28fba525fdd";

// A selection can arrive as a single `itemData` node or as a container of entries. Both become a
// plain list of GUIDs, so that SetCheckedUIItemsList can compare old and new.
std::vector<Str> GuidsOf(const WXmlNode& list) {
    if (list.GetName() == L"itemData") return {list.Attribute(L"@guidRef").GetString()};
    std::vector<Str> guids;
    for (const WXmlNode& entry : list.GetNodes(L"*"))
        guids.push_back(entry.Attribute(L"@guidRef").GetString());
    return guids;
}

// Ignores case, because the same GUID or menu id may be spelled differently in the configuration
// and in a selection.
bool Contains(const std::vector<Str>& guids, const Str& guid) {
    return std::ranges::any_of(guids, [&](const Str& each) { return EqualsNoCase(each, guid); });
}

WXPath MenuPath(const Str& bar) {
    return WXPath::Format(L"/uiConfig/commandBars/commandBarData[@guid='%s']/menu", bar);
}

}  // namespace

// Scales with the metrics of the owner window, so `ownerWindow` must be set before the pop-up is
// shown, as ShowAddRemovePopup does.
Framework::LayoutProperties WViewAddRemovePopupOwner::PopupGetLayoutProperties() {
    Framework::LayoutProperties properties = WBasePopupDialogOwner::PopupGetLayoutProperties();
    const Glazier::IMetrics& metrics = Glazier::Metrics(PopupGetOwnerWindow().GetWindow());
    properties.preferred = properties.minimum = {metrics.ScaleH(300), metrics.ScaleV(300)};
    return properties;
}

ViewHostDS::ViewHostDS() { document.LoadFromString(L"<ViewHostDS/>"); }

ViewHostDS* ViewHostDS::Find(IDataContext* context) { return Framework::FindDataSource<ViewHostDS>(context); }

void ViewHostDS::FillDataSourceMap() {
    RegisterXmlNodeProperty<&ViewHostDS::GetActiveDockerList>(L"ActiveDockerList");
    RegisterIntProperty<&ViewHostDS::GetActiveDockerPos, &ViewHostDS::SetActiveDockerPos>(L"ActiveDockerPos");
    RegisterXmlNodeProperty<&ViewHostDS::GetUIItemsList>(L"UIItemsList");
    RegisterXmlNodeProperty<&ViewHostDS::GetCheckedUIItemsList, &ViewHostDS::SetCheckedUIItemsList>(
        L"CheckedUIItemsList");
    RegisterXmlNodeProperty<&ViewHostDS::GetItemColumns>(L"ItemColumns");
    RegisterMethod<&ViewHostDS::DockerListHidden>(L"DockerListHidden");
    RegisterMethod<&ViewHostDS::ShowPanels>(L"ShowPanels");
    // Until this has run there is no owner, and ShowAddRemovePopup does nothing.
    popupOwner = std::make_unique<WViewAddRemovePopupOwner>(GetUIManager());
}

WUserInterfaceMgr* ViewHostDS::GetUIManager() { return UIMgrOf(GetDataContext()); }

// The list of dockers

void ViewHostDS::ShowAddRemovePopup(const Str& bar, const Str& host, const Framework::PEHandle& owner,
                                    const CRect& launchSite, IPopupDialogOwner::LaunchDirection direction) {
    WUserInterfaceMgr* manager = GetUIManager();
    if (!manager || !popupOwner) return;
    const WCmnUI_Guid dialog(addRemoveDialog);
    // A second request while the list is open closes it, so one button can serve for both. This
    // returns before the stored menu and the alias are changed.
    if (manager->IsFrameOpen(addRemoveDialog, GetDataContext()))
        return manager->CloseDialog(dialog, IUserInterfaceMgr::CloseAtOnce, GetDataContext());
    barId = bar;
    hostId = host;
    manager->SetViewAlias(L"view+docker", host);  // panels chosen in this pop-up will open in `host`
    // The owner object is reused for each launch, so these fields must be set again before
    // ShowPopupDialog. It gets a raw pointer, and this data source keeps the ownership.
    popupOwner->uiManager = manager;
    popupOwner->ownerWindow = owner;
    popupOwner->launchSiteRect = launchSite;
    popupOwner->launchDirection = direction;
    popupOwner->context = GetDataContext();
    manager->ShowPopupDialog(dialog, popupOwner.get(), true, true);
}

void ViewHostDS::ShowPanels(const Str& bar, WCmnUI_Guid host, CPoint button) {
    WCmnUI_FrameWorkMgrPriv* const priv = PrivOf(GetDataContext()->GetFrameworkManager());
    // Without this test, a wrong menu GUID in a binding would just show an empty list. The test
    // needs the configuration, so it is skipped if there is no private manager.
    if (priv && !priv->GetAppUIConfig().GetDoc().GetRootNode().DoesNodeExist(MenuPath(bar)))
        return Framework::LogDocumentFault(L"ViewHostDS.ShowPanels", L"there is no menu \"" + bar + L"\"");
    constexpr CSize buttonSize(20, 20);
    CWnd* const frame = GetDataContext()->GetFrameworkManager()->GetFrameWnd();
    // `button` is the top left corner of the launch site. For (100, 50), the rectangle is 100, 50,
    // 120, 70.
    ShowAddRemovePopup(bar, host.GetString(), Framework::PEHandle(AfxSafeHwnd(frame)),
                       CRect(button, buttonSize), IPopupDialogOwner::LeftAtTop);
}

// Undoes what ShowAddRemovePopup has set up: without the reset of the alias, panels opened later
// by other means would still be directed to the last host.
void ViewHostDS::DockerListHidden() {
    if (WUserInterfaceMgr* manager = GetUIManager()) manager->SetViewAlias(L"view+docker", Str());
    if (popupOwner) popupOwner->ownerWindow = {};
}

// Returns null if the context, the item or the binding cannot be found. Callers rely on this and
// pass the result on without a test of their own.
Framework::IBaseBind* ViewHostDS::FindBind(const Str& guid, const wchar_t* name) {
    IDataContext* context = GetDataContext();
    WCmnUI_GlobalItemProperties* properties = nullptr;
    if (!context || !context->GetGIPMgr() ||
        !context->GetGIPMgr()->FindItemProperties(WCmnUI_Guid(guid), properties, true))
        return nullptr;
    return properties ? properties->GetBind(name) : nullptr;
}

// A null binding, or one that is not for integers, fails the cast and counts as zero. The same
// holds if the read leaves `value` untouched.
bool ViewHostDS::ReadsNonZero(Framework::IBaseBind* bind) {
    auto* data = dynamic_cast<Framework::IDataBind<int>*>(bind);
    int value = 0;
    if (data) Framework::CallAndLogFault(data->Describe(), [&] { data->Read(value); });
    return value != 0;
}

// Adds one item of a menu to `dockers`, or nothing if the item is no panel that can be switched. A
// flyout gets no entry of its own. Its items are added in its place, one level deeper: 0 for the
// items of the menu itself, 1 for those of a flyout in it, 2 for a flyout in that one.
void ViewHostDS::AddDefinition(const WXmlNode& item, int indent) {
    if (EqualsNoCase(item.Attribute(L"@type").GetString(), L"flyout"))
        return AddMenu(item.Attribute(L"@flyoutBarRef").GetString(), indent + 1);
    const Str guid = item.Attribute(L"@guid").GetString();
    IDataContext* context = GetDataContext();
    WCmnUI_GlobalItemProperties* properties = nullptr;
    if (!context || !context->GetGIPMgr()->FindItemProperties(WCmnUI_Guid(guid), properties, true) ||
        !properties)
        return;
    if (EqualsNoCase(guid, kSeparatorItem)) {
        // Items between two separators may have been left out, which would put the separators side
        // by side. A separator is therefore dropped if the last entry is one already.
        const XmlItem last(dockers.GetNode().GetNode(L"*[last()]"));
        if (last.IsValid() && EqualsNoCase(last.GetNode().Attribute(L"@guidRef").GetString(), kSeparatorItem))
            return;
    } else {
        // An item needs a `check` binding to be listed, since the list has nothing else to read or
        // write. An item without a `visible` binding counts as visible, and one whose binding
        // reads zero is left out.
        Framework::IBaseBind* visible = properties->GetBind(L"visible");
        if (!properties->GetBind(L"check") || (visible && !ReadsNonZero(visible))) return;
    }
    // A bound caption may not have been read yet, for instance if the menu was never open.
    if (properties->GetCaption().IsEmpty()) ReadBoundTexts(*properties);
    const WXmlNode entry =
        dockers.CreateItem(StripMenuText(properties->GetCaption()), guid, L"statusText").GetNode();
    // This attribute identifies the entry from here on: GuidsOf, GetCheckedUIItemsList and the
    // separator test above all read it.
    entry.Attribute(L"@guidRef").SetString(guid);
    entry.Attribute(L"@icon").SetString(properties->GetIcon());
    entry.Attribute(L"@indentLevel").SetInt(indent);
}

// Calls itself through AddDefinition for flyouts. `openBars` holds the path of menus down to the
// current one, not all menus read so far. If A contains B and B contains A, the inner A is
// skipped, but a menu that occurs twice side by side is read twice.
void ViewHostDS::AddMenu(const Str& bar, int indent) {
    IDataContext* context = GetDataContext();
    WCmnUI_FrameWorkMgrPriv* priv = context ? PrivOf(context->GetFrameworkManager()) : nullptr;
    if (!priv || Contains(openBars, bar)) return;  // a menu inside itself would be read without end
    openBars.push_back(bar);
    const WXmlNode root = priv->GetAppUIConfig().GetDoc().GetRootNode();
    for (const WXmlNode& child : root.GetNode(MenuPath(bar)).GetNodes(L"*")) {
        const Str guid = child.Attribute(L"@guidRef").GetString();
        const WXmlNode item = root.GetNode(WXPath::Format(L"/uiConfig/items/itemData[@guid='%s']", guid));
        // A menu may refer to an item that has no definition, and such a reference is passed over.
        if (item.IsValid()) AddDefinition(item, indent);
    }
    // Must be reached for each menu that was pushed, or later references to that menu would be
    // taken for a cycle.
    openBars.pop_back();
}

void ViewHostDS::BuildDockerList() {
    if (dockers.IsValid()) return;
    document.LoadFromString(L"<ViewHostDS/>");
    checked = XmlContainer(document.CreateNode(L"container"));
    dockers = XmlContainer(document.CreateNode(L"list"));
    AddMenu(barId, 0);
}

WXmlNode ViewHostDS::GetUIItemsList() {
    BuildDockerList();
    return dockers;
}

// Reads the bindings anew on each call, because panels can also be opened and closed elsewhere.
// The result is kept in `checked` as the state against which SetCheckedUIItemsList compares.
WXmlNode ViewHostDS::GetCheckedUIItemsList() {
    BuildDockerList();
    checked = XmlContainer(document.CreateNode(L"container"));
    for (const WXmlNode& entry : dockers.GetNode().GetNodes(L"*")) {
        const Str guid = entry.Attribute(L"@guidRef").GetString();
        // Grafts a clone, so that the entry itself stays in `dockers`.
        if (!EqualsNoCase(guid, kSeparatorItem) && ReadsNonZero(FindBind(guid, L"check")))
            checked.GetNode().Graft(entry.Clone(true));
    }
    return checked.GetNode().Clone(true);
}

// Does nothing for an item without an integer `check` binding. The binding is loaded into the
// tracker before the write, and the new value is reported after it.
void ViewHostDS::CheckItem(const Str& guid, bool check) {
    auto* bind = dynamic_cast<Framework::IDataBind<int>*>(FindBind(guid, L"check"));
    if (!bind) return;
    BindingTracker tracker;
    tracker.Enable(true);
    tracker.SetActivityProperty(L"control", L"listBox.check");
    tracker.LoadActivity(*bind);
    bind->Write(check);
    tracker.TrackSetValue(check);
}

// Writes to a binding only where the selection differs. If A and B were checked and the new
// selection is B and C, then C is set, A is cleared and B is not touched, so its panel is not
// opened again.
void ViewHostDS::SetCheckedUIItemsList(const WXmlNode& checkedItems) {
    const std::vector<Str> before = GuidsOf(checked), after = GuidsOf(checkedItems);
    const WXmlNode copy = checkedItems.Clone(true);
    // Must be read before the first write, because opening a panel changes the focus.
    const HWND list = ::GetFocus();
    for (const Str& guid : after)
        if (!Contains(before, guid)) CheckItem(guid, true);
    for (const Str& guid : before)
        if (!Contains(after, guid)) CheckItem(guid, false);
    checked = XmlContainer(copy);
    if (::IsWindow(list))
        ::SetFocus(list);  // a panel that opens takes the focus, but the user is still in the list
}

// The list has a single column, which shows the `@text` attribute. The node is created once and
// then reused.
WXmlNode ViewHostDS::GetItemColumns() {
    if (!columns.IsValid()) {
        columns = XmlContainer(document.CreateNode(L"container"));
        columns.CreateItem().GetNode().Attribute(L"@xpath").SetString(L"@text");
    }
    return columns;
}

// The list of tabs

void ViewHostDS::SetTabList(const std::vector<Str>& captions, const Str& activeCaption, WViewHost* host) {
    if (!GetFrameworkManager()) return;
    // The host may be destroyed while this data source lives on, so only a weak reference is kept,
    // and SetActiveDockerPos locks it before use.
    viewHost = TmsUtils::GetWeak(host);
    tabList = document.CreateNode(L"placeholderData");
    int position = 0;
    for (const Str& caption : captions) {
        const WXmlNode entry = tabList.CreateChild(L"itemData");
        entry.Attribute(L"@type").SetString(L"checkButton");
        entry.Attribute(L"@check").SetBool(caption == activeCaption);
        entry.Attribute(L"@text").SetString(ToMenuText(caption));
        // Numbers the tabs from 0 in the order of `captions`. With captions A, B, C and B active,
        // the second entry is checked and has the number 1.
        entry.Attribute(L"@placeholderCommandID").SetInt(position++);
    }
    // Comes last, because listeners may read the list at once and must find it complete.
    UpdateListeners(L"ActiveDockerList");
}

void ViewHostDS::SetActiveDockerPos(int position) {
    activePosition = position;
    if (WViewHost* host = viewHost.Lock()) host->ActivateTab(position);
}
