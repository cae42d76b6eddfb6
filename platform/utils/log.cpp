#include "platform/utils/log.h"

#include <algorithm>
#include <mutex>
#include <set>

#include "platform/kernel/log.h"
#include "platform/kernel/process.h"
#include "platform/utils/string.h"

void TmsPlatform::LogOnce(const std::wstring& text) {
    constexpr size_t mostTexts = 1000;  // limits the memory: some messages contain a new number each time
    static std::mutex mutex;
    static auto& written = *new std::set<std::wstring>;  // never deleted: objects log until the very end
    {
        const std::lock_guard lock(mutex);
        if (written.size() >= mostTexts) written.clear();
        if (!written.insert(text).second) return;
    }
    OutputDebugStringW((text + L"\n").c_str());
}

void TmsPlatform::WriteToStandardError(const std::wstring& text) {
    std::wstring line = text;
    std::ranges::replace(line, L'\n', L' ');
    TmsKernel::WriteError(ToUtf8(line + L'\n'));
}
