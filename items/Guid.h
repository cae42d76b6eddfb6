#pragma once

#include "platform/utils/string.h"

// Identifies items, bars, containers, modes and dialogs. It is kept as a text and never parsed, so that any
// name can be used. Comparisons ignore case.
class WCmnUI_Guid {
public:
    WCmnUI_Guid() = default;
    WCmnUI_Guid(const wchar_t* text) : guid(text) {}
    WCmnUI_Guid(const TmsStringT<wchar_t>& text) : guid(text) {}

    WCmnUI_Guid& operator=(const TmsStringT<wchar_t>& text) {
        guid = text;
        return *this;
    }
    WCmnUI_Guid& operator=(const wchar_t* text) {
        guid = text;
        return *this;
    }

    operator TmsStringT<wchar_t>&() { return guid; }
    operator const TmsStringT<wchar_t>&() const { return guid; }
    operator const wchar_t*() const { return guid.c_str(); }
    const wchar_t* GetString() const { return guid.c_str(); }

    int IsEmpty() const { return guid.IsEmpty(); }
    void Clear() { guid = TmsStringT<wchar_t>(); }
    void Generate();
    static WCmnUI_Guid NewGuid();

private:
    TmsStringT<wchar_t> guid;
};

bool operator==(const WCmnUI_Guid& left, const WCmnUI_Guid& right);
bool operator==(const WCmnUI_Guid& left, const TmsStringT<wchar_t>& right);
bool operator==(const WCmnUI_Guid& left, const wchar_t* right);
bool operator<(const WCmnUI_Guid& left, const WCmnUI_Guid& right);

// Hashes without regard to case, as the comparisons do.
template <>
struct std::hash<WCmnUI_Guid> {
    size_t operator()(const WCmnUI_Guid& guid) const noexcept;
};
