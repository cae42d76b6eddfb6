#pragma once

#include <set>

#include "uiconfig/UserUIConfig.h"

// Converts the single status bar of an older export into the several bars of the current version.
class WUserUIConfig::StatusBarConverter {
public:
    StatusBarConverter(WXmlDoc& exported, const Str& barGuid, const Str& applicationName,
                       const std::set<Str>& relatedBars, const WXmlDoc& userDocument)
        : exported(exported),
          barGuid(barGuid),
          applicationName(applicationName),
          relatedBars(relatedBars),
          userDocument(userDocument) {}

    bool Convert();

private:
    void ConvertPart(const WXmlNode& oldModes, const WXmlNode& bars, const wchar_t* oldMode,
                     const wchar_t* partGuid);
    WXmlNode CreatePart(const WXmlNode& bars, const wchar_t* partGuid);  // returns the new element "toolbar"
    void AddRelatedBars();

    WXmlDoc& exported;
    const Str& barGuid;
    Str applicationName;
    const std::set<Str>& relatedBars;
    const WXmlDoc& userDocument;
    Str imageSize;
    Str itemFace;
};
