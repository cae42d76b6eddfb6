#include "datasources/LegalNoticeLicenseHtmlDS.h"

#include "datasources/DialogDataContext.h"
#include "platform/resources.h"

void LegalNoticeLicenseHtmlDS::FillDataSourceMap() {
    RegisterStringProperty<&LegalNoticeLicenseHtmlDS::GetTilte>(L"Tilte");
    RegisterStringProperty<&LegalNoticeLicenseHtmlDS::GetHRefHTMLPage>(L"HRefHTMLPage");
}

void LegalNoticeLicenseHtmlDS::ShowDialog(WCmnUI_Guid newTitle, const Str& newHref) {
    title = newTitle;
    href = newHref;
    Framework::ShowDialogOf(*this, L"2d920b4a-8a45-c790-43d5-b10f4e78f2c1");
}

TmsStringT<wchar_t> LegalNoticeLicenseHtmlDS::GetTilte() {
    return Framework::Resources::GetString(title.GetString());
}
