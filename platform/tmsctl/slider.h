#pragma once
// Sliders with a number beside them, and a spin edit with a slider in a pop-up.

#include "platform/comctl/drag-watch.h"
#include "platform/glazier/images.h"
#include "platform/tmsctl/spin.h"

#include <memory>

inline constexpr DWORD SLS_BASE = 0x10;
inline constexpr DWORD SLS_EDITRIGHT = 0x100;
inline constexpr DWORD SLS_EDITLEFT = 0x200;
inline constexpr DWORD SLS_VERTICAL = 0x1000;

class WCmnUISliderBuddyEdit;

// The interface to the value of a slider. The slider implements it, and so does the field that shows its
// number.
class WICmnUISliderValue {
public:
    virtual void SetCtrlValue(double value) = 0;
    virtual double GetCtrlValue() = 0;
    virtual bool IsAmbiguous() = 0;
    virtual void SetAmbiguous(bool on) = 0;
    virtual HWND GetBuddyWnd() = 0;
    virtual void SetFocusToBuddy() = 0;
    virtual void SelectBuddyContent() = 0;

    WICmnUISliderValue* GetBuddy() const { return buddy; }

protected:
    ~WICmnUISliderValue() = default;

    WICmnUISliderValue* buddy = nullptr;
};

// Maps the position of the thumb to the value. A slider takes ownership of its transform.
class WICmnUISliderTransform {
public:
    virtual ~WICmnUISliderTransform() = default;
    virtual double GetRangeMin() = 0;
    virtual double GetRangeMax() = 0;
    virtual void SetRangeMin(double min) = 0;
    virtual void SetRangeMax(double max) = 0;
    virtual int GetSliderRange() = 0;
    virtual void InitTransformation(double min, double max, double increment) = 0;
    virtual void SetIncrementValue(double increment) = 0;
    virtual double GetIncrementValue() = 0;
    virtual double GetLinearValue(double value) = 0;     // position of the thumb, from 0 to GetSliderRange
    virtual double GetMappedValue(double position) = 0;  // the inverse of GetLinearValue
    // Maps a fraction of the track to a fraction of the range of values. Both are from 0 to 1.
    virtual double FunctionTransform(double part) = 0;
    virtual double InverseFunction(double part) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual void SetSliderRange(int range) = 0;  // the largest result of GetLinearValue
};

class WCmnUIDefaultSliderTransformation : public WICmnUISliderTransform {
public:
    double GetRangeMin() override;
    double GetRangeMax() override;
    void SetRangeMin(double min) override;
    void SetRangeMax(double max) override;
    int GetSliderRange() override;
    void InitTransformation(double min, double max, double increment) override;
    void SetIncrementValue(double increment) override;
    double GetIncrementValue() override;
    double GetLinearValue(double value) override;
    double GetMappedValue(double position) override;
    double FunctionTransform(double part) override;
    double InverseFunction(double part) override;
    void SetSliderRange(int range) override;

protected:
    double min = 0.0, max = 100.0, increment = 1.0;
    int sliderRange = 1000;
};

class WCmnUILogarithmicSliderTransformation : public WCmnUIDefaultSliderTransformation {
public:
    double FunctionTransform(double part) override;
    double InverseFunction(double part) override;
};

class WCmnUIExponentialSliderTransformation : public WCmnUIDefaultSliderTransformation {
public:
    double FunctionTransform(double part) override;
    double InverseFunction(double part) override;
};

// Puts the value `middle` at the center of the track.
class WCmnUICombinedSliderTransformation : public WCmnUIDefaultSliderTransformation {
public:
    explicit WCmnUICombinedSliderTransformation(double middle) : middle(middle) {}
    double FunctionTransform(double part) override;
    double InverseFunction(double part) override;

private:
    double middle;
};

// How a slider's track looks.
class WCmnUISliderAppearance {
public:
    void SetTrackImage(const Framework::IImageDelayedPtr& image);
    Framework::IImageDelayedPtr* GetTrackImage() const { return trackImage.get(); }

private:
    std::unique_ptr<Framework::IImageDelayedPtr> trackImage;
};

class WCmnUISliderCtrl : public CWnd, public WICmnUISliderValue {
public:
    explicit WCmnUISliderCtrl(WICmnUISliderValue* value = nullptr,
                              WICmnUISliderTransform* transform = nullptr,
                              WCmnUISliderAppearance* appearance = nullptr);
    ~WCmnUISliderCtrl() override;

    static void Register();
    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    void SetRangeMin(double min);
    void SetRangeMax(double max);
    void SetIncrementValue(double increment);
    void SetLineSize(double size);
    void SetDecimalPlaces(UINT decimals);
    void SetTickFreq(double minor, double major, int equidistant);
    void GetTickFreq(double& minor, double& major) const;
    void SetEditBoxMax(double max);
    void SetTransform(WICmnUISliderTransform* transform);  // takes ownership
    WCmnUISliderAppearance* GetAppearance() const { return appearance.get(); }
    void CancelDrag();

    void SetCtrlValue(double value) override;
    double GetCtrlValue() override;
    bool IsAmbiguous() override;
    void SetAmbiguous(bool on) override;
    HWND GetBuddyWnd() override;
    void SetFocusToBuddy() override;
    void SelectBuddyContent() override;

