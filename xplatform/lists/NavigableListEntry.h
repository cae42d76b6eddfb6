#pragma once

#include <optional>

#include "frames/IUserInterfaceMgr.h"
#include "items/NavigableItem.h"
#include "platform/drawing/tms2d.h"
#include "platform/glazier/mixins.h"
#include "platform/utils/lifetime.h"

class WXmlNode;
class _ICmnUI_UIItem;

// Implemented by the element "listBox". Called by WNavigableListEntryBase, which represents one row of the
// list.
class INavigableRows {
public:
    virtual void FocusRow(unsigned long long row) = 0;  // scrolls the row into view, focuses and selects it
    virtual bool IsRowFocusedAndSelected(unsigned long long row) = 0;
    virtual void FireItemFlyout(const WXmlNode& rowNode) = 0;
    // Returns the rectangle on the screen beside which the flyout of the row opens.
    virtual CRect GetRowLaunchSite(unsigned long long row) = 0;
    // Registers a part of a composite row, so that it gets the messages of the list's window.
    virtual void AddRowPart(Glazier::IMixin& part) = 0;
    virtual void RemoveRowPart(Glazier::IMixin& part) = 0;

protected:
    ~INavigableRows() = default;
};

// Represents one row of a list in the keyboard and mouse navigation of the list's container. Created by
// WNavigableList.
class WNavigableListEntryBase : public INavigableItem, public TmsUtils::LifetimeTracked {
public:
    using Row = unsigned long long;

    WNavigableListEntryBase(Row row, _ICmnUI_UIItem& item) : row(row), item(item) {}
    ~WNavigableListEntryBase() override { EndLifetime(); }
    WNavigableListEntryBase(const WNavigableListEntryBase&) = delete;
    WNavigableListEntryBase& operator=(const WNavigableListEntryBase&) = delete;

    // INavigableItem
    void ShowItem(int, Framework::IWindowMover&) override {}
    void DestroyItem() override {}
    int IsItemEnabled() const override { return true; }
    int DoesItemAcceptFocus() const override { return false; }
    int OnItemSetFocus() override { return false; }
    int OnItemPianoModeMouseEnter(unsigned, CPoint) override { return false; }
    int OnItemPianoModeMouseLeave(unsigned) override { return false; }
    int OnItemLButtonDown(unsigned flags, CPoint point) override;
    int OnItemLButtonUp(unsigned, CPoint) override { return false; }
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    int DoesKeyShowFlyout(unsigned) const override { return false; }
    int DoesKeyHideFlyout(unsigned) const override { return false; }
    _ICmnUI_UIItem* GetNavigableUIItem() override { return &item; }

    // Called by the list
    virtual void OnListKillFocus() {}  // a row with a flyout closes it
    virtual void PaintEntry(const Framework::DCXCDC& dc, const Glazier::IMetrics& metrics, const CRect& rect,
                            std::optional<unsigned> state, bool isLastRow);
    virtual void HideEntry() {}  // called when the row is no longer visible
    virtual CRect GetContentRect() const { return CRect(); }
    virtual CSize GetContentExtent() const { return CSize(); }  // may be larger than GetContentRect()
    // Whether the entry must be kept even if its row is no longer visible.
    virtual bool IsBusy() const { return pendingActivation != nullptr; }
    virtual bool IsPressed() const { return false; }  // the mouse button is down on a part of the row

    Row GetRow() const { return row; }
    void SetRow(Row newRow) { row = newRow; }
    TmsStringT<wchar_t> key;  // the key of a composite row, to find the row again after changes
    // To be called when the row was chosen. Once the current event has been handled, the menus and pop-ups
    // that contain the list may close.
    void QueueActivation();

protected:
    INavigableRows* GetRows() const;  // null: the list is no listBox

private:
    void OnActivated();

    Row row;
    _ICmnUI_UIItem& item;  // the list that contains this row
    IUserInterfaceMgr::Task pendingActivation;
};

// A row that is not painted from a template.
class WNavigableListEntry : public WNavigableListEntryBase {
public:
    using WNavigableListEntryBase::WNavigableListEntryBase;

    int DoesItemAcceptFocus() const override { return true; }
    int OnItemSetFocus() override;
    int OnItemPianoModeMouseEnter(unsigned flags, CPoint point) override;
    int DoesKeyShowFlyout(unsigned key) const override { return key == VK_RIGHT; }
    int DoesKeyHideFlyout(unsigned key) const override { return key == VK_LEFT || key == VK_ESCAPE; }
    WNavigableListEntry* GetNavigableListEntry() override { return this; }
};
