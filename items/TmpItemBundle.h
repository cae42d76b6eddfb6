#pragma once

#include "items/ItemBundle.h"

// A bundle for an item that stands in no document: it has an element of its own.
class WCmnUI_TmpItemBundle : public WCmnUIItemBundle {
public:
    WCmnUI_TmpItemBundle(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                         const TmsStringT<wchar_t>& itemGuid);
    ~WCmnUI_TmpItemBundle() override;
    bool IsTemporary() override { return true; }
};
