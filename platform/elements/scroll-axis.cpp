/*
 * Keeps one scroll bar of a window in step with a pixel position. The owner passes the sizes to
 * SetRange, after SetLine if the line has changed, and user input arrives through MoveBy or
 * MoveByWheel. Both end in MoveTo, which limits the position and returns true if it changed.
 */
#include "platform/elements/scroll-axis.h"
#include "platform/windows/wheel.h"

#include <algorithm>
#include <utility>

namespace Framework::UI::Elements {

void ScrollAxis::SetRange(int newExtent, int newPage) {
    if (newExtent == extent && newPage == page) return;
    // Reads the flag first, so that it is cleared even if the extent is the same. After new
    // content the limited position is final; after a new line size the requested one is kept.
    const bool hasNewContent = !std::exchange(isScaled, false) && newExtent != extent;
    extent = newExtent, page = newPage;
    position = std::clamp(requestedPosition, 0, GetLast());
    if (hasNewContent) requestedPosition = position;
    const SCROLLINFO info{.fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
                          .nMax = std::max(extent - 1, 0),
                          .nPage = static_cast<UINT>(std::max(page, 1)),
                          .nPos = position};
    ::SetScrollInfo(window.m_hWnd, Bar(), &info, TRUE);
}

void ScrollAxis::SetLine(int newLine) {
    if (newLine == line) return;
    if (line > 0 && newLine > 0)
        requestedPosition = static_cast<int>(static_cast<long long>(requestedPosition) * newLine / line);
    line = newLine;
    isScaled = true;
}

bool ScrollAxis::MoveTo(int newPosition) {
    requestedPosition = newPosition = std::clamp(newPosition, 0, GetLast());
    if (newPosition == position) return false;
    position = newPosition;
    ::SetScrollPos(window.m_hWnd, Bar(), position, TRUE);
    return true;
}

bool ScrollAxis::MoveBy(int code) {
    switch (code) {
        case SB_LINEUP:
            return MoveTo(position - line);
        case SB_LINEDOWN:
            return MoveTo(position + line);
        case SB_PAGEUP:
            // A page of 100 with lines of 20 moves by 80, so that one line stays in view.
            return MoveTo(position - std::max(page - line, line));
        case SB_PAGEDOWN:
            return MoveTo(position + std::max(page - line, line));
        case SB_TOP:
            return MoveTo(0);
        case SB_BOTTOM:
            return MoveTo(GetLast());
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION: {
            // Asks the scroll bar for the position, because the message has only 16 bits of it.
            SCROLLINFO info{.fMask = SIF_TRACKPOS};
            ::GetScrollInfo(window.m_hWnd, Bar(), &info);
            return MoveTo(info.nTrackPos);
        }
        default:
            return false;
    }
}

bool ScrollAxis::MoveByWheel(int turn, int step) {
    if (!step) step = line * TmsWindows::WheelLinesPerNotch();
    return MoveTo(position - TmsWindows::CountWheelSteps(wheelRemainder, turn, step));
}

}  // namespace Framework::UI::Elements
