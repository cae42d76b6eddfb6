#pragma once

#include "platform/xml.h"

// Builds a style sheet from sections of a document. In the document that it is applied to, the sheet replaces
// these sections, or adds them if they are missing.
class WExportStyleSheetBuilder {
public:
    using Str = TmsStringT<wchar_t>;

    bool BuildExportStyleSheet(const WXmlDoc& sourceDocument);
    bool AddSectionTemplate(const Str& path);  // "uiConfig/..."; false: the source has no such section
    WXmlDoc& GetSheet() { return sheet; }

private:
    bool CopySectionData(const Str& path);
    WXmlNode EnsureDataPath(const WXPath& path);
    WXmlNode AddTemplate(const Str& match);
    WXmlNode FindTemplate(const Str& match) const;

    WXmlDoc source;
    WXmlDoc sheet;
};
