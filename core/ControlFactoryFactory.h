#pragma once

class ICmnUI_FrameWrkMgr;
class IControlFactory;

// Announces one kind of control: a static object of each element's source file.
class IControlFactoryFactory {
public:
    virtual IControlFactory* CreateFactory(ICmnUI_FrameWrkMgr& manager) const = 0;  // the caller owns it
    virtual const wchar_t* GetElementName() const = 0;

protected:
    ~IControlFactoryFactory() = default;
};
