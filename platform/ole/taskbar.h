#pragma once
// Creating objects by their class id, and the interfaces of the taskbar.

#include "platform/ole/values.h"

#include <functional>

inline constexpr DWORD CLSCTX_ALL = 0x17;
inline constexpr HRESULT REGDB_E_CLASSNOTREG = static_cast<HRESULT>(0x80040154);
// Fails if the class was not registered with RegisterClassObject.
HRESULT CoCreateInstance(const GUID& classId, IUnknown* outer, DWORD context, const GUID& iid, void** result);

inline constexpr GUID CLSID_TaskbarList = {
    0x56FDF344, 0xFD6D, 0x11D0, {0x95, 0x8A, 0x00, 0x60, 0x97, 0xC9, 0xA0, 0x90}};
inline constexpr GUID IID_ITaskbarList3 = {
    0xEA1AFB91, 0x9E28, 0x4B86, {0x90, 0xE9, 0x9E, 0x9F, 0x8A, 0x5E, 0xEF, 0xAF}};
struct ITaskbarList3 : IUnknown {
    virtual HRESULT HrInit() = 0;
    virtual HRESULT AddTab(HWND tab) = 0;
    virtual HRESULT DeleteTab(HWND tab) = 0;
    virtual HRESULT RegisterTab(HWND tab, HWND frame) = 0;
    virtual HRESULT UnregisterTab(HWND tab) = 0;
    virtual HRESULT SetTabOrder(HWND tab, HWND before) = 0;  // `before` null: puts the tab last
    virtual HRESULT SetTabActive(HWND tab, HWND frame, DWORD reserved) = 0;

protected:
    ~ITaskbarList3() = default;
};

struct PROPERTYKEY {
    GUID fmtid;
    DWORD pid = 0;
    bool operator==(const PROPERTYKEY&) const = default;
};
inline constexpr PROPERTYKEY PKEY_AppUserModel_ID = {
    {0x9F4C2855, 0x9F79, 0x4B39, {0xA8, 0xD0, 0xE1, 0xD4, 0x2D, 0xE1, 0xD5, 0xF3}}, 5};
struct PROPVARIANT {
    VARTYPE vt = VT_EMPTY;
    wchar_t* pwszVal = nullptr;  // allocated by CoTaskMemAlloc
};
HRESULT PropVariantClear(PROPVARIANT* value);

inline constexpr GUID IID_IPropertyStore = {
    0x886D8EEB, 0x8CF2, 0x4446, {0x8D, 0x02, 0xCD, 0xBA, 0x1D, 0xBD, 0xCF, 0x99}};
struct IPropertyStore : IUnknown {
    virtual HRESULT SetValue(const PROPERTYKEY& key, const PROPVARIANT& value) = 0;
    virtual HRESULT Commit() = 0;

protected:
    ~IPropertyStore() = default;
};

namespace TmsOle {

// `maker` returns an object with one reference, or null. An empty `maker` removes the class.
void RegisterClassObject(const GUID& classId, std::function<IUnknown*()> maker);

}  // namespace TmsOle
