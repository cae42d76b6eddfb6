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
    void OnSign(wchar_t sign);
    bool TypeMonth(wchar_t letter);  // of its name; false: no month is called so
    void EraseDigit();
    void SetFormat(const wchar_t* format);  // empty: the user's own
    void SelectPart(size_t index);
    void MoveToPart(int step);  // 0: the first one
    void MoveOn();              // as one writes: not from the last part to the first
    void PlaceNumbers(const std::vector<std::wstring>& numbers, const std::vector<size_t>& order);
    void Step(int count);
    std::wstring ShownPart(size_t index) const;
    void Change(const SYSTEMTIME& newTime);  // by the user
    bool IsTyping() const;
    bool IsWhole() const;  // a text for each part
    void EndTyping(bool takes);
    void EndInput(bool takes);  // as Return and Escape do
    void Paste();
    void HoldTyping();
    void ResumeTyping();
    // A text, and the numbers in it for each part
    void Take(const std::wstring& text, const std::vector<std::wstring>& numbers);
    void TellChange();
    void Tell(UINT code);
    void OpenCalendar();

    // Free text
    void EditAsText();
    void BeginText(const std::wstring& text, bool isSelected);
    void EndText(bool takes);
    std::wstring ShownText() const;
    std::wstring TypedText() const;
    std::vector<std::wstring> NumbersIn(const std::wstring& text) const;
    static LRESULT EditProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam);

    SYSTEMTIME time, formerTime;  // before the calendar opened
    bool isDayChosen = false;     // since then
    bool isEmpty = false, wasEmpty = false;
    std::vector<DatePart> parts;
    size_t current = 0;
    std::vector<std::wstring> typed;   // into each part; they become a date together, when the typing ends
    bool replaces = false;             // what was typed into the current part before
    bool hasMovedOn = false;           // by itself, so that a key that leads on says nothing new
    std::wstring entered;              // since the user chose a part, with its signs
    std::vector<size_t> writingOrder;  // of the parts, where it is another one than that of the format
    bool isAllSelected = false;
    int heldArrow = 0;
    struct Typing {
        SYSTEMTIME time;  // that was shown
        std::vector<std::wstring> typed;
        size_t current;
        bool hasMovedOn;
        std::optional<std::wstring> text;
    };
    std::optional<Typing> heldTyping;  // while the field is disabled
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
