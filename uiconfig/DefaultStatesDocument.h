#pragma once

#include "uiconfig/UserUIConfig.h"

// Converts the layout in a file that an older version has exported. Adds its docked and floating bars and
// panels to a default layout in the current format.
class WUserUIConfig::DefaultStatesDocument {
public:
    DefaultStatesDocument(WXmlDoc& exported, FloatingFrames& placements);

    void Convert();

private:
    struct Side {
        const WXmlNode& host;
        const wchar_t* orientation;
        const wchar_t* dock;
        bool inFront;  // true: before the existing children of the host
    };

    void ConvertSide(const WXmlNode& dockBar, const Side& side);
    void AddBars(const WXmlNode& oldLane, const WXmlNode& lane, const wchar_t* dock);
    // Adds the panels of a <dockSheet>. False: the application no longer has any of them.
    bool AddViewHost(const WXmlNode& sheet, const WXmlNode& lane, const wchar_t* dock);
    void AddToolbar(const WXmlNode& oldBar, const WXmlNode& lane, const wchar_t* dock);
    void ConvertFloating(const WXmlNode& dockBar);
    WXmlNode CreateFloatingFrame(const Str& category);
    void RecordSheetPlacement(const WXmlNode& sheet, const WXmlNode& frame);
    void RecordBarPlacement(const WXmlNode& oldBar, const WXmlNode& frame);
    void RecordPlacement(const WXmlNode& frame, CPoint position, CSize size);

    WXmlDoc& exported;
    WXmlDoc states;
    FloatingFrames& placements;
    WXmlNode emptyState;
    WXmlNode oldFrame;
    WXmlNode topHost;
    WXmlNode leftHost;
    WXmlNode rightHost;
    WXmlNode mainFrameState;
    WXmlNode bottomHost;
};
