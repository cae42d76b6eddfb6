#pragma once

#include "platform/utils/string.h"

struct MSG;

// Whether the key is the letter that the caption marks by "&".
bool IsMnemonicOf(const TmsStringT<wchar_t>& caption, const MSG* message);
