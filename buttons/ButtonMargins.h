#pragma once

#include "platform/glazier/metrics.h"

// The last steps of a button's layout, which several kinds of buttons share.

// Adds the left and right margins to the button's width. Also adds the top and bottom margins to the height,
// except for the size types "normal" and "comboSize".
void AddButtonMargins(Framework::LayoutProperties& properties, const CRect& margins,
                      const TmsStringT<wchar_t>& sizeType);
// False for "normal" and "comboSize", true for all others.
bool HasFixedSize(const TmsStringT<wchar_t>& sizeType);
void ApplySizeType(Framework::LayoutProperties& properties, const Glazier::IMetrics& metrics,
                   const TmsStringT<wchar_t>& sizeType);
// Makes the button wide enough for its caption, with a minimum width for short ones. The layout may widen it
// without limit.
void FitCaption(Framework::LayoutProperties& properties, const Glazier::IMetrics& metrics,
                const TmsStringT<wchar_t>& caption, Glazier::Font font);
// Whether both the preferred and the minimum size are empty.
bool HasNoSize(const Framework::LayoutProperties& properties);
void GrowWithoutLimit(Framework::LayoutProperties& properties);
