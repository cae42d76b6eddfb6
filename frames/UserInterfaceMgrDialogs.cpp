// Dialogs, pop-ups and flyouts by GUID.

#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "commandbars/ToolBarData.h"
#include "containers/BasePopupDialogOwner.h"
#include "core/AppFramework.h"
#include "core/DocumentLog.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/Module.h"
#include "frames/CustomTooltipElement.h"
#include "frames/DialogVisual.h"
#include "frames/Docker.h"
#include "frames/MFCDialogVisual.h"
#include "frames/MFCPopupDialogVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "items/IUIItem.h"
#include "items/KnownGuids.h"
#include "items/UIDriver.h"
#include "items/UIItemContainer.h"
#include "platform/resources.h"
#include "platform/tmsctl/application.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/UserUIConfig.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Framework::Internal::WUIDriver;

// Returns the frame or dialog in which the user works.
HWND FindWorkingWindow() {
    // Starts at the active window and goes from owner to owner as long as the window is a pop-up.
    // For a pop-up owned by another pop-up of the main frame, the result is the main frame.
    // FromHandlePermanent returns null for a window that has no permanent MFC object, which ends
    // the loop there. The result may be null.
    HWND window = GetActiveWindow();
    while (window && dynamic_cast<IPopup*>(CWnd::FromHandlePermanent(window)))
        window = GetWindow(window, GW_OWNER);
    return window;
}

// Serves only the wording of the log message. Paths that begin with neither word, such as
// "dialogs/dialog", count as dialogs.
Str NameOfKind(const Str& path) {
    return path.BeginsWith(L"views") ? L"view" : path.BeginsWith(L"dockers") ? L"panel" : L"dialog";
}

template <class Element>
Element* MakeElement(IParent* parent, const WXmlNode& node, IDataContext* context) {
    if (!node.IsValid()) return nullptr;
    // The unique_ptr owns the element until Initialize has succeeded, so one that fails is deleted
    // here and the caller gets null. On success the ownership is given up, and the caller receives
    // a plain pointer.
    auto element = std::make_unique<Element>(parent, node, context);
    return element->Initialize() ? element.release() : nullptr;
}

}  // namespace

// Searches the configuration of the application first and that of the user only if nothing was
// found there. If both define the same GUID, the application's definition wins. Without a
// framework the result is an invalid node.
WXmlNode WUserInterfaceMgr::FindDefinition(const WXPath& path) const {
    WCmnUI_FrameWorkMgrPriv* priv = PrivOf(frameworkManager);
    if (!priv) return {};
    const WXmlNode found = priv->GetAppUIConfig().GetDoc().GetRootNode().GetNode(path);
    return found.IsValid() ? found : priv->GetUserUIConfig().GetDoc().GetRootNode().GetNode(path);
}

// Finds the definition and builds the element from it. `path` must contain one %s, which is
// replaced by the GUID. A missing definition is logged, and MakeElement then returns null for the
// invalid node.
template <class Element>
Element* WUserInterfaceMgr::CreateElement(IParent* parent, const wchar_t* path, const WCmnUI_Guid& guid,
                                          IDataContext* context) {
    const WXPath definition = WXPath::Format(path, guid.GetString());
    const WXmlNode node = FindDefinition(definition);
    if (!node.IsValid())
        Framework::LogDocumentFault(Str(),
                                    L"there is no " + NameOfKind(path) + L" \"" + guid.GetString() + L"\"");
    return MakeElement<Element>(parent, node, context);
}
// The template is defined in this source file, so other source files can link only to the versions
// instantiated here. A further element type that is created from elsewhere needs its own line.
template WDocker* WUserInterfaceMgr::CreateElement<WDocker>(IParent*, const wchar_t*, const WCmnUI_Guid&,
                                                            IDataContext*);
template WView* WUserInterfaceMgr::CreateElement<WView>(IParent*, const wchar_t*, const WCmnUI_Guid&,
                                                        IDataContext*);

