#pragma once

#include <deque>
#include <istream>
#include <string>
#include <vector>

#include "platform/display.h"
#include "platform/mfc.h"

class Extensions;
class IDataContext;

// Uses the program by commands instead of a person's hands. Each waits until the program has nothing left to
// do.
class Script {
public:
    Script(HeadlessDisplay& display, std::istream& input, Extensions& extensions)
        : display(display), input(input), extensions(extensions) {}

    void Start() { ScheduleNext(); }
    void NoteCommand(unsigned id) { commands.push_back(id); }
    bool HasFailed() const { return failed; }

private:
    using Words = std::vector<std::wstring>;

    void ScheduleNext();
    void Execute(const std::wstring& line);
    bool Pointer(const Words& words);
    bool PenAndFingers(const Words& words);
    bool Keyboard(const Words& words, const std::wstring& rest);
    bool Data(const Words& words);
    bool Show(const Words& words);
    bool Services(const Words& words, const std::wstring& rest);
    void MoveToItem(const std::wstring& guid);
    void PrintItems();
    void PrintWindows();
    void Fail(const std::wstring& why);
    void Quit();
    static IDataContext* GetContext();

    HeadlessDisplay& display;
    std::istream& input;
    Extensions& extensions;
    std::deque<unsigned> commands;
    bool failed = false;
};
