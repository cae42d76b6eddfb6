#include "platform/resources/lists.h"

#include <mutex>
#include <unordered_map>

#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/process.h"
#include "platform/utils/files.h"
#include "platform/utils/log.h"
#include "platform/utils/services.h"
#include "platform/xml.h"
#include "platform/xml/load-error.h"

using Str = TmsStringT<wchar_t>;

namespace TmsResources {
namespace {

constexpr wchar_t kOwnComponent[] = L"TmsFrmWk";

Str DataFolder() { return Str(TmsKernel::GetLibraryFolder()) + L"resources"; }

struct Lists {
    std::recursive_mutex mutex;
    std::unordered_map<Str, Entry> entries;
    bool isPrepared = false;
};
Lists& AllLists() {
    static auto& lists = *new Lists;
    return lists;
}

bool Add(const Str& path) {
    WXmlDoc doc;
    if (!doc.Load(path)) return false;
    const Str folder = SystemIO::Path::GetFolderName(path);
    Lists& lists = AllLists();
    const std::lock_guard lock(lists.mutex);
    for (const WXmlNode& text : doc.GetRootNode().GetNodes(L"text"))
        lists.entries[text.Attribute(L"@id").GetString().MakeLower()].text = text.GetValue();
    for (const WXmlNode& icon : doc.GetRootNode().GetNodes(L"icon")) {
        Entry& entry = lists.entries[icon.Attribute(L"@id").GetString().MakeLower()];
        entry.icon = {SystemIO::Path::Combine(folder, icon.Attribute(L"@file").GetString())};
        if (TmsKernel::IsLogWanted() && !SystemIO::File::Exists(entry.icon.path))
            TmsPlatform::LogOnce((path + L": icon " + icon.Attribute(L"@id").GetString() +
                                  L": there is no file " + entry.icon.path)
                                     .ToStdString());
        entry.picture.reset();
    }
    return true;
}

// Our own list, at the first question.
std::optional<Entry> Find(Str id) {
    Lists& lists = AllLists();
    const std::lock_guard lock(lists.mutex);
    if (!std::exchange(lists.isPrepared, true))
        Add(SystemIO::Path::Combine(DataFolder(), kOwnComponent, L"xml"));
    const auto found = lists.entries.find(id.MakeLower());
    return found == lists.entries.end() ? std::nullopt : std::optional(found->second);
}

// Whoever loads the texts as a module finds one.
[[maybe_unused]] const bool registered = [] {
    if (SystemIO::File::Exists(DataFolder())) TmsKernel::RegisterModule(L"TMSFRMWKINTL.DLL");
    return true;
}();

}  // namespace

std::optional<Str> FindText(const Str& id) {
    const auto entry = Find(id);
    return entry ? entry->text : std::nullopt;
}
std::optional<Entry> FindIcon(const Str& id) {
    constexpr Str::View missing = L"default_icon:";  // a name follows, which no list knows
    const Str name = id.BeginsWith(L"guid://") ? id.Mid(7) : id;
    auto entry = Find(name.BeginsWith(missing) ? Str(missing) : name);
    if (entry && entry->icon.IsEmpty() && !entry->picture) entry.reset();
    return entry;
}

}  // namespace TmsResources

using namespace TmsResources;

namespace Framework {

void Resources::AddLegacyComponent(const wchar_t* component, HMODULE) {
    TmsResources::FindText(L"");  // our own come first, so that a host's go before them
    const Str path = SystemIO::Path::Combine(INIGetAppDir(), component, L"xml");
    if (Str(component).CompareNoCase(kOwnComponent) != 0 && SystemIO::File::Exists(path))
        AddList(component, path);
}

bool Resources::AddList(const wchar_t*, const Str& path) {
    TmsResources::FindText(L"");
    if (Add(path)) return true;
    TmsPlatform::LogOnce((path + L": " + TmsXml::DescribeLoadError(path)).ToStdString());
    return false;
}

void Resources::AddLegacyResources(const wchar_t*, const RegistrarMapEntry* entries, int count, int) {
    Lists& lists = AllLists();
    const std::lock_guard lock(lists.mutex);
    for (int i = 0; i < count; ++i) {
        Entry& entry = lists.entries[Str(entries[i].name).MakeLower()];
        if (entries[i].path && *entries[i].path) {
            entry.icon = {entries[i].path};
            if (auto bytes = TmsKernel::ReadFile(entries[i].path))
                entry.picture = std::make_shared<const std::string>(std::move(*bytes));
        } else if (entry.icon.path.IsEmpty()) {
            entry.icon.number = entries[i].number;
        }
    }
}

Str Resources::GetLegacyGuid(const wchar_t*, int number) { return Str::Format(L"%d", number); }

}  // namespace Framework

Str UTLLoadString(unsigned number) { return Framework::Resources::GetString(Str::Format(L"%u", number)); }
