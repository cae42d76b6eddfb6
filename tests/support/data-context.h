/*
 * Pairs a DataContext with an item manager that creates nothing; GetGIPMgr hands out that manager
 * in place of the base class's choice.
 */
#pragma once

#include "binding/DataContext.h"
#include "core/IFrameWrkMgr.h"
#include "uiconfig/GlobalItemPropMgr.h"

// A data context without items, for tests that load no UI documents.
class EmptyDataContext : public DataContext {
    class Items : public WCmnUI_GlobalItemPropMgr {
    public:
        using WCmnUI_GlobalItemPropMgr::WCmnUI_GlobalItemPropMgr;
        bool CreateItemProperties(const WCmnUI_Guid&, WCmnUI_GlobalItemProperties*& properties) override {
            // The comma expression clears the caller's pointer, then returns false.
            return properties = nullptr, false;
        }
    };
    Items items;

public:
    explicit EmptyDataContext(_ICmnUI_FrameWrkMgr* manager)
        : DataContext(manager, L"test", L"", nullptr), items(manager, this) {}
    _ICmnUI_GlobalItemPropMgr* GetGIPMgr() override { return &items; }
};
