/*
 * Builds container data from XML text in a document of its own, and replaces text that cannot be
 * loaded with an empty container.
 */
#include "items/TmpContainerData.h"

WTmpContainerData* WTmpContainerData::Create(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                                             const TmsStringT<wchar_t>& xmlText) {
    WXmlDoc document;
    if (!document.LoadFromString(xmlText))
        document.LoadFromString(L"<container/>");  // usable, and without items
    const WXmlCompositeNode node(document, document, L"//container");
    std::unique_ptr<WTmpContainerData> data(
        new WTmpContainerData(frameworkManager, dataContext, node, document));
    // Until `Load` succeeds, `data` owns the object and deletes it on failure. After that the
    // caller gets the bare pointer.
    return data->Load() ? data.release() : nullptr;
}

WTmpContainerData::WTmpContainerData(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                                     const WXmlCompositeNode& node, const WXmlDoc& document)
    : WCmnUI_UIItemContainerData(frameworkManager, dataContext, node), document(document) {}
