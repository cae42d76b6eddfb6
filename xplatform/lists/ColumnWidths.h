#pragma once

#include <functional>
#include <vector>

#include "platform/glazier/metrics.h"
#include "platform/xml.h"

// The columns of a list, each as wide as its header says in `length`: in units, in hundredths of the whole,
// or nothing. A "+" behind it lets the column grow to its content, which `measure` tells. What is left over
// goes to those without a length.
std::vector<int> FitColumnWidths(const WXmlNodeList& headers, int width, const Glazier::IMetrics& metrics,
                                 const std::function<int(int column)>& measure);
