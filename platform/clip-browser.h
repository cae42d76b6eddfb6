#pragma once
// Clipboard and drag data by format, and the browser control.

#include "platform/clip-browser/browser.h"
#include "platform/clip-browser/clip.h"
