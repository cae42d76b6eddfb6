/*
 * Separates a radio button's logic from the object that displays its check mark, with a base class
 * for such objects.
 */
#pragma once

#include <memory>

class WRadioButton;

class IRadioImpl {
public:
    virtual ~IRadioImpl() = default;
    virtual bool IsChecked() = 0;
    virtual void SetCheck(bool check) = 0;
    virtual void Uncheck() = 0;
};

class AbstractRadioButtonImpl : public IRadioImpl {
public:
    explicit AbstractRadioButtonImpl(WRadioButton& control);
    ~AbstractRadioButtonImpl() override;

protected:
    WRadioButton& RadioButton() const { return *radioButton; }

private:
    /* Owned: deleting the implementation deletes the control. */
    std::unique_ptr<WRadioButton> radioButton;
};
