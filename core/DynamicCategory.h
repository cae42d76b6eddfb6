#pragma once

#include "platform/utils/string.h"

class CCmdUI;

// A category of commands that the host defines at run time. The host derives a class for each category, and
// owns the objects.
class WCmnUI_DynamicCategory {
public:
    using Str = TmsStringT<wchar_t>;

    WCmnUI_DynamicCategory() = default;
    WCmnUI_DynamicCategory(const WCmnUI_DynamicCategory&) = default;
    WCmnUI_DynamicCategory& operator=(const WCmnUI_DynamicCategory&) = default;
    virtual ~WCmnUI_DynamicCategory() = default;

    virtual Str GetCategoryName() = 0;  // compared without regard to case
    virtual Str GetCategoryId() = 0;
    virtual Str GetCommandCaption(const wchar_t* command) = 0;
    virtual Str GetCommandToolTip(const wchar_t* command) = 0;
    virtual Str GetCommandText(const wchar_t* command) = 0;  // the name of an icon, not a text
    virtual void OnCommandUpdate(CCmdUI& state, const wchar_t* command) = 0;
    virtual void OnCommandExecute(const wchar_t* command) = 0;

    virtual unsigned long GetStyles() { return 0; }

    // Called by programs that use this library, never by the library itself.
    virtual Str OnCommandCreate() { return {}; }
    virtual int OnCommandDelete(const wchar_t*) const { return 0; }
    virtual void OnCommandProperties(const wchar_t*) const {}
};
