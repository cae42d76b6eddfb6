#pragma once

class IPopupDialogOwner;

class IPopup {
public:
    virtual void Close(bool now) = 0;                           // false: closes later, by a posted command
    virtual IPopupDialogOwner* LockOwner() { return nullptr; }  // what opened the pop-up; null: destroyed

protected:
    ~IPopup() = default;
};
