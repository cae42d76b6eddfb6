#include "items/TmpItemBundle.h"

namespace {

// The text of a GUID that would end its attribute or add elements gives nothing.
WXmlNode MakeItemNode(const TmsStringT<wchar_t>& guid) {
    if (guid.AsView().find_first_of(L"'<&") != std::wstring_view::npos) return {};
    WXmlDoc document;
    const WXmlNode item = document.CreateNode(L"item");
    item.Attribute(L"@guidRef").SetString(guid);
    return item;
}

}  // namespace

WCmnUI_TmpItemBundle::WCmnUI_TmpItemBundle(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                                           const TmsStringT<wchar_t>& itemGuid)
    : WCmnUIItemBundle(MakeItemNode(itemGuid), dataContext, frameworkManager) {}
