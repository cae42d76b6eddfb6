/*
 * Shows a native menu as a flyout bar and waits until it has closed. CreateFromHmenuRecursive
 * copies the menu's entries into the XML of a PopupMenuDS, which is added to a child data context
 * made for this one call. RunMenuLoop then dispatches messages until the flyout is gone, and a
 * write to "InvokeCmd" records the chosen command in the data source. TrackPopupMenu reads it from
 * there for its return value and for the WM_COMMAND that it posts, so the data context has to live
 * until the end of the call.
 */
#include "frames/PopupMenuDS.h"

#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "containers/BasePopupDialogOwner.h"
#include "core/IFrameWrkMgr.h"
#include "frames/MFCDialogVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "items/KnownGuids.h"
#include "items/ReadableCCmdUI.h"
#include "platform/tmsctl/application.h"

namespace {

using Str = TmsStringT<wchar_t>;

constexpr const wchar_t* popupBar = L"723cb45f-0047-78ad-4b2b-a52c11ac5c9f";
constexpr const wchar_t* dynamicCategory = L"243eba89-c39c-2a89-41e4-fc6cab107950";

// Shared by all callers: the menu loop dispatches messages, so a handler can ask for a second menu
// while the first is still open.
bool isTracking = false;

// Resets the flag on each way out of TrackPopupMenu, including the early returns.
struct TrackingGuard {
    TrackingGuard() { isTracking = true; }
    ~TrackingGuard() { isTracking = false; }
};

// Whether the entry has one of the system's bitmaps for window menus, like that of "Close". Always false if
// no theme is active.
bool IsSystemBitmap(HMENU menu, UINT position) {
    MENUITEMINFOW info;
    info.fMask = MIIM_BITMAP;
    if (!GetMenuItemInfoW(menu, position, TRUE, &info)) return false;
    // The HBMMENU_POPUP_ values are small consecutive numbers cast to handles, not real bitmaps,
    // so comparing against a range finds them.
    return info.hbmpItem >= HBMMENU_POPUP_CLOSE && info.hbmpItem <= HBMMENU_POPUP_MINIMIZE &&
           TmsIsThemeActive();
}

// Dispatches messages until the menu has closed. Also closes the menu if the next message is WM_CLOSE,
// WM_QUIT or WM_NCLBUTTONDOWN, and leaves that message to the caller's message loop.
void RunMenuLoop(WUserInterfaceMgr& uiManager, const Str& popupId, const PopupMenuDS& source) {
    MSG next{};
    // Makes the first pass run an idle update even if messages are already waiting.
    UINT last = WM_KICKDIALOGIDLE;
    while (uiManager.IsFrameOpen(popupId, nullptr)) {
        if (last == WM_KICKDIALOGIDLE || !PeekMessageW(&next, nullptr, 0, 0, PM_NOREMOVE))
            uiManager.OnIdleUpdate();
        // The idle update may itself have closed the flyout. Without this test, WaitMessage could
        // block although there is no menu left to wait for.
        if (!uiManager.IsFrameOpen(popupId, nullptr)) return;
        if (!PeekMessageW(&next, nullptr, 0, 0, PM_NOREMOVE)) {
            WaitMessage();
            continue;
        }
        if (next.message == WM_CLOSE || next.message == WM_QUIT || next.message == WM_NCLBUTTONDOWN)
            return uiManager.FlyoutConductor().CloseAll(true);
        last = next.message;
        // AfxPumpMessage returns FALSE when it takes WM_QUIT from the queue, so the loop must not
        // go on.
        if (!AfxPumpMessage()) return;
        // A chosen command ends the menu. The loop's condition then sees in the next pass that the
        // flyout is no longer open.
        if (source.IsInvoked()) uiManager.FlyoutConductor().CloseAll(true);
    }
}

}  // namespace

PopupMenuDS::PopupMenuDS() : images(new Framework::ImageListBase) {
    document.LoadFromString(L"<PopupMenuDS/>");
    // `items` wraps a node of `document`. The document is declared first in the class and so is
    // destroyed after it.
    items = document.GetRootNode().CreateChild(L"placeholderData");
}

void PopupMenuDS::FillDataSourceMap() {
    RegisterXmlNodeProperty<&PopupMenuDS::ReadItems>(L"Items");
    // The one property with a setter: writing a command to it calls Invoke, which also sets the
    // flag that ends RunMenuLoop.
    RegisterIntProperty<&PopupMenuDS::ReadCommand, &PopupMenuDS::Invoke>(L"InvokeCmd");
    RegisterProperty<&PopupMenuDS::ReadImages>(L"Images");
}

