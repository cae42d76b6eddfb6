#include "uiconfig/ApplySheet.h"

#include "platform/xml/transform.h"

bool ApplySheet(const WXmlDoc& doc, const WXmlDoc& sheet) {
    const WXmlNode before = doc.GetRootNode();
    return TmsXml::ApplyStyleSheet(doc, sheet, [&](const WXmlNode& after) {
        constexpr wchar_t path[] = L"//applicationInfo";
        const WXmlNode former = before.GetNode(path), info = after.GetNode(path);
        if (after.GetName() != before.GetName() || former.IsValid() != info.IsValid()) return false;
        for (const wchar_t* name : {L"@name", L"@framework", L"@version", L"@userConfiguration"})
            if (info.Attribute(name).GetString() != former.Attribute(name).GetString()) return false;
        // The user's document only has what the user has moved.
        return former.Attribute(L"@userConfiguration").GetBool() || !before.DoesNodeExist(L"frame") ||
               after.DoesNodeExist(L"frame");
    });
}
