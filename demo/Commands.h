#pragma once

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

void CreateCommandItems();  // must be called once, before the first toolbar is created
