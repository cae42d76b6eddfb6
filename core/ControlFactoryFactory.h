#pragma once

class ICmnUI_FrameWrkMgr;
class IControlFactory;

// Announces one kind of control: a static object of each element's source file.
class IControlFactoryFactory {
public:
    IControlFactory* CreateFactory(ICmnUI_FrameWrkMgr& manager) const {  // the caller owns it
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
