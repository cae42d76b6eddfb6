/*
 * Implements class lookup by name, the in-memory file and the untyped collections. FromName
 * searches the lists that the module states keep, under their lock, while the other types here
 * work only on their own members and lock nothing. The collections store plain pointers and never
 * delete what these point to.
 */
#include "platform/mfc/object.h"

#include <algorithm>

const CRuntimeClass CObject::classCObject = {"CObject", sizeof(CObject), 0xFFFF, nullptr, nullptr};

const CRuntimeClass* CObject::GetRuntimeClass() const { return &classCObject; }

// The state's own classes come before those of its libraries, and libraries are tried from the
// front, so the first match hides later classes of the same name.
const CRuntimeClass* CRuntimeClass::FromName(std::string_view name) {
    const std::lock_guard lock(AfxGlobalLock());
    const AFX_MODULE_STATE* state = AfxGetModuleState();
    const auto find = [&](const std::vector<const CRuntimeClass*>& list) -> const CRuntimeClass* {
        for (const CRuntimeClass* cls : list)
            if (name == cls->m_lpszClassName) return cls;
        return nullptr;
    };
    if (const CRuntimeClass* cls = find(state->m_classList)) return cls;
    for (const CDynLinkLibrary* library : state->m_libraryList)
        if (const CRuntimeClass* cls = find(library->m_classList)) return cls;
    return nullptr;
}

void AfxThrowMemoryException() { throw CMemoryException(); }
void AfxThrowArchiveException(CArchiveException::Cause cause) { throw CArchiveException(cause); }

UINT CMemFile::Read(void* buffer, UINT count) {
    const std::span<const BYTE> bytes = Bytes();
    // Seek can put the position beyond the end. Without this test the subtraction below would wrap
    // around to a huge count. Example: with 10 bytes and position 8, a read of 4 returns 2, and
    // the next one returns 0.
    if (position >= bytes.size()) return 0;
    const UINT taken = static_cast<UINT>(std::min<ULONGLONG>(count, bytes.size() - position));
    if (taken) std::memcpy(buffer, bytes.data() + position, taken);
    position += taken;
    return taken;
}

void CMemFile::Write(const void* buffer, UINT count) {
    if (!count) return;
    const ULONGLONG end = position + count;
    if (attached.data()) {
        // The attached buffer cannot grow. The test precedes the copy, so a write that does not
        // fit changes neither the bytes nor the position.
        if (end > attached.size()) AfxThrowArchiveException(CArchiveException::endOfFile);
        std::memcpy(attached.data() + position, buffer, count);
    } else {
        // Writing beyond the end fills the gap with zeros: 2 bytes at position 6 of a 4-byte file
        // give 8 bytes, of which bytes 4 and 5 are zero.
        if (end > own.size()) own.resize(end);
        std::memcpy(own.data() + position, buffer, count);
    }
    position = end;
}

const CRuntimeClass* CObArray::GetRuntimeClass() const {
    static const CRuntimeClass classCObArray = {"CObArray", sizeof(CObArray), 0xFFFF, nullptr,
                                                &CObject::classCObject};
    return &classCObArray;
}

void CObArray::InsertAt(int index, CObject* item, int count) {
    const size_t at = static_cast<size_t>(index);
    // Example: inserting one item at index 4 of a 2-item array first extends it to 4 items, and
    // the result has 5.
    if (at > items.size()) items.resize(at);
    items.insert(items.begin() + index, static_cast<size_t>(count), item);
}

void CObArray::RemoveAt(int index, int count) {
    // A count that reaches too far is cut off: with 5 items, index 3 and count 4 remove items 3
    // and 4. An index outside the array removes nothing.
    const int last = std::min(index + count, GetSize());
    if (index >= 0 && index < last) items.erase(items.begin() + index, items.begin() + last);
}

// Leaves `value` untouched if the key is missing and, unlike operator[], adds no entry.
BOOL CMapStringToPtr::Lookup(const wchar_t* key, void*& value) const {
    const auto it = items.find(key);
    if (it == items.end()) return FALSE;
    value = it->second;
    return TRUE;
}
