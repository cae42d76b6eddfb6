#include "demo/DemoDS.h"

#include "demo/Commands.h"

static DataSourceFactory<DemoDS> factory(L"frame");

void DemoDS::FillDataSourceMap() { RegisterMethod<&DemoDS::OnStartUp>(L"OnStartUp"); }

void DemoDS::OnStartUp() { CreateCommandItems(); }
