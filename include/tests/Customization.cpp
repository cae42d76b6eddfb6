#include "include/Customization.h"
