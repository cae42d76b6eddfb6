#pragma once
// Objects with run-time class information, archives of them, their collections, and module states.

#include "platform/kernel/types.h"

#include <cstddef>
#include <cstring>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class CArchive;
class CObject;

// Run-time information about a class. A class without a CRuntimeClass of its own uses that of its base class.
// `AfxClassInit` registers a class in the current module, so that archives find the class by its name.
struct CRuntimeClass {
    const char* m_lpszClassName;
    int m_nObjectSize;
    UINT m_wSchema;                     // 0xFFFF: its objects cannot be archived
    CObject* (*m_pfnCreateObject)();    // null: CreateObject returns null
    const CRuntimeClass* m_pBaseClass;  // null for CObject

    CObject* CreateObject() const { return m_pfnCreateObject ? m_pfnCreateObject() : nullptr; }
    bool IsDerivedFrom(const CRuntimeClass* base) const {
        const CRuntimeClass* cls = this;
        while (cls && cls != base) cls = cls->m_pBaseClass;
        return cls != nullptr;
    }
    // Looks in the current module state and its libraries.
    static const CRuntimeClass* FromName(std::string_view name);
};

class CObject {
public:
    static const CRuntimeClass classCObject;

    CObject() = default;
    CObject(const CObject&) = delete;
    CObject& operator=(const CObject&) = delete;

    virtual const CRuntimeClass* GetRuntimeClass() const;
    virtual ~CObject() = default;
    virtual void Serialize(CArchive&) {}

    bool IsKindOf(const CRuntimeClass* base) const { return GetRuntimeClass()->IsDerivedFrom(base); }
};

// The base of the exceptions below. The framework also throws others, which do not derive from it.
class CException : public CObject {};
class CMemoryException : public CException {};
class CArchiveException : public CException {
public:
    enum Cause { none, genericException, readOnly, endOfFile, writeOnly, badIndex, badClass, badSchema };
    explicit CArchiveException(Cause cause) : m_cause(cause) {}
    CArchiveException(const CArchiveException& other) : CException(), m_cause(other.m_cause) {}
    const Cause m_cause;
};
[[noreturn]] void AfxThrowMemoryException();
[[noreturn]] void AfxThrowArchiveException(CArchiveException::Cause cause);

// A file in memory: either in the caller's buffer, or in one of its own that grows.
class CMemFile {
public:
    CMemFile() = default;
    CMemFile(BYTE* buffer, UINT size) : attached(buffer, size) {}

    UINT Read(void* buffer, UINT count);  // returns the number of bytes read: fewer at the end
    void Write(const void* buffer, UINT count);
    ULONGLONG GetLength() const { return Bytes().size(); }
    ULONGLONG GetPosition() const { return position; }
    void Seek(ULONGLONG newPosition) { position = newPosition; }
    std::span<const BYTE> Bytes() const { return attached.data() ? std::span<const BYTE>(attached) : own; }

private:
    std::span<BYTE> attached;
    std::vector<BYTE> own;
    ULONGLONG position = 0;
};

// Reads or writes values in the machine's byte order, and objects with their class. The file must outlive the
// archive.
class CArchive {
public:
    enum Mode { store = 0, load = 1 };
    CArchive(CMemFile* file, UINT mode, int bufferSize = 4096, void* buffer = nullptr);
    ~CArchive();
    CArchive(const CArchive&) = delete;
    CArchive& operator=(const CArchive&) = delete;

    bool IsLoading() const { return loading; }
    bool IsStoring() const { return !loading; }
    UINT Read(void* buffer, UINT count);  // returns the number of bytes read: fewer at the end
    void Write(const void* buffer, UINT count);
    void Flush();
    void Close();

    // Returns null if null was written. An object that was written several times is returned several times:
    // delete it only once. Throws a CArchiveException if the archived class is unknown, of another schema, or
    // not derived from `requested`, or if the archive is found to be damaged.
    CObject* ReadObject(const CRuntimeClass* requested);
    void WriteObject(const CObject* object);

    template <class T>
    requires std::is_arithmetic_v<T> || std::is_enum_v<T> CArchive& operator>>(T& value) {
        if (Read(&value, sizeof value) != sizeof value)
            AfxThrowArchiveException(CArchiveException::endOfFile);
        return *this;
    }
    template <class T>
    requires std::is_arithmetic_v<T> || std::is_enum_v<T> CArchive& operator<<(T value) {
        Write(&value, sizeof value);
        return *this;
    }
    template <class T>
    requires std::is_base_of_v<CObject, T> CArchive& operator<<(const T* object) {
        WriteObject(object);
        return *this;
    }

private:
    const CRuntimeClass* ReadClass(const CRuntimeClass* requested, DWORD& objectIndex);
    void WriteClass(const CRuntimeClass* cls);

    CMemFile* file;
    bool loading;
    std::vector<BYTE> buffer;
    size_t used = 0, filled = 0;  // positions in `buffer`
    UINT objectSchema = 0xFFFF;
    struct Loaded {
        const CRuntimeClass* cls = nullptr;  // null if this entry is an object instead of a class
        CObject* object = nullptr;           // the object, or null for a class
    };
    std::vector<Loaded> loaded;                     // index: number in the archive; 0 stands for null
    std::unordered_map<const void*, DWORD> stored;  // numbers of classes and objects in the archive
};

