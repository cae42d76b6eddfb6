/*
 * Defines the interface through which items are measured and drawn, and a class that implements
 * it. The caller passes what is known about an item in a state structure with each call; the class
 * itself holds just a drawing manager and the metrics, so one object can serve many items.
 */
#pragma once

#include "items/ItemState.h"
#include "platform/drawing/tms2d.h"
#include "platform/glazier/metrics.h"
#include "platform/glazier/theme.h"
#include "platform/host/unknown.h"

class WLogicalDrawingMgr;

// Measures and draws items: translates the state of an item for the painting library.
class _ICmnUI_ItemDrawingMgr : public ICmnUI_Unknown {
public:
    virtual void Measure(CSize& size, const CMNUI_DRAWINGMGR_ITEMSTATE& state) = 0;
    // The state is not const: flags, caption and arrow kind may come back changed, so pass a copy
    // if the original is still needed.
    virtual void Draw(const Framework::DCXCDC& dc, const Glazier::ButtonColors& colors,
                      CMNUI_DRAWINGMGR_ITEMSTATE& state) = 0;
    virtual void DrawCommandDropDown(const Framework::DCXCDC& dc, const Glazier::ButtonColors& colors,
                                     CMNUI_DRAWINGMGR_COMMANDDROPDOWNSTATE& state) = 0;
    virtual void DrawItemText(const Framework::DCXCDC& dc, const CMNUI_DRAWINGMGR_ITEMSTATE& state) = 0;
};

class WCmnUI_ItemDrawingMgr : public _ICmnUI_ItemDrawingMgr {
public:
    WCmnUI_ItemDrawingMgr(WLogicalDrawingMgr* drawingMgr, const Glazier::IMetrics& metrics)
        : drawingMgr(drawingMgr), metrics(metrics) {}

    void Measure(CSize& size, const CMNUI_DRAWINGMGR_ITEMSTATE& state) override;
    void Draw(const Framework::DCXCDC& dc, const Glazier::ButtonColors& colors,
              CMNUI_DRAWINGMGR_ITEMSTATE& state) override;
    void DrawCommandDropDown(const Framework::DCXCDC& dc, const Glazier::ButtonColors& colors,
                             CMNUI_DRAWINGMGR_COMMANDDROPDOWNSTATE& state) override;
    void DrawItemText(const Framework::DCXCDC& dc, const CMNUI_DRAWINGMGR_ITEMSTATE& state) override;

private:
    // Not owned. If null, only the image list in the state is used.
    WLogicalDrawingMgr* drawingMgr;  // gives the default image list
    // Kept as a reference: the metrics must outlive this object.
    const Glazier::IMetrics& metrics;
};
