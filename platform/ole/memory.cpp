/*
 * Implements memory blocks on the C heap, with the size stored in front of the contents; a handle
 * is the address of this header, so locking only computes an address and counts nothing.
 */
#include "platform/ole/memory.h"

#include "platform/utils/string.h"

#include <cstdlib>
#include <cstring>

namespace {

struct Block {
    size_t size;
    // The alignment puts the contents 16 bytes after the start of the block, so they suit types
    // that need such an alignment.
    alignas(16) BYTE bytes[1];
};

Block* ToBlock(HGLOBAL handle) { return static_cast<Block*>(handle); }

}  // namespace

HGLOBAL GlobalAlloc(UINT flags, size_t bytes) {
    // Without this check, a huge size would wrap around and give a block that is too small.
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

// A request for no bytes still gives a pointer that is not null, so null means failure.
void* CoTaskMemAlloc(size_t bytes) { return std::malloc(bytes ? bytes : 1); }
void CoTaskMemFree(void* memory) { std::free(memory); }

namespace TmsOle {

HGLOBAL BlockFromBytes(std::span<const BYTE> bytes) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    // The span may have a null pointer when it is empty, which memcpy does not allow. The result
    // is then a block of size 0, not null.
    if (block && !bytes.empty()) std::memcpy(GlobalLock(block), bytes.data(), bytes.size());
    return block;
}

HGLOBAL CopyBlock(HGLOBAL block) {
    return block ? BlockFromBytes({static_cast<const BYTE*>(GlobalLock(block)), GlobalSize(block)}) : nullptr;
}

HGLOBAL BlockFromText(std::wstring_view text) {
    // The zero counts towards the size: "ab" gives 6 bytes.
    const std::u16string units = TmsPlatform::ToUtf16(text) + u'\0';
    return BlockFromBytes({reinterpret_cast<const BYTE*>(units.data()), units.size() * sizeof(char16_t)});
}

std::wstring TextFromBlock(HGLOBAL block) {
    // A null block gives an empty view and so an empty text. Without a zero, the text extends to
    // the end of the block.
    const std::u16string_view units(static_cast<const char16_t*>(GlobalLock(block)),
                                    GlobalSize(block) / sizeof(char16_t));
    return TmsPlatform::FromUtf16(units.substr(0, units.find(u'\0'))).ToStdString();
}

}  // namespace TmsOle
