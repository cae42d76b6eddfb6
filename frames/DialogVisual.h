#pragma once

#include "frames/TopLevelVisual.h"

// Its buttons, as if they were pressed.
class IDialogVisual : public ITopLevelVisual {
public:
    virtual void OK() = 0;
    virtual void Cancel() = 0;
    virtual void Help() = 0;

protected:
    ~IDialogVisual() override = default;
};
