/*
 * Builds Win32 menus from the data of command bars. BuildNativeMenu finds the bar, FillNativeMenu
 * walks the items of its mode, and AppendItem turns an item into a menu entry, calling
 * BuildNativeMenu again for a flyout. A depth counter shared by these nested calls bounds the
 * recursion. Commands come back through OnNativeMenuCmdMsg, which passes them to the same emulator
 * that supplied ids for some of the entries.
 */
#include "binding/IDataContext.h"
#include "binding/ReadBind.h"
#include "buttons/ControlImpl.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/CommandHandlingEmulator.h"
#include "commandbars/ToolBarData.h"
#include "core/IFrameWrkMgr.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/ItemIterator.h"
#include "platform/mfc/message-map.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/menu.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

constexpr int maxMenuDepth = 10;  // otherwise menus that open each other would be built without end
int depth = 0;

class Descent {
public:
    Descent() { ++depth; }
    ~Descent() { --depth; }
    Descent(const Descent&) = delete;
    Descent& operator=(const Descent&) = delete;
};

// Removes separators at the ends of the menu and after other separators.
void RemoveNeedlessSeparators(HMENU menu) {
    // Separators are appended with the id 0, while GetMenuItemID gives -1 for an entry that opens
    // a submenu, so submenus stay.
    const auto isSeparator = [&](int position) { return GetMenuItemID(menu, position) == 0; };
    // Runs backwards, so a deletion shifts only positions already checked. With separator,
    // separator, Open, separator, position 3 goes as the last, 1 because 0 is a separator, and 0
    // as the first.
    for (int position = GetMenuItemCount(menu) - 1; position >= 0; --position) {
        const bool isLast = position == GetMenuItemCount(menu) - 1;
        if (isSeparator(position) && (isLast || position == 0 || isSeparator(position - 1)))
            DeleteMenu(menu, static_cast<UINT>(position), MF_BYPOSITION);
    }
}

}  // namespace

HMENU WCmnUI_BarDataMgr::BuildNativeMenu(const WCmnUI_Guid& bar, bool popup) {
    IDataContext* const context = frameworkManager->GetDataContext();
    // Without a data context, the properties are null, and AppendItem then leaves out the shortcut
    // texts.
    return BuildNativeMenu(bar, popup, context ? context->GetGIPMgr() : nullptr);
}

HMENU WCmnUI_BarDataMgr::BuildNativeMenu(const WCmnUI_Guid& bar, bool popup,
                                         _ICmnUI_GlobalItemPropMgr* itemProperties) {
    // The tenth nested level is still built. The eleventh gives null, and AppendItem leaves out
    // the entry that would open it.
    if (depth >= maxMenuDepth) return nullptr;
    const Descent descent;
    WCmnUI_ToolBarData* const data = FindAppBarData(bar);
    if (!data) return nullptr;
    const HMENU menu = popup ? CreatePopupMenu() : CreateMenu();
    FillNativeMenu(menu, *data, itemProperties);
    // Must follow the filling, because hidden or failed items can leave separators side by side.
    RemoveNeedlessSeparators(menu);
    return menu;
}

void WCmnUI_BarDataMgr::FillNativeMenu(HMENU menu, WCmnUI_ToolBarData& bar,
                                       _ICmnUI_GlobalItemPropMgr* itemProperties) {
    Str mode = bar.GetCurrentMode();
    if (const Str text = bar.GetCurrentModeAttribute(); !text.IsEmpty()) {
        // A value read through the binding replaces the current mode; an empty one keeps it.
        const Str bound = Framework::ReadBoundValue<Str>(frameworkManager->GetDataContext(), text);
        if (!bound.IsEmpty()) mode = bound;
    }
    WCmnUI_ItemIterator items(&bar, mode);
    items.Start();
    for (_ICmnUI_ItemBundle* bundle = nullptr; items.Next(&bundle);) {
        try {
            AppendItem(menu, *bundle, itemProperties);
        } catch (...) {  // the menu then lacks this item
            TmsPlatform::LogCaught();
        }
    }
}

void WCmnUI_BarDataMgr::AppendItem(HMENU menu, _ICmnUI_ItemBundle& bundle,
                                   _ICmnUI_GlobalItemPropMgr* itemProperties) {
    _ICmnUI_UIItem* const item = bundle.GetItem(1, true);
    // Comes before visibility and caption are read, since a refresh may change them. The cast
    // turns a null item into null, so the null check can follow.
    if (auto* const control = dynamic_cast<IControlImpl*>(item)) control->RefreshControl();
    if (!item || !item->IsItemVisible()) return;

    WCmnUI_GlobalItemProperties& properties = bundle.GetPrimaryItemProperties();
    Str text;
    item->GetCaptionText(text);
    // Windows shows the text after a tab in a column of its own.
    if (itemProperties && !properties.GetShortcutText().IsEmpty())
        text += L"\t" + properties.GetShortcutText();
    if (item->AddNativeMenuEntries(menu)) return;

    switch (item->GetItemCategory()) {
        case CMNUI_ITEM_BUTTON:
        case CMNUI_ITEM_STATUS_TEXT: {
            // Macro buttons share one command id, so the emulator supplies an id by the item's
            // GUID instead.
            const bool needsId =
                !properties.GetType().IsEmpty() || properties.GetCommandId() == kMacroButtonCommand;
            AppendMenuW(menu, MF_STRING,
                        needsId ? commandEmulator->GetCommandId(item->GetGUID()) : properties.GetCommandId(),
                        text);
            break;
        }
        case CMNUI_ITEM_DROPDOWN:
        case CMNUI_ITEM_TIMED_FLYOUT:
            if (properties.GetFlyoutBarRef().IsEmpty()) break;
            // Once appended, the submenu belongs to its parent and is destroyed together with it.
            if (const HMENU flyout = BuildNativeMenu(properties.GetFlyoutBarRef(), true, itemProperties))
                AppendMenuW(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(flyout), text);
            break;
        case CMNUI_ITEM_SEPARATOR:
            AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
            break;
        default:
            break;
    }
}

int WCmnUI_BarDataMgr::OnNativeMenuCmdMsg(unsigned id, int code, void* extra,
                                          AFX_CMDHANDLERINFO* handlerInfo) try {
    return commandEmulator->OnCmdMsg(id, code, extra, handlerInfo);
} catch (...) {  // the frame may still handle the command
    TmsPlatform::LogCaught();
    return 0;
}
