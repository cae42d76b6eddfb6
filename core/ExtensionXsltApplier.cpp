#include "core/ExtensionXsltApplier.h"

#include "core/IFrameWrkMgr.h"
#include "platform/host.h"
#include "platform/utils/exceptions.h"

void WCmnUI_ExtensionXsltApplier::Start() {
    cancelled = false;
    WAddonUIConfig::Fragments app, user;
    WAddonUIConfig(manager, WXmlDoc(), true).CollectAddonFiles(false, app, user);
    // Most programs have no style sheets for users' documents, and a thread would delay their first painting.
    if (user.empty()) return;
    task = std::async(std::launch::async, [this, app, user] {
        TmsPlatform::Guarded([&] { Run(app, user); });  // otherwise `Wait` would rethrow exceptions
    });
}

bool WCmnUI_ExtensionXsltApplier::IsPending() {
    return task.valid() && task.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

void WCmnUI_ExtensionXsltApplier::Wait() {
    if (task.valid() && task.wait_for(std::chrono::minutes(2)) == std::future_status::ready) task.get();
}

void WCmnUI_ExtensionXsltApplier::Run(const WAddonUIConfig::Fragments& app,
                                      const WAddonUIConfig::Fragments& user) {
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
        } catch (const TmsStringT<wchar_t>&) {  // a workspace that cannot be read or locked stays as it is
        }
    }
}
