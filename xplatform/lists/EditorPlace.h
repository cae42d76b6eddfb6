#pragma once

#include "platform/mfc/values.h"
#include "platform/windows/window.h"
#include "platform/xml.h"

// Where the editor of a cell stands, on the screen. `editor` is the node "editorData" that says so, the cell
// is given in the client area of its list.
struct EditorPlace {
    CRect rect;
    bool hasFixedSize = true;  // else it only hangs from there, as large as its content
};

// The part of the cell that opens the editor at once; empty: all of it does, after a while.
CRect GetHotSpot(const WXmlNode& editor, const CRect& cell);
EditorPlace PlaceBelowHotSpot(const WXmlNode& editor, const CRect& cell, HWND list);
