#pragma once

struct MSG;

// Sees the messages of a frame before they are dispatched.
class IFrameMessageFilter {
public:
    virtual int FilterFrameMessage(MSG* message) = 0;  // non-zero: consumed
    virtual void OnShortcut() {}                       // a shortcut used the key that this filter let pass

protected:
    ~IFrameMessageFilter() = default;
};
