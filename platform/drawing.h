#pragma once
// Device contexts, anti-aliased drawing, and the context that is passed to painters.

#include "platform/drawing/gdi.h"
#include "platform/drawing/gdiplus.h"
#include "platform/drawing/tms2d.h"