WDialog* WUserInterfaceMgr::CreateDialogElement(IParent* parent, const WCmnUI_Guid& guid,
                                                IDataContext* context) {
    return CreateElement<WDialog>(parent, L"dialogs/dialog[@guid='%s']", guid, context);
}
// Tooltips are defined among the dialogs and use the same path as CreateDialogElement. Only the
// class of the element differs, so the caller decides what a definition becomes.
WCustomTooltip* WUserInterfaceMgr::CreateCustomTooltipElement(IParent* parent, const WCmnUI_Guid& guid,
                                                              IDataContext* context) {
    return CreateElement<WCustomTooltip>(parent, L"dialogs/dialog[@guid='%s']", guid, context);
}

// Returns the GUID only if this call has shown the dialog. The result is also empty if the dialog
// is already open for this context, unlike in ShowPopupDialog, which then returns the id.
Str WUserInterfaceMgr::ShowDialog(const WCmnUI_Guid& guid, IDataContext* context) {
    // Switches the MFC module state, by which MFC finds resources and windows, until the function
    // returns. Without a host state the current one is set again, which changes nothing.
    const AFX_MAINTAIN_STATE2 state(TmsFrmWk::HostModuleState() ? TmsFrmWk::HostModuleState()
                                                                : AfxGetModuleState());
    if (IsFrameOpen(guid.GetString(), context)) return {};
    FlushClosedFrames();
    WDialog* dialog = CreateDialogElement(this, guid, context);
    if (!dialog) return {};
    // If Show returns true, `dialog` must not be used any more: a modal dialog has already closed, and may
    // have been destroyed.
    if (dialog->Show()) return guid.GetString();
    // Reached only if the dialog was not shown. Nothing else will close it then, so it is
    // destroyed here.
    DestroyElement(dialog);
    return {};
}

void WUserInterfaceMgr::GraftDialog(const WXmlNode& dialog) {
    // Adds the dialog to the application's definitions, where later searches by GUID find it. If
    // the configuration has no "dialogs" node, nothing is added, and the caller's node remains
    // usable on its own.
    if (const WXmlNode dialogs =
            PrivOf(frameworkManager)->GetAppUIConfig().GetDoc().GetRootNode().GetNode(L"/uiConfig/dialogs");
        dialogs.IsValid())
        dialogs.Graft(dialog);
}

// Returns the definition of a pop-up for a GUID that may name either a dialog or a single item.
// For an item it builds a dialog around it.
WXmlNode WUserInterfaceMgr::SynthesizePopupDialog(const WCmnUI_Guid& guid) {
    WXmlDoc& document = PrivOf(frameworkManager)->GetAppUIConfig().GetDoc();
    const Str id = Str(guid.GetString()) + L"_dialog";
    // The GUID itself comes first, so a dialog defined under it is preferred. The second candidate
    // finds the dialog that an earlier call built for the same item.
    for (const Str& candidate : {Str(guid.GetString()), id})
        if (const WXmlNode found = document.GetRootNode().GetNode(
                WXPath::Format(L"/uiConfig/dialogs/dialog[@guid='%s']", candidate));
            found.IsValid())
            return found;
    WCmnUI_GlobalItemProperties* registered = nullptr;
    // The item may be defined in the configuration or only registered with the global item
    // properties. The second search runs only if the first finds nothing, and the fault is logged
    // only if both fail.
    if (!FindDefinition(WXPath::Format(L"/uiConfig/items/itemData[@guid='%s']", guid.GetString()))
             .IsValid() &&
        !frameworkManager->GetDataContext()->GetGIPMgr()->FindItemProperties(guid, registered, false)) {
        Framework::LogDocumentFault(Str(), Str(L"there is no dialog or item \"") + guid.GetString() + L"\"");
        // An empty dialog would only swallow the next click.
        return {};
    }
    // The new dialog contains one container with one item that refers to the GUID and fills the
    // space. For an item "X" the dialog gets the id "X_dialog", and "X" receives the initial
    // focus.
    const WXmlNode dialog = document.CreateNode(L"dialog");
    dialog.Attribute(L"@guid").SetString(id);
    dialog.Attribute(L"@initialFocus").SetString(guid.GetString());
    dialog.Attribute(L"@popUp").SetString(L"true");
    dialog.Attribute(L"@noPadding").SetString(L"true");
    const WXmlNode item = dialog.CreateChild(L"container").CreateChild(L"item");
    item.Attribute(L"@guidRef").SetString(guid.GetString());
    item.Attribute(L"@dock").SetString(L"fill");
    GraftDialog(dialog);
    return dialog;
}

