#pragma once
// Binding texts that documents may have wrong.

#include <memory>

#include "binding/CreateBind.h"
#include "core/DocumentLog.h"
#include "platform/utils/exceptions.h"

namespace Framework {

// Uses a text of a document, which may throw; false: it did, and the log names its place and the reason.
template <class F>
bool TryDocumentText(const DocumentPlace& place, F&& use) {
    try {
        use();
        return true;
    } catch (...) {
        const std::wstring reason = TmsPlatform::DescribeException();
        if (!place.HasFault()) DocumentPlace::LogFault(reason);
    }
    return false;
}

// Like `CreateDataBind`, but null also where the text asks for what is not there, such as a data source that
// went with its add-on.
template <class T>
std::unique_ptr<IDataBind<T>> FindDataBind(IDataContext* context, const TmsStringT<wchar_t>& text) {
    std::unique_ptr<IDataBind<T>> bind;
    TryDocumentText(text, [&] { bind.reset(CreateDataBind<T>(context, text.c_str())); });
    return bind;
}

// What a binding text says at this moment; `absent` when it says nothing.
template <class T>
T ReadBoundText(IDataContext* context, const TmsStringT<wchar_t>& text, const T& absent = T()) {
    T value = absent;
    const std::unique_ptr<IDataBind<T>> bind = FindDataBind<T>(context, text);
    const bool isRead = !bind || TryDocumentText(text, [&] { bind->Read(value); });
    return isRead ? value : absent;
}

}  // namespace Framework
