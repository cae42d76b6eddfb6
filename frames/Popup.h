#pragma once

class IPopup {
public:
    virtual void Close(bool now) = 0;  // else by a posted command

protected:
    ~IPopup() = default;
};
