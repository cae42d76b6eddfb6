#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/utils/string.h"

class ICmnUI_FrameWrkMgr;
class IControlFactory;
class IControlFactoryFactory;

// The factory of each kind of control, by the name of its element. Factories are made when first asked for.
class WControlTypeRegistrar {
public:
    static WControlTypeRegistrar& GetInstance();

    void AddControlFactory(const IControlFactoryFactory* registration);
    void RemoveControlFactory(const IControlFactoryFactory* registration);
    IControlFactory* GetFactory(ICmnUI_FrameWrkMgr& manager,
                                const wchar_t* elementName);  // null: no such element

    std::vector<TmsStringT<wchar_t>> GetElementNames() const;

    // Hands the factories of a manager that goes to one that lives on; without one they are deleted.
    void OnFrameworkManagerGone(ICmnUI_FrameWrkMgr& gone, ICmnUI_FrameWrkMgr* successor);

private:
    WControlTypeRegistrar();
    ~WControlTypeRegistrar();

    std::vector<const IControlFactoryFactory*> registrations;
    std::map<TmsStringT<wchar_t>, std::unique_ptr<IControlFactory>> factories;
};
