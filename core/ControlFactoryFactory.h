#pragma once

class ICmnUI_FrameWrkMgr;
class IControlFactory;

// Registers one type of control. The source file of each control has such an object, which is static.
class IControlFactoryFactory {
public:
    IControlFactory* CreateFactory(ICmnUI_FrameWrkMgr& manager) const {  // the caller owns the factory
        return create(elementName, manager);
    }
    const wchar_t* GetElementName() const { return elementName; }

protected:
    using Creator = IControlFactory* (*)(const wchar_t* elementName, ICmnUI_FrameWrkMgr& manager);

    IControlFactoryFactory(const wchar_t* elementName, Creator create)
        : elementName(elementName), create(create) {}
    ~IControlFactoryFactory() = default;

private:
    const wchar_t* elementName;
    Creator create;
};
