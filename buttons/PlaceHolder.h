#pragma once

#include <map>

#include "binding/PlaceholderContentData.h"
#include "buttons/GeneratedItems.h"
#include "buttons/ItemControl.h"
#include "buttons/UIItem_PlaceHolder.h"

class WCmnUI_ToolBarData;
class WCommandHandlingEmulator;

// A placeholder whose entries come from a data source, as a list or as XML. It can also insert the items of
// another bar before itself.
class WCmnUI_PlaceHolder : public WItemControl<WCmnUI_PlaceHolder, WCmnUI_UIItem_PlaceHolder> {
public:
    using EntryList = WCmnUI_BaseList<WCmnUI_PlaceholderContentData>;

    explicit WCmnUI_PlaceHolder(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    void UpdateItem() override;
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    bool IsContentHolder() override { return true; }
    bool HasEnabledContent() override;
    bool AddNativeMenuEntries(HMENU menu) override;
    bool IsRefreshNeeded() override { return false; }
    int GenerateItems() override;

private:
    void OnItemsChanged();
    void OnXmlItemsChanged();
    void OnPrefillChanged();
    bool HasPrefilledItems();
    void GenerateFromXml(const WXmlNode& node);
    void FillNativeMenu(HMENU menu, const WXmlNode& entries, WCommandHandlingEmulator& emulator);
    WCmnUI_Guid GetNativeEntryItem(const WXmlNode& entry, const GeneratedEntryDefaults& defaults);
    GeneratedEntryDefaults GetEntryDefaults();
    WCmnUI_ToolBarData* FindPrefillBar();

    ITamsoBinding<EntryList> items;
    ITamsoBinding<WXmlNode> xmlItems;
    ITamsoBinding<unsigned int> invokedCmd;
    IEventBinding onInvoke;
    ITamsoBinding<int> check;
    ITamsoBinding<unsigned int> identify;
    ITamsoBinding<int> useCheckIdentify;
    ITamsoBinding<WCmnUI_Guid> prefillBarGuid;
    ITamsoBinding<int> hideDisabledPrefillItems;
    ITamsoBinding<int> addSeparator;
    WCmnUI_Guid prefilledBar, lastPrefilled;  // the bar whose items were inserted; the last inserted item
    bool ignoreXmlChange = false;             // true while the entries are read for a native menu
    // The key is the XML text of an entry in a native menu, the value is the item created for this entry. The
    // items are used again each time the menu is built, so that their command ids stay the same.
    std::map<TmsStringT<wchar_t>, WCmnUI_Guid> nativeEntries;
};
