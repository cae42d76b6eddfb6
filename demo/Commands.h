#pragma once

#include <span>

#include "platform/kernel/types.h"

enum Command : UINT {
    CommandNew = 32801,
    CommandOpen,
    CommandSave,
    CommandSaveAs,
    CommandExit,
    CommandUndo = 32821,
    CommandRedo,
    CommandDelete,
    CommandSelectAll,
    CommandBringToFront,
    CommandSendToBack,
    CommandCopy,
    CommandZoomIn = 32841,
    CommandZoomOut,
    CommandZoomActual,
    CommandZoomAll,
    CommandDarkScheme,
    CommandHelp = 32861,
    CommandAbout,
};

// What the documents of the user interface and the lists of texts know a command by.
struct CommandInfo {
    Command id;
    const wchar_t* item;
    const wchar_t* icon = nullptr;
};
std::span<const CommandInfo> GetCommands();
void CreateCommandItems();  // once, before the first bar is built
