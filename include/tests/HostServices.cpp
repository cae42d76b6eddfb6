#include "include/HostServices.h"
