#include "buttons/UIItem_PlaceHolder.h"

#include <algorithm>

#include "binding/IDataContext.h"
#include "buttons/GeneratedItems.h"
#include "core/Customize.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "items/AbstractItemVisitor.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItemContainerData.h"
#include "items/KnownGuids.h"
#include "items/UIItemCmdUpdate.h"
#include "items/UIItemContainer.h"
#include "items/WindowMover.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/queue.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/UserUIConfig.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr unsigned kNotInContainer = 0xFFFFFFFF;
constexpr int kWindowListStart = 0xFF00;  // command ids of the frame's window list

bool IsCustomizing() { return Framework::Internal::Customize().IsCustomizing(); }

std::wstring GetEntryText(const CMenu& menu, int position) {
    std::wstring text;
    menu.GetMenuString(position, text, MF_BYPOSITION);
    return text;
}

bool HaveSameEntries(const CMenu& a, const CMenu& b) {
    const auto count = [](const CMenu& menu) { return menu.GetSafeHmenu() ? menu.GetMenuItemCount() : 0; };
    if (count(a) != count(b)) return false;
    for (int i = 0; i < count(a); ++i)
        if (a.GetMenuItemID(i) != b.GetMenuItemID(i) || GetEntryText(a, i) != GetEntryText(b, i))
            return false;
    return true;
}

// "&1 /folder/file" becomes "&1 file".
Str ShortenPath(const Str& caption) {
    const int blank = caption.Find(L' ');
    return caption.Left(blank + 1) + SystemIO::Path::GetFileName(caption.Mid(blank + 1));
}

}  // namespace

WCmnUI_UIItem_PlaceHolder::~WCmnUI_UIItem_PlaceHolder() = default;

void WCmnUI_UIItem_PlaceHolder::AddOwnMenuEntry(CCmdUI& update) {
    Str caption;
    GetCaptionText(caption);
    if (update.m_pMenu) update.m_pMenu->AppendMenu(MF_STRING, update.m_nID, caption);
}

bool WCmnUI_UIItem_PlaceHolder::IsRefreshNeeded() {
    CMenu list;
    list.CreatePopupMenu();
    WCmnUI_UIItemCmdUpdate update(*this);
    update.m_nID = GetCommandID();
    update.m_nIndexMax = 1;
    update.m_pMenu = &list;

    auto* const manager = InternalMgrOf(GetFrameWorkMgr());
    if (!manager) return false;
    if (!IsCustomizing() && !manager->GetFrameWorkMgrPriv()->GetUserUIConfig().IsSaving()) {
        AddOwnMenuEntry(update);
        update.DoUpdate(manager->GetFrameWnd(), TRUE);
    }
    if (HaveSameEntries(list, cachedList)) return false;
    cachedList.DestroyMenu();
    cachedList.Attach(list.Detach());
    return true;
}

int WCmnUI_UIItem_PlaceHolder::GenerateItems() {
    auto* const factory = GetFrameWorkMgr()->GetInterface<_ICmnUI_UIItemFactory>();
    const auto& creators = Framework::UI::Experimental::GetUIItemCreators();
    const int kind = GetItemContainer()->GetContainerKind();
    int position = static_cast<int>(GetItemIndex()) + 1;
    const Str icon = GlobalProperties().GetIcon();
    Str tooltip;
    GetToolTipText(tooltip);

    for (int i = 0, count = cachedList.GetMenuItemCount(); i < count; ++i) {
        GeneratedEntryText text(GetEntryText(cachedList, i), tooltip);
        const unsigned id = cachedList.GetMenuItemID(i);
        const unsigned state = cachedList.GetMenuState(i, MF_BYPOSITION);
        if (static_cast<int>(id) == kWindowListStart + i - 1) text.caption = ShortenPath(text.caption);

        WCmnUI_Guid guid;
        if (id == 0)
            guid = kSeparatorItem;
        else if (id == GetCommandID())
            guid = factory->CreateTemporaryItem(creators.commandButton, id, text.caption, text.tooltip, icon,
                                                text.newForVersion);
        else
            guid = factory->GetPlaceholderItem(GetDataContext(), id, kind, text.caption, text.tooltip, icon,
                                               text.newForVersion, state);
        if (!InsertGenerated(guid, position)) continue;

        _ICmnUI_UIItem* const item = GetItemAt(position++);
        if (!item) continue;
        if (const HMENU subMenu = ::GetSubMenu(cachedList, i)) item->SetSubMenu(subMenu);
        item->CheckItem((state & MF_CHECKED) != 0);
        item->SetPlaceHolderParent(this);
    }
    return 1;
}

