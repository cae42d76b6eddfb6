#include "include/Automation.h"
