/*
 * Builds the entries of a menu in which toolbars and panels are checked or unchecked. GetEntries
 * takes both from the merged configuration of application and user: first the toolbars that may be
 * listed and hidden, then the panels that have a caption. An entry holds no state of its own:
 * AddEntry gives it a two-way binding to SDIFrameDS, where the check mark is read and written.
 */
#include "binding/ReadBind.h"
#include "commandbars/BarData.h"
#include "commandbars/BarDataCollection.h"
#include "core/Customize.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "items/KnownGuids.h"
#include "platform/bindery/provider.h"
#include "platform/resources.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

namespace Framework {

// The context menu of toolbars, in which the user shows and hides toolbars and panels.
class ToolbarMenuDS : public DataSource<ToolbarMenuDS> {
public:
    using Str = TmsStringT<wchar_t>;

    void FillDataSourceMap() { RegisterXmlNodeProperty<&ToolbarMenuDS::GetEntries>(L"Entries"); }

private:
    WXmlNode GetEntries();
    Str CaptionOf(const WXmlNode& panel);
};

namespace {

void AddEntry(const WXmlNode& list, const wchar_t* kind, const TmsStringT<wchar_t>& id,
              const TmsStringT<wchar_t>& caption) {
    const WXmlNode entry = list.CreateChild(L"itemData");
    entry.Attribute(L"@type").SetString(L"checkButton");
    entry.Attribute(L"@text").SetString(caption);
    // For the kind "docker" and the id X, the bound path is "docker:X".
    entry.Attribute(L"@check").SetString(TmsStringT<wchar_t>::Format(
        L"*Bind(DataSource=SDIFrameDS;Path=%s:%s;BindType=TwoWay;UpdateType=Immediate)", kind, id));
}

}  // namespace

ToolbarMenuDS::Str ToolbarMenuDS::CaptionOf(const WXmlNode& panel) {
    const auto read = [&](const wchar_t* name) { return panel.Attribute(name).GetString(); };
    // A caption set by the user comes first, then the bound one. The last resort is the resource
    // named by @captionRef or, without it, by @guid.
    Str caption = read(L"@userCaption");
    if (caption.IsEmpty()) caption = ReadBoundValue<Str>(GetDataContext(), read(L"@caption"));
    if (caption.IsEmpty())
        caption = Resources::GetCaption(panel.Attribute(L"@captionRef").GetString(read(L"@guid")));
    return caption;
}

WXmlNode ToolbarMenuDS::GetEntries() {
    WXmlDoc document;
    document.LoadFromString(L"<placeholderData/>");
    const WXmlNode list = document.GetRootNode();
    Internal::IBarDataCollection* const bars = Internal::Customize().GetBarDataCollection();
    WCmnUI_FrameWorkMgrPriv* const own = PrivOf(GetFrameworkManager());
    if (!bars || !own) return list;

    const WXmlCompositeNode config(own->GetAppUIConfig().GetDoc(), own->GetUserUIConfig().GetDoc(), L".");
    for (const WXmlNode& node : config.GetNodes(L"commandBars/commandBarData", true)) {
        const Str id = node.Attribute(L"@guid").GetString();
        // The status bar is left out, even if its bar could be hidden.
        Internal::IBarData* const bar = id == kStatusBar ? nullptr : bars->GetBarData(id);
        if (bar && bar->GetType() == L"toolbar" && bar->IsListed() && bar->CanHide() &&
            !bar->GetCaption().IsEmpty())
            AddEntry(list, L"toolbar", id, bar->GetCaption());
    }
    // Must be read before the panels are added, since they become children of the same list.
    const bool hasToolbars = list.DoesNodeExist(L"*");
    bool isFirst = true;
    for (const WXmlNode& panel : config.GetNodes(L"dockers/dockerData", true)) {
        const Str caption = CaptionOf(panel);
        if (caption.IsEmpty()) continue;
        // The exchange clears `isFirst` at the first panel with a caption, so at most one
        // separator is added, and none if there are no toolbars above it.
        if (std::exchange(isFirst, false) && hasToolbars)
            list.CreateChild(L"itemData").Attribute(L"@guid").SetString(kSeparatorItem);
        AddEntry(list, L"docker", panel.Attribute(L"@guid").GetString(), caption);
    }
    return list;
}

}  // namespace Framework

static const DataSourceFactory<Framework::ToolbarMenuDS> toolbarMenuFactory(L"frame");
