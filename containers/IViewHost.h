#pragma once

#include "containers/AbstractDockItem.h"
#include "items/Guid.h"
#include "platform/utils/files.h"

class IDataContext;
class WView;

namespace Framework::Internal {

class IViewContainer;

// Holds views and shows one of them at a time, with a tab for each.
class IViewHost : public IAbstractDockItemCoupler {
public:
    using Str = TmsStringT<wchar_t>;
    // The bits are those of IPopupDialogOwner::CloseUpCriteria: they determine which pop-ups close when a
    // view gets the focus.
    enum ActivationReason : int { Activated_ByProgram = 1, Activated_ByUser = 3 };

    virtual Str GetCategory() = 0;
    virtual int ViewCount() = 0;
    virtual void ActivateCurrentView(bool focus, int reason) = 0;
    virtual void ActivateView(const WCmnUI_Guid& id, bool focus, int reason) = 0;
    virtual void Deactivate() = 0;  // called when another host of the same category was activated
    // Returns false if `askView` is true and the view prevents closing.
    virtual bool CloseView(const WCmnUI_Guid& id, bool immediately, bool askView) = 0;
    virtual bool CloseAllViews(bool askViews) = 0;
    virtual bool QueryCanCloseView(const WCmnUI_Guid& id) = 0;
    virtual bool QueryCanClose() = 0;
    // Attaches the view `item`. If `item` is another view host, attaches all views of that host instead.
    virtual bool AttachView(int index, IDockItem* item) = 0;
    virtual void RefreshForCategory(const Str& category) = 0;
    virtual IViewContainer* GetViewContainerAt(int index) = 0;
    virtual IViewContainer* FindViewContainer(const WCmnUI_Guid& id) = 0;
    virtual void ToggleCollapsed() = 0;
    virtual bool IsCollapsed() = 0;
    virtual bool IsHidden() = 0;
    virtual IDockItem* AsDockItem() = 0;
    virtual bool HasDataContext(IDataContext* context) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual void ToggleViewMenu(const WCmnUI_Guid& id) = 0;
    virtual void CollectViewElements(std::vector<WView*>& views) = 0;

protected:
    ~IViewHost() = default;
};

}  // namespace Framework::Internal
