// Imports files that older versions have exported: style sheets that contain a document in the old format.

#include "core/IFrameWrkMgr.h"
#include "platform/utils/workspace.h"
#include "uiconfig/DefaultStatesDocument.h"
#include "uiconfig/ImportNamespaces.h"
#include "uiconfig/StatusBarConverter.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Names that contain "xmlns" are namespace declarations, not settings of the bar, so they are left
// out.
void CopyAttributes(const WXmlNode& from, const WXmlNode& to) {
    for (const WXmlNode& attribute : from.GetNodes(L"@*"))
        if (const Str name = attribute.GetName(); !name.Contains(L"xmlns"))
            to.CopyAttributeFrom(from, (L"@" + name).c_str());
}

// Deep clones are grafted in document order, so the old bar keeps its own items.
void AddItems(const WXmlNode& from, const wchar_t* path, const WXmlNode& to) {
    for (const WXmlNode& item : from.GetNodes(path)) to.Graft(item.Clone(true));
}

// An old bar has its items in its <container> or, if it has modes, in an inner <container> for each mode.
WXmlNode ConvertBar(const WXmlNode& oldBar, const Str& type) {
    // A shallow clone takes over the bar's attributes, among them the guid that ConvertBars later
    // uses to find the bar to replace, but not the old <container>.
    const WXmlNode bar = oldBar.Clone(false);
    const bool isMenuBar = type == L"menubar";
    // For other types no type is written, so the bar keeps what the clone brought along. The type
    // still names the content element below.
    if (isMenuBar || type == L"toolbar" || type == L"menu" || type == L"touchbar")
        bar.Attribute(L"@type").SetString(type);
    if (isMenuBar) {
        bar.Attribute(L"@nonLocalizableName").SetString(L"Menu Bar");
        bar.Attribute(L"@noVertDocking").SetString(L"true");
        bar.Attribute(L"@unlisted").SetString(L"true");
    }
    const WXmlNode content = bar.CreateChild(type.c_str());
    if (isMenuBar) {
        content.Attribute(L"@locked").SetString(L"true");
        content.Attribute(L"@currentMode").SetString(L"*Bind(DataSource=MenuBarDS;Path=MenuBarMode)");
        content.Attribute(L"@visible")
            .SetString(
                L"*And(*Bind(DataSource=AppPrefMgr;Path=Framework/MenuBarVisible),"
                L"*Not(*Bind(DataSource=AppDS;Path=IsInplaceActive))))");
        content.Attribute(L"@dock").SetString(L"top");
        content.Attribute(L"@itemFace").SetString(L"notSet");
    }
    // This runs after the menu bar values are written, so the order matters if the old container
    // has an attribute of the same name.
    CopyAttributes(oldBar.GetNode(L"container"), content);
    const WXmlNodeList modes = oldBar.GetNodes(L"container/container");
    // Items directly in the outer container are taken only if there are no modes. With inner
    // containers of modeID A and B, the result is two <modeData> elements with the guids A and B,
    // each holding its own items.
    if (modes.Count() == 0) AddItems(oldBar, L"container/item", content);
    for (const WXmlNode& mode : modes) {
        const WXmlNode data = content.CreateChild(L"modeData");
        data.Attribute(L"@guid").SetString(mode.Attribute(L"@modeID").GetString());
        if (isMenuBar) data.Attribute(L"@notWhenInPlace").SetString(L"true");
        AddItems(mode, L"item", data);
    }
    return bar;
}

// Works in two passes: first all new bars are collected as separate copies, then they replace the
// old ones. `bars` is therefore not changed while old bars are still being looked up in it.
void ConvertBars(const WorkspaceFileExportSettings& settings, const WXmlDoc& exported, const WXmlNode& bars) {
    std::vector<WXmlNode> converted;
    for (const WXmlNode& bar : exported.GetRootNode().GetNodes(L"export:data/updatedBars/commandBarData"))
        converted.push_back(bar.Clone(true));  // already in the current format
    const auto convert = [&](const Str& guid, const Str& type) {
        // A guid without a bar in the file is skipped silently.
        const WXmlNode old = bars.GetNode(WXPath::Format(L"commandBarData[@guid='%s']", guid));
        if (old.IsValid()) converted.push_back(ConvertBar(old, type));
    };
    for (const auto& bar : settings.menuBars)
        if (bar.selected) convert(bar.guid, L"menubar");
    for (const auto& bar : settings.toolbars)
        if (bar.selected) convert(bar.guid, L"toolbar");
    for (const auto& [guid, type] : settings.flyoutBars) convert(guid, type);
    for (const WXmlNode& bar : converted) {
        // Deleting by guid first prevents two bars with the same guid. If no such bar exists, the
        // new one is simply added.
        bars.DeleteNodes(WXPath::Format(L"commandBarData[@guid='%s']", bar.Attribute(L"@guid").GetString()));
        bars.Graft(bar);
    }
}

}  // namespace

// Converts the loaded document in memory, then hands its <uiConfig> part to ImportWorkspace.
// Returns false if the path is empty, the file cannot be loaded, or the import fails.
bool WUserUIConfig::ImportLegacyWorkspace(const WorkspaceFileExportSettings& settings, const Str& path) {
    WXmlDoc exported;
    if (path.IsEmpty() || !exported.Load(path)) return false;
    // Needed before ConvertBars, whose query uses the "export:" prefix.
    exported.SetSelectionNamespaces(ExportNamespaces());
    const WXmlNode bars = exported.GetRootNode().GetNode(L"//uiConfig/commandBars");
    ConvertBars(settings, exported, bars);

    for (const auto& bar : settings.statusBars) {
        std::set<Str> barGuids, itemGuids;
        // The search sees the application's document merged with the exported one, in which
        // ConvertBars has already replaced bars.
        CollectRelatedBars(WXmlCompositeNode(GetAppDocument(), exported, L"commandBars"),
                           WXmlCompositeNode(GetAppDocument(), exported, L"items"), barGuids, itemGuids,
                           bar.guid);
        StatusBarConverter(exported, bar.guid, frameworkManager->GetAppName(), barGuids, doc).Convert();
    }
    if (frameworkManager->GetAppName() == L"Tamso Pixmoria" && settings.version == L"16") {
        constexpr const wchar_t* keptBar = L"commandBarData[@guid='fd76519e-9440-45a1-8ab8-203b1056d572']";
        const WXmlNode own = doc.GetRootNode().GetNode(L"//uiConfig/commandBars").GetNode(keptBar);
        // If the user's document has this bar, it replaces the imported one. Otherwise the
        // imported bar stays. The clone leaves the user's document unchanged.
        if (own.IsValid()) {
            bars.DeleteNodes(keptBar);
            bars.Graft(own.Clone(true));
        }
    }
    DefaultStatesDocument(exported, floatingFrames).Convert();

    WXmlDoc converted;
    // The text is taken only now, so that it includes all conversions above. If it cannot be
    // parsed, ImportWorkspace is not called.
    return converted.LoadFromString(exported.GetRootNode().GetNode(L"//uiConfig").GetXml()) &&
           ImportWorkspace(settings, converted);
}
