#include "core/DocumentLog.h"

#include "platform/utils/log.h"

namespace Framework {

void LogDocumentFault(const TmsStringT<wchar_t>& where, const TmsStringT<wchar_t>& what) {
    const std::wstring place = where.IsEmpty() ? std::wstring() : std::wstring(where.AsView()) + L": ";
    TmsPlatform::LogOnce(place + what.c_str());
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
