#include "include/Functions.h"
