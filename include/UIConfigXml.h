#pragma once
// Reading and changing the documents that define the user interface.

#include "uiconfig/XmlContainer.h"
