#pragma once

#include <memory>

#include "items/ItemAppearance.h"
#include "platform/glazier/images.h"
#include "platform/mfc/values.h"

class ICmnUI_FrameWrkMgr;
class WCmnUI_GlobalItemProperties;
class WCmnUI_UIItem;

// The current look of an item, as input for the drawing manager.
struct CMNUI_DRAWINGMGR_ITEMSTATE {
    CMNUI_DRAWINGMGR_ITEMSTATE();  // default font and text color
    explicit CMNUI_DRAWINGMGR_ITEMSTATE(WCmnUI_UIItem& item);

    WCmnUI_GlobalItemProperties* properties = nullptr;
    CRect rect;  // the face: the item's rectangle less its padding and margins
    TmsStringT<wchar_t> icon;
    Framework::ImageList imageList;  // empty: the default one
    CMNUI_ITEM_APPEARANCE appearance;
    int enabled = 0;
    int hot = 0;
    int focused = 0;
    TmsStringT<wchar_t> caption;  // may be empty if the face shows no text
    ICmnUI_FrameWrkMgr* frameworkManager = nullptr;
    TmsStringT<wchar_t> guid;
    unsigned commandId = 0;
    Glazier::Font font;
    COLORREF textColor;
    unsigned dropDownArrowWidth = 0;
    bool wordWrap = false;
    bool menuRowFlag = false;  // true: a checked menu row shows a dot instead of a check mark
    bool pressed = false;
    bool checked = false;
    bool radio = false;
};
using WCmnUI_ItemAppearanceState = CMNUI_DRAWINGMGR_ITEMSTATE;

struct CMNUI_DRAWINGMGR_BUTTONSTATE : CMNUI_DRAWINGMGR_ITEMSTATE {
    using CMNUI_DRAWINGMGR_ITEMSTATE::CMNUI_DRAWINGMGR_ITEMSTATE;
};

// The state of a split button. `dropDown` describes its arrow part; null: there is none.
struct CMNUI_DRAWINGMGR_COMMANDDROPDOWNSTATE : CMNUI_DRAWINGMGR_BUTTONSTATE {
    using CMNUI_DRAWINGMGR_BUTTONSTATE::CMNUI_DRAWINGMGR_BUTTONSTATE;

    std::unique_ptr<CMNUI_DRAWINGMGR_BUTTONSTATE> dropDown;
};
