#pragma once

#include <memory>

#include "items/Guid.h"
#include "platform/elements.h"

class IDataContext;

// Shows the tooltip of a platform element. The constructor already hides any tooltip that WToolTipController
// shows.
class PlatformTooltipHelper {
public:
    using Str = TmsStringT<wchar_t>;

    explicit PlatformTooltipHelper(Framework::UI::IPlatformElement* owner);

    // The tooltip closes when the pointer leaves `rect`. An empty `rect` stands for the whole element.
    void Show(const Str& header, const Str& body, CPoint point, CRect rect);
    void ShowRich(const WCmnUI_Guid& guid, IDataContext* context, CPoint point, CRect rect);
    void Hide();

private:
    std::unique_ptr<Framework::UI::IPlatformTooltip> tooltip;
    Framework::UI::IPlatformElement* owner;
};
