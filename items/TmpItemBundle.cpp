#include "items/TmpItemBundle.h"

namespace {

// The text of a GUID that would end its attribute or add elements gives nothing.
WXmlNode MakeItemNode(const TmsStringT<wchar_t>& guid) {
    if (guid.AsView().find_first_of(L"'<&") != std::wstring_view::npos) return {};
    WXmlDoc document;
    if (!document.LoadFromString(
            TmsStringT<wchar_t>::Format(L"<?xml version='1.0'?> <uiConfig> <commandBars> <commandBarData> "
                                        L"<container> <item guidRef='%s'/> </container> "
                                        L"</commandBarData> </commandBars> </uiConfig>",
                                        guid)))
        return {};
    return document.GetRootNode().GetNode(
        WXPath::Format(L"//commandBars/commandBarData/container/item[@guidRef='%s']", guid));
}

}  // namespace

WCmnUI_TmpItemBundle::WCmnUI_TmpItemBundle(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                                           const TmsStringT<wchar_t>& itemGuid)
    : WCmnUIItemBundle(MakeItemNode(itemGuid), dataContext, frameworkManager),
      document(WCmnUIItemBundle::GetNode().GetOwnerDocument()) {}
