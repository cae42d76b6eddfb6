#pragma once
// Lists of images of one size, and the image that follows the pointer during a drag.

#include "platform/kernel/types.h"

inline constexpr UINT ILC_COLOR = 0;
inline constexpr UINT ILC_MASK = 1;
inline constexpr UINT ILC_COLOR24 = 0x18;
inline constexpr UINT ILC_COLOR32 = 0x20;

inline constexpr UINT ILD_NORMAL = 0;
inline constexpr UINT ILD_TRANSPARENT = 1;
inline constexpr UINT ILD_BLEND25 = 2;
inline constexpr UINT ILD_BLEND50 = 4;

inline constexpr COLORREF CLR_NONE = 0xFFFFFFFF;

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initialCount, int grow);
BOOL ImageList_Destroy(HIMAGELIST list);  // does nothing if the handle is invalid
int ImageList_GetImageCount(HIMAGELIST list);
BOOL ImageList_GetIconSize(HIMAGELIST list, int* width, int* height);

// Cuts the bitmap into images that lie side by side, and adds them. Returns the index of the first new image,
// or -1 on failure. The caller keeps the bitmap.
int ImageList_Add(HIMAGELIST list, HBITMAP bitmap, HBITMAP mask);
int ImageList_AddMasked(HIMAGELIST list, HBITMAP bitmap, COLORREF maskColor);
BOOL ImageList_Remove(HIMAGELIST list, int index);  // -1: all

BOOL ImageList_Draw(HIMAGELIST list, int index, HDC dc, int x, int y, UINT style);

// Makes a list from the images in a bitmap resource, which are `width` pixels wide. `grow` is ignored.
HIMAGELIST ImageList_LoadImageW(HINSTANCE module, const wchar_t* name, int width, int grow,
                                COLORREF maskColor, UINT kind, UINT flags);

// There is one drag image at a time. ImageList_DragEnter and ImageList_DragMove place its hot spot at x, y,
// relative to the corner of the window `lock`; null: the screen.
BOOL ImageList_BeginDrag(HIMAGELIST list, int index, int hotSpotX, int hotSpotY);
void ImageList_EndDrag();
BOOL ImageList_DragEnter(HWND lock, int x, int y);
BOOL ImageList_DragLeave(HWND lock);
BOOL ImageList_DragMove(int x, int y);
BOOL ImageList_DragShowNolock(BOOL show);
