#pragma once

#include "items/Guid.h"
#include "platform/bindery/data-source.h"

// Shows a page of the installation under a title. Made for one showing.
class LegalNoticeLicenseHtmlDS : public DataSource<LegalNoticeLicenseHtmlDS> {
public:
    using Str = TmsStringT<wchar_t>;

    void FillDataSourceMap();

    void ShowDialog(WCmnUI_Guid newTitle, const Str& newHref);

    Str GetTilte();  // spelt as the dialogs of all applications have it
    Str GetHRefHTMLPage() { return href; }

private:
    Str href;
    WCmnUI_Guid title;
};
