#pragma once

#include "platform/mfc/values.h"
#include "platform/windows/window.h"
#include "platform/xml.h"

// The place of a cell's editor, in screen coordinates. In the functions below, `editor` is the node
// "editorData" that describes the editor, and `cell` is in client coordinates of the list.
struct EditorPlace {
    CRect rect;
    bool hasFixedSize = true;  // false: as large as its content, and below `rect` if there is room
};

// Returns the part of the cell in which a click opens the editor at once. If the result is empty, a click
// anywhere in the cell opens the editor after a delay. In both cases, the row must already be the current one
// before the click.
CRect GetHotSpot(const WXmlNode& editor, const CRect& cell);
EditorPlace PlaceBelowHotSpot(const WXmlNode& editor, const CRect& cell, HWND list);
