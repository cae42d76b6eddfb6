#include "platform/resources/lists.h"

#include <mutex>
#include <unordered_map>

#include "platform/kernel/files.h"
#include "platform/kernel/log.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/text.h"
#include "platform/utils/files.h"
#include "platform/utils/log.h"
#include "platform/utils/services.h"
#include "platform/xml.h"
#include "platform/xml/load-error.h"

using Str = TmsStringT<wchar_t>;

namespace TmsResources {

Str DataFolder() { return Str(TmsKernel::GetLibraryFolder()) + L"resources"; }

namespace {

constexpr wchar_t kOwnComponent[] = L"TmsFrmWk";

struct Lists {
    std::recursive_mutex mutex;
    std::unordered_map<Str, Entry> entries;
    bool hasReadOwnList = false;
    std::vector<std::pair<Str, Str>> pendingLists;  // components and their files
};
Lists& AllLists() {
    static auto& lists = *new Lists;
    return lists;
}

void LogFault(const Str& path, const Str& what) {
    TmsPlatform::LogOnce(TmsKernel::FromUtf8(TmsKernel::NativePath(path.AsView())) + L": " +
                         what.ToStdString());
}

void CheckList(const WXmlDoc& doc, const Str& path) {
    for (const WXmlNode& entry :
         doc.GetRootNode().GetNodes(L"*[not(self::text[@id] or self::icon[@id][@file])]"))
        LogFault(path,
                 L"expected <text id=\"...\"> or <icon id=\"...\" file=\"...\"/>, found " + entry.GetXml());
}

// Reads the texts and icons of a list. Texts that a translation leaves empty stay as they were.
bool Add(const Str& path, bool isTranslation = false) {
    WXmlDoc doc;
    if (!doc.Load(path)) {
        LogFault(path, TmsXml::DescribeLoadError(path));
        return false;
    }
    if (TmsKernel::IsLogWanted()) CheckList(doc, path);
    const Str folder = SystemIO::Path::GetFolderName(path);
    Lists& lists = AllLists();
    const std::lock_guard lock(lists.mutex);
    // XML cannot contain the character that marks the parts of a text, so files have slashes instead.
    for (const WXmlNode& text : doc.GetRootNode().GetNodes(L"text"))
        if (const Str value = Framework::TextParser::ReplaceSlashes(text.GetValue());
            !isTranslation || !value.IsEmpty())
            lists.entries[text.Attribute(L"@id").GetString().MakeLower()].text = value;
    for (const WXmlNode& icon : doc.GetRootNode().GetNodes(L"icon")) {
        Entry& entry = lists.entries[icon.Attribute(L"@id").GetString().MakeLower()];
        entry.icon = {SystemIO::Path::Combine(folder, icon.Attribute(L"@file").GetString())};
        if (TmsKernel::IsLogWanted() && !SystemIO::File::Exists(entry.icon.path))
            LogFault(path, L"icon \"" + icon.Attribute(L"@id").GetString() + L"\": there is no file " +
                               icon.Attribute(L"@file").GetString());
        entry.picture.reset();
    }
    return true;
}

// The translations of a component override its own texts. Those in the current language are read last, so
// that they override the English ones.
void AddTranslations(const wchar_t* component, const std::vector<Str>& folders = INIGetLangDirs()) {
    for (auto folder = folders.rbegin(); folder != folders.rend(); ++folder) {
        const Str path = SystemIO::Path::Combine(*folder, component, L"xml");
        if (SystemIO::File::Exists(path)) Add(path, true);
    }
}

// Finds an entry. The first call reads the library's own list. Each call reads the lists that AddListLater
// has added since the last call. The caller holds the lock.
const Entry* Find(Lists& lists, Str id) {
    if (!std::exchange(lists.hasReadOwnList, true)) {
        const Str own = SystemIO::Path::Combine(DataFolder(), kOwnComponent, L"xml");
        if (!Add(own))
            TmsPlatform::WriteToStandardError(TmsKernel::FromUtf8(TmsKernel::NativePath(own.AsView())) +
                                              L": the library's texts and icons cannot be read");
        AddTranslations(kOwnComponent, INIGetLangDirs(DataFolder() + L"\\"));
        AddTranslations(kOwnComponent);  // the program's translations of the library's texts
    }
    for (const auto& [component, path] : std::exchange(lists.pendingLists, {})) {
        if (SystemIO::File::Exists(path)) Add(path);
        AddTranslations(component.c_str());
    }
    const auto found = lists.entries.find(id.MakeLower());
    return found == lists.entries.end() ? nullptr : &found->second;
}

// Registers an empty module, because DllInitLangRes and programs load the library's texts as a module. The
// texts themselves are in files.
[[maybe_unused]] const bool registered = [] {
    if (SystemIO::File::Exists(DataFolder())) TmsKernel::RegisterModule(L"TMSFRMWKINTL.DLL");
    return true;
}();

}  // namespace

void AddListLater(const Str& component, const Str& path) {
    Lists& lists = AllLists();
    const std::lock_guard lock(lists.mutex);
    lists.pendingLists.emplace_back(component, path);
}

std::optional<Str> FindText(const Str& id) {
    Lists& lists = AllLists();
    const std::lock_guard lock(lists.mutex);
    const Entry* const entry = Find(lists, id);
    return entry ? entry->text : std::nullopt;
}
std::optional<Entry> FindIcon(const Str& id) {
    // Identifiers that begin with this text all share one entry, whatever follows.
    constexpr Str::View missing = L"default_icon:";
    const Str name = id.BeginsWith(L"guid://") ? id.Mid(7) : id;
    Lists& lists = AllLists();
    const std::lock_guard lock(lists.mutex);
    const Entry* const entry = Find(lists, name.BeginsWith(missing) ? Str(missing) : name);
    const bool isIcon = entry && (!entry->icon.IsEmpty() || entry->picture);
    return isIcon ? std::optional(*entry) : std::nullopt;
}

}  // namespace TmsResources

using namespace TmsResources;

namespace Framework {

void Resources::AddLegacyComponent(const wchar_t* component, HMODULE) {
    // Loads the library's own texts first, so that those of the program override them.
    TmsResources::FindText(L"");
    const Str path = SystemIO::Path::Combine(INIGetAppDir(), component, L"xml");
    if (EqualsNoCase(Str(component), kOwnComponent)) return;
    SystemIO::File::Exists(path) ? void(AddList(component, path)) : AddTranslations(component);
}

bool Resources::AddList(const wchar_t* component, const Str& path) {
    TmsResources::FindText(L"");
    const bool isAdded = Add(path);
    AddTranslations(component);
    return isAdded;
}

void Resources::AddLegacyResources(const wchar_t*, const RegistrarMapEntry* entries, int count, int) {
    TmsResources::FindText(L"");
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
