#pragma once

#include <deque>

#include "core/Script.h"

class Extensions;

// Adds commands that print what the demonstration has recorded.
class Script : public Framework::Script {
public:
    Script(HeadlessDisplay& display, std::istream& input, Extensions& extensions)
        : Framework::Script(display, input), display(display), extensions(extensions) {}

    void NoteCommand(unsigned id) { commands.push_back(id); }

protected:
    bool RunProgramCommand(const Words& words, const std::wstring& rest) override;

private:
    void PrintBlankItems();

    HeadlessDisplay& display;
    Extensions& extensions;
    std::deque<unsigned> commands;
};
