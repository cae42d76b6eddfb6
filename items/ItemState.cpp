#include "items/ItemState.h"

#include "items/UIItem.h"
#include "uiconfig/GlobalItemProperties.h"

// Whether focus marks are visible. A click on a bar hides them until a key moves the focus.
static bool ShowsFocus(CWnd* container) {
    return container && !(container->SendMessage(WM_QUERYUISTATE) & UISF_HIDEFOCUS);
}

CMNUI_DRAWINGMGR_ITEMSTATE::CMNUI_DRAWINGMGR_ITEMSTATE()
    : font(Glazier::Font_Default), textColor(Glazier::SchemeColorAt(Glazier::Color_Text).ToColorRef()) {}

CMNUI_DRAWINGMGR_ITEMSTATE::CMNUI_DRAWINGMGR_ITEMSTATE(WCmnUI_UIItem& item)
    : properties(item.globalProperties),
      rect(item.GetLayoutRect()),
      imageList(item.GetImageList()),
      enabled(item.IsItemEnabled()),
      hot(item.IsMouseOverItem()),
      focused(item.IsKeyboardFocusOnItem() && ShowsFocus(item.GetParentContainerWnd())),
      frameworkManager(item.GetFrameWorkMgr()),
      guid(static_cast<const TmsStringT<wchar_t>&>(item.GetGUID())),
      commandId(item.GetCommandID()),
      font(item.GetItemFont()),
      textColor(static_cast<COLORREF>(item.GetItemTextColor())),
      dropDownArrowWidth(item.GetDropDownArrowWidth()) {
    rect.DeflateRect(item.GetPadding());
    rect.DeflateRect(item.GetSystemEdgeMargins());
    item.GetIcon(icon);
    item.GetItemAppearance(appearance);
    if (appearance.faceFlags & ItemFace_MenuRow && item.IsKeyboardFocusOnItem())
        hot = 1;  // the focused row of a menu is highlighted like the one under the pointer
    // An item that should show only a picture also needs a caption, which is shown if the picture does not
    // exist. When the item is drawn, this caption is taken from `properties`. If `properties` has no caption,
    // GetCaptionText may still find one, for instance that of a dynamic command.
    const bool isOwn = properties && properties->GetCaption().IsEmpty() && appearance.kind != Arrow_Only;
    if (appearance.faceFlags & ItemFace_Text || isOwn) item.GetCaptionText(caption);
}
