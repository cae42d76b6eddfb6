#pragma once

#include "platform/bindery/data-source.h"

// What the help menus of all applications offer.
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
    Str quickStartAddress;  // empty until the preferences have one
    Str videoTutorialAddress;
};

// Gives the links to menus.
class HelpLinksDS : public DataSource<HelpLinksDS>, public HelpLinks {
public:
    void FillDataSourceMap();
};
