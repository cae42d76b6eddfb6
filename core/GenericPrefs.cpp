#include "core/GenericPrefs.h"

#include <charconv>

#include "core/RegistryIoPolicy.h"
#include "platform/utils/preferences.h"

namespace TmsPref {
namespace Detail {

template <class Number>
TmsStringT<wchar_t> NumberToText(Number value) {
    char text[32];
    return TmsPlatform::FromUtf8(std::string(text, std::to_chars(text, std::end(text), value).ptr));
}

template <class Number>
Number TextToNumber(const TmsStringT<wchar_t>& text) {
    const std::string narrow = TmsPlatform::ToUtf8(text.AsView());
    const char* end = narrow.data() + narrow.size();
    const char* begin = narrow.data();
    if (narrow.size() > 1 && *begin == '+' && begin[1] != '-') ++begin;
    Number value = 0;
    const auto [stop, error] = std::from_chars(begin, end, value);
    if (error != std::errc() || stop != end || value - value != 0)
        throw BadConversion();  // also for "inf" and "nan"
    return value;
}

template TmsStringT<wchar_t> NumberToText(int64_t);
template TmsStringT<wchar_t> NumberToText(uint64_t);
template TmsStringT<wchar_t> NumberToText(double);
template int64_t TextToNumber(const TmsStringT<wchar_t>&);
template uint64_t TextToNumber(const TmsStringT<wchar_t>&);
template double TextToNumber(const TmsStringT<wchar_t>&);

}  // namespace Detail

GenericPrefs::GenericPrefs()
    : mainPolicy(std::make_unique<NullIoPolicy>()), defaultsPolicy(std::make_unique<NullIoPolicy>()) {}

GenericPrefs::~GenericPrefs() {
    CAppPrefManager::GetInstance().OnStoreDestroying(*this);
    CBoxPrefManager::GetInstance().OnStoreDestroying(*this);
    CLocalMachinePrefManager::GetInstance().OnStoreDestroying(*this);
}

GenericPrefs::Record& GenericPrefs::Register(const Str& key, const TmsUtils::Any& defaultValue, bool hidden,
                                             const Detail::IConversionPolicy& conversion,
                                             const Validator& validator) {
    const auto [entry, isNew] = records.try_emplace(key);
    Record& record = entry->second;
    if (isNew) {
        record.value = record.defaultValue = defaultValue;
        record.hidden = hidden;
        record.conversion = conversion.Clone();
        record.validator = validator.Clone();
    }
    ++record.references;

    if (const auto text = staged.extract(key)) {
        ApplyText(record, text.mapped());
        return record;
    }
    if (FindUnsavedText(record)) return record;  // what is stored would replace what the user has chosen
    Str text;
    if (defaultsPolicy->Read(key, text)) {
        try {
            TmsUtils::Any value = record.conversion->FromText(text);
            if (record.validator->Validate(value, record.defaultValue)) record.defaultValue = value;
        } catch (const Detail::BadConversion&) {  // the default of the preference object stays
        }
    }
    record.unset = true;
    if (mainPolicy->Read(key, text)) {
        ApplyText(record, text);
        record.stored = text;
    } else {
        record.value = record.defaultValue;
    }
    return record;
}

void GenericPrefs::ApplyText(Record& record, const Str& text) {
    try {
        record.value = record.conversion->FromText(text);
        if (record.validator->Validate(record.value, record.defaultValue)) record.unset = false;
    } catch (const Detail::BadConversion&) {
        record.value = record.defaultValue;
        record.unset = false;  // so that the corrected text is written
    }
}

void GenericPrefs::Release(const Str& key, bool writeBack) {
    const auto found = records.find(key);
    if (found == records.end()) throw PrefNotFound();
    Record& record = found->second;
    if (--record.references > 0) return;
    if (writeBack) WriteBack(key, record);
    records.erase(found);
}

// Returns nullopt unless the value was changed here: another program may have changed what is stored.
std::optional<GenericPrefs::Str> GenericPrefs::FindUnsavedText(const Record& record) {
    if (record.unset || (record.hidden && !record.stored && record.value == record.defaultValue)) return {};
    const Str text = record.conversion->ToText(record.value);
    return record.stored == text ? std::nullopt : std::optional(text);
}

void GenericPrefs::WriteBack(const Str& key, Record& record) {
    const std::optional<Str> text = FindUnsavedText(record);
    if (text && mainPolicy->Write(key, *text)) record.stored = text;
}

void GenericPrefs::Save(const Str& key) { WriteBack(key, const_cast<Record&>(Find(key))); }

void GenericPrefs::SaveAll() {
    for (auto& [key, record] : records) WriteBack(key, record);
}

bool GenericPrefs::Reload(const Str& key) {
    Record& record = const_cast<Record&>(Find(key));
    Str text;
    if (!mainPolicy->Read(key, text) || record.stored == text) return false;
    ApplyText(record, text);
    record.stored = text;
    return true;
}

const GenericPrefs::Record& GenericPrefs::Find(const Str& key) const {
    const auto found = records.find(key);
    if (found == records.end()) throw PrefNotFound();
    return found->second;
}

GenericPrefs::Str GenericPrefs::GetText(const Str& key) const {
    const Record& record = Find(key);
    return record.conversion->ToText(record.value);
}

void GenericPrefs::Assign(Record& record, const TmsUtils::Any& value) {
    record.value = value;
    if (record.validator->Validate(record.value, record.defaultValue)) record.unset = false;
}

void GenericPrefs::Set(const Str& key, const TmsUtils::Any& value) {
    Assign(const_cast<Record&>(Find(key)), value);
}

}  // namespace TmsPref
