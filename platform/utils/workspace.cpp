/*
 * Reads and writes workspace files: XML documents whose uiConfig element holds the user's changes.
 * Open checks the size, the root element and the format, and throws a text if an existing file
 * fails; a missing file only gives false. Some functions first cut the user's changes out of the
 * raw text, so that damage in them does not matter, and try the whole file if that fails. Saving
 * uses a mutex that the workspaces of a folder share, replaces the one element and keeps the rest
 * of the document.
 */
#include "platform/utils/workspace-parts.h"

#include <filesystem>
#include <limits>
#include <string_view>

#include "platform/kernel/files.h"
#include "platform/kernel/process.h"
#include "platform/utils/files.h"
#include "platform/xml.h"
#include "platform/xml/content.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr uint64_t kLargestFile = 64 * 1024 * 1024;
constexpr int kFormat = 1;
constexpr wchar_t kContent[] = L"uiConfig";

[[noreturn]] void Refuse(const Str& path) { throw Str(L"The workspace file cannot be read: " + path); }

void RequireWorkspace(const Str& path, const WXmlDoc& doc) {
    const WXmlNode root = doc.GetRootNode();
    // A file without a format attribute is refused like one of a later version, because the
    // fallback is the largest int.
    if (root.GetName() != L"workspace" ||
        root.Attribute(L"@format").GetInt(std::numeric_limits<int>::max()) > kFormat)
        Refuse(path);
}

// Loads the whole file. False: there is no file. Throws if there is one that cannot be read.
bool Open(const Str& path, WXmlDoc& doc) {
    if (!SystemIO::File::Exists(path)) return false;
    if (SystemIO::File::GetSize(path) > kLargestFile || !doc.Load(path)) Refuse(path);
    RequireWorkspace(path, doc);
    return true;
}

// Returns an empty text for a missing, too large or unreadable file alike. OpenWithoutChanges then
// goes on to Open, which tells these cases apart.
std::string ReadText(const Str& path) {
    if (!SystemIO::File::Exists(path) || SystemIO::File::GetSize(path) > kLargestFile) return {};
    return TmsKernel::ReadFile(path.AsView()).value_or(std::string());
}

// The part of a file's text with the user's changes; empty: not found.
std::string_view FindChanges(std::string_view text) {
    constexpr std::string_view end = "</uiConfig>";
    // From the first opening tag to the last closing tag, both included. The result points into
    // the caller's text and is valid only as long as that is unchanged.
    const size_t first = text.find("<uiConfig"), last = text.rfind(end);
    if (first == text.npos || last == text.npos || last < first) return {};
    return text.substr(first, last + end.size() - first);
}

bool HasChanges(std::string_view text, const WXmlDoc& doc) {
    const std::string_view changes = FindChanges(text);
    return !changes.empty() && changes == TmsXml::ToSavedText(doc.GetRootNode());
}

// The lock file lies beside the workspaces, so their folder must exist first. The caller owns the
// handle, which may be null.
HANDLE MakeMutex(const WorkspaceFile& file) {
    const Str folder = SystemIO::Path::GetFolderName(file.GetPath());
    TmsKernel::CreateFolders(folder.AsView());
    return TmsKernel::CreateFileMutex(SystemIO::Path::Combine(folder, L"workspace.lock").c_str());
}

// Loads the text without the user's changes. False: it contains no changes, or the rest is not a valid
// document.
bool LoadWithoutChanges(std::string text, WXmlDoc& doc) {
    const std::string_view changes = FindChanges(text);
    if (changes.empty()) return false;
    // `changes` points into `text`, so it must not be used after this line.
    text.erase(static_cast<size_t>(changes.data() - text.data()), changes.size());
    TmsUtils::Stream stream = TmsUtils::Stream::FromMemory(std::move(text));
    return doc.Load(stream);
}

bool OpenWithoutChanges(const Str& path, std::string text, WXmlDoc& doc) {
    if (!LoadWithoutChanges(std::move(text), doc))
        // The whole file may still be valid: it may have no <uiConfig> element, or LoadWithoutChanges has
        // removed the wrong part, because an XML comment contains this tag.
        return Open(path, doc);
    RequireWorkspace(path, doc);
    return true;
}

}  // namespace

bool TmsUtils::LoadWithoutUIConfig(const WorkspaceFile& file, WXmlDoc& doc) {
    return OpenWithoutChanges(file.GetPath(), ReadText(file.GetPath()), doc);
}

bool TmsUtils::HasNewerFormat(const WorkspaceFile& file) {
    const Str& path = file.GetPath();
    WXmlDoc doc;
    if (SystemIO::File::GetSize(path) > kLargestFile) return false;
    // Cutting first lets the format be found even if this program cannot parse the user's changes.
    if (!LoadWithoutChanges(ReadText(path), doc) && !doc.Load(path)) return false;
    const WXmlNode root = doc.GetRootNode();
    return root.GetName() == L"workspace" && root.Attribute(L"@format").GetInt() > kFormat;
}

bool TmsUtils::MustNotBeReplaced(const WorkspaceFile& file) {
    const Str& path = file.GetPath();
    if (!SystemIO::File::Exists(path) || SystemIO::File::GetSize(path) > kLargestFile) return false;
    return !TmsKernel::ReadFile(path.AsView()) || HasNewerFormat(file);
}

bool TmsUtils::HasUIConfig(const WorkspaceFile& file, const WXmlDoc& doc) {
    return HasChanges(ReadText(file.GetPath()), doc);
}

