/*
 * Records calls in order and keeps failures until they are acknowledged; the error callback
 * carries no details, which have to be fetched through QueryErrors.
 */
#include "demo/Extensions.h"

void Extensions::Fail(const Str& name, const Str& newMessage) {
    failed.push_back({L"demo", name});
    message = newMessage;
    if (onError) onError();
}

void Extensions::QueryErrors(const ErrorQuery& query) {
    calls.push_back(L"QueryErrors");
    query(failed, message);
}

void Extensions::SetErrorCallback(ErrorCallback callback) {
    calls.push_back(L"SetErrorCallback");
    onError = std::move(callback);
}

void Extensions::AcknowledgeErrors() {
    calls.push_back(L"AcknowledgeErrors");
    failed.clear();
}
