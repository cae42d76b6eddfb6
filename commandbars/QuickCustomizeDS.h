#pragma once

#include "core/AppEventListener.h"
#include "platform/bindery.h"
#include "platform/glazier.h"
#include "uiconfig/XmlContainer.h"

class ICmnUI_FrameWrkMgr;
namespace Framework::Internal {
class IBarInstance;
}

// What the quick-customise pop-up of a toolbar shows: its items and those of its flyouts, checked unless the user has taken them
// out. It carries the items of the overflow pop-up, too.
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
    void OnTargetBarChanged(Framework::Internal::IBarInstance* const& bar);

    void Rebuild();
    void CollectRows(const WCmnUI_Guid& bar, const Str& mode, int indent, Rows& rows);
    static void InsertGroupBreaks(Rows& rows);
    void WriteRows(const Rows& rows);
    Str GetTargetMode();
    void CheckRow(const WXmlNode& row);
    void UncheckRow(const Str& itemGuid);
    void FollowChildren(const std::vector<Str>& checkedNow, const std::vector<Str>& uncheckedNow);
    void WriteExcluded(const WXmlNode& row, bool excluded);
    WXmlNode FindItemNode(const WXmlNode& row);  // of the user's document
    void IncludeAgain(const WXmlNode& row);

    WXmlDoc document;
    bool dirty = true;
    Str builtFor;
    XmlContainer itemList;
    XmlContainer checkedList;
    XmlContainer columns;
    Framework::ImageList icons;
    WXmlNode overflowList;
    Str targetBar;
};
