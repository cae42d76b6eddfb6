#pragma once

#include "frames/MFCMainFrameVisual.h"

class WInPlaceFrame;

// The window of the application frame, for a program that can work inside another program's window.
class WMFCInPlaceFrameVisual : public WMFCMainFrameVisual {
public:
    explicit WMFCInPlaceFrameVisual(WInPlaceFrame* frame);

    using WMFCMainFrameVisual::Create;
    bool Create() override { return CreateFrameWindow(0, false); }
    void SizeToContent() override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) override;
    const AFX_MSGMAP* GetMessageMap() const override;

private:
    void OnInitMenuPopup(CMenu* menu, UINT index, BOOL isSystemMenu);

    WInPlaceFrame* const inPlaceFrame;
};
