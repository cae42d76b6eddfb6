/*
 * Turns the user's configuration of one toolbar into XML lists that a pop-up binds to by property
 * name, and writes the check marks back into that configuration. Reading a list calls Rebuild when
 * `dirty` is set or the list does not exist yet: CollectRows gathers the rows, and WriteRows
 * writes them to `itemList` and copies the checked ones to `checkedList`. Writing the checked list
 * goes through SetCheckedItems, which finds the changed rows by their @guid, updates the user's
 * document, and then lets SyncFlyoutsWithItems make the changes that follow. SetTargetBar has to
 * name a bar first, otherwise both lists stay empty.
 */
#include "commandbars/QuickCustomizeDS.h"

#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "commandbars/ConfigNode.h"
#include "commandbars/ToolBarData.h"
#include "core/Customize.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/BoundTexts.h"
#include "items/Exception.h"
#include "items/IModeData.h"
#include "items/KnownGuids.h"
#include "items/UIItemContainer.h"
#include "platform/resources.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/XmlContainer.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Passed instead of a mode's GUID to find all items of a bar.
constexpr wchar_t noMode[] = L"17a09d25-12d0-4f80-8875-9f09a8378c5c";
constexpr wchar_t kind[] = L"statusText";

DataSourceFactory<WQuickCustomizeDS> quickCustomizeDSFactory(L"frame");

WCmnUI_BarDataMgr* Bars() { return BarDataMgrOf(GetFrameworkManager()); }

// Returns the first instance of the bar, or null if the bar has none at the moment or there is no
// bar manager.
Framework::Internal::IBarInstance* LiveBar(const Str& bar) {
    WCmnUI_BarDataMgr* const bars = Bars();
    return bars && bars->GetBarInstanceCount(bar) ? *bars->GetBarInstances(bar).begin() : nullptr;
}

// Returns the element that contains the bar's items for this mode.
WXmlNode ModeNode(const WXmlDoc& document, const Str& bar, const Str& mode) {
    const WXmlNode node = document.GetRootNode().GetNode(
        WXPath::Format(L"/uiConfig/commandBars/commandBarData[@guid=\"%s\"]", bar));
    // Without a mode, the node of the whole bar is returned, so a search for ".//item" below it
    // finds the items of all its modes. The mode is compared as a GUID, not as text.
    return WCmnUI_Guid(mode) == noMode ? node
                                       : node.GetNode(WXPath::Format(L".//modeData[@guid=\"%s\"]", mode));
}

// An item counts as hidden only if its visibility is bound and the bound value is off. An item
// without such a binding is shown.
bool IsHidden(WCmnUI_GlobalItemProperties& properties) {
    return properties.GetBind(L"visible") && !properties.IsOn(L"visible");
}

// Builds one string with markers for header and body. Header "Copy", shortcut "Ctrl+C" and body
// "Copies the text" give "/TH=Copy (Ctrl+C)/TT=Copies the text". An empty shortcut or body is left
// out together with its brackets or marker.
Str ToolTipOf(WCmnUI_GlobalItemProperties& properties) {
    Str text = L"/TH=" + properties.GetToolTipHeader();
    if (const Str shortcut = properties.GetShortcutText(); !shortcut.IsEmpty())
        text += L" (" + shortcut + L")";
    if (const Str body = properties.GetToolTipBody(); !body.IsEmpty()) text += L"/TT=" + body;
    return text;
}

WXmlNodeList RowsOf(const WXmlNode& list) { return list.GetNodes(L"descendant-or-self::itemData"); }
Str Text(const WXmlNode& row, const wchar_t* attribute) { return row.Attribute(attribute).GetString(); }

std::set<WCmnUI_Guid> GuidsOf(const WXmlNode& list) {
    std::set<WCmnUI_Guid> guids;
    for (const WXmlNode& row : RowsOf(list)) guids.insert(Text(row, L"@guid"));
    return guids;
}

}  // namespace

// One line of the list before it is written as XML. `bar` and `mode` say where the item's node is,
// so that FindItemNode can find it again from the attributes that WriteRows makes of them.
struct WQuickCustomizeDS::Row {
    Str item, bar, mode, caption, shortcut, icon, tooltip;
    int indent = 0;  // 1: in a flyout
    bool excluded = false;
    bool opensFlyout = false;
};

WQuickCustomizeDS::WQuickCustomizeDS() : icons(new Framework::ImageListBase) {}

