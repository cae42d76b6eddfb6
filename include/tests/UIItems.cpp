#include "include/UIItems.h"
