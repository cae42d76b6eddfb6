#include "core/CustomizeImpl.h"

#include "commandbars/BarDataMgr.h"
#include "commandbars/IModifierKeyMgr.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "core/DynamicCommandsMgr.h"
#include "core/EventMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "core/LogicalDrawingMgr.h"
#include "items/DragMgr.h"
#include "items/UIItemContainerWnd.h"
#include "platform/glazier/images.h"
#include "platform/host.h"
#include "platform/mfc/application.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/ExportWorkspaceDS.h"
#include "uiconfig/ImportWorkspaceDS.h"
#include "uiconfig/UserUIConfig.h"

namespace Framework::Internal {
namespace {

ICustomize* replacement = nullptr;

_ICmnUI_FrameWrkMgr* Manager() { return InternalMgrOf(GetFrameworkManager()); }

WCmnUI_FrameWorkMgrPriv* Priv() { return PrivOf(GetFrameworkManager()); }

template <class T>
T* Service() {
    return InterfaceOf<T>(GetFrameworkManager());
}

}  // namespace

void CustomizeImpl::ShowExportWorkspaceDialog(IDataContext* context) {
    _ICmnUI_FrameWrkMgr* manager = Manager();
    if (manager && manager->HasFullWorkspaceManager()) WExportWorkspaceDS::ShowDialog(context, manager);
}

void CustomizeImpl::ShowImportWorkspaceDialog(IDataContext* context) {
    _ICmnUI_FrameWrkMgr* manager = Manager();
    if (manager && manager->HasFullWorkspaceManager() && WImportWorkspaceDS::BrowseWorkspaceFile(manager))
        WImportWorkspaceDS::ShowDialog(context, manager);
}

void CustomizeImpl::NewWorkspace() {
    if (_ICmnUI_FrameWrkMgr* manager = Manager()) manager->NewWorkSpace(nullptr);
}

void CustomizeImpl::GetAppConfigRoot(WXmlNode& root) {
    WCmnUI_FrameWorkMgrPriv* priv = Priv();
    root = priv ? priv->GetAppUIConfig().GetDoc().GetRootNode() : WXmlNode();
}

void CustomizeImpl::GetUserConfigRoot(WXmlNode& root) {
    WCmnUI_FrameWorkMgrPriv* priv = Priv();
    root = priv ? priv->GetUserUIConfig().GetDoc().GetRootNode() : WXmlNode();
}

IBarDataCollection* CustomizeImpl::GetBarDataCollection() { return BarDataMgrOf(GetFrameworkManager()); }

WXmlDoc* CustomizeImpl::GetDocumentHandle(WUserUIConfig& document) { return &document.GetDoc(); }

_ICmnUI_EventMgr* CustomizeImpl::GetEventMgr() { return Service<_ICmnUI_EventMgr>(); }
ICmnUI_ShortCutKeyMgr* CustomizeImpl::GetShortCutKeyMgr() { return Service<ICmnUI_ShortCutKeyMgr>(); }
ICmnUI_ModifierKeyMgr* CustomizeImpl::GetModifierKeyMgr() { return Service<ICmnUI_ModifierKeyMgr>(); }

WCmnUI_DynamicCategory* CustomizeImpl::FindDynamicCategory(Str name) {
    auto* commands = Service<ICmnUI_DynamicCommandsMgr>();
    return commands ? commands->FindCategoryByName(name) : nullptr;
}

void CustomizeImpl::SetCustomizeMode(bool on) {
    if (WCmnUI_FrameWorkMgrPriv* priv = Priv()) priv->DragMgr().SetCustomizeMode(on);
    if (!on) WCmnUI_UIItemContainerWnd::ClearCustomizeSelection();
}

void CustomizeImpl::DragItem(Str itemGuid) {
    if (WCmnUI_FrameWorkMgrPriv* priv = Priv()) priv->DragMgr().BeginItemDrag(itemGuid, Manager());
}

void CustomizeImpl::CreateUserBar(Str& itemGuid) {
    auto* factory = Service<_ICmnUI_UIItemFactory>();
    itemGuid = factory ? factory->CreateUserFlyoutBar().GetString() : L"";
}

void CustomizeImpl::GetIconUri(Str& uri, Str icon, Str itemGuid, Str defaultName) {
    uri = Str();
    _ICmnUI_FrameWrkMgr* manager = Manager();
    if (!manager) return;
    const ImageList images = manager->GetDrawingMgr()->imageList;
    const auto hasPicture = [&](const Str& name) {
        const auto image = images ? images->GetItem(name) : nullptr;
        return image && image->HasPicture();
    };
    const Str ofItem = L"guid://" + itemGuid;
    if (!icon.IsEmpty() && hasPicture(icon))
        uri = icon;
    else if (hasPicture(ofItem))
        uri = ofItem;
    else
        uri = L"guid://default_icon:" + defaultName;
}

void CustomizeImpl::SetCustomizing(bool newCustomizing) {
    customizing = newCustomizing;
    if (CWinApp* app = AfxGetApp()) app->OnIdle(0);  // the items show the new mode at once
}

ICustomize& Customize() {
    static CustomizeImpl builtIn;
    return replacement ? *replacement : builtIn;
}

void SetCustomizeForTests(ICustomize* customize) { replacement = customize; }

}  // namespace Framework::Internal
