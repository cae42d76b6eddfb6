#pragma once

#include "uiconfig/GlobalItemProperties.h"

// Properties of an item that is defined neither in the application's document nor in the user's. A small
// document of its own, created when needed, replaces both.
class WCmnUI_TemporaryGlobalItemProperties : public WCmnUI_GlobalItemProperties {
public:
    using WCmnUI_GlobalItemProperties::WCmnUI_GlobalItemProperties;
    ~WCmnUI_TemporaryGlobalItemProperties() override { WCmnUI_GlobalItemProperties::ResetCache(); }

    bool IsTemporary() const override { return true; }
    bool HasNoAttributes() const override { return isBlank; }
    bool HasUserLayer() const override { return false; }
    bool IsIconCleared() const override { return iconCleared; }
    void SetIconCleared(bool cleared) override { iconCleared = cleared; }
    WXmlDoc& GetAppDocument() override { return GetOwnDocument(); }
    WXmlDoc& GetUserDocument() override { return GetOwnDocument(); }
    void ResetCache() override {}  // keeps the cache: some texts that were set in code exist only there

protected:
    virtual void LoadDocument();

    WXmlDoc document;
    // True: LoadDocument has yet to create the document for this item. Starts as false if the GUID contains
    // markup characters, because this class creates no document for such a GUID.
    bool isBlank = !std::wcspbrk(GetGuid().GetString(), L"'<&");

private:
    WXmlDoc& GetOwnDocument();

    bool iconCleared = false;
};
