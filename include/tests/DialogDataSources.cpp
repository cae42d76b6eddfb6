#include "include/DialogDataSources.h"
