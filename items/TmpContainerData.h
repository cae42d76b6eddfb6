#pragma once

#include "items/UIItemContainerData.h"

// Container data in a small document of its own, which is not saved.
class WTmpContainerData : public WCmnUI_UIItemContainerData {
public:
    static WTmpContainerData* Create(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                                     const TmsStringT<wchar_t>& xmlText);

private:
    WTmpContainerData(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                      const WXmlCompositeNode& node, const WXmlDoc& document);

    WXmlDoc document;
};
