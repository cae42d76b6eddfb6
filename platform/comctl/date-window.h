#pragma once
// The window class "SysDateTimePick32": a field with one part for each number, and a calendar.
#include "platform/comctl/date-format.h"
#include "platform/comctl/date-time.h"
#include "platform/comctl/drop-down-watch.h"
#include "platform/comctl/native-control.h"

namespace TmsControls {

class Calendar;

class DateField : public NativeControl {
public:
    // What the calendar reports: each day passed, and the end.
    void OnDayPassed(const SYSTEMTIME& day);
    void CloseCalendar();
    void CancelCalendar();  // the day from before comes back
    bool IsOwn(HWND other) const;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    bool PaintsFrame() const override { return true; }

private:
    bool IsTime() const { return (Style() & DTS_TIMEFORMAT) == DTS_TIMEFORMAT; }
    CRect ButtonRect() const;
    CRect PartRect(size_t index) const;
    int ArrowAt(CPoint point) const;  // 1 up, -1 down
    void OnPress(CPoint point);
    void OnKeyDown(UINT message, WPARAM key, LPARAM lParam);
    void OnChar(wchar_t character);
    void OnDigit(wchar_t digit);
    bool CommitDigits();  // false: there is no such value, or the window has gone
    void MoveToPart(int step);
    void MoveOn();  // as one writes: not from the last part to the first
    void Step(int count);
    void Change(const SYSTEMTIME& newTime);  // by the user
    void ShowNews();
    void EndTyping();
    void TellChange();
    void Tell(UINT code);
    void OpenCalendar();

    // Free text
    void BeginText(const std::wstring& text);
    void EndText(bool takes);
    std::wstring ShownText() const;
    static LRESULT EditProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam);

    SYSTEMTIME time, formerTime;  // before the calendar opened
    bool isEmpty = false, wasEmpty = false;
    std::vector<DatePart> parts;
    size_t current = 0;
    std::wstring digits;      // typed into the current part
    int typedDay = 0;         // which its month may not have before that is typed too
    bool hasMovedOn = false;  // by itself: the sign that follows says nothing new
    bool isTyping = false;
    SYSTEMTIME news;  // which wait for the end of the typing; without a year: none
    bool hasNews = false;
    int heldArrow = 0;
    std::wstring textBefore;
    HWND edit = nullptr;
    WNDPROC editProcedure = nullptr;
    HWND calendarWindow = nullptr;
    Calendar* calendar = nullptr;
    DropDownWatch watch;
};

// The month that drops down. It never takes the focus: the field hands its keys over.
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
    SYSTEMTIME day;    // the chosen one
    SYSTEMTIME month;  // the one shown
    CPoint pointer{-1, -1};
};

}  // namespace TmsControls
