#pragma once

#include <string>
#include <vector>

#include "platform/host.h"

// An extension manager for tests. It records the calls that it receives, and reports errors when a script
// asks for them.
class Extensions : public TmsComponent::IExtensionManager {
public:
    using Str = TmsStringT<wchar_t>;

    const std::vector<std::wstring>& GetCalls() const { return calls; }
    void Fail(const Str& name, const Str& message);

    void StartB() override { calls.push_back(L"StartB"); }
    void StartA() override { calls.push_back(L"StartA"); }
    void PostStartB() override { calls.push_back(L"PostStartB"); }
    void Stop() override { calls.push_back(L"Stop"); }
    void QueryErrors(const ErrorQuery& query) override;
    void SetErrorCallback(ErrorCallback callback) override;
    void AcknowledgeErrors() override;
    void PostStartA() override { calls.push_back(L"PostStartA"); }

private:
    std::vector<std::wstring> calls;
    ErrorCallback onError;
    std::vector<ErrorSource> failed;
    Str message;
};
