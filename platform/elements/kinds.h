/*
 * Forms the boundary between the framework and its native elements. The framework calls the
 * abstract methods to push state into an element, and the element calls back through structs of
 * std::function: RequestHandlers ask for data or have something painted, EventHandlers report what
 * has happened. A caller fills both structs, hands them with a parent to a creation function and
 * owns the object that comes back. Tasks that the kinds share, such as moving, showing, enabling
 * and focusing, go through the IPlatformElement from GetElement. Tooltips, scroll bars and the
 * document view stand outside the common base class and declare what they need themselves.
 */
#pragma once
// One interface for each kind of native element, and the functions that create them.

#include <memory>

#include "platform/comctl/row-marks.h"
#include "platform/drawing/tms2d.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/elements/item-model.h"

// Forward declarations suffice for the canvas and the MFC classes because the interfaces mention
// them only as pointers. A file that draws or handles a window includes the complete headers
// itself, as image-control.cpp does for SkCanvas.
class SkCanvas;
class CWnd;
class CScrollBar;
struct NCCALCSIZE_PARAMS;
struct DATABOUNDAPP_INITDATA;
namespace ATL {
// Passed by reference in a signature, so the declaration is enough here. Code that creates or
// reads a date needs the complete class.
class COleDateTime;
}

namespace Framework::UI {

// The base of the native kinds. A kind with handlers has to name its structs RequestHandlers and
// EventHandlers, because the templates Records and Copy look up exactly these names. The two
// aliases let the nested structs of derived kinds refer to the common handlers without
// qualification.
class IPlatformKind {
public:
    using CommonRequestHandlers = IPlatformElement::CommonRequestHandlers;
    using CommonEventHandlers = IPlatformElement::CommonEventHandlers;