void WQuickCustomizeDS::FillDataSourceMap() {
    using W = WQuickCustomizeDS;
    RegisterProperty<&W::GetItems>(L"UIItemsList");
    // The only property here that can be written: a new list of checked items arrives in
    // SetCheckedItems.
    RegisterReadWriteProperty<&W::GetCheckedItems, &W::SetCheckedItems>(L"CheckedUIItemsList");
    RegisterProperty<&W::GetColumns>(L"ItemColumns");
    RegisterProperty<&W::GetIcons>(L"ItemIconList");
    RegisterProperty<&W::GetOverflowItems>(L"OverflowList");
    RegisterMethod<&W::OnReset>(L"OnReset");
    RegisterMethod<&W::OnAdvanced>(L"OnAdvanced");
}

void WQuickCustomizeDS::InitDataListeners() {
    AddDataListener(L"ItemContDS", L"Customize",
                    TmsUtils::MakeDelegate<&WQuickCustomizeDS::OnCustomized>(this));
}

void WQuickCustomizeDS::InitEventMap() {
    if (!BeginEventMap()) return;
    Listen<&WQuickCustomizeDS::OnTargetBarChanged>(L"TargetBarChanged", this);
    Listen<&WQuickCustomizeDS::OnKeyboardChanged>(L"OnKeyboardChanged", this);
}

void WQuickCustomizeDS::OnKeyboardChanged() {  // the texts of shortcuts depend on the keyboard layout
    // The rows hold finished shortcut texts, so they have to be built again and not just read
    // again.
    dirty = true;
    UpdateListeners(L"CheckedUIItemsList,UIItemsList");
}

void WQuickCustomizeDS::OnTargetBarChanged(Framework::Internal::IBarInstance*) {
    // Compares with the bar that the lists were built for, so a notice about the same bar does not
    // discard them. GUID texts may differ in case.
    if (!targetBar.IsEmpty() && !EqualsNoCase(targetBar, builtFor)) dirty = true;
}

void WQuickCustomizeDS::SetTargetBar(const Str& bar) {
    targetBar = bar;
    dirty = true;
    UpdateListeners(L"CheckedUIItemsList,UIItemsList");
}

void WQuickCustomizeDS::SetOverflowItems(const std::vector<Str>& items) {
    // Starts a new list on each call, so the items of the previous call are gone. GetOverflowItems
    // hands out a copy of it.
    overflowList = document.CreateNode(L"placeholderData");
    for (const Str& item : items) overflowList.CreateChild(L"itemData").Attribute(L"@guid").SetString(item);
    UpdateListeners(L"OverflowList");
}

// The lists

WXmlNode WQuickCustomizeDS::GetItems() {
    if (dirty || !itemList.IsValid()) Rebuild();
    return itemList;
}

WXmlNode WQuickCustomizeDS::GetCheckedItems() {
    if (dirty || !checkedList.IsValid()) Rebuild();
    return checkedList;
}

WXmlNode WQuickCustomizeDS::GetColumns() {
    // The columns do not depend on the bar, so they are created once and survive every Rebuild.
    if (!columns.IsValid()) {
        columns = document.CreateNode(L"container");
        XmlContainer list(columns);
        XmlColumn(list.CreateItem(nullptr, nullptr, kind).GetNode()).xpath() = L"@text";
        const XmlColumn shortcut(list.CreateItem(nullptr, nullptr, kind).GetNode());
        shortcut.xpath() = L"@shortcut";
        shortcut.length() = L"10%+";
        shortcut.GetNode().Attribute(L"@alignment").SetString(L"right");
    }
    return columns;
}

void WQuickCustomizeDS::Rebuild() {
    checkedList = document.CreateNode(L"container");
    itemList = document.CreateNode(L"list");
    // Without a target bar the lists exist but are empty. `dirty` stays set, so the next read
    // tries again.
    if (targetBar.IsEmpty()) return;
    Framework::Internal::IBarInstance* const live = LiveBar(targetBar);
    // The list shows the mode that the live bar is in. If the bar has no instance or reports no
    // mode, `noMode` takes the items of the whole bar.
    const Str mode = live ? live->GetCurrentModeGuid() : Str();
    Rows rows;
    CollectRows(targetBar, mode.IsEmpty() ? Str(noMode) : mode, 0, rows);
    WriteRows(rows);
    dirty = false;
    builtFor = targetBar;
}

