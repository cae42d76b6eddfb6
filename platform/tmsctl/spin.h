#pragma once
// Edits for a number with a unit, with arrows to step it.

#include "platform/glazier/tracking.h"
#include "platform/tmsctl/edit.h"
#include "platform/utils/units.h"

inline constexpr DWORD SPS_SPEED = 0x7;       // of the steps while an arrow is held, 0 slowest
inline constexpr DWORD SPS_HORIZONTAL = 0x8;  // the arrows stand side by side
inline constexpr DWORD SPS_HIDEUNIT = 0x100;
inline constexpr DWORD SPS_HIDEARROWS = 0x200;
inline constexpr DWORD SPS_TRAILINGZEROS = 0x400;
inline constexpr DWORD SPS_STACKED = 0x800;  // one of two that share a border; stays from creation on

// Codes of the WM_COMMAND to the parent, besides those of every edit.
inline constexpr WORD SCN_SPINNING = 1;   // an arrow is held
inline constexpr WORD SCN_CHANGED = 3;    // the value has changed
inline constexpr WORD SCN_KEYSTROKE = 4;  // the user has edited the text
// Codes of the WM_NOTIFY to the parent: the pointer has entered or left.
inline constexpr UINT SCN_POINTERENTERED = Glazier::WM_POINTERENTERED;
inline constexpr UINT SCN_POINTERLEFT = Glazier::WM_POINTERLEFT;

// The arrows and the order of events. An arrow that is let go soon, a key and the wheel give one step and
// OnSCNChanged. A held arrow gives OnSCNSpinning for each step and OnSCNChanged at the end, all with the
// tracking flag set.
class WSpinBase : public WNumberEdit {
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent,
                UINT id) override;  // the low word is the spin's own style
    const AFX_MSGMAP* GetMessageMap() const override;

    DWORD GetStyles() const { return styles; }
    bool IsAmbiguous() const { return ambiguous; }
    void OnKillFocus(CWnd* newWindow);

    // The last step, signed, and whether the arrow was held. False when the last change was no step.
    bool GetLastIncrementData(double& amount, bool& tracking) const;
    // With `once` a step counts as the last change only until it has been reported.
    void SetNotifyIncrementChangesOnce(bool once) { forgetsReportedStep = once; }

    // With `byUser` whoever caused the step reports the change, else it is reported at once.
    virtual void Increment(int count, bool byUser);
    virtual void Decrement(int count, bool byUser);
    virtual void OnSpinUp(UINT flags) {}  // the mouse has left the arrows, or a key the slider
    bool CancelPress();                   // as if it had not been; reports nothing. False: there was none

    // These tell the parent; overrides call them first.
    virtual void OnSCNSpinning();
    virtual void OnSCNChanged();
    virtual void OnSCNKeystroke();

    WUnit* textEvaluator = WUnit::GetDefaultWUnit();  // reads typed texts, not owned
    int textEvaluatorContext = TmsUnit_Plain;         // the unit of a number without one: the one last shown
    bool pendingCommit = false;                       // a step started from text that had not been accepted
    int ownerCommits = 0;  // 1: the derived control takes typed text over when the focus leaves

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    virtual double Step(int count) = 0;  // answers the amount
    virtual void KeepValue() = 0;        // for RestoreValue
    virtual void RestoreValue() = 0;
    virtual bool AcceptText() = 0;  // takes over what was typed; false when there is no new value
    virtual void ShowValue() = 0;
    void FinishTyping();  // takes typed text over and reports it, or drops it
    void UpdateMargins();
    int ArrowsWidth() const;
    virtual int RoomBesideArrows() const { return 0; }  // for what a derived control paints there

    DWORD styles = 0;
    bool ambiguous = false;
    bool isTyping = false;  // a keystroke is being reported

