#pragma once

#include "frames/Container.h"

// Shows a command bar in a layout.
class WToolbar : public WContainer {
public:
    using WContainer::WContainer;

    bool IsDestroyedOnClose() override { return false; }
    bool Show() override;
    void Hide() override;
    Str GetCaption() override;
    WCmnUI_ToolBarData* GetBarData() override;
    int GetItemFace() override;
    bool IsTracked() override { return true; }
    WXmlNode Save(const WXmlNode& parentNode) override;
    int GetRole() override;
    bool UpdateChild(IElement* child) override;
    bool IsCollapsible() override { return true; }
};

bool IsTouchbar(IElement* element);
