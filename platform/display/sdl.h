#pragma once

#include <memory>

#include "platform/display.h"

namespace TmsDisplay {
std::unique_ptr<IDisplay> OpenScreen();  // null: there is none
}
