#pragma once
// The strip of page tabs (WSheetTabWnd) calls these classes to read the pages and to handle clicks and
// buttons.

#include <memory>

#include "platform/mfc/values.h"
#include "platform/utils/string.h"

class CMenu;
class WSheetTabWnd;

class WBehaviorBase {
public:
    virtual ~WBehaviorBase() = default;
};

class WBehavior : public WBehaviorBase {
public:
    virtual int Do() = 0;
};

class WTabBehavior : public WBehavior {
public:
    WSheetTabWnd* tabWnd = nullptr;  // the strip of tabs; already set when the function Do() is called
};

// Do() copies the details of the click into the protected members.
class WClickTabBehavior : public WTabBehavior {
public:
    int Do() override;

protected:
    UINT flags = 0;
    CPoint point;  // relative to the strip of tabs
    int tab = -1;
    DWORD data = 0;
};

// Shows a menu where the user has clicked. The chosen command goes to the main window.
class WRPopupMenuBehavior : public WClickTabBehavior {
public:
    int Do() override;
    virtual void FillMenu(CMenu* menu) = 0;
};

// Provides the pages of the current document, and the behaviors for clicks on their tabs.
class WUpdateTabBehavior : public WTabBehavior {
public:
    using Str = TmsStringT<wchar_t>;

    // Makes the tabs match the pages.
    int Do() override;
    // Moves a page (mode 1) or copies it (mode 8). The parameters are from, to and mode.
    virtual int DoPageTabMoveOrCopy(int, int, UINT) { return 1; }
    virtual int nOnGetTabCount(int category) = 0;
    virtual void OnGetTabText(int index, Str* text, int category) = 0;
    virtual int nOnGetCurTab(int category) = 0;

    const std::shared_ptr<WClickTabBehavior>& GetLClickBehavior() const { return leftClick; }
    const std::shared_ptr<WClickTabBehavior>& GetLDblClickBehavior() const { return leftDoubleClick; }
    const std::shared_ptr<WRPopupMenuBehavior>& GetRPopupMenuBehavior() const { return contextMenu; }

    // Called by programs that use this library, never by the library itself.
    virtual int nOnGetCategoryCount() const { return 1; }
    virtual int nOnGetCategoryID(int) const { return 0; }

protected:
    std::shared_ptr<WClickTabBehavior> leftClick, leftDoubleClick;
    std::shared_ptr<WRPopupMenuBehavior> contextMenu;
};

class WInsertBeforeBehavior : public WBehavior {
public:
    virtual void DoInsertPage(int currentPage) = 0;  // the first page is 1
    virtual int CanInsertPage(int currentTab) = 0;
};

class WInsertAfterBehavior : public WBehavior {
public:
    virtual void DoInsertPage(int currentPage) = 0;  // the first page is 1
    virtual int CanInsertPage() = 0;
};
