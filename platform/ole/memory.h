#pragma once
// Memory blocks whose ownership can be passed on. The last owner frees the block.

#include "platform/kernel/types.h"

#include <span>
#include <string>
#include <string_view>

inline constexpr UINT GMEM_MOVEABLE = 0x0002;
inline constexpr UINT GMEM_ZEROINIT = 0x0040;
inline constexpr UINT GHND = GMEM_MOVEABLE | GMEM_ZEROINIT;
inline constexpr UINT GMEM_SHARE = 0x2000;      // no effect
HGLOBAL GlobalAlloc(UINT flags, size_t bytes);  // null on failure
void* GlobalLock(HGLOBAL block);
BOOL GlobalUnlock(HGLOBAL block);
size_t GlobalSize(HGLOBAL block);
HGLOBAL GlobalFree(HGLOBAL block);  // always returns null

void* CoTaskMemAlloc(size_t bytes);
void CoTaskMemFree(void* memory);

namespace TmsOle {

// Text blocks hold 16-bit characters with a zero at the end, whatever the width of wchar_t.
HGLOBAL BlockFromText(std::wstring_view text);
std::wstring TextFromBlock(HGLOBAL block);
HGLOBAL BlockFromBytes(std::span<const BYTE> bytes);
HGLOBAL CopyBlock(HGLOBAL block);

}  // namespace TmsOle
