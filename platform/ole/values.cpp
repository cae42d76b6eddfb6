/*
 * Implements length-prefixed texts, variants with their conversions, and a registry that creates
 * objects by class id. A conversion first reads the source into a NumberRead, then writes the
 * wanted type into a local variant, and replaces the target only when both steps have succeeded.
 * ToWhole does the rounding and range checks for the integer types, and ToText handles texts. The
 * registry is one map for the whole process, without a lock, that RegisterClassObject fills and
 * CoCreateInstance searches.
 */
#include "platform/ole/values.h"

#include "platform/kernel/text.h"
#include "platform/ole/memory.h"
#include "platform/ole/taskbar.h"

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <map>

// Texts with their length in front

namespace {

// The alignment pads the header to 16 bytes, so the text behind it is as well aligned as the block
// itself. The length counts characters, not bytes.
struct TextHeader {
    alignas(16) UINT length;
};

TextHeader* HeaderOf(BSTR text) { return reinterpret_cast<TextHeader*>(text) - 1; }

}  // namespace

BSTR SysAllocStringLen(const wchar_t* text, UINT length) {
    // The zeros from calloc supply the terminator, and the whole content if `text` is null. The
    // length is widened before 1 is added, so the largest UINT does not wrap to 0. With a 4-byte
    // wchar_t, 3 characters take 16 + 4 * 4 = 32 bytes.
    void* const memory =
        std::calloc(1, sizeof(TextHeader) + (static_cast<size_t>(length) + 1) * sizeof(wchar_t));
    if (!memory) return nullptr;
    TextHeader* const header = new (memory) TextHeader{length};
    const BSTR result = reinterpret_cast<BSTR>(header + 1);
    if (text) std::wmemcpy(result, text, length);
    return result;
}

BSTR SysAllocString(const wchar_t* text) {
    return text ? SysAllocStringLen(text, static_cast<UINT>(std::wcslen(text))) : nullptr;
}

// Accepts only null or a text from the two functions above, because the address to free lies one
// header before the text.
void SysFreeString(BSTR text) {
    if (text) std::free(HeaderOf(text));
}

UINT SysStringLen(BSTR text) { return text ? HeaderOf(text)->length : 0; }

// Variants

void VariantInit(VARIANT* value) { *value = {}; }

HRESULT VariantClear(VARIANT* value) {
    // Empties the variant first: Release may run code that reaches the same variant, which then
    // finds VT_EMPTY instead of a pointer about to become invalid.
    const VARIANT old = std::exchange(*value, {});
    if (old.vt == VT_BSTR) SysFreeString(old.bstrVal);
    if ((old.vt == VT_DISPATCH || old.vt == VT_UNKNOWN) && old.punkVal) {
        if (old.vt == VT_DISPATCH)
            old.pdispVal->Release();
        else
            old.punkVal->Release();
    }
    return S_OK;
}

HRESULT VariantCopy(VARIANT* to, const VARIANT* from) {
    if (to == from) return S_OK;
    VARIANT copy = *from;
    // Takes the new text or reference before `to` is cleared. So a lack of memory leaves `to`
    // unchanged, and an object held by both variants survives the clearing.
    if (copy.vt == VT_BSTR && from->bstrVal) {
        // Copies by the stored length, which keeps zeros inside the text.
        copy.bstrVal = SysAllocStringLen(from->bstrVal, SysStringLen(from->bstrVal));
        if (!copy.bstrVal) return E_OUTOFMEMORY;
    }
    if (copy.vt == VT_DISPATCH && copy.pdispVal) copy.pdispVal->AddRef();
    if (copy.vt == VT_UNKNOWN && copy.punkVal) copy.punkVal->AddRef();
    VariantClear(to);
    *to = copy;
    return S_OK;
}

namespace {

// Carries whole numbers in both forms, because a double is exact only up to 2^53: 9007199254740993
// would become 9007199254740992.
struct NumberRead {
    HRESULT result = S_OK;
    double real = 0;
    LONGLONG whole = 0;  // the exact value, if isWhole
    bool isWhole = false;
};

NumberRead ReadNumber(const VARIANT& value) {
    const auto whole = [](LONGLONG v) { return NumberRead{S_OK, static_cast<double>(v), v, true}; };
    switch (value.vt) {
        case VT_EMPTY:
            return whole(0);
        case VT_I2:
            return whole(value.iVal);
        case VT_BOOL:
            // VARIANT_TRUE is -1, so a true value reads as -1, not 1.
            return whole(value.boolVal);
        case VT_I4:
        case VT_INT:
            return whole(value.lVal);
        case VT_UI4:
        case VT_UINT:
            return whole(value.ulVal);
        case VT_I8:
            return whole(value.llVal);
        case VT_UI8:
            // Values above 2^63 - 1 do not fit into `whole` and go on as a double only.
            if (value.ullVal <= static_cast<ULONGLONG>(std::numeric_limits<LONGLONG>::max()))
                return whole(value.llVal);
            return {S_OK, static_cast<double>(value.ullVal), 0, false};
        case VT_R8:
        case VT_DATE:
            return {S_OK, value.dblVal, 0, false};
        case VT_BSTR: {
            // Reads a text only if it is one number, maybe with blanks around it.
            const wchar_t* const text = value.bstrVal ? value.bstrVal : L"";
            const wchar_t* end = nullptr;
            const double number = TmsKernel::ReadDouble(text, &end);
            if (end == text) return {DISP_E_TYPEMISMATCH};
            while (TmsKernel::IsBlank(*end)) ++end;
            // Compares with the stored length, so a zero inside the text counts as a leftover. For
            // "12x" the reading stops at the x, one character early, and the text is refused.
            if (end != text + SysStringLen(value.bstrVal)) return {DISP_E_TYPEMISMATCH};
            return {S_OK, number, 0, false};
        }
        default:
            return {DISP_E_TYPEMISMATCH};
    }
}

// Rounds halves to the even number.
template <class T>
HRESULT ToWhole(const NumberRead& number, T& result) {
    if (number.isWhole) {
        if (!std::in_range<T>(number.whole)) return DISP_E_OVERFLOW;
        result = static_cast<T>(number.whole);
        return S_OK;
    }
    const double rounded = std::nearbyint(number.real);
    // `digits` leaves out the sign bit, so for a 32-bit signed type `end` is 2^31, and 3000000000
    // overflows. The limit is exclusive because the largest 64-bit values have no exact double,
    // while powers of two do.
    const double end = std::ldexp(1.0, std::numeric_limits<T>::digits);
    // Negated as a whole so that NaN, which fails both comparisons, is reported as overflow and
    // does not reach the cast.
    if (!(rounded < end && rounded >= (std::is_signed_v<T> ? -end : 0.0))) return DISP_E_OVERFLOW;
    result = static_cast<T>(rounded);
    return S_OK;
}

HRESULT ToText(const VARIANT& value, BSTR& result) {
    std::wstring text;
    // Handled before ReadNumber, which would turn true into -1. An empty variant becomes an empty
    // text, not "0".
    if (value.vt == VT_BOOL) {
        text = value.boolVal ? L"True" : L"False";
    } else {
        const NumberRead number = ReadNumber(value);
        if (FAILED(number.result)) return number.result;
        if (value.vt != VT_EMPTY)
            text = number.isWhole ? std::to_wstring(number.whole) : TmsKernel::DoubleToText(number.real);
    }
    result = SysAllocStringLen(text.data(), static_cast<UINT>(text.size()));
    return result ? S_OK : E_OUTOFMEMORY;
}

}  // namespace

