#pragma once

#include <memory>

#include "items/Guid.h"
#include "platform/elements.h"

class IDataContext;

// Shows the tip of an element, in place of whatever classic tip there is.
class PlatformTooltipHelper {
public:
    using Str = TmsStringT<wchar_t>;

    explicit PlatformTooltipHelper(Framework::UI::IPlatformElement* owner);

    // An empty rectangle is the owner's.
    void Show(const Str& header, const Str& body, CPoint point, CRect rect);
    void ShowRich(const WCmnUI_Guid& guid, IDataContext* context, CPoint point, CRect rect);
    void Hide();

private:
    std::unique_ptr<Framework::UI::IPlatformTooltip> tooltip;
    Framework::UI::IPlatformElement* owner;
};
