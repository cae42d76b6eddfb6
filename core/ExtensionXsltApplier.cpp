#include "core/ExtensionXsltApplier.h"

#include "core/IFrameWrkMgr.h"
#include "platform/host.h"
#include "uiconfig/AddonUIConfig.h"

void WCmnUI_ExtensionXsltApplier::Start() {
    cancelled = false;
    task = std::async(std::launch::async, [this] {
        try {
            Run();
        } catch (...) {  // whatever an add-on or a file does, the program goes on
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
    if (cancelled) return;
    auto* core = dynamic_cast<IWorkspaceManagerCore*>(manager->GetInterface(CMNUI_WORKSPACE_MGR_CORE));
    if (!core) return;
    for (const WorkspaceFile& file : core->GetWorkspaceFiles()) {
        if (cancelled) return;
        // The user may save the same workspace meanwhile.
        const WorkspaceFile::Lock lock(file);
        WXmlDoc document;
        try {
            if (!file.LoadUIConfigIntoXML(document)) continue;
        } catch (const TmsStringT<wchar_t>&) {
            continue;  // one that cannot be read stays as it is
        }
        if (cancelled) return;
        WAddonUIConfig config(manager, document, false);
        config.ApplyAddonFiles(app, user);
        if (cancelled) return;
        if (config.IsModified()) file.SaveUIConfigFromXML(document);
    }
}
