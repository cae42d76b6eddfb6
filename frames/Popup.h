#pragma once

class IPopupDialogOwner;

class IPopup {
public:
    virtual void Close(bool now) = 0;                           // now == false: by a posted command
    virtual IPopupDialogOwner* LockOwner() { return nullptr; }  // what opened it; null: destroyed

protected:
    ~IPopup() = default;
};