    // Notifications. GetCtrlValue already returns the new value.
    virtual void SLN_ThumbTrack();
    virtual void SLN_ThumbPosition();
    virtual void SLN_ChangeValueNotification();
    virtual void OnThumbUp() {}                // the last notification of a drag
    virtual void OnEscape() { CancelDrag(); }  // Escape during a drag
    virtual void PositionBuddyEdit(HWND edit, const CRect& area, UINT flags);
    virtual void FillBackground(CDC& dc, const CRect& rect);

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    virtual bool TakesFocus() const { return true; }  // whether a press moves the focus to the slider
    int GetWidthBesideTrack() const;

private:
    friend class WCmnUISliderBuddyEdit;

    bool IsVertical() const { return (styles & SLS_VERTICAL) != 0; }
    double GetThumbFraction() const;  // position of the thumb on the track, 0 to 1
    CRect TrackRect() const;
    CRect ThumbRect() const;
    int GetEditWidth() const;
    void PlaceEdit();
    void Paint(CDC& dc);
    void PaintTicks(CDC& dc, const CRect& track);
    void OnPress(CPoint point);
    void OnDrag(CPoint point);
    void EndDrag();
    bool OnKeyDown(UINT key);
    bool SetByUser(double value);  // limits and rounds the value; false: no change
    void StepBy(double amount);

    DWORD styles = 0;
    std::unique_ptr<WICmnUISliderTransform> transform;
    std::unique_ptr<WCmnUISliderAppearance> appearance;
    std::unique_ptr<WCmnUISliderBuddyEdit> edit;
    double lineSize = 1.0, minorTicks = 10.0, majorTicks = 20.0;
    int equidistantTicks = 0;
    TmsControls::DragWatch escape;
    bool isDragging = false, isHot = false;
    double dragStart = 0.0;
    bool wasAmbiguous = false;      // what IsAmbiguous() of `buddy` was when the drag began
    bool hasMoved = false;          // the user has changed the value since the drag began
    double valueFromProgram = 0.0;  // set by the program during a drag; applies if the thumb was not moved
    bool isProgramValueAmbiguous = false;
    int grip = 0;      // distance from the pointer to the middle of the thumb
    CPoint dragPlace;  // last position of the pointer, in screen coordinates
    int wheelRemainder = 0;
};

// The number field of a slider. It keeps the value even without a window.
class WCmnUISliderBuddyEdit : public WNumberEdit, public WICmnUISliderValue {
public:
    explicit WCmnUISliderBuddyEdit(WCmnUISliderCtrl& slider);

    void SetDecimalPlaces(UINT newDecimals);
    TmsStringT<wchar_t> Format(double number) const;
    void SetMax(double newMax) { max = newMax; }  // largest number that may be typed; 0: the slider's maximum
    void AcceptText();                            // accepts the typed number and reports it
    void CancelText() { ShowValue(); }            // shows the value again
    void SetCtrlValue(double value) override;
    double GetCtrlValue() override;
    bool IsAmbiguous() override;
    void SetAmbiguous(bool on) override;
    HWND GetBuddyWnd() override;
    void SetFocusToBuddy() override;
    void SelectBuddyContent() override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    std::optional<double> ReadText() const override;
    void ShowValue();
    void ShowNewValue();  // shows the new value, unless the user is typing

    WCmnUISliderCtrl& slider;
    double value = 0.0, max = 0.0;
    std::optional<double> shownValue;  // exact value of the shown text, which may be rounded
    UINT decimals = 0;
    bool ambiguous = false;
};

class WCmnUIPopUpSliderSpinnerCtrl : public WSpinCtrl, public WICmnUISliderValue {
public:
    explicit WCmnUIPopUpSliderSpinnerCtrl(WICmnUISliderTransform* transform = nullptr,
                                          WCmnUISliderAppearance* appearance = nullptr);
    ~WCmnUIPopUpSliderSpinnerCtrl() override;

    void SetTickFreq(double minor, double major);
    void GetTickFreq(double& minor, double& major) const;
    DWORD GetPopUpStyle() const { return popUpStyle; }
    void SetPopUpStyle(DWORD style);
    // Also cancels a drag of the open slider, and reports the restored value like a move of the thumb.
    bool CancelPress() override;

    // Values are in the unit in which the field shows its number.
    void SetCtrlValue(double value) override;
    double GetCtrlValue() override;
    bool IsAmbiguous() override;
    void SetAmbiguous(bool on) override;
    HWND GetBuddyWnd() override;
    void SetFocusToBuddy() override;
    void SelectBuddyContent() override;

    // Called when the user has closed the slider by Return (`accepts` is true) or Escape, but not when it was
    // closed in another way. After Escape, the override must discard pending changes.
    virtual void OnSliderEnded(bool accepts) {}

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ShowValue() override;
    int GetWidthBesideArrows() const override;

private:
    class PopUp;
    CRect ButtonRect() const;
    void TogglePopUp();

    std::unique_ptr<PopUp> popUp;  // has a window only while it is open
    DWORD popUpStyle = 0;
    double minorTicks = 10.0, majorTicks = 20.0;
};
