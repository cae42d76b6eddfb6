#pragma once
// The window class "SysDateTimePick32": a field for a date, with a drop-down calendar, or for a time of day.
#include "platform/comctl/date-format.h"
#include "platform/comctl/date-time.h"
#include "platform/comctl/drop-down-watch.h"
#include "platform/comctl/native-control.h"

namespace TmsControls {

class Calendar;

class DateField : public NativeControl {
public:
    // Called by the calendar for each day that the user selects in it.
    void OnDaySelected(const SYSTEMTIME& day);
    void CloseCalendar();
    void CancelCalendar();  // closes the calendar and restores the former value
    bool IsOwn(HWND other) const;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    bool PaintsFrame() const override { return true; }

private:
    bool IsTime() const { return (Style() & DTS_TIMEFORMAT) == DTS_TIMEFORMAT; }
    CRect ButtonRect() const;
    CRect PartRect(size_t index) const;
    int ArrowAt(CPoint point) const;  // 1: up, -1: down, 0: none
    void OnPress(CPoint point);
    void OnKeyDown(UINT message, WPARAM key, LPARAM lParam);
    void OnChar(wchar_t character);
    void TypeText(const std::wstring& text);  // replaces `typedText`
    void EraseCharacter();
    void SetFormat(const wchar_t* format);  // null or empty: the format of the locale
    void SelectPart(size_t index);
    void ContinuePart(size_t index);  // like SelectPart, but the user goes on typing there
    void MoveToPart(int step);        // 1: to the next part, -1: to the previous one, 0: to the first one
    void Step(int count);
    std::wstring ShownPart(size_t index) const;
    // Sets the time that the user has chosen, and notifies the parent if it differs from the former one.
    void Change(const SYSTEMTIME& newTime);
    bool IsTyping() const;
    void EndTyping(bool accepts, bool selectsFirst = false);
    void EndInput(bool accepts);  // true: like Return, false: like Escape
    void Paste();
    void KeepTypedText();
    void RestoreTypedText();
    // Sets the time from `texts`: one for each of `parts` or AllParts. If they give no valid time, the parent
    // may interpret `text`.
    void ApplyInput(const std::wstring& text, const std::vector<std::wstring>& texts);
    void NotifyChange();
    void Notify(UINT code);
    void OpenCalendar();

    // Free text
    void EditAsText();
    void BeginFreeText(const std::wstring& text, bool isSelected);
    void EndFreeText(bool accepts);
    std::wstring ShownText() const;
    std::vector<DatePart> AllParts() const;
    std::vector<std::wstring> ReadFreeText(const std::wstring& text) const;
    static LRESULT EditProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam);

    SYSTEMTIME time;
    SYSTEMTIME formerTime;     // restored by CancelCalendar
    bool isDayChosen = false;  // the user has chosen a day since the calendar opened
    bool isEmpty = false, wasEmpty = false;
    std::vector<DatePart> parts;
    size_t current = 0;
    std::vector<std::wstring> typed;  // text typed into each part, not applied yet
    // What the user has typed since a part was selected, and that part. The whole text is read again after
    // each character.
    std::wstring typedText;
    size_t firstTyped = 0;
    std::vector<std::wstring> typedBefore;  // `typed` at that time
    bool ignoresNextRightKey = false;  // typing has already selected the next part; Right must not skip it
    bool isAllSelected = false;
    int heldArrow = 0;
    struct Typing {
        // Value of the field when it was disabled. If the value changes, the typed text is dropped.
        SYSTEMTIME time;
        std::vector<std::wstring> typed;
        size_t current;
        bool ignoresNextRightKey;
        std::optional<std::wstring> text;
    };
    std::optional<Typing> keptTyping;  // what was being typed when the field was disabled
    std::wstring formerText;
    HWND edit = nullptr;
    WNDPROC editProcedure = nullptr;
    HWND calendarWindow = nullptr;
    Calendar* calendar = nullptr;
    DropDownWatch watch;
};

// The drop-down calendar, which shows one month. It never takes the focus: the field passes its keys to
// OnKey.
class Calendar : public NativeControl {
public:
    static Calendar* Make(DateField& field, const SYSTEMTIME& day);
    CSize Size() const;
    bool OnKey(WPARAM key);

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    CRect CellRect(int row, int column) const;
    CRect ArrowRect(bool isNext) const;
    SYSTEMTIME FirstShown() const;
    void Choose(const SYSTEMTIME& newDay);

    DateField* field = nullptr;
    SYSTEMTIME day;    // the selected day
    SYSTEMTIME month;  // the month that is shown
    CPoint pointer{-1, -1};
};

}  // namespace TmsControls
