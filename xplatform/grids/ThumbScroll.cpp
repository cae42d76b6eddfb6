#include "xplatform/grids/ThumbScroll.h"

#include <cmath>
#include <cstdlib>

#include "xplatform/grids/SpinControlValueUtility.h"

namespace Framework::UI::Experimental {

void WThumbScroll::SetSpinning(bool newSpinning) {
    spinning = newSpinning;
    // Forgets where this drag has ended. Otherwise the next drag would count the distance from there as its
    // first movement, and the value would jump.
    if (!spinning) previousPosition = previousGlobalPosition = CPoint();
}

bool WThumbScroll::IsLightningScroll() const {
    return utility->GetStyle() & WSpinControlValueUtility::LightningScroll;
}

void WThumbScroll::Process() {
    incRate = CalculateIncRate();
    incTimes = CalculateIncTimes();
    if (!GetOnRollOverBorder())
        direction = (position.y < previousPosition.y) - (position.y > previousPosition.y);
    previousPosition = position;
    previousGlobalPosition = globalPosition;
}

// With `LightningScroll`, the rate grows from 1 to 3 with the distance of `position.y` from 0. Otherwise it
// is 1.
unsigned WThumbScroll::CalculateIncRate() const {
    const int half = screenRect.Height() / 2;
    if (!IsLightningScroll() || half == 0) return 1;
    const long percent = std::lround(std::abs(position.y) * 100.0 / half);
    return percent <= 33 ? 1 : percent <= 66 ? 2 : 3;
}

unsigned WThumbScroll::CalculateIncTimes() const {
    if (IsLightningScroll() || previousGlobalPosition == CPoint()) return 1;
    const int jumped = GetOnRollOverBorder() ? screenRect.Height() * rollover : 0;
    return static_cast<unsigned>(std::abs(previousGlobalPosition.y - (globalPosition.y - jumped)));
}

double WThumbScroll::GetIncrement() const {
    return direction * (utility->GetIncrement() * GetIncTimes() * std::pow(3.0, GetIncRate() - 1.0));
}

}  // namespace Framework::UI::Experimental