// Adds the rows in the order of the user's document, with the items of a flyout directly after the
// item that opens it. WriteRows and SyncFlyoutsWithItems rely on this order.
void WQuickCustomizeDS::CollectRows(const Str& bar, const Str& mode, int indent, Rows& rows) {
    IDataContext* const context = GetDataContext();
    WCmnUI_BarDataMgr* const bars = Bars();
    for (const WXmlNode& item :
         ModeNode(Config(GetFrameworkManager()).user, bar, mode).GetNodes(L".//item")) {
        Row row{.item = Text(item, L"@guidRef"), .bar = bar, .mode = mode, .indent = indent};
        WCmnUI_GlobalItemProperties* properties = nullptr;
        // Items without known properties are skipped, as are those that FillRow rejects.
        if (!context->GetGIPMgr()->FindItemProperties(row.item, properties, true) ||
            !FillRow(item, *properties, row))
            continue;
        if (!properties->HasFlyoutBarRef()) {
            rows.push_back(row);
            continue;
        }
        const Str flyout = properties->GetFlyoutBarRef();
        WCmnUI_ToolBarData* const data = bars ? bars->FindAppBarData(flyout) : nullptr;
        // The caption of the flyout's own bar takes precedence over the caption of the item that
        // opens it.
        if (data && !data->GetCaption().IsEmpty()) row.caption = data->GetCaption();
        // Only flyouts of the bar itself are expanded. A flyout item at indent 1 becomes a plain
        // row, so the recursion ends after one level even if a flyout refers back to its own bar.
        row.opensFlyout = indent == 0;
        rows.push_back(row);
        if (indent == 0) CollectRows(flyout, noMode, 1, rows);
    }
}

// False: the list does not offer the item.
bool WQuickCustomizeDS::FillRow(const WXmlNode& item, WCmnUI_GlobalItemProperties& properties, Row& row) try {
    const Str type = properties.GetType();
    if (item.Attribute(L"@skipCustomizationList").GetBool() || WCmnUI_Guid(row.item) == kSeparatorItem ||
        type == L"separator" || type == L"toolTray" || IsHidden(properties))
        return false;
    // A bound caption may not have been read yet, for example that of an item in a flyout that was never
    // opened.
    if (properties.GetCaption().IsEmpty()) ReadBoundTexts(properties);
    row.caption = properties.GetCaption();
    row.shortcut = properties.GetShortcutText();
    row.tooltip = ToolTipOf(properties);
    Framework::Internal::Customize().GetIconUri(row.icon, properties.GetIcon(), row.item, type);
    // The check state comes from the item's node in this bar, not from its global properties, so
    // the same item can be checked in one bar and unchecked in another.
    row.excluded = item.Attribute(L"@excluded").GetBool();
    return true;
} catch (const WCmnUI_Exception&) {
    // An exception drops only this item. CollectRows goes on with the next one.
    return false;
}

// Writes the rows to the list, in groups. A new group begins at the first item, at each item that opens a
// flyout, and after the last item of a flyout.
void WQuickCustomizeDS::WriteRows(const Rows& rows) {
    WXmlNode group;
    for (const Row& row : rows) {
        const bool isFirst = &row == &rows.front();
        // `isFirst` is tested before `(&row)[-1]`, because the first row has no predecessor. For
        // indents 0, 0 (opens a flyout), 1, 1, 0 the groups begin at the first, second and fifth
        // row.
        if (row.indent == 0 && (isFirst || row.opensFlyout || (&row)[-1].indent > 0)) {
            const WXmlNode heading = XmlContainer(itemList).CreateItem(nullptr, nullptr, kind).GetNode();
            if (isFirst) heading.Attribute(L"@noHeader").SetBool(true);  // the first group needs no divider
            group = heading.CreateChild(L"container");
        }

        const WXmlNode node = XmlContainer(group)
                                  .CreateItem(StripMenuText(row.caption, MenuText_Mnemonics), nullptr, kind)
                                  .GetNode();
        node.Attribute(L"@shortcut").SetString(row.shortcut);
        node.Attribute(L"@item-guid").SetString(row.item);
        node.Attribute(L"@bar-guid").SetString(row.bar);
        node.Attribute(L"@mode-guid").SetString(row.mode);
        node.Attribute(L"@flyoutItem").SetBool(row.opensFlyout);
        node.Attribute(L"@indentLevel").SetInt(row.indent);
        node.Attribute(L"@icon").SetString(row.icon, Str());
        node.Attribute(L"@tooltip").SetString(row.tooltip, Str());
        // The checked list is flat, without groups. The copy keeps the row's @guid, by which
        // SetCheckedItems later matches the two lists.
        if (!row.excluded) checkedList.Graft(node.Clone(true));
    }
}

