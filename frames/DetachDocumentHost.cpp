// The documents stay open while the layout around them is built anew.

#include "containers/CompositeItemBase.h"
#include "containers/IDockHost.h"
#include "frames/Container.h"
#include "items/IItemBundle.h"

_ICmnUI_UIItem* WContainer::DetachDocumentHost() {
    Framework::Internal::IDockHost* host = FindDocumentDockHost();
    ICompositeItem* composite = host ? host->GetAbstractDockItem()->AsCompositeItem() : nullptr;
    auto* window = dynamic_cast<WCompositeItemBase*>(composite);
    auto* above = window ? dynamic_cast<WCompositeItemBase*>(window->GetParentComposite()) : nullptr;
    if (above) {
        above->DetachItem(window);
        // Until it has its new place it lies here: the former container goes.
        if (_ICmnUI_UIItemContainer* const own = compositeItem ? compositeItem->AsItemContainer() : nullptr) {
            window->SetItemContainer(own);
            if (_ICmnUI_ItemBundle* const bundle = window->GetItemBundle()) bundle->SetContainer(own);
        }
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
