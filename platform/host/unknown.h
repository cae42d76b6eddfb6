#pragma once

// Base class of the objects that the framework manager hands out. Despite the name, it has no reference
// count.
class ICmnUI_Unknown {
public:
    virtual ~ICmnUI_Unknown() = default;
};
