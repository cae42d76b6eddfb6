#pragma once
// What people set for their whole desktop, as this program follows it.

#include "platform/display/desktop-settings.h"

namespace TmsWindows {

// Without a real desktop: the usual ones, and what `ChangeDesktopSettings` was given.
const TmsDisplay::DesktopSettings& GetDesktopSettings();
// Tells all top-level windows what is new.
void ChangeDesktopSettings(const TmsDisplay::DesktopSettings& now);

void SetSchemeObserver(void (*observer)());  // before the windows hear that it is light or dark now

void PollDesktopSettings();  // with the input

}  // namespace TmsWindows
