// The documents stay open while the layout around them is built anew.

#include "containers/CompositeItemBase.h"
#include "containers/IDockHost.h"
#include "frames/Container.h"

_ICmnUI_UIItem* WContainer::DetachDocumentHost() {
    Framework::Internal::IDockHost* host = FindDocumentDockHost();
    ICompositeItem* composite = host ? host->GetAbstractDockItem()->AsCompositeItem() : nullptr;
    auto* window = dynamic_cast<WCompositeItemBase*>(composite);
    auto* above = window ? dynamic_cast<WCompositeItemBase*>(window->GetParentComposite()) : nullptr;
    if (above) {
        above->DetachItem(window);
        if (auto* element = dynamic_cast<WContainer*>(window->GetElement())) element->SetParent(this);
    }
    for (IElement* child : std::exchange(children, {})) {
        child->Hide();
        delete child;
    }
    initialized = false;
    childrenShown = false;
    DropStateNode();
    Walk([](IElement* element) {
        element->DropStateNode();
        return true;
    });
    return window;
}
