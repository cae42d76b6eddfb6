/*
 * Sets the widths of columns with a length in one pass, subtracting each from the available width,
 * then gives the other columns equal shares of the remainder.
 */
#include "items/ColumnWidths.h"

#include <algorithm>

#include "platform/utils/text.h"

std::vector<int> FitColumnWidths(const WXmlNodeList& headers, int width, const Glazier::IMetrics& metrics,
                                 const std::function<int(int column)>& measure) {
    constexpr int defaultWidth = 90;
    std::vector<int> widths;
    int remaining = width, openColumns = 0;
    for (const WXmlNode& header : headers) {
        TmsStringT<wchar_t> length = header.Attribute(L"@length").GetString();
        int& column = widths.emplace_back();
        if (length.IsEmpty()) {
            ++openColumns;
            continue;
        }
        const bool grows = length.EndsWith(L"+");
        // The plus sign goes first, so that "30%+" is still recognized as a percentage below.
        if (grows) length = length.Left(length.GetLength() - 1);
        const int number = std::max(TmsUtils::String::IntFromString(length), 0);
        if (!length.EndsWith(L"%"))
            column = metrics.ScaleH(number);
        else
            column = width > 0 ? static_cast<int>(static_cast<long long>(number) * width / 100)
                               : metrics.ScaleH(defaultWidth);
        if (grows) column = std::max(column, measure(static_cast<int>(widths.size()) - 1));
        remaining -= column;
    }
    // With 400 pixels, one column of 100 and two open ones, each open column gets 300 / 2 = 150.
    const int share = remaining >= 1 && openColumns >= 1 ? remaining / openColumns
                                                         : std::max(metrics.ScaleH(defaultWidth), 1);
    // Zero marks a column as still open, so the share must be at least 1.
    std::ranges::replace(widths, 0, share);
    return widths;
}
