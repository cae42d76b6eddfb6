#include "core/Application.h"

#include "commandbars/IShortCutKeyMgr.h"
#include "core/AppEventBroadcaster.h"
#include "core/AppFramework.h"
#include "core/IFrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "frames/Element.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "platform/host.h"

using namespace Framework::UI;

namespace {

bool HandleText(const wchar_t* text) {
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    return app && app->HandleText(text);
}

void HandleKey(const IPlatformElement::KeyEvent& event, EventResult& result) {
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    ICmnUI_FrameWrkMgr* manager = app ? app->GetFrameworkManager() : nullptr;
    auto* userInterface = InterfaceOf<IUserInterfaceMgr>(manager);
    auto* keys = InterfaceOf<ICmnUI_ShortCutKeyMgr>(manager);
    if (!userInterface || !keys) return;
    result.value =
        static_cast<uint32_t>(keys->TranslateKey(event, userInterface->GetActiveViewDataContext()));
    result.handled = result.value != 0;
}

}  // namespace

bool WApplication::CreatePlatformApplication(int& exitCode) {
    if (const auto create = Experimental::GetPlatformElementCreators().application) {
        application = create(
            *data,
            {.request0 =
                 [] { IAppEventBroadcaster::GetInstance().NotifyListenersOnIdle(L"OpenWelcomeScreen"); },
             .request1 = [] { return AppFramework().IsCloseRequested(); },
             .request2 = [](const auto& theme) { IAppEventBroadcaster::Announce(L"ThemeChanged", theme); }},
            {.onIdle = [this] { OnIdle(); }, .onText = HandleText, .onKey = HandleKey});
    }
    if (!application) {
        exitCode = 1;
        return false;
    }
    // The creator of list boxes is empty until the application object exists.
    Experimental::GetPlatformElementCreators().listBoxControl = [](auto&&... arguments) {
        return ElementCreation::CreatePlatformListBoxControl(arguments...);
    };
    return application->Initialize(exitCode);
}

void WApplication::SetMainFrameVisual(IVisual* visual) {
    mainFrameVisual = visual;
    if (application) application->SetMainFrame(visual);
}

void WApplication::OnIdle() {
    IElement* frame = mainFrameVisual ? mainFrameVisual->GetElement() : nullptr;
    ICmnUI_FrameWrkMgr* manager = frame ? frame->GetFrameworkManager() : nullptr;
    if (auto* userInterface = InterfaceOf<WUserInterfaceMgr>(manager)) userInterface->OnLoopIdle();
}
