#pragma once

#include <set>

#include "core/AppEventListener.h"
#include "items/Guid.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/images.h"
#include "platform/xml.h"

class WCmnUI_GlobalItemProperties;
namespace Framework::Internal {
class IBarInstance;
}

// The items of a toolbar and of its flyouts, for the quick-customize pop-up. Items that are hidden by
// "excluded" are unchecked. Also provides the items of the overflow pop-up.
class WQuickCustomizeDS : public DataSourceListener<WQuickCustomizeDS>, public AppEventListener {
public:
    using Str = TmsStringT<wchar_t>;

    WQuickCustomizeDS();

    void SetTargetBar(const Str& bar);
    void SetOverflowItems(const std::vector<Str>& items);

    void FillDataSourceMap();
    void InitDataListeners() override;
    void InitEventMap() override;

private:
    struct Row;
    using Rows = std::vector<Row>;

    WXmlNode GetItems();
    WXmlNode GetCheckedItems();
    void SetCheckedItems(const WXmlNode& list);
    WXmlNode GetColumns();
    Framework::ImageList GetIcons() { return icons; }
    WXmlNode GetOverflowItems() { return overflowList.Clone(true); }
    void OnReset();
    void OnAdvanced();
    void OnCustomized() { dirty = true; }
    void OnTargetBarChanged(Framework::Internal::IBarInstance*);
    void OnKeyboardChanged();

    void Rebuild();
    void CollectRows(const Str& bar, const Str& mode, int indent, Rows& rows);
    bool FillRow(const WXmlNode& item, WCmnUI_GlobalItemProperties& properties, Row& row);
    void WriteRows(const Rows& rows);

    // Returns the node of an item in the user's document. `row` is the element of `itemList` that shows the
    // item.
    WXmlNode FindItemNode(const WXmlNode& row);
    bool IsExcluded(const WXmlNode& row) { return FindItemNode(row).Attribute(L"@excluded").GetBool(); }
    void SetExcluded(const WXmlNode& row, bool excluded);
    void RestoreRemovedItem(const WXmlNode& row);
    void ShowChecked(const Str& itemGuid, bool checked);
    void SyncFlyoutsWithItems(const std::set<WCmnUI_Guid>& checkedNow,
                              const std::set<WCmnUI_Guid>& uncheckedNow);

    WXmlDoc document;  // creates the nodes of the lists below
    bool dirty = true;
    Str builtFor;
    WXmlNode itemList;
    WXmlNode checkedList;
    WXmlNode columns;
    Framework::ImageList icons;
    WXmlNode overflowList;
    Str targetBar;
};
