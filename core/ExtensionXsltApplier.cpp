#include "core/ExtensionXsltApplier.h"

#include "core/IFrameWrkMgr.h"
#include "platform/host.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/AddonUIConfig.h"

void WCmnUI_ExtensionXsltApplier::Start() {
    cancelled = false;
    task = std::async(std::launch::async, [this] {
        try {
            Run();
        } catch (...) {  // whatever an add-on or a file does, the program goes on
            TmsPlatform::LogCaught();
        }
    });
}

bool WCmnUI_ExtensionXsltApplier::IsPending() {
    return task.valid() && task.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

void WCmnUI_ExtensionXsltApplier::Wait() {
    if (task.valid() && task.wait_for(std::chrono::minutes(2)) == std::future_status::ready) task.get();
}

void WCmnUI_ExtensionXsltApplier::Run() {
    WAddonUIConfig::Fragments app, user;
    WAddonUIConfig(manager, WXmlDoc(), true).CollectAddonFiles(false, app, user);
    if (cancelled || user.empty()) return;
    auto* core = manager->GetInterface<IWorkspaceManagerCore>();
    if (!core) return;
    for (const WorkspaceFile& file : core->GetWorkspaceFiles()) {
        if (cancelled) return;
        try {
            const WorkspaceFile::Lock lock(file);  // the user may save the same workspace meanwhile
            WXmlDoc document;
            if (!file.LoadUIConfigIntoXML(document)) continue;
            if (cancelled) return;
            WAddonUIConfig config(manager, document, false);
            config.ApplyAddonFiles(app, user);
            if (cancelled) return;
            if (config.IsModified()) file.SaveUIConfigFromXML(document);
        } catch (const TmsStringT<wchar_t>&) {  // one that cannot be read or had stays as it is
        }
    }
}
