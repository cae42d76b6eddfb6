// Elements for dates and times, and for numbers with a slider. Each element contains one control.
#include "platform/comctl/typed-date.h"
#include "platform/elements/element-window.h"
#include "platform/mfc/date-time-ctrl.h"
#include "platform/tmsctl/slider.h"
#include "platform/utils/keyboard.h"

namespace Framework::UI {
namespace {

using namespace Elements;
using Str = TmsStringT<wchar_t>;

// The window of an element that is filled by one control.
class ValueWindow : public ElementWindow {
public:
    using ElementWindow::ElementWindow;

    void TakeFocus(int reason) override {
        Inner().m_hWnd ? static_cast<void>(Inner().SetFocus()) : ElementWindow::TakeFocus(reason);
    }
    void SetFontSize(float pixels) override {
        ElementWindow::SetFontSize(pixels);
        Inner().SetFont(CFont::FromHandle(Font()));
    }

protected:
    virtual CWnd& Inner() = 0;

    void OnSized(CSize size) override { Inner().MoveWindow(0, 0, size.cx, size.cy); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_SETFOCUS && Inner().m_hWnd) {
            const Alive alive(this);
            TakeFocus(0);
            if (!alive) return 0;
        }
        if (message == WM_ENABLE) Inner().EnableWindow(static_cast<BOOL>(wParam));
        return ElementWindow::WindowProc(message, wParam, lParam);
    }
};

// Dates and times

using DateRecords = Records<IPlatformDateTimeControl>;

class DateWindow : public ValueWindow {
public:
    explicit DateWindow(std::shared_ptr<const DateRecords> given)
        : ValueWindow({given, &given->requests, &given->events.common, nullptr}), records(std::move(given)) {}

    void SetState(bool timeMode, bool editable, const Str& format, const TmsUtils::Any& value) {
        const DWORD style =
            (timeMode ? DTS_TIMEFORMAT : DTS_SHORTDATEFORMAT) | (editable ? DTS_APPCANPARSE : 0);
        if (!field.m_hWnd || style != fieldStyle) {
            const bool hadFocus = HasFocusInside();
            if (field.m_hWnd) field.DestroyWindow();
            field.Create(WS_VISIBLE | WS_TABSTOP | style, ClientRect(), this, 1);
            field.SetFont(CFont::FromHandle(Font()), FALSE);
            field.EnableWindow(IsWindowEnabled());
            if (hadFocus) field.SetFocus();
            fieldStyle = style;
            fieldFormat = {};
        }
        if (!format.IsEmpty() && format != fieldFormat) field.SetFormat(fieldFormat = format);
        if (const auto* const time = value.TryGet<ATL::COleDateTime>())
            field.SetTime(*time);
        else if (const auto* const number = value.TryGet<double>())
            field.SetTime(ATL::COleDateTime(*number));
        else
            field.SetEmpty();  // otherwise it would show its former value or today's date
    }

    void EndTyping(bool accepts) override { field.EndInput(accepts); }

protected:
    CWnd& Inner() override { return field; }
    // Return accepts the digits that are still being typed, and Escape discards them. Does nothing if the
    // date field handles the key itself, for instance to close its calendar.
    void OnKeyBeforeFocus(UINT key) override {
        if ((key == VK_RETURN || key == VK_ESCAPE) && !IsKeyUsedInside(m_hWnd, key))
            EndTyping(key == VK_RETURN);
    }
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override {
        NMHDR& header = *reinterpret_cast<NMHDR*>(lParam);
        switch (header.code) {
            case DTN_DROPDOWN:
            case DTN_CLOSEUP:
            case DTN_DATETIMECHANGE:
                if (const auto time = field.ReadChoice(header.code))
                    CallHandler(records->events.onValueChanged, *time);
                return TRUE;
            case DTN_DAYCHOSEN:
                CallHandler(records->events.onDayChosen);
                return TRUE;
            case DTN_USERSTRINGW:
                TmsControls::ReadTypedDate(field, reinterpret_cast<NMDATETIMESTRINGW&>(header));
                return TRUE;
            default:
                return ValueWindow::OnNotify(wParam, lParam, result);
        }
    }

private:
    std::shared_ptr<const DateRecords> records;
    CDateTimeCtrl field;
    DWORD fieldStyle = 0;
    Str fieldFormat;
};

class DateTimeControl : public WindowedKind<IPlatformDateTimeControl, DateWindow> {
public:
    using WindowedKind::WindowedKind;
    bool CreateIn(PEHandle parent) {
        if (!window.CreateIn(parent, WS_TABSTOP)) return false;
        window.SetState(false, false, {}, {});
        return true;
    }
    void SetState(bool timeMode, bool editable, const Str& format, const TmsUtils::Any& value) override {
        window.SetState(timeMode, editable, format, value);
    }
};

// Numbers

using SliderRecords = Records<IPlatformPopupSliderControl>;

class SliderWindow : public ValueWindow {
public:
    explicit SliderWindow(std::shared_ptr<const SliderRecords> given)
        : ValueWindow({given, &given->requests, &given->events.common, nullptr}), records(std::move(given)) {}