HRESULT VariantChangeType(VARIANT* to, const VARIANT* from, WORD, VARTYPE type) {
    if (from->vt == type) return VariantCopy(to, from);
    // Built apart from `to`, so that a failure leaves `to` as it was and `from` may be the same
    // variant.
    VARIANT changed;
    changed.vt = type;
    HRESULT result = S_OK;
    if (type == VT_BSTR) {
        result = ToText(*from, changed.bstrVal);
    } else {
        const NumberRead number = ReadNumber(*from);
        result = number.result;
        // ReadNumber refuses these words, so its error is replaced by S_OK if the target is
        // VT_BOOL. Other texts must be numbers, and all but zero count as true.
        const bool isTrue =
            from->vt == VT_BSTR && from->bstrVal && !TmsKernel::CompareNoCase(from->bstrVal, L"true");
        const bool isFalse =
            from->vt == VT_BSTR && from->bstrVal && !TmsKernel::CompareNoCase(from->bstrVal, L"false");
        if (type == VT_BOOL && (isTrue || isFalse)) {
            changed.boolVal = isTrue ? VARIANT_TRUE : VARIANT_FALSE;
            result = S_OK;
        } else if (SUCCEEDED(result)) {
            switch (type) {
                case VT_EMPTY:
                    changed = {};
                    break;
                case VT_I2:
                    result = ToWhole(number, changed.iVal);
                    break;
                case VT_I4:
                case VT_INT:
                    result = ToWhole(number, changed.lVal);
                    break;
                case VT_UI4:
                case VT_UINT:
                    result = ToWhole(number, changed.ulVal);
                    break;
                case VT_I8:
                    result = ToWhole(number, changed.llVal);
                    break;
                case VT_UI8:
                    result = ToWhole(number, changed.ullVal);
                    break;
                case VT_R8:
                case VT_DATE:
                    changed.dblVal = number.real;
                    break;
                case VT_BOOL:
                    changed.boolVal = number.real != 0 ? VARIANT_TRUE : VARIANT_FALSE;
                    break;
                default:
                    result = DISP_E_TYPEMISMATCH;
                    break;
            }
        }
    }
    if (FAILED(result)) return result;
    // If `to` and `from` are the same, this also frees the source, so nothing may read `from`
    // after it.
    VariantClear(to);
    *to = changed;
    return S_OK;
}

// Objects by class id

namespace {

// Gives the map an order of the raw bytes. GUID has no padding that could make equal ids differ.
struct LessGuid {
    bool operator()(const GUID& a, const GUID& b) const { return std::memcmp(&a, &b, sizeof a) < 0; }
};

std::map<GUID, std::function<IUnknown*()>, LessGuid>& Makers() {
    // Deliberately not destroyed, so that destructors of static objects can still remove their
    // class at the end of the program.
    static auto& map = *new std::map<GUID, std::function<IUnknown*()>, LessGuid>;
    return map;
}

}  // namespace

void TmsOle::RegisterClassObject(const GUID& classId, std::function<IUnknown*()> maker) {
    if (maker)
        Makers()[classId] = std::move(maker);
    else
        Makers().erase(classId);
}

HRESULT CoCreateInstance(const GUID& classId, IUnknown*, DWORD, const GUID& iid, void** result) {
    *result = nullptr;
    const auto maker = Makers().find(classId);
    IUnknown* const object = maker == Makers().end() ? nullptr : maker->second();
    if (!object) return REGDB_E_CLASSNOTREG;
    const HRESULT answer = object->QueryInterface(iid, result);
    // Gives back the maker's reference. On success the caller keeps the one from QueryInterface.
    object->Release();
    return answer;
}

HRESULT PropVariantClear(PROPVARIANT* value) {
    if (value->vt == VT_LPWSTR) CoTaskMemFree(value->pwszVal);
    *value = {};
    return S_OK;
}