// An array of pointers to objects that it does not own.
class CObArray : public CObject {
public:
    const CRuntimeClass* GetRuntimeClass() const override;

    int GetSize() const { return static_cast<int>(items.size()); }
    int GetCount() const { return GetSize(); }
    bool IsEmpty() const { return items.empty(); }
    int GetUpperBound() const { return GetSize() - 1; }
    void SetSize(int size, int = -1) { items.resize(static_cast<size_t>(size > 0 ? size : 0)); }
    CObject* GetAt(int index) const { return items.at(static_cast<size_t>(index)); }
    void SetAt(int index, CObject* item) { items.at(static_cast<size_t>(index)) = item; }
    int Add(CObject* item) { return items.push_back(item), GetUpperBound(); }
    // If the index is beyond the end, the gap is filled with nulls.
    void InsertAt(int index, CObject* item, int count = 1);
    void RemoveAt(int index, int count = 1);
    void RemoveAll() { items.clear(); }

private:
    std::vector<CObject*> items;
};

// Adds the type of the elements to an untyped array of pointers.
template <class Base, class T>
class CTypedPtrArray : public Base {
public:
    T GetAt(int index) const { return static_cast<T>(Base::GetAt(index)); }
    T operator[](int index) const { return GetAt(index); }
    void SetAt(int index, T item) { Base::SetAt(index, item); }
    int Add(T item) { return Base::Add(item); }
    void InsertAt(int index, T item, int count = 1) { Base::InsertAt(index, item, count); }
};

class CMapStringToPtr : public CObject {
public:
    explicit CMapStringToPtr(int blockSize = 10) { items.reserve(static_cast<size_t>(blockSize)); }

    int GetCount() const { return static_cast<int>(items.size()); }
    bool IsEmpty() const { return items.empty(); }
    BOOL Lookup(const wchar_t* key, void*& value) const;
    void SetAt(const wchar_t* key, void* value) { items[key] = value; }
    void*& operator[](const wchar_t* key) { return items[key]; }
    void RemoveAll() { items.clear(); }

private:
    std::unordered_map<std::wstring, void*> items;
};

// Modules. Each thread uses the state of one module, in which resources and classes are looked up.

struct AFX_EXTENSION_MODULE {
    bool bInitialized = false;
    HMODULE hModule = nullptr;
    HMODULE hResource = nullptr;
    std::vector<const CRuntimeClass*> m_classList;
};

// A library in which a module looks up classes and resources. Create it with `new`: it adds itself to the
// current module state, which then owns it.
class CDynLinkLibrary : public CObject {
public:
    explicit CDynLinkLibrary(AFX_EXTENSION_MODULE& record, bool system = false);
    CDynLinkLibrary(HINSTANCE instance, HINSTANCE resources);
    ~CDynLinkLibrary() override;

    HMODULE m_hModule;
    HMODULE m_hResource;
    bool m_bSystem = false;
    std::vector<const CRuntimeClass*> m_classList;

private:
    class AFX_MODULE_STATE* owner;
};

class AFX_MODULE_STATE {
public:
    explicit AFX_MODULE_STATE(HINSTANCE instance = nullptr);
    ~AFX_MODULE_STATE();
    AFX_MODULE_STATE(const AFX_MODULE_STATE&) = delete;
    AFX_MODULE_STATE& operator=(const AFX_MODULE_STATE&) = delete;

    HINSTANCE m_hCurrentInstanceHandle = nullptr;
    HINSTANCE m_hCurrentResourceHandle = nullptr;
    // Lock AfxGlobalLock() to use these two lists.
    std::vector<const CRuntimeClass*> m_classList;
    std::vector<CDynLinkLibrary*> m_libraryList;
};

std::recursive_mutex& AfxGlobalLock();
AFX_MODULE_STATE* AfxGetModuleState();  // the state of this thread, or else that of the application
AFX_MODULE_STATE* AfxGetAppModuleState();
// Returns the former state. `newState` null: the thread uses the application's state again.
AFX_MODULE_STATE* AfxSetModuleState(AFX_MODULE_STATE* newState);

// Switches the thread to a module state until this object is destroyed.
class AFX_MAINTAIN_STATE2 {
public:
    explicit AFX_MAINTAIN_STATE2(AFX_MODULE_STATE* state) : previous(AfxSetModuleState(state)) {}
    ~AFX_MAINTAIN_STATE2() { AfxSetModuleState(previous); }
    AFX_MAINTAIN_STATE2(const AFX_MAINTAIN_STATE2&) = delete;
    AFX_MAINTAIN_STATE2& operator=(const AFX_MAINTAIN_STATE2&) = delete;

private:
    AFX_MODULE_STATE* previous;
};

void AfxClassInit(const CRuntimeClass* newClass);
// Fills `record` with the handle of an extension module and with the module's classes. These are all classes
// of the current module state that do not belong to another extension module yet.
BOOL AfxInitExtensionModule(AFX_EXTENSION_MODULE& record, HMODULE module);
// Removes the libraries and classes of the record's module from all module states.
void AfxTermExtensionModule(AFX_EXTENSION_MODULE& record);
HINSTANCE AfxGetInstanceHandle();
// Looks for a resource handle in the current module state, then in its libraries. Returns the first handle
// found, or null. `name` and `type` are ignored, because every resource can be loaded with any handle.
HINSTANCE AfxFindResourceHandle(const wchar_t* name, const wchar_t* type);
