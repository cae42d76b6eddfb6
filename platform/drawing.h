#pragma once
// Everything that draws: device contexts, smooth drawing, and the context that painters hand on.

#include "platform/drawing/gdi.h"
#include "platform/drawing/gdiplus.h"
#include "platform/drawing/tms2d.h"
