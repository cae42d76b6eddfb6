#include "platform/ole/memory.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

struct Block {
    size_t size;
    alignas(16) BYTE bytes[1];
};

Block* ToBlock(HGLOBAL handle) { return static_cast<Block*>(handle); }

constexpr uint32_t Replacement = 0xFFFD;
constexpr bool IsHighSurrogate(uint32_t c) { return c >= 0xD800 && c < 0xDC00; }
constexpr bool IsLowSurrogate(uint32_t c) { return c >= 0xDC00 && c < 0xE000; }

}  // namespace

HGLOBAL GlobalAlloc(UINT flags, size_t bytes) {
    if (bytes > SIZE_MAX - sizeof(Block)) return nullptr;
    const size_t whole = sizeof(Block) + bytes;
    void* const memory = flags & GMEM_ZEROINIT ? std::calloc(1, whole) : std::malloc(whole);
    if (memory) ToBlock(memory)->size = bytes;
    return memory;
}
void* GlobalLock(HGLOBAL block) { return block ? ToBlock(block)->bytes : nullptr; }
BOOL GlobalUnlock(HGLOBAL) { return FALSE; }  // FALSE: the block is not locked any more
size_t GlobalSize(HGLOBAL block) { return block ? ToBlock(block)->size : 0; }
HGLOBAL GlobalFree(HGLOBAL block) {
    std::free(block);
    return nullptr;
}

void* CoTaskMemAlloc(size_t bytes) { return std::malloc(bytes ? bytes : 1); }
void CoTaskMemFree(void* memory) { std::free(memory); }

namespace TmsOle {

HGLOBAL BlockFromBytes(std::span<const BYTE> bytes) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    if (block && !bytes.empty()) std::memcpy(GlobalLock(block), bytes.data(), bytes.size());
    return block;
}

HGLOBAL CopyBlock(HGLOBAL block) {
    return block ? BlockFromBytes({static_cast<const BYTE*>(GlobalLock(block)), GlobalSize(block)}) : nullptr;
}

HGLOBAL BlockFromText(std::wstring_view text) {
    std::u16string units;
    units.reserve(text.size() + 1);
    for (const wchar_t wide : text) {
        const uint32_t c = static_cast<uint32_t>(wide);
        if (c < 0x10000) {
            units += static_cast<char16_t>(c);
        } else if (c < 0x110000) {
            units += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + ((c - 0x10000) & 0x3FF));
        } else {
            units += static_cast<char16_t>(Replacement);
        }
    }
    units += u'\0';
    return BlockFromBytes({reinterpret_cast<const BYTE*>(units.data()), units.size() * sizeof(char16_t)});
}

std::wstring TextFromBlock(HGLOBAL block) {
    const size_t count = GlobalSize(block) / sizeof(char16_t);
    if (!count) return {};
    const char16_t* const units = static_cast<const char16_t*>(GlobalLock(block));
    const size_t length = static_cast<size_t>(std::find(units, units + count, u'\0') - units);
    std::wstring text;
    text.reserve(length);
    for (size_t i = 0; i < length; ++i) {
        uint32_t c = units[i];
        if (IsHighSurrogate(c) && i + 1 < length && IsLowSurrogate(units[i + 1]))
            c = 0x10000 + ((c - 0xD800) << 10) + (units[++i] - 0xDC00u);
        else if (IsHighSurrogate(c) || IsLowSurrogate(c))
            c = Replacement;
        text += static_cast<wchar_t>(c);
    }
    return text;
}

}  // namespace TmsOle
