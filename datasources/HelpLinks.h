#pragma once

#include "platform/bindery/data-source.h"

// The links of the help menu, which all applications share.
class HelpLinks {
public:
    using Str = TmsStringT<wchar_t>;

    void OpenQuickStartGuide();
    void OpenVideoTutorials();
    void OpenContentManual();
    int HasContentManual();
    void OpenCommunitySite();
    void OpenTechnicalSupport();
    int IsCheckForUpdatesVisible();

private:
    // The addresses with version and language inserted, kept after the first use.
    Str quickStartAddress;
    Str videoTutorialAddress;
};

// The links of the help menu.
class HelpLinksDS : public DataSource<HelpLinksDS>, public HelpLinks {
public:
    void FillDataSourceMap();
};
