#pragma once

class IPopupDialogOwner;

class IPopup {
public:
    virtual void Close(bool now) = 0;                           // else by a posted command
    virtual IPopupDialogOwner* LockOwner() { return nullptr; }  // who opened it, while that lives

protected:
    ~IPopup() = default;
};
