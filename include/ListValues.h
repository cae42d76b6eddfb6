#pragma once
// The types of the values that data sources and lists exchange, such as rows and dropped data.

#include "binding/BaseList.h"
#include "binding/ChunkData.h"
#include "binding/DropData.h"
#include "binding/List.h"
#include "binding/ListItem.h"
#include "binding/PlaceholderContentData.h"
#include "xplatform/grids/Marker.h"
#include "xplatform/lists/ListDataControl.h"
