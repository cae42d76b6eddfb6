#pragma once

#include "frames/Container.h"

// An area that panels, bars and views dock into.
class WDockHostElement : public WContainer {
public:
    using WContainer::WContainer;

    bool Initialize() override;
    void Hide() override;
    WXmlNode Save(const WXmlNode& parentNode) override;
    bool IsShownAtNextStart() override { return visual || HasChildShownAtNextStart(); }

    CSize TakeSavedSize(const Str& childId);  // returns the size that is saved for a child, and deletes it

private:
    CSize GetSizeOf(IElement& child);
};
