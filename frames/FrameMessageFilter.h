#pragma once

struct MSG;

// Sees the messages of a frame before they are dispatched.
class IFrameMessageFilter {
public:
    virtual int FilterFrameMessage(MSG* message) = 0;  // non-zero: consumed

protected:
    ~IFrameMessageFilter() = default;
};
