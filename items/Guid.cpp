#include "items/Guid.h"

#include "platform/kernel/text.h"
#include "platform/utils/text.h"

void WCmnUI_Guid::Generate() { guid = TmsUtils::Guid::Generate().ToString(); }

WCmnUI_Guid WCmnUI_Guid::NewGuid() {
    WCmnUI_Guid guid;
    guid.Generate();
    return guid;
}

namespace {

std::wstring_view View(const WCmnUI_Guid& guid) {
    return static_cast<const TmsStringT<wchar_t>&>(guid).AsView();
}
int Compare(const WCmnUI_Guid& left, std::wstring_view right) {
    return static_cast<const TmsStringT<wchar_t>&>(left).CompareNoCase(right);
}

}  // namespace

bool operator==(const WCmnUI_Guid& left, const WCmnUI_Guid& right) { return Compare(left, View(right)) == 0; }
bool operator==(const WCmnUI_Guid& left, const TmsStringT<wchar_t>& right) {
    return Compare(left, right.AsView()) == 0;
}
bool operator==(const WCmnUI_Guid& left, const wchar_t* right) {
    return Compare(left, right ? right : L"") == 0;
}
bool operator<(const WCmnUI_Guid& left, const WCmnUI_Guid& right) { return Compare(left, View(right)) < 0; }

size_t std::hash<WCmnUI_Guid>::operator()(const WCmnUI_Guid& guid) const noexcept {
    uint64_t hash = 0xcbf29ce484222325;
    for (const wchar_t c : View(guid)) {
        const bool isPlain = c < 0x80 && (c < L'A' || c > L'Z');  // most characters need no FoldCase
        hash = (hash ^ static_cast<uint64_t>(isPlain ? c : TmsKernel::FoldCase(c))) * 0x100000001b3;
    }
    return hash;
}
