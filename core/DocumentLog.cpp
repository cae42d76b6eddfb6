#include "core/DocumentLog.h"

#include <mutex>
#include <set>
#include <string>

#include "platform/kernel.h"

namespace Framework {

void LogDocumentFault(const TmsStringT<wchar_t>& where, const TmsStringT<wchar_t>& what) {
    constexpr size_t mostTexts = 1000;  // a text with a changing number in it does not fill the memory
    static std::mutex mutex;
    static auto& written = *new std::set<std::wstring>;  // also for objects that end after it would
    std::wstring line = where.IsEmpty() ? std::wstring() : std::wstring(where.AsView()) + L": ";
    line += what.AsView();
    line += L'\n';
    {
        const std::lock_guard lock(mutex);
        if (written.size() >= mostTexts) written.clear();
        if (!written.insert(line).second) return;
    }
    OutputDebugStringW(line.c_str());
}

static thread_local DocumentPlace* innermostPlace = nullptr;

DocumentPlace::DocumentPlace(const TmsStringT<wchar_t>& newWhere)
    : where(innermostPlace ? innermostPlace->where : newWhere), outer(innermostPlace) {
    innermostPlace = this;
}
DocumentPlace::~DocumentPlace() {
    if (outer) outer->hasFault |= hasFault;
    innermostPlace = outer;
}

void DocumentPlace::LogFault(const TmsStringT<wchar_t>& what) {
    if (innermostPlace) innermostPlace->hasFault = true;
    LogDocumentFault(innermostPlace ? innermostPlace->where : TmsStringT<wchar_t>(), what);
}

}  // namespace Framework
