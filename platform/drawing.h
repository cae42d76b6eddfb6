#pragma once
// Device contexts, anti-aliased drawing, and the class DCXCDC, which draws on a device context or a Skia
// canvas.

#include "platform/drawing/gdi.h"
#include "platform/drawing/gdiplus.h"
#include "platform/drawing/tms2d.h"
