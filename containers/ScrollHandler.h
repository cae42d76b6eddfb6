#pragma once

// A scroll bar that looks after its own scrolling; its container hands it WM_HSCROLL and WM_VSCROLL.
class IScrollHandler {
public:
    virtual void OnScroll(unsigned code, unsigned position) = 0;

protected:
    ~IScrollHandler() = default;
};
