#pragma once

#include <memory>

#include "platform/elements.h"

class IVisual;
struct DATABOUNDAPP_INITDATA;

// The framework's side of the running application. The start-up driver keeps it for the whole run.
class WApplication {
public:
    explicit WApplication(const DATABOUNDAPP_INITDATA& data) : data(&data) {}
    virtual ~WApplication() = default;

    // False: the program ends with the exit code.
    bool CreatePlatformApplication(int& exitCode);

    Framework::UI::IPlatformApplication* GetPlatformApplication() const { return application.get(); }
    IVisual* GetMainFrameVisual() const { return mainFrameVisual; }
    void SetMainFrameVisual(IVisual* visual);  // when the frame shows, and null when it goes

private:
    void OnIdle();

    const DATABOUNDAPP_INITDATA* data;
    IVisual* mainFrameVisual = nullptr;
    std::unique_ptr<Framework::UI::IPlatformApplication> application;
};
