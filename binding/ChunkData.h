#pragma once

#include <vector>

// A block of bytes. Copying the object copies the bytes.
class WCmnUI_ChunkData {
public:
    WCmnUI_ChunkData() = default;
    WCmnUI_ChunkData(unsigned size, const void* data) { SetData(size, data); }

    void SetData(unsigned size, const void* data) {
        const auto* first = static_cast<const unsigned char*>(data);
        bytes = std::vector<unsigned char>(first, first + size);
    }
    const void* GetData() const { return bytes.empty() ? nullptr : bytes.data(); }
    bool operator==(const WCmnUI_ChunkData&) const = default;

    // Called by programs that use this library, never by the library itself.
    unsigned GetDataSize() const { return static_cast<unsigned>(bytes.size()); }

private:
    std::vector<unsigned char> bytes;
};