// Checking and unchecking items

void WQuickCustomizeDS::SetCheckedItems(const WXmlNode& list) {
    // The comparison uses the @guid of the rows and not that of the items, so two rows of the same
    // item can be told apart.
    const std::set<WCmnUI_Guid> before = GuidsOf(GetCheckedItems()), after = GuidsOf(list);
    std::set<WCmnUI_Guid> checkedNow, uncheckedNow;
    for (const WXmlNode& row : RowsOf(itemList)) {
        const WCmnUI_Guid guid = Text(row, L"@guid");
        // Rows whose state is the same in both lists are left alone. This avoids writing to the
        // user's document for them.
        if (before.contains(guid) == after.contains(guid)) continue;
        const bool isChecked = after.contains(guid);
        (isChecked ? checkedNow : uncheckedNow).insert(guid);
        SetExcluded(row, !isChecked);
    }
    // Has to come before SyncFlyoutsWithItems, which adds rows to `checkedList` and removes them.
    // The copy keeps these edits out of the caller's list.
    checkedList = list.Clone(true);
    SyncFlyoutsWithItems(checkedNow, uncheckedNow);
    if (Framework::Internal::IBarInstance* const live = LiveBar(targetBar))
        live->AsItemContainer()->NotifyCustomizeChanged();
    // OnCustomized may have set the flag during this call. The lists already show the new state,
    // and keeping them also keeps the @guid values of the rows.
    dirty = false;
    UpdateListeners(L"CheckedUIItemsList");
}

// If a bar contains an item several times, the list has a row for each. The first of these rows belongs to
// the item's first node in the user's document, the second row to the second node, and so on.
WXmlNode WQuickCustomizeDS::FindItemNode(const WXmlNode& row) {
    const Str item = Text(row, L"@item-guid");
    const WXmlNodeList nodes =
        ModeNode(Config(GetFrameworkManager()).user, Text(row, L"@bar-guid"), Text(row, L"@mode-guid"))
            .GetNodes(WXPath::Format(L".//item[@guidRef=\"%s\"]", item));
    // No node means that the item was removed from the user's document. SetExcluded then restores
    // it when it is checked.
    if (nodes.Count() == 0) return {};

    const WXmlNodeList rows =
        itemList.GetNodes(WXPath::Format(L".//itemData[@item-guid=\"%s\"][@indentLevel=\"%d\"]", item,
                                         row.Attribute(L"@indentLevel").GetInt()));
    size_t occurrence = 0;
    for (const WXmlNode& other : rows) {
        if (Text(other, L"@guid") == Text(row, L"@guid"))
            return nodes[std::min(occurrence, nodes.Count() - 1)];
        // Rows at the same indent can come from different flyouts, so only those of the same bar
        // are counted.
        if (Text(other, L"@bar-guid") == Text(row, L"@bar-guid")) ++occurrence;
    }
    return {};
}

void WQuickCustomizeDS::SetExcluded(const WXmlNode& row, bool excluded) {
    const WXmlNode node = FindItemNode(row);
    // Checking an item clears the mark on its existing node. If the node is missing, there is
    // nothing to mark for an unchecked item, but a checked one has to be inserted again.
    if (node.IsValid())
        node.Attribute(L"@excluded").SetBool(excluded);
    else if (!excluded)
        RestoreRemovedItem(row);
}

// Puts a removed item back into the bar: at its position in the application's document, or else at the end.
void WQuickCustomizeDS::RestoreRemovedItem(const WXmlNode& row) {
    const Str bar = Text(row, L"@bar-guid"), mode = Text(row, L"@mode-guid"), item = Text(row, L"@item-guid");
    // The initial position is larger than any item count, so an item that the application's
    // document does not contain ends up at the end through std::min below.
    unsigned position = 0xFFFFFFFF, index = 0;
    for (const WXmlNode& shipped :
         ModeNode(Config(GetFrameworkManager()).application, bar, mode).GetNodes(L".//item")) {
        if (WCmnUI_Guid(Text(shipped, L"@guidRef")) == item) {
            position = index;
            break;
        }
        ++index;
    }
    WCmnUI_BarDataMgr* const bars = Bars();
    WCmnUI_ToolBarData* const data = bars ? bars->FindAppBarData(bar) : nullptr;
    if (!data) return;
    // `noMode` does not name a real mode, so the item goes into the bar's current one.
    _ICmnUI_ModeData* const items =
        data->GetModeData(WCmnUI_Guid(mode) == noMode ? data->GetCurrentMode() : mode);
    if (!items) return;
    // An item that was shipped third has position 2. If the bar has only one item left, it is
    // inserted at position 1, the end.
    items->InsertItem(item, std::min(position, items->GetCount()), false);
    bars->RebuildBarInstances(bar);
}

