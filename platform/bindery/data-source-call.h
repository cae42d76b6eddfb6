#pragma once

#include "platform/bindery/provider.h"

// Exists while a binding reads or writes a property of a data source, or calls a method. Such a call may
// close the data context that owns the data source. `Postpone` then delays the destruction of the data source
// until the call has returned.
class DataSourceCall {
public:
    explicit DataSourceCall(const IDataSource* source) : source(source), outer(innermost) {
        innermost = this;
    }
    ~DataSourceCall() {
        innermost = outer;
        if (hasPendingSteps) [[unlikely]]
            RunPendingSteps();
    }
    DataSourceCall(const DataSourceCall&) = delete;
    DataSourceCall& operator=(const DataSourceCall&) = delete;

    // If data sources of the provider are being called on this thread, returns true, and runs `step` when
    // these calls have returned. Otherwise returns false without running `step`, and the caller can run it at
    // once.
    static bool Postpone(IDataSourceProvider* provider, const TmsUtils::Delegate<void()>& step);
    // Like Postpone, but waits for the calls into all data sources, whatever their provider.
    static bool PostponeForAll(const TmsUtils::Delegate<void()>& step);

private:
    static bool Postpone(DataSourceCall* call, const TmsUtils::Delegate<void()>& step);
    void RunPendingSteps() const;

    [[gnu::tls_model("initial-exec")]] static inline constinit thread_local DataSourceCall* innermost =
        nullptr;

    const IDataSource* const source;
    DataSourceCall* const outer;
    bool hasPendingSteps = false;
};
