#include "items/TmpItemBundle.h"

namespace {

WXmlNode MakeItemNode(const TmsStringT<wchar_t>& guid) {
    WXmlDoc document;
    const WXmlNode item = document.CreateNode(L"item");
    item.Attribute(L"@guidRef").SetString(guid);
    return item;
}

}  // namespace

WCmnUI_TmpItemBundle::WCmnUI_TmpItemBundle(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                                           const TmsStringT<wchar_t>& itemGuid)
    : WCmnUIItemBundle(MakeItemNode(itemGuid), dataContext, frameworkManager) {}
