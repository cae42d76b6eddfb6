#pragma once

#include "platform/bindery/data-source.h"

// Opens the manuals and web pages of the help menu.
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
    // Complete addresses, with version and language. Empty until they are first used.
    Str quickStartAddress;
    Str videoTutorialAddress;
};

// The commands of the help menu that open manuals and web pages.
class HelpLinksDS : public DataSource<HelpLinksDS>, public HelpLinks {
public:
    void FillDataSourceMap();
};
