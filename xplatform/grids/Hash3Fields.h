/*
 * Hashes a key by running FNV-1a over the bytes of each value and folding the results into one
 * seed, so that the order of the values counts, too.
 */
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>

// Hash function for keys of three 32-bit values.
struct Hash3Fields {
    template <class Field>
    size_t operator()(const std::array<Field, 3>& key) const {
        // HashBytes copies exactly 4 bytes, so a field of another size must not compile.
        static_assert(sizeof(Field) == 4);
        uint64_t seed = 0;
        for (const Field& field : key)
            seed ^= HashBytes(field) + 0x0fd258f8f3210c68 + (seed << 6) + (seed >> 2);
        return seed;
    }

private:
    template <class Field>
    static uint64_t HashBytes(const Field& field) {
        std::array<unsigned char, 4> bytes;
        std::memcpy(bytes.data(), &field, 4);
        uint64_t hash = 0xcbf29ce484222325;
        for (const unsigned char byte : bytes) hash = (hash ^ byte) * 0x100000001b3;
        return hash;
    }
};
