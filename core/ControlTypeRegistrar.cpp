#include "core/ControlTypeRegistrar.h"

#include <algorithm>

#include "core/ControlFactoryFactory.h"
#include "items/ControlFactory.h"

WControlTypeRegistrar::WControlTypeRegistrar() = default;
WControlTypeRegistrar::~WControlTypeRegistrar() = default;

WControlTypeRegistrar& WControlTypeRegistrar::GetInstance() {
    static WControlTypeRegistrar registrar;
    return registrar;
}

void WControlTypeRegistrar::AddControlFactory(const IControlFactoryFactory* registration) {
    registrations.push_back(registration);
}

void WControlTypeRegistrar::RemoveControlFactory(const IControlFactoryFactory* registration) {
    std::erase(registrations, registration);
    factories.erase(registration->GetElementName());
}

IControlFactory* WControlTypeRegistrar::GetFactory(ICmnUI_FrameWrkMgr& manager, const wchar_t* elementName) {
    const TmsStringT<wchar_t> name = elementName;
    if (const auto made = factories.find(name); made != factories.end()) return made->second.get();
    const auto found =
        std::find_if(registrations.begin(), registrations.end(),
                     [&](const auto* registration) { return name == registration->GetElementName(); });
    if (found == registrations.end()) return nullptr;
    return (factories[name] = std::unique_ptr<IControlFactory>((*found)->CreateFactory(manager))).get();
}

std::vector<TmsStringT<wchar_t>> WControlTypeRegistrar::GetElementNames() const {
    std::vector<TmsStringT<wchar_t>> names;
    for (const auto* registration : registrations) names.push_back(registration->GetElementName());
    return names;
}

void WControlTypeRegistrar::OnFrameworkManagerDestroyed(ICmnUI_FrameWrkMgr& destroyed,
                                                        ICmnUI_FrameWrkMgr* successor) {
    if (!successor) return factories.clear();
    for (const auto& [name, factory] : factories)
        if (&factory->GetFrameworkManager() == &destroyed) factory->SetFrameworkManager(*successor);
}
