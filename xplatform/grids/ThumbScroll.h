#pragma once

#include "platform/elements/application.h"

namespace Framework::UI::Experimental {

class WSpinControlValueUtility;

// Turns the movement of the pointer into steps of the value, while the thumb of a spin control is dragged.
// For each move, set the positions, call `Process`, then `GetIncrement`.
class WThumbScroll : public IThumbScroll {
public:
    explicit WThumbScroll(const WSpinControlValueUtility& utility) : utility(&utility) {}

    bool GetSpinning() const override { return spinning; }
    void SetSpinning(bool newSpinning) override;
    CRect GetScreenRect() const override { return screenRect; }
    void SetScreenRect(const CRect& rect) override { screenRect = rect; }
    CPoint GetCurPos() const override { return position; }
    void SetCurPos(CPoint point) override { position = point; }
    CPoint GetCurGlobalPos() const override { return globalPosition; }
    void SetCurGlobalPos(CPoint point) override { globalPosition = point; }
    int GetRollover() const override { return rollover; }
    void SetRollover(int newRollover) override { rollover = newRollover; }
    unsigned GetIncRate() const override { return incRate; }
    unsigned GetIncTimes() const override { return incTimes; }
    void Process() override;
    double GetIncrement() const override;
    bool GetOnRollOverBorder() const override { return onRollOverBorder; }
    void SetOnRollOverBorder(bool onBorder) override { onRollOverBorder = onBorder; }

private:
    friend WSpinControlValueUtility;
    bool IsLightningScroll() const;
    unsigned CalculateIncRate() const;
    unsigned CalculateIncTimes() const;

    bool spinning = false;
    CPoint position;
    CPoint previousPosition;
    CPoint globalPosition;
    CPoint previousGlobalPosition;
    unsigned incRate = 1;
    unsigned incTimes = 1;
    int rollover = 0;
    CRect screenRect;
    const WSpinControlValueUtility* utility;  // outlives this object, or contains it
    int direction = 1;
    // True: the pointer has just jumped from one edge of the screen to the opposite edge, so that the drag
    // can continue.
    bool onRollOverBorder = false;
};

}  // namespace Framework::UI::Experimental
