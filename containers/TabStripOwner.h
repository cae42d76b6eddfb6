#pragma once

#include <span>

#include "platform/glazier/theme.h"

// The host of the pages, as seen by its tab strip. Ids are the GUIDs of the views.
class ITabStripOwner {
public:
    using Str = TmsStringT<wchar_t>;

    virtual ~ITabStripOwner() = default;
    virtual std::span<const Glazier::TabStyle> GetTabStyles() = 0;
    virtual int GetTabHeight() = 0;  // in pixels at 96 dpi
    virtual bool IsHostActive() = 0;
    virtual bool IsLargeTabs() = 0;  // true: the tabs are square and have no captions
    virtual void OnTabClicked(const Str& id) = 0;
    virtual void OnTabClose(const Str& id) = 0;
    virtual void OnNewTab() = 0;
    virtual void OnWelcomeTab() = 0;
};
