#pragma once
// The window class "SysHeader32": the captions and widths of a list's columns.
#include "platform/comctl/drag-watch.h"
#include "platform/comctl/list-view.h"
#include "platform/comctl/native-control.h"

#include <vector>

namespace TmsControls {

inline constexpr DWORD HDS_HIDDEN = 8;  // the header has no height
// Notifications to the parent
inline constexpr UINT HDN_ITEMCHANGEDW = static_cast<UINT>(-321);
inline constexpr UINT HDN_ITEMCLICKW = static_cast<UINT>(-322);
struct NMHEADER {
    NMHDR hdr;
    int iItem = -1, iButton = 0;
    HDITEMW* pitem = nullptr;
};

class Header : public NativeControl {
public:
    struct Item {
        std::wstring text;
        int width = 0, format = LVCFMT_LEFT;
        LPARAM data = 0;
    };
    // Creates the window. The returned object is deleted with it.
    static Header* Make(HWND parent);

    const std::vector<Item>& Items() const { return items; }
    int Left(int index) const;      // left edge of a column; beyond the last one: the total width
    void SetOffset(int newOffset);  // how far the list is scrolled sideways

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    bool IsItem(WPARAM index) const { return index < items.size(); }
    void Read(Item& item, const HDITEMW& record) const;
    int ItemAt(CPoint point) const;
    int EdgeAt(CPoint point) const;  // the column whose right edge can be dragged there; -1: none
    void OnPress(CPoint point);
    void OnPointer(CPoint point);
    void OnRelease(CPoint point);
    void SetWidth(int index, int width);
    void Notify(UINT code, int index) const;

    std::vector<Item> items;
    int offset = 0;
    int hot = -1, pressed = -1, sized = -1;
    int grip = 0;  // distance from the pointer to the dragged edge
    DragWatch dragWatch;
};

}  // namespace TmsControls