    bool CreateSpin() {
        if (!spin.Create(WS_VISIBLE | WS_TABSTOP, CRect(), this, 1)) return false;
        spin.Initialize(0, 100, 0, nullptr, 17, 0, WUnitSpinBase::AutomaticDecimals, 0, 1, nullptr);
        spin.SetFont(CFont::FromHandle(Font()), FALSE);
        return true;
    }
    void SetState(const IPlatformPopupSliderControl::State& state) {
        const int unit = state.displayUnit;
        spin.SetMinValue(state.rangeMin, unit);
        spin.SetMaxValue(state.rangeMax, unit);
        spin.SetUnit(unit);
        spin.SetUnitStringType(state.unitStringType);
        spin.SetNumDecimalPlaces(state.numDecimalPlaces);
        spin.SetIncrement(state.increment, unit);
        spin.SetTickFreq(state.minorTickFreq, state.majorTickFreq);
        const DWORD styles = spin.GetStyles();
        spin.SetStyle(state.showUnit ? styles & ~SPS_HIDEUNIT : styles | SPS_HIDEUNIT);
        spin.SetPopUpStyle(state.vertical ? SLS_VERTICAL : 0);
        spin.SetAmbiguous(state.ambiguous);
        spin.SetCtrlValue(state.value);
    }
    void TakeFocus(int reason) override {
        const Alive alive(this);
        const bool isNew = ::GetFocus() != spin.m_hWnd;
        ValueWindow::TakeFocus(reason);
        if (alive && isNew) spin.SelectBuddyContent();  // typing replaces the number
    }
    void EndTyping(bool accepts) override {
        const Alive alive(this);
        if (!accepts && spin.CancelPress()) CallHandler(records->events.onTracking, spin.GetCtrlValue());
        if (!alive || !spin.GetModify()) return;
        if (accepts && spin.AcceptChanges())
            ReportValue();
        else
            spin.CancelChanges();
    }

protected:
    CWnd& Inner() override { return spin; }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override {
        if (reinterpret_cast<HWND>(lParam) != spin.m_hWnd) return ValueWindow::OnCommand(wParam, lParam);
        switch (HIWORD(wParam)) {
            case SCN_SPINNING:
                CallHandler(records->events.onTracking, spin.GetCtrlValue());
                break;
            case SCN_CHANGED:
                ReportValue();
                break;
            default:
                break;
        }
        return TRUE;
    }

private:
    void OnKeyBeforeFocus(UINT key) override {
        if (key == VK_RETURN) EndTyping(true);
    }
    void ReportValue() { CallHandler(records->events.onValueChanged, spin.GetCtrlValue()); }

    class Spin : public WCmnUIPopUpSliderSpinnerCtrl {
    public:
        explicit Spin(SliderWindow& owner) : owner(owner) {}
        void OnSpinUp(UINT) override { owner.CallHandler(owner.records->events.onStepped); }
        void OnSliderEnded(bool accepts) override {
            owner.CallHandler(owner.records->events.onSliderEnded, accepts);
        }

    private:
        SliderWindow& owner;
    };

    std::shared_ptr<const SliderRecords> records;
    Spin spin{*this};
};

class PopupSlider : public WindowedKind<IPlatformPopupSliderControl, SliderWindow> {
public:
    using WindowedKind::WindowedKind;
    bool CreateIn(PEHandle parent) { return window.CreateIn(parent, WS_TABSTOP) && window.CreateSpin(); }
    void SetState(const State& state) override { window.SetState(state); }
};

}  // namespace

namespace ElementCreation {
Created<IPlatformDateTimeControl> CreatePlatformDateTimeControl(
    PEHandle parent, IPlatformDateTimeControl::RequestHandlers const& requests,
    IPlatformDateTimeControl::EventHandlers const& events) {
    return Make<DateTimeControl>(parent, Copy<IPlatformDateTimeControl>(requests, events));
}
Created<IPlatformPopupSliderControl> CreatePlatformPopupSliderControl(
    PEHandle parent, IPlatformPopupSliderControl::RequestHandlers const& requests,
    IPlatformPopupSliderControl::EventHandlers const& events) {
    return Make<PopupSlider>(parent, Copy<IPlatformPopupSliderControl>(requests, events));
}
}  // namespace ElementCreation

}  // namespace Framework::UI