bool TmsUtils::TryRunLocked(const WorkspaceFile& file, const std::function<void()>& work) {
    const std::unique_ptr<void, BOOL (*)(HANDLE)> mutex(MakeMutex(file), CloseHandle);
    // Does not wait, unlike Lock, which has a patience of a minute.
    if (!mutex || WaitForSingleObject(mutex.get(), 0) != WAIT_OBJECT_0) return false;
    // Declared after `mutex` and therefore destroyed before it: the mutex is released, then
    // closed, even if `work` throws.
    const std::unique_ptr<void, BOOL (*)(HANDLE)> held(mutex.get(), ReleaseMutex);
    work();
    return true;
}

Str TmsUtils::RenameUnusableFile(const WorkspaceFile& file, const wchar_t* why) {
    const Str& path = file.GetPath();
    if (MustNotBeReplaced(file)) return {};
    const int dot = path.ReverseFind(L'.');
    Str newPath;
    // Counts up until the name is free: "main.xml" becomes "main (damaged).xml", then "main
    // (damaged 2).xml".
    for (int i = 1; newPath.IsEmpty() || SystemIO::File::Exists(newPath); ++i)
        newPath =
            path.Left(dot) + L" (" + why + (i > 1 ? Str::Format(L" %d)", i) : Str(L")")) + path.Mid(dot);
    std::error_code error;
    std::filesystem::rename(TmsKernel::NativePath(path.AsView()), TmsKernel::NativePath(newPath.AsView()),
                            error);
    return error ? Str() : newPath;
}

WorkspaceFile::Lock::Lock(const WorkspaceFile& file) {
    mutex = MakeMutex(file);
    constexpr DWORD patience = 60000;
    // Without a mutex the constructor succeeds and holds no lock; the destructor then has nothing
    // to release.
    const DWORD result = mutex ? WaitForSingleObject(mutex, patience) : WAIT_OBJECT_0;
    if (result == WAIT_OBJECT_0) return;
    // The destructor does not run after an exception in the constructor, so the handle is closed
    // here.
    CloseHandle(std::exchange(mutex, nullptr));
    throw Str(result == WAIT_TIMEOUT ? L"Workspaces are locked by another program in "
                                     : L"Workspaces cannot be saved in ") +
        SystemIO::Path::GetFolderName(file.path);
}
WorkspaceFile::Lock::~Lock() {
    if (!mutex) return;
    ReleaseMutex(mutex);
    CloseHandle(mutex);
}

WorkspaceFile::WorkspaceFile(const Str& path) : name(SystemIO::Path::GetFileName(path)), path(path) {
    // A name whose only point is its first character, such as ".main", is kept whole.
    if (const int dot = name.ReverseFind(L'.'); dot > 0) name = name.Left(dot);
}

std::vector<Str> WorkspaceFile::GetBasedOn() const {
    WXmlDoc file;
    std::vector<Str> names;
    if (Open(path, file))
        for (const WXmlNode& base : file.GetRootNode().GetNodes(L"basedOn"))
            names.push_back(base.Attribute(L"@name").GetString());
    return names;
}

bool WorkspaceFile::LoadFile(WXmlDoc& doc) const { return Open(path, doc); }

bool WorkspaceFile::LoadUIConfigIntoXML(WXmlDoc& doc) const {
    WXmlDoc file;
    if (!Open(path, file)) return false;
    const WXmlNode config = file.GetRootNode().GetNode(kContent);
    if (!config.IsValid()) return false;
    TmsXml::MoveContent(doc, config);
    return true;
}

bool WorkspaceFile::SaveUIConfigFromXML(const WXmlDoc& doc) const try {
    const WXmlNode content = doc.GetRootNode();
    if (!content.IsValid() || content.GetName() != kContent) return false;
    // Held from reading to saving: otherwise a change that another program saves in between would
    // be lost.
    const Lock lock(*this);
    WXmlDoc file;
    // Nothing is written if the file already has these changes and the rest of it is valid.
    // HasChanges must run before the text is moved.
    if (std::string text = ReadText(path);
        HasChanges(text, doc) && OpenWithoutChanges(path, std::move(text), file))
        return true;
    // Throws for a damaged file, which leads to the handler below; only a missing file gets a new
    // document.
    if (!Open(path, file)) {
        file.LoadFromNode(file.CreateNode(L"workspace"));
        file.GetRootNode().Attribute(L"@format").SetInt(kFormat);
        file.GetRootNode().Attribute(L"@name").SetString(name);
    }
    const WXmlNode root = file.GetRootNode();
    const WXmlNode former = root.GetNode(kContent);
    if (former.IsValid()) {
        // The former element marks the place for the new one, so it is removed only afterwards. A
        // clone is grafted, because `content` belongs to `doc`.
        root.Graft(content.Clone(true), former);
        former.Prune();
    } else {
        root.Graft(content.Clone(true));
    }
    if (!file.Save(path)) throw Str(L"The workspace cannot be saved: " + path);
    return true;
} catch (const Str& reason) {  // a damaged file is not overwritten, nor one that another program has locked
    OutputDebugStringW((reason + L"\n").c_str());
    return false;
}

// Hiding a folder keeps its add-on from being loaded.
bool AddOns::ShouldLoadAddOn(const Str& folder, const void*) { return !SystemIO::File::IsHidden(folder); }