    // Has to be virtual: the owner holds a std::unique_ptr to the interface and deletes the
    // control through it. For a WindowedKind this runs the destructor that closes the window
    // before the window object goes away.
    virtual ~IPlatformKind() = default;
    // The control keeps ownership. WindowedKind returns the address of a member, so the pointer
    // must not be deleted and dangles once the control is gone.
    virtual IPlatformElement* GetElement() = 0;
};

// No control uses the kinds from here to IPlatformContainer. They exist only for the table of creation
// functions.
class IPlatformButton : public IPlatformKind {
public:
    enum class SubType : int { Push = 0 };
};
class IPlatformSpinControl : public IPlatformKind {};
class IPlatformStackedSpinControl : public IPlatformKind {};
class IPlatformEditControl : public IPlatformKind {};
class IPlatformProgressControl : public IPlatformKind {};
class IPlatformTreeControl : public IPlatformKind {};
class IPlatformComboBoxControl : public IPlatformKind {};
class IPlatformSliderControl : public IPlatformKind {};
class IPlatformContainer : public IPlatformKind {};

// Here the handler structs derive from the common ones, whereas the other kinds with structs of
// their own hold them in a member `common`. ImageWindow can therefore pass the address of the
// whole struct where ElementWindow expects the common handlers; for the other kinds it would be
// the address of the member.
class IPlatformImageControl : public IPlatformKind {
public:
    struct RequestHandlers : CommonRequestHandlers {
        // Called while the window paints, with the background already filled in, so an empty
        // function leaves the plain background. ImageWindow ignores the result. The handler may
        // destroy the element, which is why the window checks that it is still alive before it
        // draws the focus ring on top of the picture.
        std::function<bool(SkCanvas*)> paint;
    };
    struct EventHandlers : CommonEventHandlers {
        // Pointer and key events, separate from the common ones. Wheel events arrive in whole
        // notches: as long as neither axis has completed one, ImageWindow reports the event as
        // handled and passes nothing on.
        IPlatformElement::EventHandlers element;
    };
    // ImageControl only marks the window as invalid. The `paint` handler runs later, with the next
    // paint message, so several calls in a row can end in a single repaint.
    virtual void Update() = 0;
};

// A combo box whose face is drawn by the caller and whose drop-down list lies outside this
// interface. The element asks `isOpen` for the state of the list and reports onDropDown, but there
// is no method here to open or close it.
class IPlatformCellComboControl : public IPlatformKind {
public:
    struct RequestHandlers {
        std::function<void(SkCanvas*)> paintFace;
        std::function<bool()> hasBitmap;  // whether the current item is shown as a picture
        std::function<bool()> isOpen;     // whether the drop-down list is open
        CommonRequestHandlers common;
    };
    struct EventHandlers {
        std::function<void()> onDropDown;
        CommonEventHandlers common;
    };
    virtual void InvalidateRect(const CRect& rect, bool erase) = 0;
    virtual CRect GetContentRect() const = 0;      // element coordinates
    virtual CRect GetOwnerWindowRect() const = 0;  // on the screen
    virtual void SetItemText(int row, const TmsStringT<wchar_t>& text) = 0;
    virtual void SetCurrentIndex(int row) = 0;
};

// A combo box that can also have an edit field. As in the cell combo, the caller paints the face
// and answers whether the list is open; in addition it gets the keys listed in Key and the changes
// to the text.
class IPlatformComboBoxExControl : public IPlatformKind {
public:
    struct RequestHandlers {
        std::function<void(SkCanvas*)> paintFace;
        std::function<bool()> isImageFace;
        std::function<bool()> isOpen;
        CommonRequestHandlers common;
    };
    struct EventHandlers {
        std::function<void(KeyboardButton const&)> onKey;
        std::function<void()> onDropDown;
        std::function<void(const TmsStringT<wchar_t>&)> onEditChanged;  // only for edits by the user
        CommonEventHandlers common;
    };
    // The keys that `onKey` gets.
    enum Key : KeyboardButton {
        // The enumerators are not in numeric order, so a range check or a table built from their
        // sequence needs care: Enter is 0x10000002 although it comes after Tab with 0x10000003.
        // The enum is unscoped and based on KeyboardButton, so its values can be compared directly
        // with the argument of `onKey`.
        Tab = 0x10000003,
        Enter = 0x10000002,
        Backspace = 0x10000001,
        Escape = 0x10000004,
        Space = 0x10000005,
        Down = 0x10000006,
        Delete = 0x10000007
    };
    virtual void InvalidateRect(const CRect& rect, bool erase) = 0;
    virtual void GetContentRect(CRect& rect) const = 0;
    virtual void SetEditable(bool editable) = 0;
    virtual void SetCueText(const TmsStringT<wchar_t>& text) = 0;
    virtual void SetMaxChars(int count) = 0;
    virtual void GetEditText(TmsStringT<wchar_t>& text) const = 0;
    virtual void BeginEdit() = 0;
    // Text set here is not an edit by the user and so is not reported by onEditChanged. A handler
    // of that event can thus correct the text without being called again for its own change.
    virtual void SetEditText(const TmsStringT<wchar_t>& text) = 0;
    virtual void SetEditSelection(int first, int last) = 0;  // `last` -1: to the end of the text
    virtual void SetItemText(int row, const TmsStringT<wchar_t>& text) = 0;
    virtual void SetCurrentIndex(int row) = 0;
    virtual void GetOwnerWindowRect(CRect& rect) const = 0;
};

// A list or icon grid that takes its items from an ITmsItemModel and refers to them by
// TmsItemIndex. An index owns nothing and ends with the next reset of the model, so code on either
// side must not keep one across a reset.
class IPlatformListBoxControl : public IPlatformKind {
public:
    // Tells a handler of onItemClicked which part of a click sequence it sees. A double click
    // arrives as a first click, then as Second, then as onItemActivated, so whatever the first
    // click starts has already begun when the second one arrives.
    enum class Click {
        Plain,
        OnCurrent,  // a click on the current row, which may open an editor
        Second      // the second click of a double click; onItemActivated follows
    };
    struct RequestHandlers {
        std::function<CRect(SkCanvas*, int row)> paintItemImage;
        CommonRequestHandlers common;
    };
    struct EventHandlers {
        IPlatformElement::EventHandlers element;
        // Passes the index by reference, as the other item events do. A handler that needs the
        // item later should copy the index, and drop the copy when the model is reset.
        std::function<void(const TmsItemIndex&)> onHotItemChanged;
        std::function<void(const TmsItemIndex&, int column, CPoint, Click)> onItemClicked;
        std::function<void(const TmsItemIndex&, int column)> onItemActivated;
        std::function<void(const TmsItemIndex&, int column, CPoint)> onItemTooltip;
        std::function<void()> onClicked;  // a click outside the rows
        std::function<void()> onSelectionChanged;
        std::function<void()> onGroupToggled;  // the user has expanded or collapsed a group
        std::function<void()> onScrolled;
        CommonEventHandlers common;
    };
    virtual void TakeFocus() = 0;
    virtual bool IsActiveList() const = 0;
    virtual void GetItemRect(CRect& rect, const TmsItemIndex& index, int column) const = 0;
    virtual CRect GetRowsRect() const = 0;  // the area for rows, below the header
    virtual void Update() = 0;
    virtual void InvalidateRow(int row) = 0;
    virtual void SetHasGroups(bool hasGroups) = 0;
    // Takes shared ownership, so the list can keep the model alive after the caller has let go of
    // it. Indices that were obtained from an earlier model say nothing about the new one.
    virtual void SetModel(std::shared_ptr<ITmsItemModel> model) = 0;
    virtual void SetColumns(const std::vector<TmsStringT<wchar_t>>& captions) = 0;
    virtual void SetHeaderVisible(bool visible) = 0;
    virtual void SetColumnWidth(int column, int width) = 0;
    virtual void SetIconSize(CSize size) = 0;
    // The meaning depends on SetSpacingIsDistance. By default, a size of 80 by 90 places the cells
    // 80 apart across and 90 apart down; after SetSpacingIsDistance(false) the same numbers give
    // the size of the picture in a cell.
    virtual void SetItemSpacing(CSize size) = 0;
    virtual void MeasureRows(CSize& size, CSize preferred, int rows) const = 0;
    // Returns the item through the parameter, like HitTest and GetCurrentItem. A default
    // TmsItemIndex has row -1 and fails IsValid, so a caller that passes a fresh one can tell
    // afterwards whether it was given an item.
    virtual void GetHotItem(TmsItemIndex& index) const = 0;
    virtual void HitTest(TmsItemIndex& index, CPoint point) const = 0;
    virtual void GetSelectedItems(std::vector<TmsItemIndex>& items, int flags) const = 0;
    virtual void GetCurrentItem(TmsItemIndex& index) const = 0;
    // Needed before SelectItem to replace the selection in a list with multiple selection, because
    // SelectItem adds to what is already selected there.
    virtual void ClearSelection() = 0;
    // Adds the item to the selection. In a list with single selection, replaces the selection.
    virtual void SelectItem(const TmsItemIndex& index) = 0;
    // Scrolls to the row, and to the column unless it is -1.
    virtual void EnsureVisible(const TmsItemIndex& index, int column = -1) = 0;
    virtual void SetCurrentItem(const TmsItemIndex& index) = 0;
    // Returns the rows on which the next key or click depends, such as the current row and the start of a
    // selection with Shift. The rows are counted among all items, without the headers of groups. A reset of
    // the model clears these marks, so the caller has to set them again.
    virtual TmsControls::RowMarks GetMarks() = 0;
    // Expects the same counting as GetMarks. With two groups of three items, three rows come
    // before the first item of the second group, although four or more lines may be above it on
    // the screen because of the headers. To carry the marks over a reset, read them before it and
    // set them after it.
    virtual void SetMarks(const TmsControls::RowMarks& marks) = 0;
    virtual void CollapseGroup(const TmsItemIndex& index) = 0;
    virtual void ExpandGroup(const TmsItemIndex& index) = 0;
    virtual void SetCollapsibleGroups(bool collapsible, const std::shared_ptr<ITmsItemModel>& model) = 0;
    virtual bool IsAtFirstItem() const = 0;
    virtual bool IsAtLastItem() const = 0;
    // What SetItemSpacing sets in a grid. True (the default): the distance from cell to cell. False: the size
    // of the picture in a cell.
    virtual void SetSpacingIsDistance(bool isDistance) = 0;
    virtual void SetCueText(const TmsStringT<wchar_t>& text) = 0;
    virtual void SetUseNativeSelection(bool use) = 0;
    virtual void SetMultipleSelect(bool multiple) = 0;
    virtual int GetExtraWidth() const = 0;
    // `colors`: the colors of the scheme, starting with Glazier::Color_Field.
    virtual void SetScheme(const std::vector<uint32_t>& colors) = 0;
};

// A list that holds no rows itself. The interface has no setter for the number of rows, their
// height, the width of the content or the indentation, so the element has to ask the request
// handlers for them.
class IPlatformContentListBoxControl : public IPlatformKind {
public:
    struct RequestHandlers {
        CommonRequestHandlers common;
        std::function<void(SkCanvas*)> paint;
        // If a function like this is empty and is called through ElementWindow::CallHandler, the
        // answer is 0, or false for the ones that return bool. A caller for whom that is wrong has
        // to supply a function.
        std::function<int()> getRowCount;
        std::function<int()> getFocusRow;  // the row that gets the focus ring
        std::function<int()> getRowHeight;
        std::function<int()> getContentWidth;
        std::function<int()> getIndentation;
        std::function<bool()> isHorizontallyStretched;
    };
    struct EventHandlers {
        IPlatformElement::EventHandlers element;
        CommonEventHandlers common;
        // Tells which bar has changed but not its position. A handler that needs the position asks
        // GetScrollPos with the same orientation.
        std::function<void(ScrollbarOrientation)> onScrollbarChanged;
    };
    virtual CRect GetRowRect(int shownRow) const = 0;
    virtual void Refresh() = 0;
    virtual float GetScrollRowOffset() const = 0;
    virtual void SetScrollPos(ScrollbarOrientation orientation, int position) = 0;
    virtual int GetScrollPos(ScrollbarOrientation orientation) const = 0;
    virtual int GetScrollMax(ScrollbarOrientation orientation) const = 0;
    virtual int GetScrollMin(ScrollbarOrientation orientation) const = 0;
    virtual bool HasScrollBar(ScrollbarOrientation orientation) const = 0;
};

// A grid that the caller paints completely and whose scroll bar it controls: range, line step,
// page step and position are set one by one and not derived from any content, as the interface has
// no notion of cells.
class IPlatformPaletteGrid : public IPlatformKind {
public:
    struct RequestHandlers {
        CommonRequestHandlers common;
        std::function<void(SkCanvas*)> paint;
    };
    struct EventHandlers {
        IPlatformElement::EventHandlers element;
        CommonEventHandlers common;
    };
    virtual void SetScrollBarPosition(int position) = 0;
    // `mode`: 0 for the vertical bar, 1 for the horizontal one. If `show` is false, both are hidden.
    virtual void ShowScrollBar(bool show, int mode) = 0;
    virtual int GetScrollBarPosition() const = 0;
    virtual void SetScrollBarRange(int extent) = 0;
    virtual void SetScrollBarLineStep(int step) = 0;
    virtual void SetScrollBarPageStep(int step) = 0;
};

class IPlatformBrowserControl : public IPlatformKind {
public:
    struct RequestHandlers {
        CommonRequestHandlers common;
        std::function<bool()> openLinksExternally;
        // Has a default because an empty function called through CallHandler counts as false, and
        // the answer without a handler is meant to be true. Assigning an empty function here would
        // therefore turn the answer around.
        std::function<bool()> preventHotKeys = [] { return true; };
        std::function<bool()> noContextMenu;
    };
    struct EventHandlers {
        CommonEventHandlers common;
        // With no handler, CallHandler yields false, which lets the navigation go on.
        std::function<bool(const TmsStringT<wchar_t>&)> onNavigate;  // true: cancels the navigation
        std::function<void(const TmsStringT<wchar_t>&)> onCompleted;
        std::function<void(const TmsStringT<wchar_t>&)> onPageSource;
    };
    virtual void Navigate(const TmsStringT<wchar_t>& url, const TmsStringT<wchar_t>& readAccessUrl) = 0;
    virtual void Refresh() = 0;
    virtual void GoBack() = 0;
    virtual void GoForward() = 0;
    virtual void SetZoomFactor(int percent) = 0;
    virtual void Print() = 0;
    virtual void AfterNavigate() = 0;
    virtual void SuppressDialogs(bool suppress) = 0;
    virtual void SetStyleSheet(const TmsStringT<wchar_t>& text) = 0;
    virtual bool CanGoBack() const = 0;
    virtual bool CanGoForward() const = 0;
};

// Has no requests beyond the common ones. The alias still gives the kind a RequestHandlers type,
// so that Records and Copy work for it as for the others; the date control does the same.
class IPlatformPopupSliderControl : public IPlatformKind {
public:
    using RequestHandlers = CommonRequestHandlers;
    struct EventHandlers {
        std::function<void(double)> onTracking;
        std::function<void(double)> onValueChanged;
        CommonEventHandlers common;
        std::function<void()> onStepped;          // when an arrow button is released, and after onSliderEnded
        std::function<void(bool)> onSliderEnded;  // the slider was closed by Return (true) or Escape (false)
    };
    struct State {  // the values of the control's properties
        double rangeMin = 0, rangeMax = 100, value = 0, trackingPos = 0;
        unsigned numDecimalPlaces = 0;
        int displayUnit = 22, showUnit = 0, unitStringType = 4;
        double majorTickFreq = 20, minorTickFreq = 10, increment = 1;
        int vertical = 0;
        bool ambiguous = false;  // the selected objects have different values
    };
    // Takes the complete set of properties. To change one of them, pass the others along with
    // their present values: a newly made State carries the defaults, such as the range 0 to 100
    // and the value 0. The number in `value` says nothing about `ambiguous`, which has to be set
    // separately.
    virtual void SetState(const State& state) = 0;
};

class IPlatformDateTimeControl : public IPlatformKind {
public:
    using RequestHandlers = CommonRequestHandlers;
    struct EventHandlers {
        std::function<void(const ATL::COleDateTime&)> onValueChanged;
        CommonEventHandlers common;
        // The user has chosen a day in the calendar. If this has changed the value, onValueChanged is called
        // first.
        std::function<void()> onDayChosen;
    };
    // The value comes in as an Any, while onValueChanged delivers an ATL::COleDateTime, so the two
    // directions use different types.
    virtual void SetState(bool timeMode, bool editable, const TmsStringT<wchar_t>& format,
                          const TmsUtils::Any& value) = 0;
};

// Adds nothing to the base class, and its creation function takes a parent but no handlers. What a
// caller can do with it goes through GetElement.
class IPlatformCustomControlHost : public IPlatformKind {};

// Not an IPlatformKind: it offers no IPlatformElement and has no handlers, so the caller controls
// it entirely by these methods.
class IPlatformTooltip {
public:
    virtual ~IPlatformTooltip() = default;
    // `point` is on the screen, `rect` in the owner window. The tooltip closes when the pointer leaves
    // `rect`.
    virtual void Show(const TmsStringT<wchar_t>& header, const TmsStringT<wchar_t>& body, CPoint point,
                      const CRect& rect) = 0;
    virtual void Hide() = 0;
    // The answer is not limited to this object. It can be true while this tooltip is hidden, so it
    // does not tell whether a call of Hide is due.
    virtual bool IsShowing() const = 0;  // whether any element shows a tooltip
};

class IPlatformScrollbar {
public:
    virtual ~IPlatformScrollbar() = default;
    virtual void SetInfo(int minimum, int maximum, int page, int position) = 0;
    virtual int GetPosition() const = 0;
    virtual void Show(bool show) = 0;
    virtual void Enable(bool enable) = 0;
};

class ISystemDialogQuery {
public:
    virtual ~ISystemDialogQuery() = default;
    virtual bool IsSystemDialogOpen() const = 0;
};

// The window of the program's document. Keeps its pixels between paints.
class IPlatformDocumentView {
public:
    // The handlers for the messages of the view's window. Their order is fixed. The number in a name such as
    // `unused4` is the position of the handler, counted from 0.
    struct MessageHandlers {
        using Key = std::function<void(UINT, UINT, UINT)>;
        using Mouse = std::function<void(UINT, CPoint)>;
        using Scroll = std::function<void(UINT, UINT, CScrollBar*)>;
        // Shared defaults for the handlers with the same signature. They do nothing, which lets
        // the code that dispatches messages call such a handler without testing it first.
        static void NoKey(UINT, UINT, UINT) {}
        static void NoMouse(UINT, CPoint) {}

