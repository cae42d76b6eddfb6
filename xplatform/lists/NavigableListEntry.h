#pragma once

#include <optional>

#include "frames/IUserInterfaceMgr.h"
#include "items/NavigableItem.h"
#include "platform/drawing/tms2d.h"
#include "platform/glazier/mixins.h"
#include "platform/utils/lifetime.h"

class WXmlNode;
class _ICmnUI_UIItem;

// What its row entries ask of a list that focuses and selects rows by itself: the classic list box.
class INavigableRows {
public:
    virtual void FocusRow(unsigned long long row) = 0;  // brings it into view, focuses and selects it
    virtual bool IsRowFocusedAndSelected(unsigned long long row) = 0;
    virtual void FireItemFlyout(const WXmlNode& rowNode) = 0;
    virtual CRect GetRowLaunchSite(unsigned long long row) = 0;  // on the screen, where its flyout opens from
    // The parts of composite rows hear what the list's window hears.
    virtual void AddRowPart(Glazier::IMixin& part) = 0;
    virtual void RemoveRowPart(Glazier::IMixin& part) = 0;

protected:
    ~INavigableRows() = default;
};

// One row of a list as the container's keyboard and mouse see it. Made by WNavigableList.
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

    // What the list tells its rows.
    virtual void OnListKillFocus() {}  // closes the flyout
    virtual void PaintEntry(const Framework::DCXCDC& dc, const Glazier::IMetrics& metrics, const CRect& rect,
                            std::optional<unsigned> state, bool isLastRow);
    virtual void HideEntry() {}  // the row is painted no longer
    virtual CRect GetContentRect() const { return CRect(); }
    virtual CSize GetContentExtent() const { return CSize(); }            // may be larger than the rectangle
    virtual bool IsBusy() const { return pendingActivation != nullptr; }  // must outlive being out of sight
    virtual bool IsPressed() const { return false; }                      // by the mouse, on one of its parts

    Row GetRow() const { return row; }
    void SetRow(Row newRow) { row = newRow; }
    TmsStringT<wchar_t> key;  // by which the source knows the row, also when it has another number
    // A list in a pop-up behaves like a menu: once the present event is over, all pop-ups close.
    void QueueActivation();

protected:
    INavigableRows* GetRows() const;  // null: not the classic list box

private:
    void OnActivated();

    Row row;
    _ICmnUI_UIItem& item;  // the list
    IUserInterfaceMgr::Task pendingActivation;
};

// A plain row.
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
