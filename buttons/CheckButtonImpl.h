/*
 * Lets a check button show checked, unchecked or indeterminate through its item. The base class
 * holds the WCheckButton in a unique_ptr, so the control is destroyed together with the item.
 */
#pragma once

#include <memory>

class WCheckButton;

class ICheckButtonImpl {
public:
    virtual ~ICheckButtonImpl() = default;
    virtual void SetCheck(bool check) = 0;
    virtual void SetIndeterminate() = 0;
};

class AbstractCheckButtonImpl : public ICheckButtonImpl {
public:
    explicit AbstractCheckButtonImpl(WCheckButton& control);
    ~AbstractCheckButtonImpl() override;

protected:
    WCheckButton& CheckButton() const { return *checkButton; }

private:
    std::unique_ptr<WCheckButton> checkButton;
};
