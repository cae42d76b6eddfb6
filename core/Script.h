#pragma once

#include <functional>
#include <istream>
#include <string>
#include <vector>

#include "platform/display.h"

class IDataContext;
class _ICmnUI_UIItem;

namespace Framework {

// Operates the program by commands, as a user would with mouse and keyboard. Normally, each command waits
// until the program is idle.
class Script {
public:
    Script(HeadlessDisplay& display, std::istream& input) : display(display), input(input) {}
    virtual ~Script() = default;

    void Start() { ScheduleNext(); }

protected:
    using Words = std::vector<std::wstring>;

    // Runs a command that the program itself adds. `rest` is the line after the first word. False: there is
    // no such command.
    virtual bool RunProgramCommand(const Words& /*words*/, const std::wstring& /*rest*/) { return false; }
    static void Print(const std::wstring& line);
    // Calls `visit` for each visible item, with its rectangle on the screen.
    static void ForEachItem(const std::function<void(_ICmnUI_UIItem&, const CRect&)>& visit);

private:
    void ScheduleNext();
    void Execute(const std::wstring& line);
    bool RunPointerCommand(const Words& words);
    bool RunPenOrFingerCommand(const Words& words);
    bool RunKeyboardCommand(const Words& words, const std::wstring& rest);
    bool RunDataCommand(const Words& words);
    bool RunShowCommand(const Words& words);
    bool RunMessageCommand(const Words& words, const std::wstring& rest);
    static CRect FindItem(const std::wstring& guid);  // in screen coordinates
    void MoveIntoItem(const std::wstring& guid, CPoint place);
    void PrintItems();
    void PrintWindows();
    void Fail(const std::wstring& why);
    // Prints a warning that the current command has no effect. Returns true, so that the script continues.
    bool Warn(const std::wstring& what);
    void Quit();
    static IDataContext* FindContextOf(const std::wstring& dataSource);

    HeadlessDisplay& display;
    std::istream& input;
    int lineNumber = 0;
};

}  // namespace Framework
