#pragma once

#include "containers/BasePopupDialogOwner.h"

class WToolbarContainer;

// Owner of the pop-ups that a toolbar opens itself, such as the list of items that did not fit into the bar.
class WTBCPopupDialogOwner : public WBasePopupDialogOwner {
public:
    explicit WTBCPopupDialogOwner(WToolbarContainer& toolbar) : toolbar(toolbar) {}

    Framework::PEHandle PopupGetOwnerWindow() override;  // the toolbar, so that its pop-ups close with it
    IDataContext* PopupGetDataContext() override;
    bool PopupEatMouseClickOnClose() override;  // false while customizing: the click may drag an item

protected:
    WToolbarContainer& toolbar;
};

class WTBContextPopupDialogOwner : public WTBCPopupDialogOwner {
public:
    using WTBCPopupDialogOwner::WTBCPopupDialogOwner;
    Framework::PEHandle PopupGetOwnerWindow() override;
};

class WTBOverflowPopupDialogOwner : public WTBCPopupDialogOwner {
public:
    using WTBCPopupDialogOwner::WTBCPopupDialogOwner;
    CloseUpCriteria PopupGetCloseUpCriteria() override { return CloseWithUser; }
};

class WTBCQuickCustPopupDialogOwner : public WTBCPopupDialogOwner {
public:
    using WTBCPopupDialogOwner::WTBCPopupDialogOwner;
    Framework::LayoutProperties PopupGetLayoutProperties() override;
};
