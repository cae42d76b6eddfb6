#pragma once
#include "platform/mfc/dc.h"

#include <vector>

// A picture with one cell for each state of a button, side by side.
class WStateBitmap : public CBitmap {
public:
    static const CRuntimeClass classWStateBitmap;

    WStateBitmap() = default;

    const CRuntimeClass* GetRuntimeClass() const override;
    // Reads only data that this function has written. Other data raises a CArchiveException.
    void Serialize(CArchive& archive) override;

    struct COLORMAP {
        COLORREF from = 0, to = 0;
    };
    virtual BOOL Initialize(UINT resourceId, const COLORMAP* colors = nullptr, int colorCount = 0,
                            HINSTANCE instance = nullptr);
    virtual BOOL LoadBitmapW(UINT resourceId);
    // Draws the cell of a state with the text beside it, centered in the rectangle. `textWidth` receives the
    // width of the text.
    virtual void Draw(CDC& dc, const CRect& rect, const wchar_t* text, int state, int spacing, bool disabled,
                      bool pressed, bool hot, int* textWidth = nullptr);
    // Draws a part of the picture, stretched to `target`.
    virtual void Draw(CDC& dc, const CRect& target, const CRect& source, bool disabled, bool pressed,
                      bool hot);

    // Loads the picture from 32-bit bitmap data, which is copied.
    BOOL Initialize(const BITMAPINFO* info, const void* bits);
    BOOL CopyFrom(const WStateBitmap& other);

    bool IsFromResource() const { return resourceId != 0; }
    CSize GetStateSize() const;  // size of one cell

    // Called by programs that use this library, never by the library itself.
    virtual void OnSysColorChange();
    // Draws the cells from 0 to `state` in the same place, on top of each other.
    virtual void DrawStackedBitmap(CDC& dc, const CRect& rect, int state);

    int stateCount = 1;
    int normalState = 0;
    int disabledState = -1;  // -1: the same cell as when enabled, but gray
    int pressedState = -1;   // -1: the same cell as when not pressed

private:
    BOOL Reload();

    UINT resourceId = 0;
    HINSTANCE instance = nullptr;
    std::vector<COLORMAP> colors;
};