Str WUserInterfaceMgr::ShowPopupDialog(const WCmnUI_Guid& guid, IPopupDialogOwner* owner, bool focusOnShow,
                                       bool showArrow) {
    const WXmlNode node = SynthesizePopupDialog(guid);
    // SynthesizePopupDialog returns an empty node if it finds neither dialog nor item. The id is
    // then empty as well and ends the call.
    const Str id = node.Attribute(L"@guid").GetString();
    if (id.IsEmpty()) return {};
    IDataContext* context = owner->PopupGetDataContext();
    if (IsFrameOpen(id, context)) return id;
    // Must be taken before FlushClosedFrames, which may destroy the owner. The reference is weak
    // and does not keep the owner alive. Below, `expired` is tested first, so that `owner` is not
    // touched if it is gone.
    const std::weak_ptr<void> ownerLife = owner->GetLifeTimeTracker();
    FlushClosedFrames();
    // The click that opens this pop-up may have closed its owner, or the frame of the owner.
    if (ownerLife.expired() || elements.WillBeDestroyed(owner->PopupGetOwnerWindow().GetWindow())) return {};
    WDialog* dialog = MakeElement<WDialog>(this, node, context);
    if (!dialog) return {};
    // A value in the definition takes precedence; `showArrow` only fills in the attribute if it is
    // missing.
    if (auto arrow = dialog->Attribute(L"@popoverShowsArrow"); !arrow.Exists()) arrow.SetBool(showArrow);
    // Starts as false, so only a ShowAsPopup that returned true counts. In every other case the
    // dialog is destroyed below.
    bool isShown = false;
    TmsPlatform::CallProgram(L"Opening a pop-up", [&] { isShown = dialog->ShowAsPopup(owner, focusOnShow); });
    if (isShown) return dialog->IElement::GetId();
    DestroyElement(dialog);
    return {};
}

Str WUserInterfaceMgr::SynthesizeFlyoutDialog(const WCmnUI_Guid& bar, IPopupDialogOwner* owner,
                                              WCmnUI_ToolBarData* barData, int animation) {
    if (elements.WillBeDestroyed(owner->PopupGetOwnerWindow().GetWindow())) return {};
    const Str content = barData->GetType();
    // The type of the bar is part of the id, since the same GUID can be shown as different kinds
    // of bar. Type "menu" for a bar "X" gives "X_menu_flyout_dialog", which cannot be confused
    // with another type of "X".
    const Str id = Str(bar.GetString()) + L"_" + content + L"_flyout_dialog";
    WXmlDoc& document = PrivOf(frameworkManager)->GetAppUIConfig().GetDoc();
    WXmlNode node =
        document.GetRootNode().GetNode(WXPath::Format(L"/uiConfig/dialogs/dialog[@guid='%s']", id));
    // The node is built only if no earlier call has left one in the configuration. The node of a
    // temporary bar is not added there, so it does not outlast the bar as a definition.
    if (!node.IsValid()) {
        node = document.CreateNode(L"dialog");
        node.Attribute(L"@guid").SetString(id);
        node.Attribute(L"@initialFocus").SetString(bar.GetString());
        node.Attribute(L"@popUp").SetString(L"true");
        node.Attribute(L"@flyout").SetString(L"true");
        node.Attribute(L"@dropShadow").SetString(L"false");
        // The type also serves as the name of the child element, so it decides what kind of bar
        // the dialog contains.
        const WXmlNode child = node.CreateChild(content);
        child.Attribute(L"@guidRef").SetString(bar.GetString());
        child.Attribute(L"@dock").SetString(L"fill");
        child.Attribute(L"@backgroundColour").SetString(L"list");
        // Keeps the dialog's node, so that the next call finds it.
        if (barData->GetState() != WCmnUI_ToolBarData::TemporaryBar) GraftDialog(node);
    }
    WDialog* dialog = MakeElement<WDialog>(this, node, barData->GetContainerDataContext());
    if (!dialog) return {};
    if (dialog->ShowAsFlyout(owner, barData, static_cast<CMNUI_FLYOUT_ANIMATION_STYLE>(animation)))
        return dialog->IElement::GetId();
    DestroyElement(dialog);
    return {};
}

