#pragma once

#include "binding/BaseList.h"
#include "items/Guid.h"

// One entry of the list that fills a placeholder item.
class WCmnUI_PlaceholderContentData {
public:
    WCmnUI_PlaceholderContentData() = default;
    explicit WCmnUI_PlaceholderContentData(const WCmnUI_Guid& guid) : guid(guid), createsItem(false) {}
    WCmnUI_PlaceholderContentData(unsigned commandId, const TmsStringT<wchar_t>& caption, bool checked,
                                  bool radio, bool enabled, const TmsStringT<wchar_t>& icon, WCmnUI_Guid guid,
                                  const TmsStringT<wchar_t>& newForVersion)
        : guid(guid),
          commandId(commandId),
          caption(caption),
          checked(checked),
          radio(radio),
          enabled(enabled),
          icon(icon),
          newForVersion(newForVersion) {}

    const TmsStringT<wchar_t>& GetCaption() const { return caption; }

    WCmnUI_Guid guid;
    unsigned commandId = 0;
    TmsStringT<wchar_t> caption;
    bool checked = false;
    bool radio = false;
    bool enabled = false;
    TmsStringT<wchar_t> icon;
    bool createsItem = true;  // false: shows the existing item `guid` and ignores the other fields
    TmsStringT<wchar_t> newForVersion;
};
