#include "include/Views.h"
