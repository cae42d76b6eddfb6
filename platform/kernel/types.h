/*
 * Names the integer types, result codes, handles, small geometry structs and bit-packing helpers
 * that window code passes around, using only two standard headers. Most handles point to distinct
 * structs, so the compiler rejects an HWND where an HMENU is expected, while a plain HGDIOBJ
 * accepts either. Message parameters often carry two 16-bit values in one integer: the MAKE
 * functions pack them, and LOWORD, HIWORD and the GET functions take them out again. Nothing here
 * keeps state.
 */
#pragma once
// The plain types of the window system, for all headers of the platform layer. LONG and DWORD have 32 bits,
// whatever the width of the compiler's `long`.

#include <cstddef>
#include <cstdint>

using BOOL = int;
using BYTE = uint8_t;
using WORD = uint16_t;
using DWORD = uint32_t;
using UINT = unsigned int;
using LONG = int32_t;
using ULONG = uint32_t;
using SHORT = int16_t;
using USHORT = uint16_t;
using HRESULT = int32_t;
using LONGLONG = long long;
using ULONGLONG = unsigned long long;
using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;
using UINT_PTR = uintptr_t;
using DWORD_PTR = uintptr_t;
using LONG_PTR = intptr_t;
using ATOM = WORD;
using COLORREF = uint32_t;  // 0x00BBGGRR

inline constexpr BOOL TRUE = 1;
inline constexpr BOOL FALSE = 0;

inline constexpr HRESULT S_OK = 0;
inline constexpr HRESULT S_FALSE = 1;
// The value is too large for a signed 32-bit integer, so the cast wraps it to a negative number,
// here -2147467263. FAILED relies on that sign.
inline constexpr HRESULT E_NOTIMPL = static_cast<HRESULT>(0x80004001);
inline constexpr HRESULT E_NOINTERFACE = static_cast<HRESULT>(0x80004002);
inline constexpr HRESULT E_POINTER = static_cast<HRESULT>(0x80004003);
inline constexpr HRESULT E_FAIL = static_cast<HRESULT>(0x80004005);
inline constexpr HRESULT E_UNEXPECTED = static_cast<HRESULT>(0x8000FFFF);
inline constexpr HRESULT E_OUTOFMEMORY = static_cast<HRESULT>(0x8007000E);
inline constexpr HRESULT E_INVALIDARG = static_cast<HRESULT>(0x80070057);
// S_FALSE is 1 and passes as a success, so callers that must tell it from S_OK have to compare the
// value itself.
constexpr bool SUCCEEDED(HRESULT hr) { return hr >= 0; }
constexpr bool FAILED(HRESULT hr) { return hr < 0; }

// Handles are opaque. Those of windows and drawing objects are never reused, even after the object was
// destroyed.
using HANDLE = void*;
using HWND = struct HWND__*;
using HMENU = struct HMENU__*;
using HDC = struct HDC__*;
using HGDIOBJ = void*;
using HBITMAP = struct HBITMAP__*;
using HBRUSH = struct HBRUSH__*;
using HFONT = struct HFONT__*;
using HPEN = struct HPEN__*;
using HRGN = struct HRGN__*;
using HICON = struct HICON__*;
using HCURSOR = HICON;
using HACCEL = struct HACCEL__*;
using HHOOK = struct HHOOK__*;
using HIMAGELIST = struct IMAGELIST__*;
using HMONITOR = struct HMONITOR__*;
using HIMC = struct HIMC__*;
using HKEY = struct HKEY__*;
using HINSTANCE = struct HINSTANCE__*;
using HMODULE = HINSTANCE;
using HGLOBAL = HANDLE;

struct POINT {
    LONG x = 0, y = 0;
    bool operator==(const POINT&) const = default;
};
struct SIZE {
    LONG cx = 0, cy = 0;
    bool operator==(const SIZE&) const = default;
};
// Points with x = `right` or y = `bottom` are outside of the rectangle.
struct RECT {
    LONG left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const RECT&) const = default;
};

struct GUID {
    uint32_t Data1 = 0;
    uint16_t Data2 = 0, Data3 = 0;
    uint8_t Data4[8] = {};
    bool operator==(const GUID&) const = default;
};

constexpr WORD LOWORD(uintptr_t v) { return static_cast<WORD>(v); }
// Bits above the lowest 32 are dropped as well: 0x12345678 gives 0x1234, whatever a 64-bit value
// holds above that.
constexpr WORD HIWORD(uintptr_t v) { return static_cast<WORD>(v >> 16); }
constexpr BYTE LOBYTE(uintptr_t v) { return static_cast<BYTE>(v); }
constexpr BYTE HIBYTE(uintptr_t v) { return static_cast<BYTE>(v >> 8); }
// The masks keep a negative `low`, converted to unsigned, from spilling into the upper half: -1
// and 2 give 0x0002FFFF.
constexpr LONG MAKELONG(unsigned low, unsigned high) {
    return static_cast<LONG>((low & 0xFFFFu) | ((high & 0xFFFFu) << 16));
}
constexpr LPARAM MAKELPARAM(unsigned low, unsigned high) {
    // The step through uint32_t prevents sign extension where LPARAM has 64 bits: 0 and 0x8000
    // give 0x80000000, not 0xFFFFFFFF80000000.
    return static_cast<uint32_t>(MAKELONG(low, high));
}
constexpr WPARAM MAKEWPARAM(unsigned low, unsigned high) {
    return static_cast<uint32_t>(MAKELONG(low, high));
}
// Coordinates can be negative, for instance on a monitor left of the primary one. The cast to
// int16_t restores the sign: 0xFFFB gives -5, where LOWORD alone gives 65531.
constexpr int GET_X_LPARAM(LPARAM l) { return static_cast<int16_t>(LOWORD(static_cast<uintptr_t>(l))); }
constexpr int GET_Y_LPARAM(LPARAM l) { return static_cast<int16_t>(HIWORD(static_cast<uintptr_t>(l))); }

// Red is in the lowest byte, so RGB(255, 128, 0) is 0x000080FF. Components above 255 lose their
// upper bits: 256 becomes 0.
constexpr COLORREF RGB(unsigned r, unsigned g, unsigned b) {
    return (r & 0xFF) | ((g & 0xFF) << 8) | ((b & 0xFF) << 16);
}
constexpr BYTE GetRValue(COLORREF c) { return static_cast<BYTE>(c); }
constexpr BYTE GetGValue(COLORREF c) { return static_cast<BYTE>(c >> 8); }
constexpr BYTE GetBValue(COLORREF c) { return static_cast<BYTE>(c >> 16); }
