#pragma once
// Number fields with a unit, and with arrows that change the number.

#include "platform/glazier/tracking.h"
#include "platform/tmsctl/edit.h"
#include "platform/utils/units.h"

inline constexpr DWORD SPS_SPEED = 0x7;       // speed of a held arrow, 0 slowest
inline constexpr DWORD SPS_HORIZONTAL = 0x8;  // the arrows are side by side
inline constexpr DWORD SPS_HIDEUNIT = 0x100;
inline constexpr DWORD SPS_HIDEARROWS = 0x200;
inline constexpr DWORD SPS_TRAILINGZEROS = 0x400;
inline constexpr DWORD SPS_STACKED = 0x800;  // one of two fields that share a border; only Create can set it

// Codes of the WM_COMMAND to the parent, in addition to the EN_ codes of edit controls.
inline constexpr WORD SCN_SPINNING = 1;   // an arrow is held, or a pop-up slider is dragged
inline constexpr WORD SCN_CHANGED = 3;    // the user has changed the value
inline constexpr WORD SCN_KEYSTROKE = 4;  // the user has edited the text
// Codes of the WM_NOTIFY to the parent: the pointer has entered or left.
inline constexpr UINT SCN_POINTERENTERED = Glazier::WM_POINTERENTERED;
inline constexpr UINT SCN_POINTERLEFT = Glazier::WM_POINTERLEFT;

// An edit with arrows. A short click on an arrow, the Up or Down key, or the wheel changes the value once and
// calls OnSCNChanged. While an arrow is held, OnSCNSpinning is called for each step, and OnSCNChanged at the
// end. For a held arrow, GetLastIncrementData sets `tracking` to true, also during the final OnSCNChanged.
class WSpinBase : public WNumberEdit {
public:
    // The low word of `style` holds the SPS_ styles.
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) override;
    const AFX_MSGMAP* GetMessageMap() const override;

    DWORD GetStyles() const { return styles; }
    bool IsAmbiguous() const { return ambiguous; }
    void OnKillFocus(CWnd* newWindow);

    // Sets `amount` to the last step, negative for a step down. Sets `tracking` to true if a held arrow has
    // caused the present call of OnSCNSpinning or OnSCNChanged. Returns false if there was no step, or if the
    // user has typed since.
    bool GetLastIncrementData(double& amount, bool& tracking) const;
    // If `once` is true, the last step up or down is forgotten after OnSCNChanged has reported it.
    // GetLastIncrementData then returns false.
    void SetNotifyIncrementChangesOnce(bool once) { clearsReportedStep = once; }

    // Reports the change by OnSCNChanged, unless `byUser` is true: then the caller does so.
    virtual void Increment(int count, bool byUser);
    virtual void Decrement(int count, bool byUser);
    // Called after an arrow was released, and after Return or Escape has closed a pop-up slider.
    virtual void OnSpinUp(UINT flags) {}
    // Ends the press of an arrow and reports the change, as if the mouse button had been released. But the
    // focus stays where it is.
    void FinishPress();
    // Undoes the steps of a pressed arrow, without calling OnSCNChanged. False: no arrow is pressed.
    virtual bool CancelPress();

    // These functions notify the parent. Overrides call the base class first.
    virtual void OnSCNSpinning();
    virtual void OnSCNChanged();
    virtual void OnSCNKeystroke();

    WUnit* textEvaluator = WUnit::GetDefaultWUnit();  // reads typed texts, not owned
    int textEvaluatorContext = TmsUnit_Plain;         // the unit last shown; typed numbers may omit it
    // True if the user has typed a number and then stepped it up or down, and the result must still be
    // written to the data source.
    bool pendingCommit = false;
    // 1: a derived class accepts typed text when the field loses the focus. 0: this class does.
    int ownerCommits = 0;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    virtual double Step(int count) = 0;  // returns the amount of the step
    virtual void SaveValue() = 0;        // stores the value for RestoreValue
    virtual void RestoreValue() = 0;
    virtual bool AcceptText() = 0;  // accepts what was typed; false: there is no new value
    virtual void ShowValue() = 0;
    void FinishTyping();  // accepts and reports typed text; if AcceptText refuses it, shows the value again
    void UpdateMargins();
    int ArrowsWidth() const;
    // The width that a derived control needs for painting beside the arrows.
    virtual int GetWidthBesideArrows() const { return 0; }

    DWORD styles = 0;
    bool ambiguous = false;
    bool isReportingKeystroke = false;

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
    void NotifyPointer(UINT code);

    double lastIncrement = 0.0;
    bool lastChangeWasStep = false;
    bool tracking = false;
    bool clearsReportedStep = false;
    Arrow pressed = Arrow::None, hot = Arrow::None;
    bool hasPointer = false;
    int wheelRemainder = 0;
};