        // Has no default, like onSetCursor, onContextMenu, onMouseEnter, onMouseLeave and the
        // unused entries. Calling an empty std::function throws std::bad_function_call, so these
        // have to be set or tested before a call.
        std::function<void(void*)> onElementEvent;
        std::function<void()> onElementNotice = [] {};
        std::function<void(CWnd*)> onWindow2 = [](CWnd*) {};
        std::function<void(CWnd*)> onWindow3 = [](CWnd*) {};
        // The unused entries hold places in the fixed order. Removing this one would move
        // onCaptureChanged from position 5 to 4, and each handler below it likewise.
        std::function<void()> unused4;
        std::function<void(CWnd*)> onCaptureChanged = [](CWnd*) {};
        std::function<void(CWnd*, UINT, UINT)> onSetCursor;
        std::function<void(CWnd*, uint32_t packedPoint)> onContextMenu;
        std::function<void()> unused8;
        std::function<void(UINT, int, int)> onSize = [](UINT, int, int) {};
        std::function<void(int, NCCALCSIZE_PARAMS*)> onNcCalcSize = [](int, NCCALCSIZE_PARAMS*) {};
        // The parameters match those of CWnd::OnHScroll in MFC, where the last one is null if the
        // scroll bar belongs to the window itself and is not a separate control.
        Scroll onHScroll = [](UINT, UINT, CScrollBar*) {};
        Scroll onVScroll = [](UINT, UINT, CScrollBar*) {};
        std::function<void(int, int)> onMouseEnter;
        std::function<void(int, int)> onMouseLeave;
        Mouse onMouse15 = NoMouse;
        Mouse onMouseMove = NoMouse;
        std::function<void()> unused17;
        Mouse onLButtonUp = NoMouse;
        Mouse onLButtonDown = NoMouse;
        Mouse onLButtonDblClk = NoMouse;
        Mouse onRButtonUp = NoMouse;
        Mouse onRButtonDown = NoMouse;
        Mouse onMButtonUp = NoMouse;
        Mouse onMButtonDown = NoMouse;
        Mouse onRButtonDblClk = NoMouse;
        std::function<void()> unused26;
        // This is position 27, directly after `unused26`. Counting from a numbered neighbor is a
        // quick check after an edit that nothing has shifted.
        Key onKeyDown = NoKey;
        Key onKeyUp = NoKey;
        Key onChar = NoKey;
        Key onSysKeyDown = NoKey;
        Key onSysKeyUp = NoKey;
        Key onSysChar = NoKey;
        std::function<void()> unused33;
        Key onImeChar = NoKey;
        // Stands before onImeFirst in spite of the names: this one is at position 35, the other at
        // 36. Sorting them by name would swap the two handlers.
        std::function<void()> onImeSecond = [] {};
        std::function<void()> onImeFirst = [] {};
        std::function<void()> on37 = [] {};
        std::function<void()> on38 = [] {};
        std::function<void(UINT_PTR)> onTimer = [](UINT_PTR) {};
        std::function<void()> unused40;
        std::function<void()> unused41;
    };
    // The first five functions have no default, so the caller has to set them or the view has to
    // test them. The others, apart from what `common` contains, come with neutral answers and can
    // be called directly.
    struct RequestHandlers {
        using Tokens = std::pair<std::shared_ptr<void>, std::shared_ptr<void>>;
        std::function<bool()> request0;
        std::function<bool()> request1;
        std::function<void()> request2;
        std::function<LayerSettings()> getLayerSettings;
        std::function<void(SkCanvas*)> paint;
        // The default ignores its argument and returns the identity matrix, which leaves the
        // picture where it is.
        std::function<MATRIX(double)> getZoomPanMatrix = [](double) { return TmsMath::IdentityMatrix; };
        std::function<bool(CSize)> request6 = [](CSize) { return false; };
        std::function<CSize()> request7 = [] { return CSize(); };
        // The empty optional means that there is no answer, which is different from an identity
        // matrix.
        std::function<std::optional<MATRIX>()> request8 = [] { return std::optional<MATRIX>(); };
        std::function<std::optional<unsigned>()> request9 = [] { return std::optional<unsigned>(); };
        std::function<bool(SkCanvas*)> request10 = [](SkCanvas*) { return false; };
        // The default drops both functions without calling them and returns two null pointers, so
        // a caller must not expect either function to run or either token to be set. A
        // std::shared_ptr<void> still destroys its object with the original deleter, so a token
        // can carry clean-up of a type that is not known here.
        std::function<Tokens(std::function<void()>, std::function<void()>)> request11 =
            [](const std::function<void()>&, const std::function<void()>&) { return Tokens(); };
        IPlatformElement::CommonRequestHandlers common;
    };
    struct EventHandlers {
        std::function<void()> onZoomPanFrame = [] {};
        std::function<void()> onZoomPanEnded = [] {};
        // Separate from messages.onSize, which has an additional first parameter. Setting one of
        // them leaves the other at its default.
        std::function<void(int, int)> onSize = [](int, int) {};
        IPlatformElement::EventHandlers element;
        IPlatformElement::CommonEventHandlers common;
        MessageHandlers messages;
    };

