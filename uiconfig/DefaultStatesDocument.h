#pragma once

#include "uiconfig/UserUIConfig.h"

// Turns the docked and floating bars of an older export into a layout of today, starting from the shipped
// one.
class WUserUIConfig::DefaultStatesDocument {
public:
    DefaultStatesDocument(WXmlDoc& exported, FloatingFrames& placements);

    void Convert();

private:
    struct Side {
        const WXmlNode& host;
        const wchar_t* orientation;
        const wchar_t* dock;
        bool inFront;  // of what the host has; else behind it
    };

    void ConvertSide(const WXmlNode& dockBar, const Side& side);
    bool ConvertDockerLane(const WXmlNode& oldLane, const Side& side, const WXmlNode& next);
    bool ConvertBarLane(const WXmlNode& oldLane, const Side& side, const WXmlNode& next);
    bool AddViewHost(const WXmlNode& sheet, const WXmlNode& lane, const wchar_t* dock);
    void AddToolbar(const WXmlNode& oldBar, const WXmlNode& lane, const wchar_t* dock);
    void ConvertFloating(const WXmlNode& dockBar);
    bool ConvertFloatingLane(const WXmlNode& oldLane, const WXmlNode& floating);
    void NoteSheetPlacement(const WXmlNode& sheet);
    void NoteBarPlacement(const WXmlNode& oldBar);
    void NotePlacement(CPoint position, CSize size);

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
    bool isFloating = false;
    WXmlNode currentFrame;  // the floating one being built
};
