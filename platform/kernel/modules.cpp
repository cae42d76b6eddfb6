#include "platform/kernel/modules.h"

#include "platform/kernel/files.h"
#include "platform/kernel/text.h"

#include <dlfcn.h>
#include <link.h>
#include <unistd.h>

#include <algorithm>
#include <cstddef>
#include <cstdio>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

// One module: the program, something registered inside it, or a shared library.
struct HINSTANCE__ {
    std::wstring key;  // the result of KeyOf
    std::wstring path;
    std::map<std::string, FARPROC, std::less<>> entries;
    TmsKernel::ModuleEntryFunction entry = nullptr;
    void* library = nullptr;
    int loads = 0;
    bool isRegistered = false;
};

namespace {

struct Modules {
    std::recursive_mutex mutex;   // recursive, because entry functions load further modules
    std::deque<HINSTANCE__> all;  // never shrinks, so that an old handle never names a new module
    HINSTANCE__ program;
};

Modules& GetModules() {
    static Modules& modules = *new Modules;
    return modules;
}

// "C:\Folder\Name.DLL" and "name" are the same module.
std::wstring KeyOf(std::wstring_view name) {
    const size_t separator = TmsKernel::FindLastSeparator(name);
    if (separator != std::wstring_view::npos) name.remove_prefix(separator + 1);
    std::wstring key(name);
    for (wchar_t& c : key) c = TmsKernel::FoldCase(c);
    if (key.ends_with(L".dll")) key.resize(key.size() - 4);
    return key;
}

bool IsLoaded(const HINSTANCE__& module) {
    return module.loads > 0 || (module.isRegistered && !module.entry);
}

HMODULE Find(Modules& modules, const std::wstring& key) {
    const auto isWanted = [&](const HINSTANCE__& module) {
        return module.key == key && (module.isRegistered || module.loads > 0);
    };
    const auto found = std::find_if(modules.all.rbegin(), modules.all.rend(), isWanted);
    return found == modules.all.rend() ? nullptr : &*found;
}

bool Attach(HMODULE module) { return !module->entry || module->entry(module, DLL_PROCESS_ATTACH, nullptr); }

// Returns a function that `library` itself exports. `dlsym` alone also searches the libraries that `library`
// depends on: for an add-on without an entry function, it would find the framework's entry function.
void* FindExport(void* library, const char* name) {
    void* const address = dlsym(library, name);
    Dl_info info;
    link_map *asked = nullptr, *found = nullptr;
    const bool isOwn = address && dlinfo(library, RTLD_DI_LINKMAP, &asked) == 0 &&
                       dladdr1(address, &info, reinterpret_cast<void**>(&found), RTLD_DL_LINKMAP) != 0 &&
                       asked == found;
    return isOwn ? address : nullptr;
}

// Opens a library in the folder that the name contains, else beside the program. Null: there is none that can
// be loaded.
HMODULE OpenLibrary(Modules& modules, std::wstring_view name) {
    const size_t separator = TmsKernel::FindLastSeparator(name);
    const bool hasFolder = separator != std::wstring_view::npos;
    const std::wstring folder =
        hasFolder ? std::wstring(name.substr(0, separator + 1)) : TmsKernel::GetProgramFolder();
    std::wstring file(hasFolder ? name.substr(separator + 1) : name);
    if (TmsKernel::CompareNoCase(KeyOf(file) + L".dll", file) == 0) file.resize(file.size() - 4);

    for (const std::wstring& candidate :
         {folder + file + L".so", folder + L"lib" + file + L".so", folder + file}) {
        const std::optional<TmsKernel::FileInfo> info = TmsKernel::GetFileInfo(candidate);
        if (!info || info->isFolder) continue;
        void* const library = dlopen(TmsKernel::NativePath(candidate).c_str(), RTLD_NOW | RTLD_LOCAL);
        if (!library) continue;
        HINSTANCE__& module = modules.all.emplace_back();
        module.key = KeyOf(name);
        module.path = candidate;
        module.library = library;
        module.entry = reinterpret_cast<TmsKernel::ModuleEntryFunction>(FindExport(library, "DllMain"));
        return &module;
    }
    return nullptr;
}

// Returns the folder "tamso" in one of the folders where the loader searches libraries. Empty: there is none.
// Only used if this library is linked statically into the program. Otherwise "tamso" is beside the library.
std::wstring FindLibraryFolder() {
    void* const program = dlopen(nullptr, RTLD_NOW);
    Dl_serinfo size;
    if (!program || dlinfo(program, RTLD_DI_SERINFOSIZE, &size) != 0) return {};
    const auto memory = std::make_unique<std::byte[]>(size.dls_size);
    auto* const searched = new (memory.get()) Dl_serinfo(size);
    if (dlinfo(program, RTLD_DI_SERINFO, searched) != 0) return {};
    for (unsigned i = 0; i < searched->dls_cnt; ++i) {
        const std::string folder = std::string(searched->dls_serpath[i].dls_name) + "/tamso/";
        if (access(folder.c_str(), R_OK) == 0) return TmsKernel::FromUtf8(folder);
    }
    return {};
}

void CloseLibrary(HMODULE module) {
    if (module->library) dlclose(std::exchange(module->library, nullptr));
}

}  // namespace

