#pragma once

#include "platform/bindery/provider.h"

// Exists while a property of a data source is read or written, or a method runs. Such a call may destroy the
// context of its own data source: `Await` postpones that until the call has returned.
class DataSourceCall {
public:
    explicit DataSourceCall(const IDataSource* source) : source(source), outer(innermost) {
        innermost = this;
    }
    ~DataSourceCall() {
        innermost = outer;
        if (isAwaited) [[unlikely]]
            Finish();
    }
    DataSourceCall(const DataSourceCall&) = delete;
    DataSourceCall& operator=(const DataSourceCall&) = delete;

    // Runs `step` when the last call on this thread into a data source of the provider has returned. False:
    // there is no such call, and `step` is not run.
    static bool Await(IDataSourceProvider* provider, const TmsUtils::Delegate<void()>& step);
    static bool AwaitAll(const TmsUtils::Delegate<void()>& step);  // the same for all providers

private:
    static bool Await(DataSourceCall* call, const TmsUtils::Delegate<void()>& step);
    void Finish() const;

    [[gnu::tls_model("initial-exec")]] static inline constinit thread_local DataSourceCall* innermost =
        nullptr;

    const IDataSource* const source;
    DataSourceCall* const outer;
    bool isAwaited = false;
};
