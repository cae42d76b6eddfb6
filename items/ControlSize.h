#pragma once

#include "platform/utils/string.h"

// The values of the attribute "sizeType". Spacers accept further ones.
namespace ControlSize {

enum Class : int { Normal = 0, ComboSize = 1, Small = 2, Mini = 3 };

// Names have to match exactly. An unknown name gives `Normal`.
Class FromName(const TmsStringT<wchar_t>& name);

}  // namespace ControlSize
