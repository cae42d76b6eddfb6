#pragma once

#include "platform/drawing/tms2d.h"
#include "platform/glazier/metrics.h"

// The face and the arrow of a drop-down button: where they are, which one is pressed, and what a press does.
// Derived classes repaint the button and open the pop-up.
class WDropDownButtonHelper {
public:
    enum Hit : unsigned { Outside = 0, OnFace = 1, OnArrow = 2 };
    // Bits of `stateFlags`.
    enum : unsigned { FacePressed = 0x1, ArrowPressed = 0x10000 };

    WDropDownButtonHelper() = default;
    WDropDownButtonHelper(const WDropDownButtonHelper& other)
        : dropDownRect(other.dropDownRect), stateFlags(other.stateFlags) {}
    WDropDownButtonHelper& operator=(const WDropDownButtonHelper& other) {
        dropDownRect = other.dropDownRect;
        stateFlags = other.stateFlags;
        return *this;
    }
    virtual ~WDropDownButtonHelper() = default;

    virtual int DDBInitialize(const Glazier::IMetrics& metrics, const CRect& rect);
    virtual void DDBReset();
    virtual int OnDDBLButtonDown(unsigned flags, CPoint point);
    virtual int OnDDBLButtonUp(unsigned flags, CPoint point);
    virtual unsigned DDBHitTest(CPoint point);
    virtual unsigned DDBGetDropDownBtnWidth(const Glazier::IMetrics& metrics) const = 0;
    virtual void DDBInvalidate(const CRect& rect) = 0;
    virtual int OnDDBDropDown() = 0;
    virtual int OnDDBDelayDropDown() { return OnDDBDropDown(); }

protected:
    void PressPart(unsigned part, const CRect& rect);  // repaints the part unless it was pressed already
    void ReleasePart(unsigned part, const CRect& rect);

    CRect dropDownRect;  // the whole button, in the container's client coordinates
    unsigned stateFlags = 0;
};

// For buttons that open their pop-up wherever the user presses them.
class WSimpleDropDownButtonHelper : public WDropDownButtonHelper {
public:
    int OnDDBLButtonDown(unsigned flags, CPoint point) override;
    unsigned DDBGetDropDownBtnWidth(const Glazier::IMetrics& metrics) const override;
};

// The face runs a command, the arrow beside it opens the pop-up.
class WCommandDropDownButtonHelper : public WDropDownButtonHelper {
public:
    int DDBInitialize(const Glazier::IMetrics& metrics, const CRect& rect) override;
    void DDBReset() override;
    int OnDDBLButtonDown(unsigned flags, CPoint point) override;
    int OnDDBLButtonUp(unsigned flags, CPoint point) override;
    unsigned DDBHitTest(CPoint point) override;
    unsigned DDBGetDropDownBtnWidth(const Glazier::IMetrics& metrics) const override;

    virtual int OnDDBCommand() { return 0; }

    const CRect& GetArrowRect() const { return arrowRect; }

protected:
    CRect arrowRect;  // the right end of `dropDownRect`
};
