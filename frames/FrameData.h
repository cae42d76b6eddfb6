#pragma once
// `Glazier::FrameData`, which the chrome of each frame keeps.

#include "platform/glazier/frame-data.h"
