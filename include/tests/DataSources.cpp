#include "include/DataSources.h"
