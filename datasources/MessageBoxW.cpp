#include "datasources/MessageBoxW.h"

#include "core/IFrameWrkMgr.h"
#include "core/WarningManager.h"
#include "datasources/DialogDataContext.h"
#include "datasources/MessageBoxDS.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/glazier/services.h"
#include "platform/host.h"
#include "platform/utils/services.h"

namespace {

// Finds a data context for a message box that was shown without one.
IDataContext* FindContext() {
    ICmnUI_FrameWrkMgr* const frameworkManager = GetFrameworkManager();
    IDataContext* const context = frameworkManager ? frameworkManager->GetDataContext() : nullptr;
    IUserInterfaceMgr* const manager = context ? context->GetUIMgr() : nullptr;
    if (!manager || !manager->IsSDIMode()) return context;

    auto* const own = UIMgrOf(context);
    WFrameWindow* const frame = own ? own->FindActiveViewFrame() : nullptr;
    return frame ? frame->GetDataContext() : nullptr;
}

}  // namespace

int Framework::MessageBoxW::Show(const wchar_t* text, const wchar_t* instruction, unsigned type,
                                 IImage* image, const wchar_t* helpTopic, const wchar_t* warningName,
                                 Flags flags, IDataContext* dataContext) {
    TmsStringT<wchar_t> defaultButton, caption;
    int defaultResult = 1;
    MessageBoxDS::ResolveDefaultButton(type, defaultButton, defaultResult);
    if (warningName && !WarningManager::GetWarningEnabled(warningName)) return defaultResult;

    CWnd* owner = nullptr;
    if (ITamsoCmn_App* const app = TmsComponent::GetAppInterface()) {
        const std::function<bool()>* const filter = app->GetMessageBoxFilter();
        if (filter && *filter && (*filter)()) return defaultResult;
        caption = app->GetMessageBoxCaption();
        owner = app->GetMessageBoxOwner();
        if (!dataContext) dataContext = FindContext();
    } else {
        owner = CWnd::FromHandle(ApplicationInfo::AppStartup().messageBoxOwner);
    }
    if (!dataContext)
        return TmsComponent::MessageMgr::ShowMessageDialog(text, caption, instruction, type, owner);

    TmsReleaseCapture();
    DialogDataContext<MessageBoxDS> context(dataContext, L"FrameworkMessageBoxShow");
    MessageBoxDS* const box = context.GetSource();
    return box ? box->ShowMessageBox(type, instruction, text, caption, image, helpTopic, warningName, flags)
               : defaultResult;
}
