// CArchive stores each object as its class, followed by the object's contents. Before the first object of a
// class, the class is written as 0xFFFF, the schema, the length of the class name and the name. Before
// further objects of this class, only the number of the class is written, with the highest bit set. An object
// that is stored again is written only as its number.
//
// Classes and objects are numbered together from 1; the number 0 stands for a null object. Numbers from
// 0x7FFF on are written as 0x7FFF, followed by the number in 32 bits.

#include "platform/mfc/object.h"

namespace {

constexpr WORD NullTag = 0;
constexpr WORD NewClassTag = 0xFFFF;
constexpr WORD ClassBit = 0x8000;
constexpr DWORD LongClassBit = 0x80000000;
constexpr WORD LongTag = 0x7FFF;
constexpr WORD LongestName = 64;
// Once an archive has this many classes and objects, counted together, reading a further class fails.
constexpr size_t MostObjects = 0x3FFFFFFE;

}  // namespace

CArchive::CArchive(CMemFile* file, UINT mode, int bufferSize, void*)
    : file(file), loading(mode & load), buffer(static_cast<size_t>(std::max(bufferSize, 128))) {
    loaded.emplace_back();
}

CArchive::~CArchive() { Close(); }

void CArchive::Close() {
    if (file && !loading) Flush();
    file = nullptr;
}

void CArchive::Flush() {
    if (loading || !used) return;
    const UINT count = static_cast<UINT>(used);
    used = 0;
    file->Write(buffer.data(), count);
}

UINT CArchive::Read(void* target, UINT count) {
    if (!loading || !file) AfxThrowArchiveException(CArchiveException::writeOnly);
    BYTE* to = static_cast<BYTE*>(target);
    UINT done = 0;
    while (done < count) {
        if (used == filled) {
            if (count - done >= buffer.size()) return done + file->Read(to + done, count - done);
            used = 0;
            filled = file->Read(buffer.data(), static_cast<UINT>(buffer.size()));
            if (!filled) break;
        }
        const UINT step = static_cast<UINT>(std::min<size_t>(count - done, filled - used));
        std::memcpy(to + done, buffer.data() + used, step);
        used += step;
        done += step;
    }
    return done;
}

void CArchive::Write(const void* source, UINT count) {
    if (loading || !file) AfxThrowArchiveException(CArchiveException::readOnly);
    if (used + count > buffer.size()) Flush();
    if (count > buffer.size()) return file->Write(source, count);
    if (count) std::memcpy(buffer.data() + used, source, count);
    used += count;
}

// Returns null if the archive contains the number of an object instead of a class. `index` is then this
// number; 0: a null object.
const CRuntimeClass* CArchive::ReadClass(const CRuntimeClass* requested, DWORD& index) {
    WORD tag = 0;
    *this >> tag;
    if (tag == NewClassTag) {
        WORD schema = 0, length = 0;
        *this >> schema >> length;
        char name[LongestName] = {};
        if (length >= LongestName) AfxThrowArchiveException(CArchiveException::badClass);
        if (Read(name, length) != length) AfxThrowArchiveException(CArchiveException::endOfFile);
        const CRuntimeClass* cls = CRuntimeClass::FromName(name);
        if (!cls) AfxThrowArchiveException(CArchiveException::badClass);
        if ((cls->m_wSchema & 0xFFFF) != schema) AfxThrowArchiveException(CArchiveException::badSchema);
        if (loaded.size() > MostObjects) AfxThrowArchiveException(CArchiveException::badIndex);
        loaded.push_back({cls, nullptr});
        objectSchema = schema;
        index = 0;
        if (requested && !cls->IsDerivedFrom(requested))
            AfxThrowArchiveException(CArchiveException::badClass);
        return cls;
    }

    DWORD number = 0;
    bool isClass = false;
    if (tag == LongTag) {
        *this >> number;
        isClass = number & LongClassBit;
        number &= ~LongClassBit;
    } else {
        isClass = tag & ClassBit;
        number = tag & ~static_cast<DWORD>(ClassBit);
    }
    if (!isClass) {
        index = number;
        return nullptr;
    }
    if (number == 0 || number >= loaded.size() || !loaded[number].cls || loaded[number].object)
        AfxThrowArchiveException(CArchiveException::badIndex);
    const CRuntimeClass* cls = loaded[number].cls;
    if (requested && !cls->IsDerivedFrom(requested)) AfxThrowArchiveException(CArchiveException::badClass);
    objectSchema = cls->m_wSchema & 0xFFFF;
    index = 0;
    return cls;
}

CObject* CArchive::ReadObject(const CRuntimeClass* requested) {
    DWORD index = 0;
    const CRuntimeClass* cls = ReadClass(requested, index);
    if (!cls) {
        if (!index) return nullptr;
        if (index >= loaded.size() || !loaded[index].object)
            AfxThrowArchiveException(CArchiveException::badIndex);
        CObject* known = loaded[index].object;
        if (requested && !known->IsKindOf(requested)) AfxThrowArchiveException(CArchiveException::badClass);
        return known;
    }

    std::unique_ptr<CObject> object(cls->CreateObject());
    if (!object) AfxThrowArchiveException(CArchiveException::badClass);
    // The object is added before its contents are read, because they may refer to it.
    loaded.push_back({nullptr, object.get()});
    const UINT outerSchema = objectSchema;
    object->Serialize(*this);
    objectSchema = outerSchema;
    return object.release();
}

void CArchive::WriteClass(const CRuntimeClass* cls) {
    if (cls->m_wSchema == 0xFFFF) AfxThrowArchiveException(CArchiveException::badSchema);
    if (const auto it = stored.find(cls); it != stored.end()) {
        if (it->second < LongTag)
            *this << static_cast<WORD>(ClassBit | it->second);
        else
            *this << LongTag << (LongClassBit | it->second);
        return;
    }
    const size_t length = std::strlen(cls->m_lpszClassName);
    if (length >= LongestName) AfxThrowArchiveException(CArchiveException::badClass);
    *this << NewClassTag << static_cast<WORD>(cls->m_wSchema) << static_cast<WORD>(length);
    Write(cls->m_lpszClassName, static_cast<UINT>(length));
    stored.emplace(cls, static_cast<DWORD>(stored.size() + 1));
}

void CArchive::WriteObject(const CObject* object) {
    if (!object) {
        *this << NullTag;
        return;
    }
    if (const auto it = stored.find(object); it != stored.end()) {
        if (it->second < LongTag)
            *this << static_cast<WORD>(it->second);
        else
            *this << LongTag << it->second;
        return;
    }
    WriteClass(object->GetRuntimeClass());
    stored.emplace(object, static_cast<DWORD>(stored.size() + 1));
    const_cast<CObject*>(object)->Serialize(*this);
}
