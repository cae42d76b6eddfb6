#pragma once

#include "platform/glazier/metrics.h"

// The last steps of a button's layout, which several kinds of buttons share.

// "normal" and "comboSize" grow in width only.
void AddButtonMargins(Framework::LayoutProperties& properties, const CRect& margins,
                      const TmsStringT<wchar_t>& sizeType);
// Every other size type has a size of its own.
bool HasFixedSize(const TmsStringT<wchar_t>& sizeType);
void ApplySizeType(Framework::LayoutProperties& properties, const Glazier::IMetrics& metrics,
                   const TmsStringT<wchar_t>& sizeType);
// Room for the caption, and not narrower than buttons are; the button takes what its row has left.
void FitCaption(Framework::LayoutProperties& properties, const Glazier::IMetrics& metrics,
                const TmsStringT<wchar_t>& caption, Glazier::Font font);
// Neither measure has both a width and a height.
bool HasNoSize(const Framework::LayoutProperties& properties);
void GrowWithoutLimit(Framework::LayoutProperties& properties);
