/*
 * Declares a view container that remembers its last visibility, so that onShow reports changes
 * only.
 */
#pragma once

#include "containers/ViewContainer.h"

// The window of one panel ("dockerData").
class WDockerContainer : public WithBindings<WDockerContainer, WViewContainer> {
public:
    using WithBindings::WithBindings;

    static BindingMap GetBindingMap();

    void ShowItem(int show, Framework::IWindowMover& mover) override;
    bool HasLifecycleHandlers() const override {
        return WViewContainer::HasLifecycleHandlers() || IsBound(onShow);
    }

private:
    IEventBinding onShow;
    // Starts as false, so the first showing fires too.
    bool shownBefore = false;
};
