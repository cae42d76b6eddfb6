#include "include/FrameworkManager.h"