// Shows a widget that is already open again, at the new place, instead of creating a second one.
// Only if there is none, or if it is closing, is a new dialog created.
Str WUserInterfaceMgr::ShowPopupWidget(const WCmnUI_Guid& guid, CWnd* owner, const CRect& rect,
                                       bool cursorFade, bool clipToHost, bool hoverWatch,
                                       IDataContext* context) {
    FlushClosedFrames();
    IElement* existing = FindFrame(guid.GetString(), context);
    // A widget that is closing cannot be shown again, for instance if its own button closes and reopens it.
    if (existing && (existing->IsClosing() || elements.IsToBeDestroyed(existing))) existing = nullptr;
    // If the open frame with this id is not a WDialog, the cast gives null and the call ends
    // without creating anything.
    auto* dialog = existing ? dynamic_cast<WDialog*>(existing) : CreateDialogElement(this, guid, context);
    if (!dialog) return {};
    if (dialog->ShowAsPopupWidget(owner, rect, cursorFade, clipToHost, hoverWatch))
        return dialog->IElement::GetId();
    // Only a dialog created by this call is destroyed on failure. One that was open before is left
    // as it is.
    if (!existing) DestroyElement(dialog);
    return {};
}

// Opens a bar as a menu at a point on the screen. The conductor's shared pop-up owner is prepared
// for this call, then the bar manager does the rest.
Str WUserInterfaceMgr::ShowFlyoutMenu(const WCmnUI_Guid& bar, CPoint point, IDataContext* context,
                                      const CRect& anchor) {
    if (!context) context = frameworkManager->GetDataContext();
    IPopupDialogOwner* owner = flyoutConductor->GetPopupOwner();
    // Only an owner of this class has the fields set here. Any other owner is passed on unchanged
    // and has to know its own place and window.
    if (auto* stock = dynamic_cast<WBasePopupDialogOwner*>(owner)) {
        // The launch site is a rectangle without size: the point (100, 200) gives left and right
        // 100, top and bottom 200.
        stock->launchSiteRect = CRect(point, CSize());
        stock->anchorRect = anchor;
        // The active window may itself be a pop-up that is about to close. The window behind it is
        // therefore made the owner of the menu.
        const HWND window = FindWorkingWindow(), focus = GetFocus();
        stock->ownerWindow = Framework::PEHandle(window);
        // Focus returns only to a control inside the working window. IsChild is false for the
        // window itself, so nothing is stored if the window itself has the focus.
        stock->returnFocusTo = IsChild(window, focus) ? focus : nullptr;
    }
    WCmnUI_BarDataMgr* const bars = BarDataMgrOf(frameworkManager);
    constexpr unsigned atPointer = FlyoutBarOptions::ByMouse | FlyoutBarOptions::AtPointer;
    return bars ? bars->PrepareFlyoutBar(bar, context, owner, {.opening = atPointer}) : Str();
}

