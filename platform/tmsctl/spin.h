#pragma once
// Edits for a number with a unit, with arrows to step it.

#include "platform/tmsctl/edit.h"
#include "platform/utils.h"

inline constexpr DWORD SPS_SPEED = 0x7;           // how fast the steps follow while an arrow is held, 0 slowest
inline constexpr DWORD SPS_HORIZONTAL = 0x8;      // the arrows stand side by side
inline constexpr DWORD SPS_HIDEUNIT = 0x100;
inline constexpr DWORD SPS_HIDEARROWS = 0x200;
inline constexpr DWORD SPS_TRAILINGZEROS = 0x400;
inline constexpr DWORD SPS_STACKED = 0x800;       // one of two that share a border: square corners
inline constexpr DWORD SPS_ALL = 0xF0F;

// Codes of the WM_COMMAND to the parent, besides the edit's own EN_SETFOCUS and EN_KILLFOCUS.
inline constexpr WORD SCN_SPINNING = 1;   // an arrow is held
inline constexpr WORD SCN_CHANGED = 3;    // the value has changed
inline constexpr WORD SCN_KEYSTROKE = 4;  // the user has edited the text
// Codes of the WM_NOTIFY to the parent: the pointer has entered or left.
inline constexpr UINT SCN_POINTERENTERED = 0xB403;
inline constexpr UINT SCN_POINTERLEFT = 0xB404;

class WSpinBase : public WTamsoEdit {
public:
    WSpinBase();
    ~WSpinBase() override;

    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) override;
    const AFX_MSGMAP* GetMessageMap() const override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    DWORD GetStyles() const { return styles; }
    bool IsAmbiguous() const { return ambiguous; }
    void OnKillFocus(CWnd* newWindow);

    // Relative stepping: a held arrow is reported once more at its end as one change.
    void SetNotifyIncrementChangesOnce(bool once) { notifyIncrementChangesOnce = once; }
    // The signed amount of the last step and whether the arrow was held. False when the last change was no step.
    bool GetLastIncrementData(double& amount, bool& tracking) const;

    // Steps the value. With `byUser` the arrow or key that caused it reports the change; without, it is reported at once.
    virtual void Increment(int count, bool byUser);
    virtual void Decrement(int count, bool byUser);
    virtual void OnSpinUp(UINT flags);  // the mouse button has left the arrows

    // These tell the parent. Overrides call them first.
    virtual void OnSCNSpinning();
    virtual void OnSCNChanged();
    virtual void OnSCNKeystroke();

protected:
    virtual bool Step(int count) = 0;  // whether the value has moved
    virtual bool AcceptText() = 0;     // takes over what was typed; false when it is no value
    virtual void ShowValue() = 0;

    DWORD styles = 0;
    bool ambiguous = false;
    bool notifyIncrementChangesOnce = false;
    double lastIncrement = 0.0;
    bool lastChangeWasStep = false;
    bool tracking = false;  // an arrow is held beyond the repeat delay

public:
    WUnit* textEvaluator = nullptr;   // reads typed texts, not owned
    int textEvaluatorContext = 22;    // the unit of a number without one
    bool pendingCommit = false;       // a step started from text that was not accepted yet
    int ownerCommits = 0;             // 1: the derived control takes typed text over itself when the focus leaves

private:
    enum class Arrow { None, Up, Down };
    Arrow HitArrow(CPoint point) const;
    CRect ArrowRect(Arrow arrow) const;
    int ArrowsWidth() const;
    void PressArrow(Arrow arrow);
    void ReleaseArrow(UINT flags);
    void RepeatStep();
    void StepByKey(int count);
    void SetHotArrow(Arrow arrow);
    void TellPointer(UINT code);
    void PaintArrows(HDC dc) const;
    UINT RepeatInterval() const;

    Arrow pressed = Arrow::None, hot = Arrow::None;
    bool pointerInside = false;
    int wheelRest = 0;

protected:
    void UpdateMargins();
};

class WUnitSpinBase : public WSpinBase {
public:
    WUnitSpinBase();

    static constexpr UINT AutomaticDecimals = 0xFFFFFFFF;
    // `units`: the units that a user may type, null for all. `resolution`: dots per inch of the pixel unit, 0 for the
    // default. `unitObject` reads and writes the texts, null for the default one.
    void Initialize(double min, double max, double value, const WUnitValuePair* units, int unitStringType,
                    double increment, UINT decimals, double resolution, double scale, WUnit* unitObject);

    // All in the given unit; the text shows the display unit.
    virtual void SetMinValue(double value, int unit);
    virtual void SetMaxValue(double value, int unit);
    virtual void SetValue(double value, int unit);
    virtual void SetIncrement(double value, int unit);
    virtual double GetValue(int unit);  // takes over what was typed
    virtual void SetIncrements(const WUnitValuePair& increments);

    double GetValueNoUpdate(int unit) const;  // reads what is being typed, leaves the text alone
    void SetUnit(int unit);
    int GetUnit() const { return displayUnit; }
    void SetUnitStringType(int type);
    void SetNumDecimalPlaces(UINT decimals);
    void SetScale(double scale);
    void SetDPI(double resolution);
    void SetAmbiguous(bool on);
    void SetStyle(DWORD styles);
    void RefreshSpinCtrl();
    int AcceptChanges();   // 0 on a text that is no value
    void CancelChanges();  // shows the last accepted value

protected:
    bool Step(int count) override;
    bool AcceptText() override;
    void ShowValue() override;

private:
    double ToBase(double value, int unit) const;
    double FromBase(double value, int unit) const;
    double IncrementInBase() const;
    double Limited(double value) const;
    bool ReadText(double& value) const;  // in base units
    TmsStringT<wchar_t> FormatValue() const;
    bool CommitBase(double value);

    // Values are kept in base units, so that a change of unit shows the same quantity.
    double min = 0.0, max = 0.0, value = 0.0;
    WUnitValuePair increments;
    double increment = 1.0;
    int incrementUnit = 22;
    int displayUnit = 22;
    int unitStringType = 17;
    UINT decimals = AutomaticDecimals;
    double resolution = 0.0;
    double scale = 1.0;
};

class WSpinCtrl : public WUnitSpinBase {
public:
    void Initialize(double min, double max, double value, const WUnitValuePair* units, int unitStringType,
                    double increment, UINT decimals, double resolution, double scale, WUnit* unitObject);
};
