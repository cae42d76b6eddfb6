#pragma once

#include <memory>

#include "platform/elements.h"
#include "platform/tmsctl/application.h"

struct DATABOUNDAPP_INITDATA;
namespace Framework::Internal {
class OleClipboardInterface;
}

namespace Framework::UI {

// The application object and its message loop.
class WinApplication : public WTamsoWinApp, public IPlatformApplication {
public:
    WinApplication(const DATABOUNDAPP_INITDATA& data, const EventHandlers& events);
    ~WinApplication() override;

    // IPlatformApplication
    bool Initialize(int& exitCode) override;
    void AttachHost() override;
    void SetMainFrame(IVisual* frame) override;
    int Run() override;
    bool RunMessageLoop(bool argument) override;
    void PostClose() override;

    // CWinApp
    BOOL InitInstance() override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnIdle(LONG count) override;
    BOOL IsIdleMessage(MSG* message) override;
    int ExitInstance() override;
    BOOL OnDDECommand(const wchar_t* text) override;

private:
    const DATABOUNDAPP_INITDATA& data;
    std::function<void()> onIdle;
    std::unique_ptr<Internal::OleClipboardInterface> clipboard;
};

}  // namespace Framework::UI
