#include "platform/utils/workspace.h"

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
    const DWORD result = mutex ? WaitForSingleObject(mutex, patience) : WAIT_OBJECT_0;
    if (result == WAIT_OBJECT_0) return;
    CloseHandle(std::exchange(mutex, nullptr));
    throw Str(result == WAIT_TIMEOUT ? L"Another program does not let go of the workspace: "
                                     : L"No workspace can be saved in ") +
        folder;
}
WorkspaceFile::Lock::~Lock() {
    if (!mutex) return;
    ReleaseMutex(mutex);
    CloseHandle(mutex);
}

WorkspaceFile::WorkspaceFile(const Str& path) : name(SystemIO::Path::GetFileName(path)), path(path) {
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
    if (!file.Save(path)) throw Str(L"The workspace cannot be saved: " + path);
    return true;
} catch (const Str& reason) {  // a damaged file is not written over, nor one whose lock another program keeps
    OutputDebugStringW((reason + L"\n").c_str());
    return false;
}

bool AddOns::ShouldLoadAddOn(const Str& folder, const void*) { return !SystemIO::File::IsHidden(folder); }
