#include "uiconfig/AddonUIConfig.h"

#include <atomic>
#include <set>

#include "core/DocumentLog.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "platform/host.h"
#include "platform/kernel/log.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"
#include "platform/utils/services.h"
#include "platform/xml/load-error.h"
#include "platform/xml/transform.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/ApplySheet.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The native path of a file, so that it can be copied from the log.
Str DescribeFile(const Str& path) { return TmsPlatform::FromUtf8(TmsKernel::NativePath(path.AsView())); }

// Collects the style sheets in the folders of the add-ons. Files named "App..." change the application's UI
// document, files named "User..." change the user's UI document.
void ScanFolders(WAddonUIConfig::Fragments* app, WAddonUIConfig::Fragments& user) {
    const Str root = INIGetAddonsDir();
    for (const auto& folder : TmsKernel::ListFolder(root.AsView(), L"*")) {
        const Str path = SystemIO::Path::Combine(root, Str(folder.name));
        if (!folder.isFolder && Str(folder.name).MakeLower().EndsWith(L".xslt"))
            Framework::LogDocumentFault(DescribeFile(path),
                                        L"not applied; move it to a folder of its own in Addons");
        if (!folder.isFolder || folder.name == L"." || folder.name == L".." ||
            !AddOns::ShouldLoadAddOn(path, nullptr))
            continue;
        for (const auto& file : TmsKernel::ListFolder(path.AsView(), L"*")) {
            const Str sheet = SystemIO::Path::Combine(path, Str(file.name)),
                      name = Str(file.name).MakeLower();
            if (file.isFolder || !name.EndsWith(L".xslt")) continue;
            const TmsUtils::NamedStream fragment{Str(sheet).MakeLower(), sheet, {}};
            if (name.BeginsWith(L"user"))
                user.push_back(fragment);
            else if (!name.BeginsWith(L"app"))
                Framework::LogDocumentFault(DescribeFile(sheet),
                                            L"not applied; its name must begin with \"App\" or \"User\"");
            else if (app)
                app->push_back(fragment);
        }
    }
}

// The last two parts of the path: the folder of the add-on and the file. They identify a style sheet even if
// the application was moved. Empty: the style sheet comes from the host, and its name is not a full path.
Str GetPathInAddons(const Str& path) {
    const std::wstring_view text = path.AsView();
    const size_t file = TmsKernel::FindLastSeparator(text);
    if (file == text.npos) return {};
    const size_t folder = TmsKernel::FindLastSeparator(text.substr(0, file));
    return folder == text.npos ? Str() : path.Mid(static_cast<int>(folder) + 1).Replace(L"\\", L"/");
}
// Adds the panels and bars of the document to `existing`. Marks those that were not yet in it as parts of
// `addOn`: the layout then keeps their places while the add-on is missing. Empty `addOn`: marks none.
void MarkPartsOfAddOn(const WXmlDoc& application, const Str& addOn, std::set<Str>& existing) {
    for (const WXmlNode& part :
         application.GetRootNode().GetNodes(L"dockers/dockerData|commandBars/commandBarData/*")) {
        const Str own = part.Attribute(L"@guid").GetString(),
                  name = own.IsEmpty() ? part.GetParent().Attribute(L"@guid").GetString() : own;
        if (existing.insert(name).second && !addOn.IsEmpty()) part.Attribute(L"@addOn").SetString(addOn);
    }
}

// Logs templates that match nothing. A misspelt element or GUID would go unnoticed otherwise.
void LogUnmatchedTemplates(const Str& file, const WXmlNode& sheet, const WXmlNode& document) {
    for (const WXmlNode& rule : sheet.GetNodes(L"xsl:template[@match and not(@mode)]")) {
        const Str match = rule.Attribute(L"@match").GetString();
        // Skips patterns with alternatives, such as "@*|node()", and patterns with namespaces.
        if (match.AsView().find_first_of(L"|:") != Str::View::npos || match == L"/") continue;
        if (!document.DoesNodeExist(WXPath(match.BeginsWith(L"/") ? match : L"//" + match)))
            Framework::LogDocumentFault(
                file, L"no element of the UI document matches the template \"" + match + L"\"");
    }
}

// Shows the warning only once, although the style sheets are applied to each workspace separately.
void WarnThatAddOnsAreIgnored() {
    static std::atomic<bool> hasWarned;
    if (!hasWarned.exchange(true))
        TmsComponent::MessageMgr::ShowWarning(Framework::Resources::GetString(L"tmsfrmwk_no_add_ons"));
}

bool IsInAddonsFolder(const Str& path) { return path.BeginsWith(INIGetAddonsDir().MakeLower().AsView()); }

}  // namespace

void WAddonUIConfig::CollectAddonFiles(bool userOnly, Fragments& app, Fragments& user) {
    ITamsoCmn_App* const host = TmsComponent::GetAppInterface();
    void* found = nullptr;
    if (host && host->FindInterfaceByIID(kExtensionServiceId, &found) && found)
        static_cast<IAddonStreams*>(found)->Enumerate([&](auto appStreams, auto userStreams, bool) {
            if (!userOnly) app.insert(app.end(), appStreams.begin(), appStreams.end());
            user.insert(user.end(), userStreams.begin(), userStreams.end());
            return true;
        });
    ScanFolders(userOnly ? nullptr : &app, user);
}

