#pragma once

#include "platform/bindery.h"

// What the documents of the user interface bind to.
class DemoDS : public DataSource<DemoDS> {
public:
    void FillDataSourceMap();

private:
    void OnStartUp();
};
