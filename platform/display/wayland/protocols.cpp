// Tables of the protocols that libwayland does not contain, as its tool generates them.
#include "platform/display/wayland/desktop.h"  // declares the tables, or they would be private to this file

extern "C" {
#include "pointer-constraints-unstable-v1-private-code.h"
#include "pointer-gestures-unstable-v1-private-code.h"
#include "tablet-unstable-v2-private-code.h"
#include "text-input-unstable-v3-private-code.h"
#include "xdg-activation-v1-private-code.h"
#include "xdg-foreign-unstable-v2-private-code.h"
#include "xdg-output-unstable-v1-private-code.h"
#include "xdg-shell-private-code.h"
}