// Closes the frame with this GUID and context. A running modal dialog is ended in the way `code`
// asks for; everything else is queued for closing.
void WUserInterfaceMgr::CloseDialog(const WCmnUI_Guid& guid, int code, IDataContext* context) {
    const Str id = guid.GetString();
    TmsPlatform::Guarded([&] {
        if (IElement* element = FindFrame(id, context)) {
            auto* dialog = dynamic_cast<WDialog*>(element);
            auto* visual = dialog ? dynamic_cast<IDialogVisual*>(dialog->GetVisual()) : nullptr;
            // A modal dialog that is not ending yet must leave its own message loop, so it is
            // ended through its visual or its loop. ShowDialog is still inside Show at that point
            // and destroys nothing afterwards if Show returns true. Modeless dialogs, dialogs
            // already ending and other frames take the second branch.
            if (dialog && !dialog->IsModeless() && !dialog->IsEnding()) {
                // OK and Cancel need the visual, while CloseAtOnce ends the loop without it. Any
                // other code leaves a modal dialog open.
                if (visual && code == CloseWithOK)
                    visual->OK();
                else if (visual && code == CloseWithCancel)
                    visual->Cancel();
                else if (code == CloseAtOnce)
                    dialog->EndModalLoop();
            } else {
                elements.CloseLater(element);
            }
        }
    });
    // Runs even if no frame was found, so the state of the commands is checked again after each
    // call.
    TmsCtl::UIUpdate::MarkPending();
}

// Takes screen coordinates, since GetWindowRect returns those. Frames that are not shown or have
// no dialog visual do not count.
bool WUserInterfaceMgr::IsPointInDialog(CPoint point) {
    for (WFrameWindow* frame : GetOpenFrames()) {
        auto* visual = frame->IsShown() ? dynamic_cast<IDialogVisual*>(frame->GetVisual()) : nullptr;
        if (!visual || !visual->GetWindow()) continue;
        CRect rect;
        visual->GetWindow()->GetWindowRect(&rect);
        // The right and bottom edges belong to the dialog here, unlike in PtInRect. With edges at
        // 100 and 300, x = 300 still counts as inside.
        if (point.x >= rect.left && point.x <= rect.right && point.y >= rect.top && point.y <= rect.bottom)
            return true;
    }
    return false;
}

void WUserInterfaceMgr::CloseAllPopups() {
    // Frames that are already closed are cleared away first, so the loop does not close their
    // pop-ups a second time.
    FlushClosedFrames();
    elements.ForEachOpenFrame([](WFrameWindow* frame) {
        if (auto* popup = dynamic_cast<WMFCPopupDialogVisual*>(frame->GetVisual())) popup->Close(true);
    });
}

void WUserInterfaceMgr::ClosePopupByName(const Str& id) {
    FlushClosedFrames();
    WFrameWindow* frame = elements.FindOpenFrame(id);
    if (auto* popup = frame ? dynamic_cast<WMFCPopupDialogVisual*>(frame->GetVisual()) : nullptr)
        popup->Close(true);
}

// Differs from ClosePopupByName in two ways: it reaches every dialog visual, not only pop-ups, and
// it cancels the dialog instead of closing it.
void WUserInterfaceMgr::CancelPopupByName(const Str& id) {
    WFrameWindow* const frame = elements.FindOpenFrame(id);
    if (auto* const visual = frame ? dynamic_cast<IDialogVisual*>(frame->GetVisual()) : nullptr)
        visual->Cancel();
}

// Items by their automation path

