#pragma once

#include <memory>

#include "platform/elements.h"

class IVisual;
struct DATABOUNDAPP_INITDATA;

// Owns the application object of the platform and connects it to the framework. Exists as long as the
// application runs.
class WApplication {
public:
    explicit WApplication(const DATABOUNDAPP_INITDATA& data) : data(&data) {}
    virtual ~WApplication() = default;

    // False: the program has to end with `exitCode`.
    bool CreatePlatformApplication(int& exitCode);

    Framework::UI::IPlatformApplication* GetPlatformApplication() const { return application.get(); }
    IVisual* GetMainFrameVisual() const { return mainFrameVisual; }
    void SetMainFrameVisual(IVisual* visual);  // null: the main frame is closing

private:
    void OnIdle();

    const DATABOUNDAPP_INITDATA* data;
    IVisual* mainFrameVisual = nullptr;
    std::unique_ptr<Framework::UI::IPlatformApplication> application;
};
