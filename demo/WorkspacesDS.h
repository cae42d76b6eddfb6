/*
 * Declares a data source that lists the workspaces, and switches between, creates, exports and
 * imports them.
 */
#pragma once

#include "platform/bindery.h"
#include "platform/host.h"
#include "platform/xml.h"

// The menu of workspaces.
class WorkspacesDS : public DataSource<WorkspacesDS> {
public:
    void FillDataSourceMap();

private:
    WXmlNode GetList();
    // Does not tell which workspace is current; the "@check" attributes from GetList do.
    unsigned GetChosen() { return 0; }
    void SwitchTo(unsigned index);
    void OnNew();
    void OnExport();
    void OnImport();
};
