#pragma once

#include <memory>

#include "platform/display.h"

namespace TmsDisplay {
// Null: there is none.
std::unique_ptr<IDisplay> OpenScreen();
std::unique_ptr<IDisplay> OpenWaylandScreen();
}