private:
    enum class Arrow { None, Up, Down };
    Arrow ArrowAt(CPoint point) const;
    CRect ArrowRect(Arrow arrow) const;
    void PaintArrows(HDC dc) const;
    void InvalidateArrows();

    void PressArrow(Arrow arrow);
    void RepeatStep();
    void ReleaseArrow(UINT flags);
    void EndPress();
    void StepOnce(int count);
    void ReportChange();
    LRESULT OnPointerMove(CPoint point);
    void TellPointer(UINT code);

    double lastIncrement = 0.0;
    bool lastChangeWasStep = false;
    bool tracking = false;
    bool forgetsReportedStep = false;
    Arrow pressed = Arrow::None, hot = Arrow::None;
    bool hasPointer = false;
    int wheelRest = 0;
};

// The value, its unit and its text. Values are kept in base units: another unit shows the same quantity.
class WUnitSpinBase : public WSpinBase {
public:
    static constexpr UINT AutomaticDecimals = 0xFFFFFFFF;
    // `unitObject` reads the texts, null means the default one. An increment of 0 follows the unit.
    void Initialize(double min, double max, double value, const WUnitValuePair* increments,
                    int unitStringType, double increment, UINT decimals, double resolution, double scale,
                    WUnit* unitObject);

    virtual void SetMinValue(double value, int unit);
    virtual void SetMaxValue(double value, int unit);
    virtual void SetValue(double value, int unit);  // text that is being typed stays
    virtual void SetIncrement(double value, int unit);
    virtual double GetValue(int unit);  // takes over what was typed
    virtual void SetIncrements(const WUnitValuePair& increments);

    double GetValueNoUpdate(int unit) const;                   // of what is being typed; the text stays
    bool HasNumber() const { return ReadText().has_value(); }  // the text, which may be half typed
    void SetUnit(int unit);                                    // the one shown
    void SetUnitStringType(int type);                          // 0: no unit in the text
    void SetNumDecimalPlaces(UINT decimals);
    void SetScale(double scale);  // shown is the value times this
    void SetDPI(double resolution);
    void SetAmbiguous(bool on);
    void SetStyle(DWORD styles);
    void RefreshSpinCtrl();
    int AcceptChanges();   // 0: the text is no value, or the one that was shown
    void CancelChanges();  // shows the last accepted value

protected:
    double Step(int count) override;
    void KeepValue() override { keptValue = value; }
    void RestoreValue() override {
        value = keptValue;
        ShowValue();
    }
    bool AcceptText() override;
    void ShowValue() override;
    int GetUnit() const { return displayUnit; }
    double GetMin() const { return FromBase(min, displayUnit); }
    double GetMax() const { return FromBase(max, displayUnit); }
    double GetIncrement() const;   // in the display unit
    int GetDecimalPlaces() const;  // 10000: as many as needed

private:
    void ShowNews();  // after the typing
    double ToBase(double value, int unit) const;
    double FromBase(double value, int unit) const;
    std::optional<double> ReadText() const override;  // in base units, within the limits
    // What the text says, and all that it depends on. While a control is set up, it is asked for many times.
    struct Shown {
        double number, resolution;
        int unit, places;
        bool hasUnit, hasZeros;
        bool operator==(const Shown&) const = default;
    };
    static TmsStringT<wchar_t> Format(const Shown& shown);
    const TmsStringT<wchar_t>& FormatValue();

    double min = 0.0, max = 100.0, value = 0.0, keptValue = 0.0;
    WUnitValuePair increments;
    double increment = 0.0;
    int incrementUnit = TmsUnit_Plain;
    int displayUnit = TmsUnit_Plain;
    int unitStringType = 17;
    UINT decimals = AutomaticDecimals;
    double resolution = 0.0;
    double scale = 1.0;
    std::optional<double> shownValue;  // of the text, which may not say all of it
    double shownScale = 1.0;
    std::optional<Shown> lastFormatted;
    TmsStringT<wchar_t> lastText;
};

class WSpinCtrl : public WUnitSpinBase {
public:
    void Initialize(double min, double max, double value, const WUnitValuePair* increments,
                    int unitStringType, double increment, UINT decimals, double resolution, double scale,
                    WUnit* unitObject) {
        WUnitSpinBase::Initialize(min, max, value, increments, unitStringType, increment, decimals,
                                  resolution, scale, unitObject);
    }
};
