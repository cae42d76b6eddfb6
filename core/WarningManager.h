#pragma once

#include <vector>

#include "platform/utils/string.h"

namespace Framework {

// Warnings that the user may switch off. Each is identified by its name.
class WarningManager {
public:
    struct ResetToken {
        TmsStringT<wchar_t> name;
        bool enabled;  // whether the warning was on before DisableTemporarily
    };

    static void Register(const wchar_t* name, const TmsStringT<wchar_t>& description, bool hidden);
    static void Unregister(const wchar_t* name);

    // The host calls OnInitInstance when its preferences exist, and OnExitInstance before they are destroyed.
    // Outside this period, all warnings are off.
    static void OnInitInstance();
    static void OnExitInstance();

    static bool GetWarningEnabled(const wchar_t* name);
    static void SetWarningEnabled(const wchar_t* name, bool enabled);
    // Switches the warning off. To restore its state, the caller passes the returned values to
    // `SetWarningEnabled`.
    static ResetToken DisableTemporarily(const wchar_t* name);
    static std::vector<TmsStringT<wchar_t>> GetWarningList();  // without those registered as hidden

    // Called by programs that use this library, never by the library itself.
    static TmsStringT<wchar_t> GetWarningDescription(const wchar_t* name);
};

}  // namespace Framework

bool WarningsIsEnabled(const wchar_t* name);
void WarningsSetEnabled(const wchar_t* name, bool enabled);
