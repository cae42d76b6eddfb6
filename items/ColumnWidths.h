#pragma once

#include <functional>
#include <vector>

#include "platform/glazier/metrics.h"
#include "platform/xml.h"

// Computes the widths of a list's columns from the attribute "length" of their headers: pixels at 96 dpi, or
// a percentage of `width` such as "30%". If the length ends with "+", the column is at least as wide as its
// content, whose width `measure` returns. Columns without a length share the rest, or get a default width if
// nothing is left. A column of length 0 gets the same width as one without a length.
std::vector<int> FitColumnWidths(const WXmlNodeList& headers, int width, const Glazier::IMetrics& metrics,
                                 const std::function<int(int column)>& measure);
