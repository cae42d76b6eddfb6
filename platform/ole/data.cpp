/*
 * Stores data as one memory block per format and reads it back through a counted IDataObject
 * reference. A reader holds one reference and forwards its queries, so without an object it
 * reports no formats and null data. The source owns its cached blocks until they are replaced or
 * emptied.
 */
#include "platform/ole/data.h"

#include "platform/ole/memory.h"

#include <algorithm>
#include <utility>

// Readers

void COleDataObject::Attach(IDataObject* data, BOOL addReference) {
    // Comes before Release, so that attaching the object already held cannot delete it in between.
    if (data && addReference) data->AddRef();
    Release();
    m_lpDataObject = data;
}

BOOL COleDataObject::AttachClipboard() {
    IDataObject* data = nullptr;
    if (FAILED(OleGetClipboard(&data))) return FALSE;
    // FALSE, because the reader takes over the reference that OleGetClipboard returned.
    Attach(data, FALSE);
    return TRUE;
}

void COleDataObject::Release() {
    if (IDataObject* const data = std::exchange(m_lpDataObject, nullptr)) data->Release();
}

std::vector<UINT> COleDataObject::GetFormats() const {
    return m_lpDataObject ? m_lpDataObject->GetFormats() : std::vector<UINT>();
}

BOOL COleDataObject::IsDataAvailable(CLIPFORMAT format) const {
    const std::vector<UINT> formats = GetFormats();
    return std::ranges::find(formats, UINT{format}) != formats.end();
}

HGLOBAL COleDataObject::GetGlobalData(CLIPFORMAT format) const {
    return m_lpDataObject ? m_lpDataObject->GetGlobalData(format) : nullptr;
}

// Sources

COleDataSource::~COleDataSource() { Empty(); }

void COleDataSource::Empty() {
    for (const Entry& entry : std::exchange(entries, {})) GlobalFree(entry.block);
}

void COleDataSource::CacheGlobalData(CLIPFORMAT format, HGLOBAL block) {
    const auto same = std::ranges::find(entries, UINT{format}, &Entry::format);
    // Keeps one entry per format: caching format 13 twice frees the first block and leaves the
    // second.
    if (same == entries.end())
        entries.push_back({format, block});
    else
        GlobalFree(std::exchange(same->block, block));
}

HRESULT COleDataSource::QueryInterface(const GUID& iid, void** result) {
    *result = iid == IID_IUnknown || iid == IID_IDataObject ? static_cast<IDataObject*>(this) : nullptr;
    if (!*result) return E_NOINTERFACE;
    AddRef();
    return S_OK;
}

ULONG COleDataSource::AddRef() { return ++references; }

ULONG COleDataSource::Release() {
    // The count starts at 1 for the creator, so after one AddRef the second Release deletes the
    // object.
    const ULONG left = --references;
    if (!left) delete this;
    return left;
}

std::vector<UINT> COleDataSource::GetFormats() {
    std::vector<UINT> formats;
    for (const Entry& entry : entries) formats.push_back(entry.format);
    return formats;
}

HGLOBAL COleDataSource::GetGlobalData(UINT format) {
    const auto entry = std::ranges::find(entries, format, &Entry::format);
    // The caller frees the copy, while the cached block stays valid for further reads.
    return entry == entries.end() ? nullptr : TmsOle::CopyBlock(entry->block);
}
