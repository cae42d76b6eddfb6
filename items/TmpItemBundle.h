#pragma once

#include "items/ItemBundle.h"

// A bundle whose XML element is not part of a saved document. The bundle creates this element itself.
class WCmnUI_TmpItemBundle : public WCmnUIItemBundle {
public:
    WCmnUI_TmpItemBundle(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                         const TmsStringT<wchar_t>& itemGuid);
    ~WCmnUI_TmpItemBundle() override;
    bool IsTemporary() override { return true; }
};
