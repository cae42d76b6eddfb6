#pragma once

#include "platform/bindery/data-source.h"

class ITamsoCmn_View;

// Tells by which technology a document view is drawn, and controls its liquid zoom, which follows the
// fingers.
class WDocumentViewDS : public DataSource<WDocumentViewDS> {
public:
    using Str = TmsStringT<wchar_t>;

    void FillDataSourceMap();
    void SetDisplayType(int type);
    void SetLiquidZoomPanStatus(const Str& status);

    Str displayType = L"unknown";
    Str liquidZoomPanStatus;  // empty, "started", "not-started", "stopped" or "error-cancelled"
    bool enableLiquidZoomPan = true;

private:
    Str GetDisplayType() { return displayType; }
    Str GetLiquidZoomPanMode() { return enableLiquidZoomPan ? L"enabled" : L"disabled"; }
    Str GetLiquidZoomPanStatus() { return liquidZoomPanStatus; }
    bool GetEnableLiquidZoomPan() { return enableLiquidZoomPan; }
    void SetEnableLiquidZoomPan(bool enable);
    void StartLiquidZoomPan();
    void StopLiquidZoomPan();
    ITamsoCmn_View* GetHostView();
};
