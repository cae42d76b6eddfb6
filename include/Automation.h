#pragma once
// Driving the user interface from scripts and tests.

#include "items/ObjectModel.h"
#include "items/UIDriver.h"
