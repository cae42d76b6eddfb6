#pragma once

#include "uiconfig/TemporaryGlobalItemProperties.h"

// Of a command made in code under a name that lasts. What the user calls it, and the picture that he gives
// it, stand in his document; all else is the program's.
class WCodeCommandGIP : public WCmnUI_TemporaryGlobalItemProperties {
public:
    using WCmnUI_TemporaryGlobalItemProperties::WCmnUI_TemporaryGlobalItemProperties;

    bool HasUserLayer() const override;
    bool HasNoAttributes() const override;
    WXmlDoc& GetUserDocument() override;
    void ResetCache() override;

protected:
    void WriteAttribute(const wchar_t* name, const Str& value) override;

private:
    mutable std::optional<bool> isUsers;  // his document tells of it
};
