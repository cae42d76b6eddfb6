#pragma once

#include "core/AppEventListener.h"
#include "frames/IUserInterfaceMgr.h"
#include "platform/bindery/data-source.h"
#include "platform/xml.h"

namespace Framework {

// The menu of workspaces: switches between them, and creates, deletes, exports and imports them. A program
// can replace this data source with its own of the same name.
class WorkspacesDS : public DataSource<WorkspacesDS>, public AppEventListener {
public:
    void FillDataSourceMap();

    // AppEventListener
    void InitEventMap() override;

private:
    WXmlNode GetList();
    unsigned GetChosen() { return 0; }
    void SwitchTo(unsigned index);
    void OnNew();
    int MayDelete();
    void OnDelete();
    void DeleteCurrent();
    void OnExport();
    void OnImport();
    void OnImported(bool successful) { imported = successful; }

    bool imported = false;
    IUserInterfaceMgr::Task reload;
};

}  // namespace Framework
