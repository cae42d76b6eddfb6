#pragma once

#include <functional>
#include <istream>
#include <string>
#include <vector>

#include "platform/display.h"

class IDataContext;
class _ICmnUI_UIItem;

namespace Framework {

// Uses the program by commands instead of a person's hands. Each waits until the program has nothing left to
// do.
class Script {
public:
    Script(HeadlessDisplay& display, std::istream& input) : display(display), input(input) {}
    virtual ~Script() = default;

    void Start() { ScheduleNext(); }

protected:
    using Words = std::vector<std::wstring>;

    // The program's own commands. `rest` is all that follows the first word. False: it knows none of that
    // name.
    virtual bool RunOwn(const Words& /*words*/, const std::wstring& /*rest*/) { return false; }
    static void Print(const std::wstring& line);
    // Those that the screen shows, and where.
    static void ForEachItem(const std::function<void(_ICmnUI_UIItem&, const CRect&)>& visit);

private:
    void ScheduleNext();
    void Execute(const std::wstring& line);
    bool Pointer(const Words& words);
    bool PenAndFingers(const Words& words);
    bool Keyboard(const Words& words, const std::wstring& rest);
    bool Data(const Words& words);
    bool Show(const Words& words);
    bool Questions(const Words& words, const std::wstring& rest);
    static CRect FindItem(const std::wstring& guid);  // on the desktop
    void MoveIntoItem(const std::wstring& guid, CPoint place);
    void PrintItems();
    void PrintWindows();
    void Fail(const std::wstring& why);
    void Quit();
    static IDataContext* FindContextOf(const std::wstring& dataSource);

    HeadlessDisplay& display;
    std::istream& input;
};

}  // namespace Framework
