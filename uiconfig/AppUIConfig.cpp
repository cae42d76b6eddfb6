/*
 * Loads the application's UI document, checks that it belongs to this program and completes it in
 * memory. `Load` replaces the document, forgets which add-on style sheets were applied to the old
 * one, validates, and only then names the hosts and merges the library's parts. Hosts are named
 * before the merge, so the generated GUIDs depend on the application's document alone. If reading
 * or validation fails, the user sees one message, whose text stays available through
 * `GetLastLoadError`.
 */
#include "uiconfig/AppUIConfig.h"

#include <map>

#include "core/IFrameWrkMgr.h"
#include "core/SourceLines.h"
#include "platform/host.h"
#include "platform/kernel/process.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"
#include "platform/resources/lists.h"
#include "platform/resources/texts.h"
#include "platform/utils/log.h"
#include "platform/utils/services.h"
#include "platform/xml/load-error.h"
#include "uiconfig/Saving.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Holds the last message that was shown. A later successful load does not clear it.
Str lastLoadError;

}  // namespace

const Str& GetLastLoadError() { return lastLoadError; }

// A reason found in the file itself goes before `fallbackReason`, which therefore appears only if
// the file can be read and parsed but is not accepted. If both are empty, the message ends with
// the path.
void ShowLoadError(const Str& path, const Str& fallbackReason) {
    Str reason = TmsXml::DescribeLoadError(path);
    if (reason.IsEmpty()) reason = fallbackReason;
    const Str file = TmsPlatform::FromUtf8(TmsKernel::NativePath(path.AsView()));
    lastLoadError = Framework::Resources::GetString(kLoadErrorText) + L"\n" + file +
                    (reason.IsEmpty() ? Str() : L": " + reason);
    TmsComponent::MessageMgr::ShowError(lastLoadError);
}

bool WAppUIConfig::Load() {
    wchar_t prefix[260] = {};
    const DWORD length = GetEnvironmentVariableW(L"TMSFRMWK_UICONFIG_PREFIX", prefix, std::size(prefix));
    // If the value does not fit, GetEnvironmentVariableW returns the size it needs, which is 260
    // or more here, and the prefix is ignored instead of being cut off. An unset variable gives
    // length 0 and so an empty prefix.
    const Str inserted = length < std::size(prefix) ? Str(prefix, length) : Str();
    const Str folder = SystemIO::Path::Combine(INIGetAppDir(), L"UIConfig");
    // The new document has none of the changes that style sheets made to the old one, so they must
    // count as not applied.
    appliedFragments.clear();
    const Str path =
        SystemIO::Path::Append(folder, frameworkManager->GetConfigFilePrefix() + inserted + L"UI.xml");
    if (doc.Load(path) && ValidateApplicationInfo()) {
        Framework::SetSourceFile(path);
        NameHosts();
        AddStandardParts();
        return true;
    }
    ShowLoadError(path,
                  Str::Format(L"expected <applicationInfo name=\"%s\" framework=\"%s\" version=\"%s\"/>",
                              frameworkManager->GetAppName(), frameworkManager->GetFrameWrkName(),
                              frameworkManager->GetFrameWrkVersion()));
    return false;
}

bool WAppUIConfig::ValidateApplicationInfo() {
    // All three attributes must match exactly, and a document without <applicationInfo> is
    // rejected.
    const WXmlNode info = doc.GetRootNode().GetNode(L"//applicationInfo");
    return info.IsValid() && info.Attribute(L"@name").GetString() == frameworkManager->GetAppName() &&
           info.Attribute(L"@framework").GetString() == frameworkManager->GetFrameWrkName() &&
           info.Attribute(L"@version").GetString() == frameworkManager->GetFrameWrkVersion();
}

// The GUID follows from the first bar or panel in the host, or else the first item, so that a newer document
// may move the host.
void WAppUIConfig::NameHosts() {
    const WXmlNode root = doc.GetRootNode();
    const WXmlNodeList hosts = root.GetNodes(
        L"(containers|frame/container)//*[self::dockHost or @category='view+docker'][not(@guid)]");
    std::map<Str, int> counts;
    // In document order an outer host comes before the hosts inside it, so counting down reaches
    // the inner ones first. If two nested hosts share a first toolbar with guidRef "Main", the
    // inner one becomes "Main-host-1" and the outer one "Main-host-2".
    for (size_t i = hosts.Count(); i > 0; --i) {  // inner hosts first
        // Toolbars and panels are preferred; other descendants count only if the host has neither.
        // References that start with '*' are skipped, since they are bindings and not GUIDs.
        const WXmlNode content = hosts[i - 1].GetNode(
            L"(.//toolbar|.//dockerData|self::*[not(.//toolbar|.//dockerData)]//*)/"
            L"@guidRef[not(starts-with(., '*'))]");
        const Str name =
            content.IsValid() ? content.GetValue() : hosts[i - 1].Attribute(L"@categories").GetString();
        Str guid;
        // The counter starts at 1 for each name and moves on while the document already uses that
        // GUID. Changing this scheme would give hosts other GUIDs than those in the layouts that
        // users have saved.
        do guid = Str::Format(L"%s-host-%d", name, ++counts[name]);
        while (root.DoesNodeExist(WXPath::Format(L"(containers|frame/container)//*[@guid='%s']", guid)));
        hosts[i - 1].Attribute(L"@guid").SetString(guid);
    }
}

// Merges the library's document into the application's. Adds the library's templates last, so that the
// application's take precedence.
void WAppUIConfig::AddStandardParts() {
    const Str path = SystemIO::Path::Combine(TmsResources::DataFolder(), L"StandardUI", L"xml");
    WXmlDoc standard;
    // This failure is only written to standard error. `Load` still succeeds, with the
    // application's own parts.
    if (!standard.Load(path))
        return TmsPlatform::WriteToStandardError(TmsKernel::FromUtf8(TmsKernel::NativePath(path.AsView())) +
                                                 L": the library's standard dialogs cannot be read");

    const WXmlNode root = doc.GetRootNode();
    for (WXmlNode node : standard.GetRootNode().GetNodes(L"*")) {
        // Of the library's <frame>, only the templates are merged; the frame itself stays the
        // application's.
        if (node.GetName() == L"frame") node = node.GetNode(L"templates");
        const Str name = node.GetName();
        const WXmlNode parent = name == L"templates" ? root.GetNode(L"frame") : root;
        if (!parent.IsValid()) continue;  // without <frame>, the program does not start anyway
        // If the application has its own shortcut tables, the library's table is left out. Otherwise the
        // library's table could become the main table, in place of one of the application's tables.
        if (name == L"shortcutKeyTables" && root.DoesNodeExist(L"shortcutKeyTables/table")) continue;
        const WXmlNode section = parent.EnsureDescendantExists(name);
        const Str place = name == L"templates" ? L"frame/templates" : name;
        // The composite node covers this section in both documents. The test of the parent picks
        // the parts that come from the library, as the application's own are already in `section`.
        for (const WXmlNode& part : WXmlCompositeNode(standard, doc, place).GetNodes(L"*"))
            if (part.GetParent() == node) section.Graft(part);
    }
}
