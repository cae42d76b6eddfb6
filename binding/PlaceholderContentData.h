#pragma once

#include "binding/BaseList.h"
#include "items/Guid.h"

// One entry of the list that fills a placeholder item.
class WCmnUI_PlaceholderContentData {
public:
    WCmnUI_PlaceholderContentData() = default;
    explicit WCmnUI_PlaceholderContentData(const WCmnUI_Guid& guid) : guid(guid), fourthFlag(false) {}
    WCmnUI_PlaceholderContentData(unsigned number, const TmsStringT<wchar_t>& caption, bool firstFlag,
                                  bool secondFlag, bool thirdFlag, const TmsStringT<wchar_t>& secondText,
                                  WCmnUI_Guid guid, const TmsStringT<wchar_t>& thirdText)
        : guid(guid),
          number(number),
          caption(caption),
          firstFlag(firstFlag),
          secondFlag(secondFlag),
          thirdFlag(thirdFlag),
          secondText(secondText),
          thirdText(thirdText) {}

    const TmsStringT<wchar_t>& GetCaption() const { return caption; }

    // Their meaning is up to the placeholder item.
    WCmnUI_Guid guid;
    unsigned number = 0;  // a command id
    TmsStringT<wchar_t> caption;
    bool firstFlag = false;
    bool secondFlag = false;
    bool thirdFlag = false;
    TmsStringT<wchar_t> secondText;
    bool fourthFlag = true;
    TmsStringT<wchar_t> thirdText;
};
