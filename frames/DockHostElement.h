#pragma once

#include "frames/Container.h"

// An area that others dock into.
class WDockHostElement : public WContainer {
public:
    using WContainer::WContainer;

    bool Initialize() override;
    void Hide() override;
    WXmlNode Save(const WXmlNode& parentNode) override;
    bool IsShownAtNextStart() override { return visual || HasChildShownAtNextStart(); }

    CSize TakeSavedSize(const Str& childId);  // that the document has for a child; it goes from there

private:
    CSize GetSizeOf(IElement& child);
};
