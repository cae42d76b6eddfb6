#pragma once

// Base of every object that the framework manager hands out. It does not count references.
class ICmnUI_Unknown {
public:
    virtual ~ICmnUI_Unknown() = default;
};
