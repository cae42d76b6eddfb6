#pragma once
// The user's settings for the whole desktop, as far as the program follows them.

#include "platform/display/desktop-settings.h"

namespace TmsWindows {

// On the headless display these are the defaults, or what `ChangeDesktopSettings` has set.
const TmsDisplay::DesktopSettings& GetDesktopSettings();
// Applies new settings and notifies all top-level windows of what has changed.
void ChangeDesktopSettings(const TmsDisplay::DesktopSettings& now);

// The observer is called when the desktop switches between light and dark, before the windows are notified of
// that.
void SetSchemeObserver(void (*observer)());

void PollDesktopSettings();  // applies what the desktop has reported; called with each poll of input

}  // namespace TmsWindows
