#include "platform/utils/exceptions.h"

#include <cxxabi.h>

#include <cstdlib>
#include <exception>
#include <memory>

#include "platform/kernel/log.h"
#include "platform/kernel/text.h"
#include "platform/utils/log.h"
#include "platform/utils/string.h"

namespace TmsPlatform {

std::wstring DescribeType(const std::type_info& type) {
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
    return TmsKernel::FromUtf8(name ? name.get() : type.name());
}

// The exception that was logged already. It must be released as soon as it has been handled, because its type
// may belong to an add-on, which can be unloaded later.
static thread_local std::exception_ptr logged;

void MarkAsLogged() { logged = std::current_exception(); }
static void ClearLogged() {
    if (logged == std::current_exception()) logged = nullptr;
}
bool IsUnlogged() {
    const bool isUnlogged = logged != std::current_exception();
    ClearLogged();
    return isUnlogged;
}

std::wstring DescribeException() {
    // Cancels an earlier MarkAsLogged, which would keep the exception object alive for too long. A caller
    // that throws the exception again has to call MarkAsLogged anew.
    ClearLogged();
    try {
        throw;
    } catch (const TmsStringT<wchar_t>& text) {
        return text.c_str();
    } catch (const std::exception& exception) {
        return TmsKernel::FromUtf8(exception.what());
    } catch (...) {
        const std::type_info* const type = abi::__cxa_current_exception_type();
        return type ? DescribeType(*type) : L"unknown";
    }
}

void LogFailed(const std::wstring& who) {
    if (TmsKernel::IsLogWanted() && IsUnlogged())
        LogOnce(who + L" threw an exception: " + DescribeException());
}

void LogCaught(std::source_location place) {
    if (!TmsKernel::IsLogWanted() || !IsUnlogged()) return;
    std::string_view file = place.file_name();
    while (file.starts_with("../")) file.remove_prefix(3);
    LogOnce(L"Exception ignored in " + TmsKernel::FromUtf8(file) + L":" + std::to_wstring(place.line()) +
            L": " + DescribeException());
}

}  // namespace TmsPlatform
