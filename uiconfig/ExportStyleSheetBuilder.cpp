/*
 * Generates an XSLT sheet that carries copies of the chosen sections in its own <export:data>
 * element. `BuildExportStyleSheet` must come first, as it sets the source and loads a skeleton
 * that copies a document unchanged. Each `AddSectionTemplate` then stores one section and adds the
 * templates that replace or insert it in the target.
 */
#include "uiconfig/ExportStyleSheetBuilder.h"

#include "uiconfig/ImportNamespaces.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The first template copies attributes and nodes without child elements whole, the second one
// descends into the rest. Templates for sections are appended after these. A path with a slash has
// the same default priority, 0.5, as the first template, and in such a tie XSLT 1.0 lets the
// processor take the last one.
constexpr wchar_t kSkeleton[] =
    L"<?xml version='1.0'?>"
    L"<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform' xmlns:export='export'>"
    L"<xsl:output method='xml' encoding='UTF-8' indent='yes'/>"
    L"<export:data/>"
    L"<xsl:template match=\"node()[count(*)='0']|@*\"><xsl:copy-of select='.'/></xsl:template>"
    L"<xsl:template match='node()'><xsl:copy><xsl:apply-templates "
    L"select='node()|@*'/></xsl:copy></xsl:template>"
    L"</xsl:stylesheet>";
// document('') is the style sheet itself, so the sheet needs no other file for its data.
constexpr wchar_t kData[] = L"document('')/*/export:data/";

WXmlNode Add(const WXmlNode& parent, const wchar_t* name, const wchar_t* attribute = nullptr,
             const Str& value = {}) {
    const WXmlNode child = parent.CreateChild(name);
    if (attribute) child.Attribute(attribute).SetString(value);
    return child;
}

}  // namespace

bool WExportStyleSheetBuilder::BuildExportStyleSheet(const WXmlDoc& sourceDocument) {
    source = sourceDocument;
    if (!sheet.LoadFromString(kSkeleton)) return false;
    sheet.SetSelectionNamespaces(ExportNamespaces());
    return true;
}

WXmlNode WExportStyleSheetBuilder::AddTemplate(const Str& match) {
    return Add(sheet.GetRootNode(), L"xsl:template", L"@match", match);
}
WXmlNode WExportStyleSheetBuilder::FindTemplate(const Str& match) const {
    return sheet.GetRootNode().GetNode(WXPath::Format(L"xsl:template[@match='%s']", match));
}

WXmlNode WExportStyleSheetBuilder::EnsureDataPath(const WXPath& path) {
    const WXmlNode data = sheet.GetRootNode().GetNode(L"export:data");
    const WXPath parent = path.GetParentOfLeaf();
    if (parent.IsEmpty()) return data;
    // Every ancestor gets a template with an <xsl:copy>, to which `AddSectionTemplate` attaches
    // its tests. Sections that share ancestors share these templates.
    for (WXPath ancestor = parent; !ancestor.IsEmpty(); ancestor = ancestor.GetParentOfLeaf()) {
        if (FindTemplate(ancestor.GetText()).IsValid()) continue;
        const WXmlNode copy = Add(AddTemplate(ancestor.GetText()), L"xsl:copy");
        Add(copy, L"xsl:apply-templates", L"@select", L"node()|@*");
    }
    return data.EnsureDescendantExists(parent);
}

bool WExportStyleSheetBuilder::CopySectionData(const Str& path) {
    WXPath section(path);
    section.Normalize();
    // The path starts with the name of the root element, so the search starts at the root's
    // parent.
    const WXmlNode found = source.GetRootNode().GetParent().GetNode(section);
    if (!found.IsValid()) return false;
    // A clone is grafted, so the source document keeps its section.
    EnsureDataPath(section).Graft(found.Clone(true));
    return true;
}

bool WExportStyleSheetBuilder::AddSectionTemplate(const Str& path) {
    if (!CopySectionData(path)) return false;
    Add(AddTemplate(path), L"xsl:copy-of", L"@select", kData + path);
    // Makes the style sheet add the section, and the elements around it, if the target document lacks them.
    for (int slash = path.Find(L'/'); slash >= 0;) {
        // For "uiConfig/a/b", the first round adds the test "not(./a)" to the template of
        // "uiConfig" and copies "uiConfig/a" from the data. The second adds "not(./b)" to the
        // template of "uiConfig/a".
        const int next = path.Find(L'/', slash + 1), end = next < 0 ? path.GetLength() : next;
        const Str test = L"not(." + path.Mid(slash, end - slash) + L")";
        const WXmlNode copy = FindTemplate(path.Left(slash)).GetNode(L"xsl:copy");
        // There is no <xsl:copy> if the ancestor was itself added as a section, since it is then
        // copied whole. An existing test is not repeated, or the target would receive the element
        // twice.
        if (copy.IsValid() && !copy.GetNode(WXPath::Format(L"xsl:if[@test='%s']", test)).IsValid())
            Add(Add(copy, L"xsl:if", L"@test", test), L"xsl:copy-of", L"@select", kData + path.Left(end));
        slash = next;
    }
    return true;
}
