#include "platform/utils/workspace.h"

#include <sys/stat.h>

#include <limits>

#include "platform/kernel/files.h"
#include "platform/kernel/process.h"
#include "platform/utils/files.h"
#include "platform/xml.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr uint64_t kLargestFile = 64 * 1024 * 1024;
constexpr int kFormat = 1;
constexpr wchar_t kContent[] = L"uiConfig";

// False: there is no file. Throws when there is one that cannot be read.
bool Open(const Str& path, WXmlDoc& doc) {
    if (!SystemIO::File::Exists(path)) return false;
    const auto fail = [&] { throw Str(L"The workspace file cannot be read: " + path); };
    if (SystemIO::File::GetSize(path) > kLargestFile || !doc.Load(path)) fail();
    const WXmlNode root = doc.GetRootNode();
    if (root.GetName() != L"workspace" ||
        root.Attribute(L"@format").GetInt(std::numeric_limits<int>::max()) > kFormat)
        fail();
    return true;
}

}  // namespace

WorkspaceFile::Lock::Lock(const WorkspaceFile& file) {
    const Str folder = SystemIO::Path::GetFolderName(file.path);
    TmsKernel::CreateFolders(folder.AsView());
    mutex = TmsKernel::CreateFileMutex(SystemIO::Path::Combine(folder, L"workspace.lock").c_str());
    constexpr DWORD patience = 60000;
    if (!mutex || WaitForSingleObject(mutex, patience) == WAIT_OBJECT_0) return;
    CloseHandle(std::exchange(mutex, nullptr));
    throw Str(L"Another program does not let go of the workspace: " + folder);
}
WorkspaceFile::Lock::~Lock() {
    if (!mutex) return;
    ReleaseMutex(mutex);
    CloseHandle(mutex);
}

namespace {

// What a file says of itself. Menus and every save ask for it, and mostly nobody has written it since.
struct Header {
    std::tuple<ino_t, off_t, time_t, long> state;
    Str name;
    std::vector<Str> basedOn;
};

Header ReadHeader(const Str& path) {
    Header header;
    struct stat status;
    if (stat(TmsKernel::NativePath(path.AsView()).c_str(), &status) != 0) return header;
    header.state = {status.st_ino, status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};

    static auto& known = *new std::map<Str, Header>;
    static auto& lock = *new std::mutex;
    const std::lock_guard guard(lock);
    if (const auto found = known.find(path); found != known.end() && found->second.state == header.state)
        return found->second;
    try {
        WXmlDoc doc;
        if (!Open(path, doc)) return header;
        header.name = doc.GetRootNode().Attribute(L"@name").GetString();
        for (const WXmlNode& base : doc.GetRootNode().GetNodes(L"basedOn"))
            header.basedOn.push_back(base.Attribute(L"@name").GetString());
    } catch (const Str&) {  // whoever reads its content is told
    }
    return known[path] = header;
}

}  // namespace

WorkspaceFile::WorkspaceFile(const Str& path) : path(path) {
    Header header = ReadHeader(path);
    basedOn = std::move(header.basedOn);
    name = header.name;
    if (!name.IsEmpty()) return;
    name = SystemIO::Path::GetFileName(path);
    if (const int dot = name.ReverseFind(L'.'); dot > 0) name = name.Left(dot);
}

bool WorkspaceFile::LoadFile(WXmlDoc& doc) const { return Open(path, doc); }

bool WorkspaceFile::LoadUIConfigIntoXML(WXmlDoc& doc) const {
    WXmlDoc file;
    if (!Open(path, file)) return false;
    const WXmlNode config = file.GetRootNode().GetNode(kContent);
    return config.IsValid() && doc.LoadFromNode(config);
}

bool WorkspaceFile::SaveUIConfigFromXML(const WXmlDoc& doc) const try {
    const WXmlNode content = doc.GetRootNode();
    if (!content.IsValid() || content.GetName() != kContent) return false;
    const Lock lock(*this);
    WXmlDoc file;
    if (!Open(path, file)) {
        file.LoadFromNode(file.CreateNode(L"workspace"));
        file.GetRootNode().Attribute(L"@format").SetInt(kFormat);
        file.GetRootNode().Attribute(L"@name").SetString(name);
    }
    const WXmlNode root = file.GetRootNode();
    const WXmlNode former = root.GetNode(kContent);
    if (former.IsValid()) {
        root.Graft(content.Clone(true), former);
        former.Prune();
    } else {
        root.Graft(content.Clone(true));
    }
    return file.Save(path);
} catch (const Str& reason) {  // a damaged file is not written over, nor one whose lock another program keeps
    OutputDebugStringW((reason + L"\n").c_str());
    return false;
}

bool AddOns::ShouldLoadAddOn(const Str& folder, const void*) { return !SystemIO::File::IsHidden(folder); }
