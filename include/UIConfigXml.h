#pragma once
// Reading and changing documents of the user interface.

#include "uiconfig/XmlContainer.h"
