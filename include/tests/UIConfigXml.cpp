#include "include/UIConfigXml.h"
