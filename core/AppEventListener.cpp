/*
 * Counts how often a listener was activated and keeps it in the registrar while the count is above
 * zero. The registrar calls back to add its records to the broadcaster or to take them out.
 */
#include "core/AppEventListener.h"

#include "core/AppEventRegistrar.h"

AppEventListener::AppEventListener(bool activate) {
    if (activate) ActivateAppEventListeners();
}

AppEventListener::AppEventListener(const AppEventListener& other)
    : records(other.records), initialized(other.initialized), activations(other.activations) {}

AppEventListener::~AppEventListener() {
    if (activations > 0) WAppEventRegistrar::GetInstance().RemoveEventListener(this);
}

void AppEventListener::ActivateAppEventListeners() {
    // Only the step from 0 to 1 adds the listener. After two activations, the second deactivation
    // removes it.
    if (activations++ == 0) WAppEventRegistrar::GetInstance().AddEventListener(this);
}

void AppEventListener::DeactivateAppEventListeners() {
    if (--activations == 0) WAppEventRegistrar::GetInstance().RemoveEventListener(this);
}

void AppEventListener::RegisterAppEventListeners() {
    for (const auto& record : records) record->Register(IAppEventBroadcaster::GetInstance());
}

void AppEventListener::UnregisterAppEventListeners() {
    for (const auto& record : records) record->Unregister(IAppEventBroadcaster::GetInstance());
}