void WQuickCustomizeDS::ShowChecked(const Str& itemGuid, bool checked) {
    const WXPath rowsOfItem = WXPath::Format(L".//itemData[@item-guid=\"%s\"]", itemGuid);
    // Deleting first keeps an item that is already checked from appearing twice. Matching by
    // @item-guid affects the item's rows in the bar and in its flyouts alike.
    checkedList.DeleteNodes(rowsOfItem);
    if (!checked) return;
    for (const WXmlNode& row : itemList.GetNodes(rowsOfItem)) checkedList.Graft(row.Clone(true));
}

// Makes the changes that follow from those of the user:
// - Unchecking the last checked item in a flyout also unchecks the item that opens the flyout.
// - Checking an item in a flyout also checks the item that opens the flyout, if no other item in the flyout
// is checked.
// - Checking the item that opens a flyout also checks all items in the flyout, if none of them is checked.
void WQuickCustomizeDS::SyncFlyoutsWithItems(const std::set<WCmnUI_Guid>& checkedNow,
                                             const std::set<WCmnUI_Guid>& uncheckedNow) {
    // The headings of the groups have no @item-guid, so this selects just the rows, in document
    // order. The items of a flyout are the rows that follow its opener until the indent is 0
    // again.
    const WXmlNodeList rows = itemList.GetNodes(L".//itemData[@item-guid]");
    for (size_t i = 0; i < rows.Count(); ++i) {
        const WXmlNode& parent = rows[i];
        if (!parent.Attribute(L"@flyoutItem").GetBool()) continue;
        std::vector<WXmlNode> included, excluded;
        for (size_t child = i + 1;
             child < rows.Count() && rows[child].Attribute(L"@indentLevel").GetInt() > 0; ++child)
            (IsExcluded(rows[child]) ? excluded : included).push_back(rows[child]);

        const auto isIn = [](const std::set<WCmnUI_Guid>& guids) {
            return [&guids](const WXmlNode& row) { return guids.contains(Text(row, L"@guid")); };
        };
        const Str item = Text(parent, L"@item-guid");
        // IsExcluded reads the user's document, which SetCheckedItems has already changed. So a
        // single included item that was checked just now was preceded by a flyout with nothing
        // checked.
        if (included.size() == 1 && isIn(checkedNow)(included.front())) {
            SetExcluded(parent, false);
            ShowChecked(item, true);
        } else if (included.empty() && std::any_of(excluded.begin(), excluded.end(), isIn(uncheckedNow))) {
            SetExcluded(parent, true);
            ShowChecked(item, false);
        } else if (included.empty() && !IsExcluded(parent)) {
            for (const WXmlNode& child : excluded) {
                SetExcluded(child, false);
                // Does not use ShowChecked, which would also check the same item outside of the flyout.
                checkedList.Graft(child.Clone(true));
            }
        }
    }
}

// The buttons of the dialog

void WQuickCustomizeDS::OnReset() {
    IDataContext* const context = GetDataContext();
    // The pop-up is closed before the reset is looked up, so it closes even if no data source
    // offers one.
    if (IUserInterfaceMgr* const manager = context->GetUIMgr())
        manager->CloseDialog(kQuickCustomizeDialog, IUserInterfaceMgr::CloseAtOnce, context);
    IDataSource* const host = context->GetDataSource(L"CustomizationDS");
    if (!host) return;
    const TmsUtils::Delegate<void()> reset{host->GetDelegateMemento(L"OnReset", TypeOf<void()>())};
    if (reset) reset();
}

void WQuickCustomizeDS::OnAdvanced() {
    IDataContext* const context = GetDataContext();
    if (IUserInterfaceMgr* const manager = context->GetUIMgr())
        manager->HideOrDestroyFrame(kQuickCustomizeDialog, context);
    // Only announces the wish to see the options page. Opening it is up to the listeners.
    IAppEventBroadcaster::Announce(L"GoToOptionsCustomizeCommandPage");
}
