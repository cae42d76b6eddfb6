#pragma once

// A scroll bar control that does its own scrolling. Its container passes WM_HSCROLL and WM_VSCROLL on to it.
class IScrollHandler {
public:
    virtual void OnScroll(unsigned code, unsigned position) = 0;

protected:
    ~IScrollHandler() = default;
};
