#pragma once
// Binding texts that documents may have wrong.

#include <memory>

#include "binding/CreateBind.h"
#include "core/DocumentLog.h"

namespace Framework {

// Like `CreateDataBind`, but null also where the text asks for what is not there, such as a data source that
// went with its add-on. The log names it.
template <class T>
std::unique_ptr<IDataBind<T>> FindDataBind(IDataContext* context, const TmsStringT<wchar_t>& text) try {
    return std::unique_ptr<IDataBind<T>>(CreateDataBind<T>(context, text.c_str()));
} catch (const TmsStringT<wchar_t>& reason) {
    LogDocumentFault(text, reason);
    return nullptr;
} catch (...) {
    LogDocumentFault(text, L"cannot be read");
    return nullptr;
}

// What a binding text says at this moment; `absent` when it says nothing.
template <class T>
T ReadBoundText(IDataContext* context, const TmsStringT<wchar_t>& text, const T& absent = T()) {
    T value = absent;
    const std::unique_ptr<IDataBind<T>> bind = FindDataBind<T>(context, text);
    try {
        if (bind) bind->Read(value);
        return value;
    } catch (const TmsStringT<wchar_t>& reason) {
        LogDocumentFault(text, reason);
    } catch (...) {
        LogDocumentFault(text, L"cannot be read");
    }
    return absent;
}

}  // namespace Framework
