#include "include/ListValues.h"
