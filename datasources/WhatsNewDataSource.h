#pragma once

#include "core/AppEventListener.h"
#include "platform/bindery/data-source.h"

// Items that are newer than the version in the property `ShowNewSinceVersion` are highlighted. Items listen
// to "SpecialHighlight" to notice when this version changes.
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

    Str sinceVersion;  // empty: not read yet; "off": no items are highlighted
};
