#pragma once

#include "items/Guid.h"
#include "platform/bindery/data-source.h"

// Shows an HTML page, such as the license or the legal notices, in a dialog. Create a new data source for
// each dialog.
class LegalNoticeLicenseHtmlDS : public DataSource<LegalNoticeLicenseHtmlDS> {
public:
    using Str = TmsStringT<wchar_t>;

    void FillDataSourceMap();

    void ShowDialog(WCmnUI_Guid newTitle, const Str& newHref);

    Str GetTilte();  // misspelt like the property "Tilte", to which dialogs bind
    Str GetHRefHTMLPage() { return href; }

private:
    Str href;
    WCmnUI_Guid title;
};