bool WCmnUI_UIItem_PlaceHolder::InsertItemAt(const WCmnUI_Guid& item, int position) {
    _ICmnUI_UIItemContainer& container = *GetItemContainer();
    const int index =
        container.InsertGeneratedItem(container.GetCurrentModeGuid(), item, GetDataContext(), position);
    if (index < 0) return false;
    // In a panel, generated items are docked at the same side as this placeholder.
    _ICmnUI_ItemBundle* bundle = nullptr;
    if (const Str dock = GetItemBundle() ? GetItemBundle()->GetNode().Attribute(L"@dock").GetString() : Str();
        !dock.IsEmpty() && container.GetContainerData()->GetCurrentModeData()->GetBundleAt(index, &bundle))
        bundle->GetNode().Attribute(L"@dock").SetString(dock);
    return true;
}

bool WCmnUI_UIItem_PlaceHolder::InsertGenerated(const WCmnUI_Guid& item, int position) {
    _ICmnUI_ItemBundle* bundle = nullptr;
    if (!InsertItemAt(item, position)) return false;
    if (GetItemContainer()->GetContainerData()->GetCurrentModeData()->GetBundleAt(position, &bundle))
        generated.push_back(bundle->GetNode());
    return true;
}

_ICmnUI_UIItem* WCmnUI_UIItem_PlaceHolder::GetItemAt(int position) {
    _ICmnUI_ModeData* const mode = GetItemContainer()->GetContainerData()->GetCurrentModeData();
    _ICmnUI_ItemBundle* bundle = nullptr;
    return mode && mode->GetBundleAt(position, &bundle) ? bundle->GetItem(1, true) : nullptr;
}

void WCmnUI_UIItem_PlaceHolder::AdoptGenerated(int position) {
    if (_ICmnUI_UIItem* const item = GetItemAt(position)) item->SetPlaceHolderParent(this);
}

int WCmnUI_UIItem_PlaceHolder::RemoveGeneratedItems() {
    if (generated.empty()) return 1;
    _ICmnUI_UIItemContainer* const container = GetItemContainer();
    const unsigned index = GetItemIndex();
    try {
        if (container && index != kNotInContainer) {
            for (int position = static_cast<int>(index) + 1; (position = FindGenerated(position)) >= 0;)
                if (!container->RemoveItem(container->GetCurrentModeGuid(), position, 1)) break;
            DeleteTemporaryItems();
        }
    } catch (...) {
        TmsPlatform::LogCaught();
        return 0;
    }
    generated.clear();
    return 1;
}

// Deletes the properties of the items in `temporaryItems`. Keeps those that have listeners: the overflow
// pop-up may still show the item.
void WCmnUI_UIItem_PlaceHolder::DeleteTemporaryItems() {
    _ICmnUI_GlobalItemPropMgr& items = *GetDataContext()->GetGIPMgr();
    std::erase_if(temporaryItems, [&](const WCmnUI_Guid& guid) {
        WCmnUI_GlobalItemProperties* item = nullptr;
        if (items.FindItemProperties(guid, item, false) && item->AreListenersAvailable(L"Caption"))
            return false;
        items.DropItemProperties(guid);
        return true;
    });
}

bool WCmnUI_UIItem_PlaceHolder::IsGeneratedItemPressed() {
    const unsigned index = GetItemIndex();
    if (index == kNotInContainer || !IsDown(VK_LBUTTON)) return false;
    return FindGeneratedItem([](_ICmnUI_UIItem& item) {
        auto* const button = dynamic_cast<WCmnUI_UIItem_Button*>(&item);
        return button && button->GetButtonState() == Pressed;
    });
}

bool WCmnUI_UIItem_PlaceHolder::CanReplaceGeneratedItems() {
    return GetItemIndex() != kNotInContainer && !IsGeneratedItemPressed();
}

_ICmnUI_UIItem* WCmnUI_UIItem_PlaceHolder::FindGeneratedItem(
    TmsUtils::function_view<bool(_ICmnUI_UIItem&)> matches) {
    for (int position = static_cast<int>(GetItemIndex()) + 1; (position = FindGenerated(position)) >= 0;
         ++position)
        if (_ICmnUI_UIItem* const item = GetItemAt(position); item && matches(*item)) return item;
    return nullptr;
}

