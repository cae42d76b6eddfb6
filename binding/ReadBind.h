#pragma once
// Functions that read texts of UI documents, and log those that are faulty.

#include <memory>

#include "binding/CreateBind.h"
#include "core/DocumentLog.h"
#include "platform/utils/exceptions.h"

namespace Framework {

// Calls `use`, which reads a text of a document. False: it threw. The log then names the place and the
// reason, unless `MarkAsExpected` was called.
template <class F>
bool CallAndLogFault(const DocumentPlace& place, F&& use) {
    try {
        use();
        return true;
    } catch (...) {
        const std::wstring reason = TmsPlatform::DescribeException();
        if (!place.HasFault()) DocumentPlace::LogFault(reason);
    }
    return false;
}

// Like `CreateDataBind`, but returns null instead of throwing, for instance if a data source belongs to an
// add-on that is not installed.
template <class T>
std::unique_ptr<IDataBind<T>> TryCreateDataBind(IDataContext* context, const TmsStringT<wchar_t>& text) {
    std::unique_ptr<IDataBind<T>> bind;
    CallAndLogFault(text, [&] { bind.reset(CreateDataBind<T>(context, text.c_str())); });
    return bind;
}

// Reads the value that a binding text describes. Returns `absent` if it describes none, or if reading fails.
template <class T>
T ReadBoundValue(IDataContext* context, const TmsStringT<wchar_t>& text, const T& absent = T()) {
    T value = absent;
    const std::unique_ptr<IDataBind<T>> bind = TryCreateDataBind<T>(context, text);
    const bool isRead = !bind || CallAndLogFault(text, [&] { bind->Read(value); });
    return isRead ? value : absent;
}

}  // namespace Framework
