#pragma once

#include "platform/bindery/provider.h"

// Stands while a property is read or written or a method runs, which may end the context of its own data
// source.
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

    // Runs the step once no data source of the provider is in a call on this thread. False: none is.
    static bool Await(IDataSourceProvider* provider, const TmsUtils::Delegate<void()>& step);
    static bool AwaitAll(const TmsUtils::Delegate<void()>& step);  // of whatever provider

private:
    static bool Await(DataSourceCall* call, const TmsUtils::Delegate<void()>& step);
    void Finish() const;

    [[gnu::tls_model("initial-exec")]] static inline constinit thread_local DataSourceCall* innermost =
        nullptr;

    const IDataSource* const source;
    DataSourceCall* const outer;
    bool isAwaited = false;
};
