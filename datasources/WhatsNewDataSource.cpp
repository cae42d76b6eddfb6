/*
 * Keeps the version since which items count as new, and passes changes on to the host, the
 * configuration and the listeners. The version stays empty until a framework manager has finished
 * its startup; then OnFrameworkManagerListChanged reads it from the settings. A change through the
 * property goes the other way: SetShowNewSinceVersion writes it to the settings of the started
 * managers before it tells the host and the listeners.
 */
#include "datasources/WhatsNewDataSource.h"

#include "core/AppFramework.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "platform/bindery/provider.h"
#include "platform/host.h"
#include "platform/kernel/text.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

namespace {

DataSourceFactory<WWhatsNewDataSource> whatsNewDataSourceFactory(L"frame");

constexpr wchar_t off[] = L"off";

// Returns the element at `path` for each framework manager that has started. The element's values come from
// the user's configuration, or else from the application's.
std::vector<WXmlCompositeNode> GetSettings(const wchar_t* path) {
    std::vector<WXmlCompositeNode> settings;
    for (ICmnUI_FrameWrkMgr* manager : AppFramework().GetFrameworkManagers()) {
        auto* const own = InternalMgrOf(manager);
        WCmnUI_FrameWorkMgrPriv* const parts =
            own && own->IsStartupFinished() ? own->GetFrameWorkMgrPriv() : nullptr;
        if (parts)
            settings.emplace_back(parts->GetAppUIConfig().GetDoc(), parts->GetUserUIConfig().GetDoc(),
                                  WXPath(path));
    }
    return settings;
}

}  // namespace

void WWhatsNewDataSource::FillDataSourceMap() {
    RegisterStringProperty<&WWhatsNewDataSource::GetShowNewSinceVersion,
                           &WWhatsNewDataSource::SetShowNewSinceVersion>(L"ShowNewSinceVersion");
    MakeEventSource(L"SpecialHighlight");
}

void WWhatsNewDataSource::InitEventMap() {
    if (BeginEventMap())
        Listen<&WWhatsNewDataSource::OnFrameworkManagerListChanged>(L"FrameworkManagerListChanged", this);
}

void WWhatsNewDataSource::OnFrameworkManagerListChanged() {
    // A version once found is kept. With "off", the settings are read again, because a manager
    // that started later may have one.
    if (!sinceVersion.IsEmpty() && sinceVersion != off) return;

    for (WXmlCompositeNode& setting : GetSettings(L"items/whatsNew")) {
        if (!setting.CreateReadWriteNode(true, false)) return;
        const Str version = setting.ReadableAttribute(L"@sinceVersion").GetString();
        // If the first manager has no version and the second has "2020", the value becomes "off"
        // and then "2020".
        if (sinceVersion.IsEmpty()) {
            sinceVersion = version.IsEmpty() ? Str(off) : version;
            NotifyHost();
        } else if (!version.IsEmpty()) {
            sinceVersion = version;
        }
    }
    Announce();
}

void WWhatsNewDataSource::SetShowNewSinceVersion(const Str& version) {
    // Without this, writing the same value again would notify everyone again.
    if (version == sinceVersion) return;
    sinceVersion = version;
    for (const WXmlCompositeNode& setting : GetSettings(L"//items/whatsNew"))
        setting.WriteableAttribute(L"@sinceVersion").SetString(version);
    NotifyHost();
    Announce();
}

void WWhatsNewDataSource::NotifyHost() const {
    ITamsoCmn_App* const app = TmsComponent::GetAppInterface();
    if (!app) return;
    const bool isVersion = !sinceVersion.IsEmpty() && sinceVersion != off;
    // Version "2020" gives "HighlightWhatsNew_Ver2020", while "off" gives "HighlightWhatsNew_off".
    app->NotifyWhatsNewHighlight(L"HighlightWhatsNew_" + Str(isVersion ? L"Ver" : L"") + sinceVersion);
}

void WWhatsNewDataSource::Announce() {
    UpdateListeners(L"ShowNewSinceVersion");
    UpdateListeners(L"SpecialHighlight");
}
