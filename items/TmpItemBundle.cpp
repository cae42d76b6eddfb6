#include "items/TmpItemBundle.h"

#include "platform/windows/window.h"

namespace {

// The common parent of the elements of all temporary bundles. There are hundreds of these bundles, and a
// document for each would take a lot of memory.
const WXmlNode& AllItems() {
    static const auto& items = *new WXmlNode(WXmlDoc().CreateNode(L"items"));
    return items;
}

WXmlNode MakeItemNode(const TmsStringT<wchar_t>& guid) {
    const WXmlNode item = AllItems().CreateChild(L"item");
    item.Attribute(L"@guidRef").SetString(guid);
    return item;
}

}  // namespace

WCmnUI_TmpItemBundle::WCmnUI_TmpItemBundle(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                                           const TmsStringT<wchar_t>& itemGuid)
    : WCmnUIItemBundle(MakeItemNode(itemGuid), dataContext, frameworkManager) {}

WCmnUI_TmpItemBundle::~WCmnUI_TmpItemBundle() {
    if (const WXmlNode item = GetNode(); item.GetParent() == AllItems()) item.Prune();
}
