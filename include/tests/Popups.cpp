#include "include/Popups.h"