void WUserInterfaceMgr::InvokeDialogItem(const Str& dialogId, const Str& itemGuid, IDataContext* context) {
    TmsPlatform::Guarded([&] {
        IElement* element = FindFrame(dialogId, context);
        auto* visual = element ? dynamic_cast<IDialogVisual*>(element->GetVisual()) : nullptr;
        if (!visual) return;
        // OK, Cancel, Close and Help go straight to the dialog's visual, and Close has the same
        // effect as Cancel. Every other GUID is left to the driver, which is not told the dialog.
        // GUIDs are compared without regard to case.
        if (EqualsNoCase(itemGuid, kOkItem))
            visual->OK();
        else if (EqualsNoCase(itemGuid, kCancelItem) || EqualsNoCase(itemGuid, kCloseItem))
            visual->Cancel();
        else if (EqualsNoCase(itemGuid, kHelpItem))
            visual->Help();
        else
            WUIDriver().Invoke(itemGuid);
    });
}

bool WUserInterfaceMgr::InvokeUIItem(const Str& path) {
    return TmsPlatform::Guarded([&] {
        WUIDriver driver;
        // A disabled item is not invoked, and the result is then false, the same as for an
        // invocation that fails.
        return driver.IsEnabled(path) && driver.Invoke(path);
    });
}

bool WUserInterfaceMgr::ShowTooltipAtItem(const Str& text, const Str& path, int icon,
                                          void (*callback)(unsigned), unsigned number, bool stays) {
    CRect rect;
    // The item is found by its path alone; the GUID stays empty. The tooltip needs the item's
    // place on the screen, so without it nothing is shown.
    if (!WUIDriver().GetItemScreenRect(WCmnUI_Guid(), path, rect)) return false;
    // The slashes are replaced before the text is split, because header and body are both read
    // from the converted text.
    const Str marked = Framework::TextParser::ReplaceSlashes(text);
    Str header, body;
    Framework::TextParser::GetTipHeaderText(marked, header);
    Framework::TextParser::GetTipText(marked, body);
    // Both parts are required. A text that yields only a header or only a body shows no tooltip.
    if (header.IsEmpty() || body.IsEmpty()) return false;
    return WToolTipController::Instance().Notify(rect, header, body, icon, callback, number, stays);
}

// Works in two ways. With an empty path the GUID names a bar, and the first open instance of it
// gets the focus. Otherwise the path leads to a dialog or view, and the GUID names the item in it.
bool WUserInterfaceMgr::FocusItem(const WCmnUI_Guid& barOrItem, const Str& barPath) {
    if (barPath.IsEmpty()) {
        WCmnUI_BarDataMgr* bars = BarDataMgrOf(frameworkManager);
        // Without a bar manager the list is empty, which leads to the same result as a bar that is
        // not open.
        const auto instances = bars ? bars->GetBarInstances(barOrItem) : WCmnUI_BarDataMgr::Instances();
        if (instances.empty()) return false;
        (*instances.begin())->AsItemContainer()->SetFocusItem(nullptr, NavigateBy_NativeFocus);
        return true;
    }
    _ICmnUI_UIItem* item = WUIDriver().GetItemInstance(barPath, barOrItem);
    // The item may belong to a panel that has just been expanded. Updating the frames creates and shows the
    // panel's items.
    if (!item || !item->IsItemVisible()) {
        elements.ForEachOpenFrame([this](WFrameWindow* frame) { UpdateFrame(frame); });
        // The item must be looked up again: it may not have existed before the update, and the
        // update may have replaced the one found earlier.
        item = WUIDriver().GetItemInstance(barPath, barOrItem);
    }
    // Only an item that is missing altogether is logged. One that exists but is still not visible
    // makes the call return false without a message.
    if (!item)
        Framework::LogDocumentFault(Str(), L"FocusItem: no open dialog or view \"" + barPath +
                                               L"\" contains the item \"" + barOrItem.GetString() + L"\"");
    if (!item || !item->IsItemVisible() || !item->GetItemContainer()) return false;
    item->GetItemContainer()->SetFocusItem(item, NavigateBy_NativeFocus);
    return true;
}
