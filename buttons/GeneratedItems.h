#pragma once

#include <vector>

#include "buttons/DynamicButton.h"
#include "items/Guid.h"

class ICmnUI_FrameWrkMgr;
class IDataContext;
class WCmnUI_BarDataMgr;
class WCmnUI_GlobalItemPropMgr;
class WCmnUI_ToolBarData;

// What draws a separator wherever items are generated.
inline constexpr const wchar_t* kSeparatorItem = L"266435b4-6e53-460f-9fa7-f45be187d400";

// The parts of the text of an entry. Without a caption of its own the whole text is the caption.
struct GeneratedEntryText {
    using Str = TmsStringT<wchar_t>;
    explicit GeneratedEntryText(const Str& text, const Str& defaultTooltip = {});

    Str caption, tooltip, tooltipGuid, newForVersion;
};

// Where generated entries belong, and what they have when the data doesn't say.
struct GeneratedEntryDefaults {
    IDataContext* context = nullptr;
    TmsStringT<wchar_t> category;
    TmsStringT<wchar_t> tooltip;
    TmsStringT<wchar_t> newForVersion;
    const wchar_t* check = L"";
    const wchar_t* enable = L"";
    bool sameGuidForSameEntry = false;  // for entries that are generated again and again
};

// The item for an "itemData" element: the existing one that it names, a dynamic button, or a dynamic menu. Empty: the
// element is to be skipped. Throws as the factories of the two do.
WCmnUI_Guid MakeGeneratedItem(const WXmlNode& entry, const GeneratedEntryDefaults& defaults);

WCmnUI_BarDataMgr* GetBarDataMgr(ICmnUI_FrameWrkMgr* manager);  // null without a manager
WCmnUI_GlobalItemPropMgr& GetItemPropMgr(IDataContext& context);
_ICmnUI_UIItemFactory& GetUIItemFactory(ICmnUI_FrameWrkMgr& manager);

// The temporary bar of a button that makes its flyout anew each time it opens. Former bars and their items go once
// nothing shows them.
class WGeneratedBar {
public:
    using Str = TmsStringT<wchar_t>;

    WGeneratedBar() = default;
    ~WGeneratedBar() { Retire(); }
    WGeneratedBar(const WGeneratedBar&) = delete;
    WGeneratedBar& operator=(const WGeneratedBar&) = delete;

    WCmnUI_ToolBarData* Create(ICmnUI_FrameWrkMgr* manager, IDataContext* context, const wchar_t* name);  // null: refused
    void OwnItem(const WCmnUI_Guid& item) { content.items.push_back(item); }  // made for this bar alone
    const WCmnUI_Guid& GetGuid() const { return content.guid; }

private:
    struct Content {
        ICmnUI_FrameWrkMgr* manager = nullptr;
        IDataContext* context = nullptr;
        WCmnUI_Guid guid;
        std::vector<WCmnUI_Guid> items;
    };

    void Retire();
    static void SweepRetired(ICmnUI_FrameWrkMgr* manager);
    static std::vector<Content>& Retired();

    Content content;
};
