#pragma once

#include "items/ItemBundle.h"

// A bundle for an item that is shown without being added to a document. It creates an element of its own.
class WCmnUI_TmpItemBundle : public WCmnUIItemBundle {
public:
    WCmnUI_TmpItemBundle(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                         const TmsStringT<wchar_t>& itemGuid);
    ~WCmnUI_TmpItemBundle() override;
    bool IsTemporary() override { return true; }
};
