#pragma once

#include "containers/BasePopupDialogOwner.h"

class WToolbarContainer;

// Owners of the pop-ups that a toolbar opens itself. Each is part of its toolbar.
class WTBCPopupDialogOwner : public WBasePopupDialogOwner {
public:
    explicit WTBCPopupDialogOwner(WToolbarContainer& toolbar) : toolbar(toolbar) {}

    Framework::PEHandle PopupGetOwnerWindow() override;  // the toolbar: what it has opened closes with it
    IDataContext* PopupGetDataContext() override;
    bool PopupEatMouseClickOnClose() override;  // unless it drags an item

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