int WCmnUI_UIItem_PlaceHolder::FindGenerated(int position) {
    _ICmnUI_ModeData* const mode = GetItemContainer()->GetContainerData()->GetCurrentModeData();
    for (_ICmnUI_ItemBundle* bundle = nullptr; mode && mode->GetBundleAt(position, &bundle); ++position)
        if (std::ranges::count(generated, bundle->GetNode())) return position;
    return -1;
}

void WCmnUI_UIItem_PlaceHolder::ReplaceGeneratedItems(TmsUtils::function_view<void()> generate) {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    FindGeneratedItem([&](_ICmnUI_UIItem& item) {
        item.OnItemCancelPreview();  // otherwise the preview would stay after the item is removed
        return !self;
    });
    if (!self || !CanReplaceGeneratedItems()) return;

    _ICmnUI_UIItemContainer& container = *GetItemContainer();
    const _ICmnUI_UIItem* const focused = container.GetFocusItem();
    _ICmnUI_UIItem* const chosen =
        focused ? FindGeneratedItem([focused](_ICmnUI_UIItem& item) { return focused == &item; }) : nullptr;
    const unsigned command = chosen ? chosen->GetCommandID() : 0;
    Str caption;
    if (chosen) chosen->GetCaptionText(caption);

    RemoveGeneratedItems();
    generate();
    RelayoutRow();
    if (!chosen) return;
    // Compares the captions, because the command ids may be positions in the list. The id only distinguishes
    // entries with the same caption.
    const auto find = [&](bool needsSameId) {
        return FindGeneratedItem([&](_ICmnUI_UIItem& item) {
            Str own;
            item.GetCaptionText(own);
            return own == caption && (!needsSameId || item.GetCommandID() == command);
        });
    };
    _ICmnUI_UIItem* successor = find(true);
    if (!successor) successor = find(false);
    if (successor) container.SetFocusItem(successor, NavigateBy_NativeFocus);
}

void WCmnUI_UIItem_PlaceHolder::RelayoutRow() {
    // Not needed in a flyout: inserting and removing items already invalidates its layout.
    if (GetItemContainer() && !GetItemContainer()->IsInFlyout()) InvalidateParentLayout();
}

// Shows the placeholder itself only while the user customizes. The layout of a row skips items without a
// size, so this function empties the placeholder's rectangle.
void WCmnUI_UIItem_PlaceHolder::UpdateOwnFace() {
    if (hasFace == IsCustomizing()) return;
    hasFace = !hasFace;
    Framework::WWindowMover mover;
    if (!hasFace) LayoutInRect(CRect(), mover);
    RelayoutRow();
}

int WCmnUI_UIItem_PlaceHolder::EnableItem(int) { return WCmnUI_UIItem_Button::EnableItem(1); }

void WCmnUI_UIItem_PlaceHolder::UpdateItem() {
    TmsWindows::RecordActivity();  // makes the next idle pass ask the frame for the entries again
    UpdateOwnFace();
    TmsPlatform::Guarded([this] {  // if this throws, the items inserted so far stay
        if (!IsGeneratedItemPressed() && IsRefreshNeeded())
            ReplaceGeneratedItems([this] { GenerateItems(); });
    });
}

int WCmnUI_UIItem_PlaceHolder::CreateItem(_ICmnUI_UIItemContainer& container) {
    const int created = WCmnUI_UIItem::CreateItem(container);
    if (!created) return created;
    cachedList.DestroyMenu();
    cachedList.CreatePopupMenu();
    if (!IsRefreshNeeded()) return 1;
    RemoveGeneratedItems();
    return GenerateItems();
}

void WCmnUI_UIItem_PlaceHolder::DestroyItem() {
    WCmnUI_UIItem_Button::DestroyItem();
    RemoveGeneratedItems();
    cachedList.DestroyMenu();
}

int WCmnUI_UIItem_PlaceHolder::DoesItemAcceptFocus() const { return IsCustomizing(); }
int WCmnUI_UIItem_PlaceHolder::OnItemSetFocus() {
    return IsCustomizing() ? WCmnUI_UIItem_NonWnd::OnItemSetFocus() : 0;
}

void WCmnUI_UIItem_PlaceHolder::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitPlaceholder(*this);
}

Framework::LayoutProperties WCmnUI_UIItem_PlaceHolder::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    return IsCustomizing() ? WCmnUI_UIItem_Button::CalculateLayoutProperties(dock)
                           : Framework::LayoutProperties();
}
