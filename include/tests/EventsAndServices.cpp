#include "include/EventsAndServices.h"
