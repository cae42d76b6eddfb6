#pragma once

#include "core/GenericPrefs.h"

namespace TmsPref {

class NullIoPolicy : public IoPolicy {
public:
    bool Read(const TmsStringT<wchar_t>&, TmsStringT<wchar_t>&) const override { return false; }
    bool Write(const TmsStringT<wchar_t>&, const TmsStringT<wchar_t>&) override { return false; }
};

// Keeps each value as a text below one key of the registry: "A/B/Name" is the value Name of the key root\A\B.
class RegistryIoPolicy : public IoPolicy {
public:
    explicit RegistryIoPolicy(const TmsStringT<wchar_t>& root);  // begins with the name of a hive

    bool Read(const TmsStringT<wchar_t>& key, TmsStringT<wchar_t>& text) const override;
    bool Write(const TmsStringT<wchar_t>& key, const TmsStringT<wchar_t>& text) override;

private:
    TmsStringT<wchar_t> root;
    int view = 1;  // 1: the tree of 64-bit programs, otherwise that of 32-bit programs
};

}  // namespace TmsPref
