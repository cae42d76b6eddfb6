#pragma once

class IPopupDialogOwner;

class IPopup {
public:
    virtual void Close(bool now) = 0;  // false: closes later, by a posted command
    // Returns what opened the pop-up. Null: there is no opener, or it was destroyed or detached.
    virtual IPopupDialogOwner* LockOwner() { return nullptr; }

protected:
    ~IPopup() = default;
};
