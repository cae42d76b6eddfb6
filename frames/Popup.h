#pragma once

class IPopupDialogOwner;

class IPopup {
public:
    virtual void Close(bool now) = 0;  // false: closes later, by a posted command
    // Returns what opened the pop-up. Null: the opener was destroyed, or the pop-up was detached from it.
    virtual IPopupDialogOwner* LockOwner() { return nullptr; }

protected:
    ~IPopup() = default;
};
