#pragma once
// The look of the user interface: metrics, themes, pictures, painting, and the frames of windows.

#include "platform/glazier/frame-chrome.h"
#include "platform/glazier/images.h"
#include "platform/glazier/layout-properties.h"
#include "platform/glazier/metrics.h"
#include "platform/glazier/mixins.h"
#include "platform/glazier/painter.h"
#include "platform/glazier/services.h"
#include "platform/glazier/theme.h"
#include "platform/glazier/things.h"
#include "platform/glazier/timer.h"
