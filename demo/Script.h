#pragma once

#include <deque>

#include "core/Script.h"

class Extensions;

// Adds commands that only the checks of the demo program need:
//     commands               prints the numbers of the commands executed since the last call
//     extensions             prints the calls that the extension manager has received
//     fail NAME MESSAGE      reports an error of an extension
//     types                  prints the names of all control types
//     blank                  prints the items that show only a single color
class Script : public Framework::Script {
public:
    Script(HeadlessDisplay& display, std::istream& input, Extensions& extensions)
        : Framework::Script(display, input), display(display), extensions(extensions) {}

    void RecordCommand(unsigned id) { commands.push_back(id); }

protected:
    bool RunProgramCommand(const Words& words, const std::wstring& rest) override;

private:
    void PrintBlankItems();

    HeadlessDisplay& display;
    Extensions& extensions;
    std::deque<unsigned> commands;
};
