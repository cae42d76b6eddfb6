#pragma once

#include "core/AppEventListener.h"
#include "platform/bindery/data-source.h"

// The version since which items count as new. Items listen to "SpecialHighlight" and compare their own
// version with it.
class WWhatsNewDataSource : public DataSource<WWhatsNewDataSource>, public AppEventListener {
public:
    using Str = TmsStringT<wchar_t>;

    void FillDataSourceMap();

    // AppEventListener
    void InitEventMap() override;

private:
    Str GetShowNewSinceVersion() const { return sinceVersion; }
    void SetShowNewSinceVersion(const Str& version);
    void OnFrameworkManagerListChanged();
    void NotifyHost() const;
    void Announce();

    Str sinceVersion;  // empty: not read yet; "off": none
};
