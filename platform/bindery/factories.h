#pragma once

#include "platform/bindery/provider.h"

namespace TmsBindery {

const std::vector<IDataSourceFactory*>& GetFactories();  // in the order in which they were registered

}  // namespace TmsBindery