HMODULE GetModuleHandleW(const wchar_t* name) {
    Modules& modules = GetModules();
    if (!name) return &modules.program;
    const std::lock_guard lock(modules.mutex);
    const HMODULE module = Find(modules, KeyOf(name));
    return module && IsLoaded(*module) ? module : nullptr;
}

HMODULE LoadLibraryW(const wchar_t* name) {
    if (!name || !*name) return nullptr;
    Modules& modules = GetModules();
    const std::lock_guard lock(modules.mutex);
    HMODULE module = Find(modules, KeyOf(name));
    if (!module) module = OpenLibrary(modules, name);
    if (!module) return nullptr;
    if (module->loads++ > 0 || Attach(module)) return module;
    module->loads = 0;
    CloseLibrary(module);
    return nullptr;
}

FARPROC GetProcAddress(HMODULE module, const char* name) {
    if (!name) return nullptr;
    Modules& modules = GetModules();
    const std::lock_guard lock(modules.mutex);
    if (!module || module == &modules.program) return reinterpret_cast<FARPROC>(dlsym(RTLD_DEFAULT, name));
    if (module->library) return reinterpret_cast<FARPROC>(FindExport(module->library, name));
    const auto found = module->entries.find(name);
    return found == module->entries.end() ? nullptr : found->second;
}

BOOL FreeLibrary(HMODULE module) {
    Modules& modules = GetModules();
    const std::lock_guard lock(modules.mutex);
    if (!module || module == &modules.program || module->loads == 0) return FALSE;
    if (module->loads == 1 && module->entry) module->entry(module, DLL_PROCESS_DETACH, nullptr);
    if (--module->loads == 0) CloseLibrary(module);
    return TRUE;
}

DWORD GetModuleFileNameW(HMODULE module, wchar_t* buffer, DWORD size) {
    if (!buffer || size == 0) return 0;
    std::wstring path = module ? module->path : std::wstring();
    if (path.empty()) {
        char program[4096];
        const ssize_t length = readlink("/proc/self/exe", program, sizeof program);
        path = TmsKernel::FromUtf8({program, static_cast<size_t>(std::max<ssize_t>(length, 0))});
    }
    const size_t copied = std::min<size_t>(path.size(), size - 1);
    std::copy_n(path.data(), copied, buffer);
    buffer[copied] = 0;
    return static_cast<DWORD>(path.size() < size ? copied : size);
}

namespace TmsKernel {

HMODULE RegisterModule(const wchar_t* name, std::initializer_list<std::pair<const char*, FARPROC>> entries,
                       ModuleEntryFunction entry) {
    UnregisterModule(name);
    Modules& modules = GetModules();
    const std::lock_guard lock(modules.mutex);
    HINSTANCE__& module = modules.all.emplace_back();
    module.key = KeyOf(name);
    module.entries.insert(entries.begin(), entries.end());
    module.entry = entry;
    module.isRegistered = true;
    return &module;
}

void UnregisterModule(const wchar_t* name) {
    Modules& modules = GetModules();
    const std::lock_guard lock(modules.mutex);
    const std::wstring key = KeyOf(name);
    for (HINSTANCE__& module : modules.all) {
        if (!module.isRegistered || module.key != key) continue;
        module.isRegistered = false;
        module.loads = 0;
        module.entries.clear();
    }
}

std::wstring GetLibraryFolder() {
    dl_find_object library;  // faster than `dladdr`, which also looks for the function's name
    if (_dl_find_object(reinterpret_cast<void*>(&GetLibraryFolder), &library) != 0) return {};
    const std::wstring file = FromUtf8(library.dlfo_link_map->l_name);
    if (file.empty()) return FindLibraryFolder();
    return file.substr(0, FindLastSeparator(file) + 1) + L"tamso/";
}

// Opens the library by its full path, because in a build with a sanitizer, `dlopen` searches the wrong
// folders for a bare file name. RTLD_LAZY saves time: a function that this library needs from another one is
// looked up only when it is called.
void* LoadPart(const char* file, const char* function) {
    void* const library = dlopen((ToUtf8(GetLibraryFolder()) + file).c_str(), RTLD_LAZY);
    void* const address = library ? dlsym(library, function) : nullptr;
    if (!address) std::fprintf(stderr, "%s\n", dlerror());
    return address;
}

bool HasPart(const char* file) { return access((ToUtf8(GetLibraryFolder()) + file).c_str(), R_OK) == 0; }

}  // namespace TmsKernel
