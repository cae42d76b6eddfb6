#pragma once

#include <memory>

#include "platform/utils/string.h"

class WButton;

class IButtonImpl {
public:
    virtual ~IButtonImpl() = default;
    virtual void OnActiveOfGroupChanged(const TmsStringT<wchar_t>& value) = 0;
};

class AbstractButtonImpl : public IButtonImpl {
public:
    explicit AbstractButtonImpl(WButton& control);
    ~AbstractButtonImpl() override;
    void OnActiveOfGroupChanged(const TmsStringT<wchar_t>&) override {}

protected:
    WButton& Button() const { return *button; }

private:
    std::unique_ptr<WButton> button;
};
