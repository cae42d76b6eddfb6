#include "uiconfig/WorkspaceComparison.h"

#include <map>

using Str = TmsStringT<wchar_t>;

namespace {

std::set<Str, LessNoCase> FindDifferences(const WXmlNode& former, const WXmlNode& current, const WXPath& path,
                                          const wchar_t* identity) {
    std::map<Str, Str, LessNoCase> texts[2];
    for (const bool isCurrent : {false, true})
        for (const WXmlNode& entry : (isCurrent ? current : former).GetNodes(path)) {
            Str& text = texts[isCurrent][entry.Attribute(identity).GetString()];
            text += entry.GetParent().Attribute(L"@name").GetString() + entry.GetXml();
        }
    std::set<Str, LessNoCase> different;
    for (const bool isCurrent : {false, true})
        for (const auto& [guid, text] : texts[isCurrent]) {
            const auto other = texts[!isCurrent].find(guid);
            if (other == texts[!isCurrent].end() || other->second != text) different.insert(guid);
        }
    return different;
}

}  // namespace

WorkspaceComparison::WorkspaceComparison(const WXmlNode& former, const WXmlNode& current)
    : items(FindDifferences(former, current, L"items/*", L"@guid")),
      bars(FindDifferences(former, current, L"commandBars/*", L"@guid")),
      states(FindDifferences(former, current, L"states/state/*", L"@guidRef")),
      shortcutsSame(former.GetNode(L"shortcutKeyTables").GetXml() ==
                    current.GetNode(L"shortcutKeyTables").GetXml()) {}
