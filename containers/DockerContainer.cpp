/*
 * Registers the "dockerData" element and fires its onShow event when ShowItem takes the window
 * from hidden to shown, not when it is already shown.
 */
#include "containers/DockerContainer.h"

#include "binding/ControlProp.h"
#include "items/ElementFactory.h"
#include "items/OwnActions.h"

static ElementRegistration<ElementFactory<WDockerContainer>> dockerData_factoryfactory(L"dockerData");

static const OwnActions dockerData_ownActions{L"@onShow"};

BindingMap WDockerContainer::GetBindingMap() {
    static const BindingMapDestructor map{Event<void()>(L"onShow", &WDockerContainer::onShow)};
    return map;
}

void WDockerContainer::ShowItem(int show, Framework::IWindowMover& mover) {
    WViewContainer::ShowItem(show, mover);
    // Stored before firing, so a nested call sees the new state.
    const bool wasShown = std::exchange(shownBefore, show != 0);
    if (show && !wasShown && onShow.IsEstablished()) onShow.Fire();
}
