#include "include/Bindings.h"
