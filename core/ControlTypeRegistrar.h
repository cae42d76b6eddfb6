#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/utils/string.h"

class ICmnUI_FrameWrkMgr;
class IControlFactory;
class IControlFactoryFactory;

// Keeps the factory of each control type, by the name of its element. Factories are created at the first
// request.
class WControlTypeRegistrar {
public:
    static WControlTypeRegistrar& GetInstance();

    void AddControlFactory(const IControlFactoryFactory* registration);
    void RemoveControlFactory(const IControlFactoryFactory* registration);
    // Returns null if no control has this element name.
    IControlFactory* GetFactory(ICmnUI_FrameWrkMgr& manager, const wchar_t* elementName);

    std::vector<TmsStringT<wchar_t>> GetElementNames() const;

    // To be called when a framework manager is destroyed. The factories of `destroyed` work for `successor`
    // from then on. If `successor` is null, all factories are deleted.
    void OnFrameworkManagerDestroyed(ICmnUI_FrameWrkMgr& destroyed, ICmnUI_FrameWrkMgr* successor);

private:
    WControlTypeRegistrar();
    ~WControlTypeRegistrar();

    std::vector<const IControlFactoryFactory*> registrations;
    std::map<TmsStringT<wchar_t>, std::unique_ptr<IControlFactory>> factories;
};
