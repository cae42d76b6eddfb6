#pragma once
// `Glazier::FrameData`: the position and size of a frame.

#include "platform/glazier/frame-data.h"
