#pragma once

#include <functional>
#include <utility>

#include "platform/mfc/values.h"
#include "platform/utils.h"

class CWnd;

// What the desktop's taskbar asks of one tab.
struct TaskbarCallbacks {
    std::function<void()> close;
    std::function<void(CWnd* previousFocus)> activate;
    std::function<std::pair<CPoint, HBITMAP>()> livePreview;
    std::function<HBITMAP(int maxWidth, int maxHeight)> thumbnail;
};
