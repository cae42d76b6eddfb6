/*
 * Declares the implementation of the object model, through which callers reach the managers, the
 * root data context and the items.
 */
#pragma once

#include "items/ObjectModel.h"
#include "items/WindowMover.h"

namespace Framework::Internal {

class ObjectModelImpl : public IObjectModel {
public:
    ICmnUI_FrameWrkMgr* FrameworkManager() override;
    IUIMgr* UIManager() override;
    IDataContext* RootDataContext() override;
    Str ShowBarAt(Str barGuid, const RECT& rect) override;
    IItemProperties* ItemProperties(Str itemGuid, IDataContext* context) override;
    Str HostedItemGuid(Str hostedType, Str qualifier) override;
    bool DeleteItemDefinition(Str itemGuid) override;
    IWindowMover& WindowMover() override { return windowMover; }

private:
    // Held by value, so the reference from WindowMover() is valid only while this object lives.
    WWindowMover windowMover;
};

}  // namespace Framework::Internal
