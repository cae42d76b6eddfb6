#pragma once

#include "uiconfig/TemporaryGlobalItemProperties.h"

// Properties of a command that is made in code with a permanent GUID. Caption, tooltip and icon set by the
// user are kept in the user's document; all else is up to the program.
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
    mutable std::optional<bool> isInUserDocument;  // nullopt: not checked yet
};
