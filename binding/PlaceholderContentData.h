#pragma once

#include "binding/BaseList.h"
#include "items/Guid.h"

// One entry of the list that fills a placeholder item.
class WCmnUI_PlaceholderContentData {
public:
    WCmnUI_PlaceholderContentData() = default;
    explicit WCmnUI_PlaceholderContentData(const WCmnUI_Guid& guid) : guid(guid), fourthFlag(false) {}
    WCmnUI_PlaceholderContentData(unsigned commandId, const TmsStringT<wchar_t>& caption, bool checked,
                                  bool radio, bool enabled, const TmsStringT<wchar_t>& icon, WCmnUI_Guid guid,
                                  const TmsStringT<wchar_t>& newForVersion)
        : guid(guid),
          number(commandId),
          caption(caption),
          firstFlag(checked),
          secondFlag(radio),
          thirdFlag(enabled),
          secondText(icon),
          thirdText(newForVersion) {}

    const TmsStringT<wchar_t>& GetCaption() const { return caption; }

    WCmnUI_Guid guid;
    unsigned number = 0;  // a command id
    TmsStringT<wchar_t> caption;
    bool firstFlag = false;          // true: the entry is checked
    bool secondFlag = false;         // true: a checked entry shows a dot instead of a check mark
    bool thirdFlag = false;          // true: the entry is enabled
    TmsStringT<wchar_t> secondText;  // not a caption, but the name of the entry's icon
    // False: shows the existing item `guid`. True, or without a `guid`: makes a new item from this entry.
    bool fourthFlag = true;
    TmsStringT<wchar_t> thirdText;  // the version in which the entry is new
};
