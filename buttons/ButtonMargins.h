#pragma once

#include "platform/glazier.h"

// The last step of a button's layout. "normal" and "comboSize" grow in width only.
void AddButtonMargins(Framework::LayoutProperties& properties, const CRect& margins, const TmsStringT<wchar_t>& sizeType);