    virtual ~IPlatformDocumentView() = default;
    virtual IPlatformElement* GetElement() = 0;
    virtual PEHandle GetViewHandle() const = 0;
    virtual CRect GetWindowRect() const = 0;
    virtual CRect GetClientRect() const = 0;
    virtual void GetMousePosition(CPoint& point) const = 0;
    virtual void ScrollWindow(int dx, int dy, RECT const* scroll, RECT const* clip) = 0;
    virtual IPlatformScrollbar* GetScrollbar(ScrollbarOrientation orientation) = 0;
    virtual int GetScrollbarExtent() const = 0;
    // Belongs together with ReleaseCanvas: drawing alone does not bring the pixels to the screen,
    // the release does. Code that leaves early between the two still has to give the canvas back.
    virtual SkCanvas* GetCanvas() = 0;
    virtual void ReleaseCanvas(SkCanvas* canvas) = 0;  // shows what was drawn
    virtual bool SetPaintHelperLPtoDPMatrix(MATRIX const& matrix) = 0;
    virtual void RepaintFromCanvas(CRect* rect) = 0;
    virtual void UpdateNow(CRect const& rect) = 0;
    // Windows lets another window take the capture away without a call of ReleaseMouseCapture.
    // Code that depends on the capture should ask here and not remember its own call of
    // SetCapture.
    virtual bool HasMouseCapture() const = 0;
    virtual void SetCapture() = 0;
    virtual void ReleaseMouseCapture() = 0;
    virtual PEDisplayType GetDisplayType() const = 0;
    virtual double StartLiquidZoomPan(MATRIX matrix) = 0;
    virtual void EndLiquidZoomPan() = 0;
    // The result may be empty, so test it before use.
    virtual std::optional<MATRIX> GetLiquidZoomPanMatrix() const = 0;
};

// The functions that create the elements. The framework calls them through a table.
namespace ElementCreation {
// The caller becomes the owner, and destroying the pointer destroys the element. Functions built
// on Make return null if the window could not be created, so the result has to be checked before
// GetElement is called.
template <class Kind>
using Created = std::unique_ptr<Kind>;

Created<IPlatformButton> CreatePlatformButton(PEHandle parent, IPlatformButton::SubType type,
                                              IPlatformElement::CommonRequestHandlers const&,
                                              IPlatformElement::CommonEventHandlers const&);
// The handlers are copied into storage that the window shares, so the structs may be temporaries.
// Whatever the functions refer to, however, has to live until the element is closed.
Created<IPlatformImageControl> CreatePlatformImageControl(PEHandle parent,
                                                          IPlatformImageControl::RequestHandlers const&,
                                                          IPlatformImageControl::EventHandlers const&);
Created<IPlatformSpinControl> CreatePlatformSpinControl(PEHandle parent,
                                                        IPlatformElement::CommonRequestHandlers const&,
                                                        IPlatformElement::CommonEventHandlers const&);
Created<IPlatformStackedSpinControl> CreatePlatformStackedSpinControl(
    PEHandle parent, IPlatformElement::CommonRequestHandlers const&,
    IPlatformElement::CommonEventHandlers const&);
Created<IPlatformEditControl> CreatePlatformEditControl(PEHandle parent,
                                                        IPlatformElement::CommonRequestHandlers const&,
                                                        IPlatformElement::CommonEventHandlers const&);
Created<IPlatformCellComboControl> CreatePlatformCellComboControl(
    PEHandle parent, IPlatformCellComboControl::RequestHandlers const&,
    IPlatformCellComboControl::EventHandlers const&);
Created<IPlatformProgressControl> CreatePlatformProgressControl(
    PEHandle parent, IPlatformElement::CommonRequestHandlers const&,
    IPlatformElement::CommonEventHandlers const&);
Created<IPlatformPopupSliderControl> CreatePlatformPopupSliderControl(
    PEHandle parent, IPlatformPopupSliderControl::RequestHandlers const&,
    IPlatformPopupSliderControl::EventHandlers const&);
Created<IPlatformTreeControl> CreatePlatformTreeControl(PEHandle parent,
                                                        IPlatformElement::CommonRequestHandlers const&,
                                                        IPlatformElement::CommonEventHandlers const&);
Created<IPlatformBrowserControl> CreatePlatformBrowserControl(PEHandle parent,
                                                              IPlatformBrowserControl::RequestHandlers const&,
                                                              IPlatformBrowserControl::EventHandlers const&);
Created<IPlatformDateTimeControl> CreatePlatformDateTimeControl(
    PEHandle parent, IPlatformDateTimeControl::RequestHandlers const&,
    IPlatformDateTimeControl::EventHandlers const&);
Created<IPlatformComboBoxControl> CreatePlatformComboBoxControl(
    PEHandle parent, IPlatformElement::CommonRequestHandlers const&,
    IPlatformElement::CommonEventHandlers const&);
Created<IPlatformComboBoxExControl> CreatePlatformComboBoxExControl(
    PEHandle parent, IPlatformComboBoxExControl::RequestHandlers const&,
    IPlatformComboBoxExControl::EventHandlers const&);
Created<IPlatformSliderControl> CreatePlatformSliderControl(PEHandle parent,
                                                            IPlatformElement::CommonRequestHandlers const&,
                                                            IPlatformElement::CommonEventHandlers const&,
                                                            bool, bool);
// View class 1 is a list of rows, 2 an icon grid.
Created<IPlatformListBoxControl> CreatePlatformListBoxControl(PEHandle parent, int viewClass, bool notVirtual,
                                                              IPlatformListBoxControl::RequestHandlers const&,
                                                              IPlatformListBoxControl::EventHandlers const&);
Created<IPlatformContainer> CreatePlatformContainer(PEHandle parent,
                                                    IPlatformElement::CommonRequestHandlers const&,
                                                    IPlatformElement::CommonEventHandlers const&);
Created<IPlatformDocumentView> CreatePlatformDocumentView(IPlatformElement const& parent,
                                                          IPlatformDocumentView::RequestHandlers const&,
                                                          IPlatformDocumentView::EventHandlers const&);
// Shares its name with the function above and differs by the display type. Code that stores the
// address of one of them, as for a table, has to state the function type so that the compiler can
// choose.
Created<IPlatformDocumentView> CreatePlatformDocumentView(IPlatformElement const& parent, PEDisplayType type,
                                                          IPlatformDocumentView::RequestHandlers const&,
                                                          IPlatformDocumentView::EventHandlers const&);
// For a caller that has a window handle but no IPlatformElement for the parent. The separate name
// keeps it out of the overloads above.
Created<IPlatformDocumentView> CreatePlatformDocumentViewGivenPEHParent(
    PEHandle parent, IPlatformDocumentView::RequestHandlers const&,
    IPlatformDocumentView::EventHandlers const&);
Created<IPlatformTooltip> CreatePlatformTooltip(PEHandle parent);
Created<ISystemDialogQuery> CreateSystemDialogQuery();
Created<IPlatformCustomControlHost> CreatePlatformCustomControlHost(PEHandle parent);
Created<IPlatformContentListBoxControl> CreatePlatformContentListBoxControl(
    PEHandle parent, IPlatformContentListBoxControl::RequestHandlers const&,
    IPlatformContentListBoxControl::EventHandlers const&);
Created<IPlatformPaletteGrid> CreatePlatformPaletteGrid(PEHandle parent,
                                                        IPlatformPaletteGrid::RequestHandlers const&,
                                                        IPlatformPaletteGrid::EventHandlers const&);
}  // namespace ElementCreation

}  // namespace Framework::UI
