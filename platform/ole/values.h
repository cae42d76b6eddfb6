#pragma once
// Reference-counted interfaces and variant values.

#include "platform/kernel/types.h"

// References are counted by hand. If a function returns an interface through a parameter, such as `result`,
// the caller must release it.
struct IUnknown {
    virtual HRESULT QueryInterface(const GUID& iid, void** result) = 0;
    virtual ULONG AddRef() = 0;
    virtual ULONG Release() = 0;

protected:
    ~IUnknown() = default;
};

using DISPID = LONG;
using BSTR = wchar_t*;  // the length is stored in front of the text
using VARTYPE = uint16_t;
using VARIANT_BOOL = int16_t;
using DATE = double;  // days since 30 December 1899, the time as fraction
struct IDispatch;

inline constexpr VARIANT_BOOL VARIANT_TRUE = -1;
inline constexpr VARIANT_BOOL VARIANT_FALSE = 0;

inline constexpr VARTYPE VT_EMPTY = 0;
inline constexpr VARTYPE VT_NULL = 1;
inline constexpr VARTYPE VT_I2 = 2;
inline constexpr VARTYPE VT_I4 = 3;
inline constexpr VARTYPE VT_R8 = 5;
inline constexpr VARTYPE VT_DATE = 7;
inline constexpr VARTYPE VT_BSTR = 8;
inline constexpr VARTYPE VT_DISPATCH = 9;
inline constexpr VARTYPE VT_BOOL = 11;
inline constexpr VARTYPE VT_UNKNOWN = 13;
inline constexpr VARTYPE VT_UI4 = 19;
inline constexpr VARTYPE VT_I8 = 20;
inline constexpr VARTYPE VT_UI8 = 21;
inline constexpr VARTYPE VT_INT = 22;
inline constexpr VARTYPE VT_UINT = 23;
inline constexpr VARTYPE VT_LPWSTR = 31;

// Has no destructor: VariantClear frees the contents.
struct VARIANT {
    VARTYPE vt = VT_EMPTY;
    union {
        LONGLONG llVal = 0;
        ULONGLONG ullVal;
        LONG lVal;
        ULONG ulVal;
        int intVal;
        UINT uintVal;
        SHORT iVal;
        VARIANT_BOOL boolVal;
        double dblVal;
        DATE date;
        BSTR bstrVal;
        IDispatch* pdispVal;
        IUnknown* punkVal;
    };
};

// The arguments that a script passes to a method, the first one first.
struct SAFEARRAY {
    const VARIANT* pvData = nullptr;
    ULONG cElements = 0;
};

struct DISPPARAMS {
    VARIANT* rgvarg = nullptr;  // the last argument first
    DISPID* rgdispidNamedArgs = nullptr;
    UINT cArgs = 0, cNamedArgs = 0;
};
inline constexpr DISPID DISPID_VALUE = 0;  // calls the object itself as a function
inline constexpr WORD DISPATCH_METHOD = 1;
inline constexpr WORD DISPATCH_PROPERTYGET = 2;
inline constexpr WORD DISPATCH_PROPERTYPUT = 4;
inline constexpr HRESULT DISP_E_MEMBERNOTFOUND = static_cast<HRESULT>(0x80020003);
inline constexpr HRESULT DISP_E_TYPEMISMATCH = static_cast<HRESULT>(0x80020005);
inline constexpr HRESULT DISP_E_UNKNOWNNAME = static_cast<HRESULT>(0x80020006);
inline constexpr HRESULT DISP_E_OVERFLOW = static_cast<HRESULT>(0x8002000A);
inline constexpr HRESULT DISP_E_BADPARAMCOUNT = static_cast<HRESULT>(0x8002000E);

struct IDispatch : IUnknown {
    virtual HRESULT GetIDsOfNames(const wchar_t* const* names, UINT count, DISPID* ids) = 0;
    virtual HRESULT Invoke(DISPID member, WORD flags, DISPPARAMS* parameters, VARIANT* result) = 0;

protected:
    ~IDispatch() = default;
};

inline constexpr GUID IID_IUnknown = {0, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
inline constexpr GUID IID_IDispatch = {0x00020400, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

BSTR SysAllocString(const wchar_t* text);
BSTR SysAllocStringLen(const wchar_t* text, UINT length);  // `text` null: the result is filled with zeros
void SysFreeString(BSTR text);
UINT SysStringLen(BSTR text);

void VariantInit(VARIANT* value);
HRESULT VariantClear(VARIANT* value);
HRESULT VariantCopy(VARIANT* to, const VARIANT* from);  // copies a text, shares an object; clears `to` before
// On failure `to` stays as it was. `to` and `from` may be the same.
HRESULT VariantChangeType(VARIANT* to, const VARIANT* from, WORD flags, VARTYPE type);