bool CreateFromHmenuRecursive(HMENU menu, HWND updateWindow, XmlContainer& target, const Str& category,
                              Framework::ImageList* images) {
    // GetMenuItemCount returns -1 on failure, hence the test for `<= 0` below.
    const int count = IsMenu(menu) ? GetMenuItemCount(menu) : 0;
    if (count <= 0) return false;
    for (int i = 0; i < count; ++i) {
        const UINT position = static_cast<UINT>(i);
        MENUITEMINFOW info;
        info.fMask = MIIM_TYPE;
        if (!GetMenuItemInfoW(menu, position, TRUE, &info)) continue;
        if (info.fType & MFT_SEPARATOR) {
            target.CreateItem(L"", kSeparatorItem);
            continue;
        }
        // The zeroed buffer leaves an empty text if the call fails. Longer texts are cut to fit.
        wchar_t text[1024] = {};
        GetMenuStringW(menu, position, text, 1023, MF_BYPOSITION);
        const UINT state = GetMenuState(menu, position, MF_BYPOSITION);
        WCmnUI_ReadableCCmdUI command;
        // For an entry that opens a submenu, GetMenuItemID returns -1, which line by line ends up
        // as the command attribute of that entry.
        command.m_nID = GetMenuItemID(menu, i);
        command.text = text;
        command.enabled = !(state & (MF_GRAYED | MF_DISABLED));
        command.check = (state & MF_CHECKED) != 0;
        command.radio = (info.fType & MFT_RADIOCHECK) != 0;
        if (CWnd* window = updateWindow ? CWnd::FromHandle(updateWindow) : nullptr)
            command.DoUpdate(window, FALSE);
        // Leaves out entries without text. The menu could show neither such an entry nor those after it.
        if (command.text.IsEmpty()) continue;

        const WXmlNode item = target.CreateItem(command.text.c_str(), L"").GetNode();
        item.Attribute(L"@placeholderCommandID").SetInt(static_cast<int>(command.m_nID));
        // An attribute is written only where the entry differs from a plain one, which is enabled,
        // unchecked and not a radio item.
        if (!command.enabled) item.Attribute(L"@enable").SetBool(false);
        if (command.check) item.Attribute(L"@check").SetBool(true);
        if (command.radio) item.Attribute(L"@radio").SetBool(true);
        item.Attribute(L"@dynamicCategory").SetString(category);
        if (info.fType & MFT_BITMAP && images && IsSystemBitmap(menu, position))
            item.Attribute(L"@icon").SetString(WCmnUI_Guid::NewGuid().GetString());
        if (const HMENU subMenu = GetSubMenu(menu, i)) {
            // The submenu's entries go into a node below their own entry. The result is ignored,
            // so an empty submenu just leaves an empty container.
            XmlContainer inner(item.CreateChild(L"container"));
            CreateFromHmenuRecursive(subMenu, updateWindow, inner, category, images);
        }
    }
    return true;
}

int Framework::Menu::TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner,
                                    const RECT* rect, bool focusDocumentOnClose) {
    // For both meanings of the return value, 0 says that nothing was chosen.
    if (isTracking) return 0;
    const TrackingGuard guard;
    auto* manager = InternalMgrOf(GetFrameworkManager());
    auto* uiManager = UIMgrOf(manager);
    WCmnUI_BarDataMgr* const bars = BarDataMgrOf(manager);
    IDataContext* root = uiManager && bars ? manager->GetDataContext() : nullptr;
    if (!root) return ::TrackPopupMenu(menu, flags, x, y, reserved, owner, rect);

    const std::unique_ptr<IDataContext, void (*)(IDataContext*)> context(
        root->CreateChildDataContext(L"FrameworkMenuTrackPopupMenu", L""), &IDataContext::Destroy);
    auto* source = PopupMenuDS::CreateDataSourceInstance(context->GetDataSourceProvider());
    context->AddDataSource(source);
    if (!CreateFromHmenuRecursive(menu, owner, source->GetItems(), dynamicCategory, &source->GetImages()))
        return 0;

    WBasePopupDialogOwner launcher;
    launcher.uiManager = uiManager;
    launcher.ownerWindow = PEHandle(owner);
    // An empty rectangle at the given point, since no button launches this menu.
    launcher.launchSiteRect = CRect(x, y, x, y);
    launcher.returnFocusToDocument = focusDocumentOnClose;
    const HWND focus = GetFocus();
    const Str popupId = bars->PrepareFlyoutBar(
        WCmnUI_Guid(popupBar), context.get(), &launcher,
        {.opening = FlyoutBarOptions::ByMouse | FlyoutBarOptions::AtPointer, .isFromHorizontalBar = false});
    if (!popupId.IsEmpty()) RunMenuLoop(*uiManager, popupId, *source);
    // Choosing an entry has moved the focus to the document, but the command is for the owner of the menu.
    if (source->IsInvoked() && !focusDocumentOnClose && IsWindow(focus)) SetFocus(focus);
    if (CWinApp* application = AfxGetApp()) application->OnIdle(0);
    // The low word of a WM_COMMAND holds the command and a high word of 0 marks a menu, so the
    // cast drops higher bits: 0x18001 is posted as 0x8001.
    if (source->IsInvoked() && !(flags & TPM_NONOTIFY))
        PostMessageW(owner, WM_COMMAND, static_cast<WORD>(source->GetCommand()), 0);
    // If entry 40001 was chosen, this is 40001 with TPM_RETURNCMD and 1 without it.
    return flags & TPM_RETURNCMD ? source->GetCommand() : source->IsInvoked();
}
