#pragma once

#include "items/Guid.h"
#include "platform/bindery/data-source.h"
#include "platform/glazier/images.h"
#include "platform/utils/services.h"
#include "platform/xml.h"

class WAboutInfo {
public:
    TmsStringT<wchar_t> title;  // the program's name, also at the end of the dialog's title
    TmsStringT<wchar_t> version;
    TmsStringT<wchar_t> copyright;  // empty: uses the copyright text of the product
    TmsStringT<wchar_t> splashImage;
    TmsStringT<wchar_t> buildInfo;
};

// The data source of the About box. Add the data source to a data context before showing the box.
class WAboutBoxDS : public DataSource<WAboutBoxDS> {
public:
    using Str = TmsStringT<wchar_t>;

    WAboutBoxDS();
    void FillDataSourceMap();

    bool ShowAboutBoxDialog(const WAboutInfo& info);  // false: not shown, or open already

    Str GetDlgTitle() const { return dlgTitle; }
    Str GetName() const { return name; }
    Str GetVersion() const { return version; }
    Str GetCopyright() const { return copyright; }
    int IsCopyrightAvailable() const { return !copyright.IsEmpty(); }
    Str GetBuildInfo() const { return buildInfo; }
    int IsBuildInfoAvailable() const { return !buildInfo.IsEmpty(); }
    Framework::ImageList GetSplashImage();
    WXmlNode GetSplashImageXmlItem();
    int IsSplashImageAvailable() const { return !splashImage.IsEmpty(); }
    int AreLegalNoticesAvailable() const { return SystemIO::File::Exists(FindPage(legalNotices)); }
    int IsLicenseAvailable() const { return SystemIO::File::Exists(FindPage(license)); }

    void OnSystemInfo();
    void OnLegalNotices();
    void OnLicense();
    void OnClose();
    void OnHelp();

private:
    static constexpr wchar_t legalNotices[] = L"Copyright.html", license[] = L"License.html";

    static Str FindPage(const wchar_t* fileName);  // returns a path even if the file does not exist
    void ShowHTMLPageDlg(WCmnUI_Guid pageTitle, const wchar_t* fileName);

    WXmlDoc document;
    Str dlgTitle;
    Str name;
    Str version;
    Str copyright;
    Str splashImage;
    Str buildInfo;
    WBoxID productIdentity;
};
