#pragma once

#include "frames/View.h"

// A panel. Unlike other views, it has a fixed id and saves its state, and closing only hides it.
class WDocker : public WView {
public:
    WDocker(IParent* parent, const WXmlNode& node, IDataContext* context);

    bool IsDestroyedOnClose() override { return false; }
    WXmlCompositeNode* FindStateNode() override { return IElement::FindStateNode(); }
    bool HasPersistentId() override { return true; }
    int GetMinItemWidth() override { return 291; }
    IVisual* CreateVisual() override;
    Str GetCategory() override { return L"view+docker"; }
};
