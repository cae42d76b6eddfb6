#pragma once
// What data sources hand to lists, and get from them when something happens to a row.

#include "binding/BaseList.h"
#include "binding/ChunkData.h"
#include "binding/DropData.h"
#include "binding/List.h"
#include "binding/ListItem.h"
#include "binding/PlaceholderContentData.h"
#include "xplatform/grids/Marker.h"
#include "xplatform/lists/ListDataControl.h"