// A number field for a quantity. Keeps the value in base units, so another unit shows the same quantity.
class WUnitSpinBase : public WSpinBase {
public:
    static constexpr UINT AutomaticDecimals = 0xFFFFFFFF;
    // `unitObject` reads typed texts; null: the default object. Without `increments`, the step is
    // `increment`, or if that is 0, a default for the unit that is shown.
    void Initialize(double min, double max, double value, const WUnitValuePair* increments,
                    int unitStringType, double increment, UINT decimals, double resolution, double scale,
                    WUnit* unitObject);

    virtual void SetMinValue(double value, int unit);
    virtual void SetMaxValue(double value, int unit);
    virtual void SetValue(double value, int unit);  // text that is being typed stays
    virtual void SetIncrement(double value, int unit);
    // If the user has typed a number, returns this number and stores it as the value. During OnSCNKeystroke,
    // only returns the number: storing it could change the text that the user is typing.
    virtual double GetValue(int unit);
    virtual void SetIncrements(const WUnitValuePair& increments);

    double GetValueNoUpdate(int unit) const;  // returns a typed number without storing it as the value
    // Whether the text can be read as a number.
    bool HasNumber() const { return ReadText().has_value(); }
    void SetUnit(int unit);            // the unit that is shown
    void SetUnitStringType(int type);  // 0: no unit in the text
    void SetNumDecimalPlaces(UINT decimals);
    void SetScale(double scale);  // the text shows the value multiplied by this
    void SetDPI(double resolution);
    void SetAmbiguous(bool on);
    void SetStyle(DWORD styles);
    void RefreshSpinCtrl();
    int AcceptChanges();   // 0: there was no new number to accept
    void CancelChanges();  // replaces typed text by the current value

protected:
    double Step(int count) override;
    void SaveValue() override { savedValue = value; }
    void RestoreValue() override {
        value = savedValue;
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
    void ShowNewValue();  // shows the new value, unless the user is typing
    double ToBase(double value, int unit) const;
    double FromBase(double value, int unit) const;
    std::optional<double> ReadText() const override;  // in base units; clamps a typed number to the limits
    // All that the shown text depends on. If nothing of this has changed, FormatValue returns `lastText`
    // again: it is called many times while a control is set up.
    struct Shown {
        double number, resolution;
        int unit, places;
        bool hasUnit, hasZeros;
        bool operator==(const Shown&) const = default;
    };
    static TmsStringT<wchar_t> Format(const Shown& shown);
    const TmsStringT<wchar_t>& FormatValue();

    double min = 0.0, max = 100.0, value = 0.0, savedValue = 0.0;
    WUnitValuePair increments;
    double increment = 0.0;
    int incrementUnit = TmsUnit_Plain;
    int displayUnit = TmsUnit_Plain;
    int unitStringType = 17;
    UINT decimals = AutomaticDecimals;
    double resolution = 0.0;
    double scale = 1.0;
    std::optional<double> shownValue;  // exact value of the shown text, which may be rounded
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