bool WAddonUIConfig::Apply(bool userOnly) {
    Fragments app, user;
    CollectAddonFiles(userOnly, app, user);
    return ApplyAddonFiles(app, user);
}

bool WAddonUIConfig::IsForThisApplication(const WXmlNode& fragment) const {
    const WXmlNode info = fragment.GetNode(L"//frmwrk:uiconfig/frmwrk:applicationInfo");
    const auto fits = [&](const wchar_t* name, const Str& ours) {
        const Str wanted = info.Attribute(name).GetString();
        return wanted.IsEmpty() || wanted == ours;
    };
    return !info.IsValid() || (fits(L"@name", frameworkManager->GetAppName()) &&
                               fits(L"@framework", frameworkManager->GetFrameWrkName()) &&
                               fits(L"@version", frameworkManager->GetFrameWrkVersion()) &&
                               fits(L"@localizedLang", IGLB_UILanguage::GetInst().GetLanguageText()));
}

bool WAddonUIConfig::ApplyFragment(TmsUtils::NamedStream fragment, WXmlDoc& target) {
    if (fragment.stream.IsEmpty() && fragment.path)
        fragment.stream = TmsUtils::FileStream::OpenForRead(*fragment.path);
    fragment.stream.Seek(0);  // a stream of the host is read again for each workspace
    const Str file = fragment.path ? DescribeFile(*fragment.path) : fragment.name;
    WXmlDoc sheet;
    if (fragment.stream.IsEmpty() || !sheet.Load(fragment.stream)) {
        const Str reason = TmsXml::DescribeLoadError(fragment.path.value_or(Str()));
        Framework::LogDocumentFault(file, reason.IsEmpty() ? Str(L"the file cannot be read") : reason);
        return false;
    }
    sheet.SetSelectionNamespaces(
        {{L"xsl", L"http://www.w3.org/1999/XSL/Transform"}, {L"frmwrk", L"Tamso Framework Data"}});
    const WXmlNode root = sheet.GetRootNode();
    if (!IsForThisApplication(root)) return false;
    WXmlDoc& application = frameworkManager->GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc();
    for (const WXmlNode& node : root.GetNodes(L"//frmwrk:uiconfig/frmwrk:compositeNode")) {
        const Str path = node.Attribute(L"@xPath").GetString();
        if (WXmlCompositeNode(application, document, path).CreateReadWriteNode(true, false)) continue;
        Framework::LogDocumentFault(file, L"not applied; no element matches the \"xPath\" " + path);
        return false;
    }
    if (&target == &application && TmsKernel::IsLogWanted())
        LogUnmatchedTemplates(file, root, application.GetRootNode());
    try {
        if (ApplySheet(target, sheet)) return true;
        Framework::LogDocumentFault(file,
                                    L"not applied; its result must still contain the root element, "
                                    L"<applicationInfo> and <frame>");
    } catch (const Str& text) {  // the other add-ons are still applied
        Framework::LogDocumentFault(file, text);
    }
    return false;
}

bool WAddonUIConfig::ApplyAddonFiles(const Fragments& app, const Fragments& user) {
    // Without support for style sheets, applies none and records none as applied, so that they are tried
    // again later.
    if ((!app.empty() || !user.empty()) && !TmsXml::HasStyleSheets()) {
        WarnThatAddOnsAreIgnored();
        return false;
    }
    if (includeAppScope && !app.empty()) {
        WAppUIConfig& application = frameworkManager->GetFrameWorkMgrPriv()->GetAppUIConfig();
        std::set<Str> existing;
        MarkPartsOfAddOn(application.GetDoc(), Str(), existing);
        for (const auto& fragment : app)
            if (!application.GetAppliedFragments().contains(fragment.name) &&
                ApplyFragment(fragment, application.GetDoc())) {
                application.GetAppliedFragments().insert(fragment.name);
                MarkPartsOfAddOn(application.GetDoc(), fragment.name, existing);
            }
        application.NameHosts();  // those that the add-ons have added
    }
    if (user.empty()) return true;
    std::set<Str> recorded, recordedPaths;
    for (const WXmlNode& entry : document.GetRootNode().GetNodes(L"//Addons//new_element[@installFile]")) {
        recorded.insert(entry.Attribute(L"@installFile").GetString());
        recordedPaths.insert(GetPathInAddons(entry.Attribute(L"@installFile").GetString()));
    }
    for (const auto& fragment : user) {
        if (recorded.contains(fragment.name) ||
            (IsInAddonsFolder(fragment.name) && recordedPaths.contains(GetPathInAddons(fragment.name))))
            continue;
        // A new workspace lacks these sections, to which the style sheet may add elements.
        for (const wchar_t* section : {L"items", L"commandBars"})
            document.GetRootNode().EnsureDescendantExists(section);
        ApplyFragment(fragment, document);
        // Also records a style sheet that failed, so that it is not tried again.
        const WXmlNode root = document.GetRootNode(), existing = root.GetNode(L"//Addons");
        const WXmlNode list = existing.IsValid() ? existing : root.CreateChild(L"Addons");
        list.CreateChild(L"new_element").Attribute(L"@installFile").SetString(fragment.name);
        modified = true;
    }
    return true;
}

bool WAddonUIConfig::RemoveAddonsNode() {
    if (document.GetRootNode().DeleteNodes(L"Addons")) modified = true;
    return Apply(true);
}
