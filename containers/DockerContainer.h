#pragma once

#include "containers/ViewContainer.h"

// The window of one docker.
class WDockerContainer : public WViewContainer {
public:
    explicit WDockerContainer(WCmnUI_GlobalItemProperties& properties) : WViewContainer(properties) {}

    static BindingMap GetBindingMap();
    static void IterateBindings(Visit visit);

    void ShowItem(int show, Framework::IWindowMover& mover) override;
    bool AnnouncesItself() const override { return WViewContainer::AnnouncesItself() || IsBound(onShow); }

private:
    IEventBinding onShow;
    bool shownBefore = false;
};
