#pragma once

#include "frames/TopLevelVisual.h"

// The window of a dialog. OK(), Cancel() and Help() act as if the button was pressed.
class IDialogVisual : public ITopLevelVisual {
public:
    virtual void OK() = 0;
    virtual void Cancel() = 0;
    virtual void Help() = 0;

protected:
    ~IDialogVisual() override = default;
};
