#pragma once
// ClickEventsOf returns the object at which tests register listeners for clicks in a web page.

#include "platform/pages.h"
#include "platform/utils/lifetime.h"

inline TmsUtils::comlike_ptr<IConnectionPoint> ClickEventsOf(IDispatch* document) {
    void* found = nullptr;
    if (document->QueryInterface(IID_IConnectionPointContainer, &found) != S_OK) return {};
    const auto points = TmsUtils::comlike_ptr<IConnectionPointContainer>::Attach(
        static_cast<IConnectionPointContainer*>(found));
    IConnectionPoint* clicks = nullptr;
    points->FindConnectionPoint(DIID_HTMLDocumentEvents2, &clicks);
    return TmsUtils::comlike_ptr<IConnectionPoint>::Attach(clicks);
}
