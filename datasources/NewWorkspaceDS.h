#pragma once

#include "binding/List.h"
#include "frames/IUserInterfaceMgr.h"
#include "platform/bindery/data-source.h"

class IWorkspaceManager;

// The dialog that creates a workspace, as a copy of an existing one. Create a new data source for each
// dialog, in its own data context.
class NewWorkspaceDS : public DataSource<NewWorkspaceDS> {
public:
    using Str = TmsStringT<wchar_t>;
    using Result = IUserInterfaceMgr::CloseCode;

    void FillDataSourceMap();

    // When this returns CloseWithOK, the workspace exists.
    Result ShowDialog(IWorkspaceManager* manager, bool newHasBasedOnUI, const Str& newBasedOn);
    const Str& GetName() const { return name; }
    int GetCheckedAsCurrent() const { return checkedAsCurrent; }  // not 0: switch to the new workspace

private:
    void OnOK();
    static bool ValidateName(const Str& name);
    void SetName(const Str& newName);
    WCmnUI_List GetWorkspaceList() { return workspaceList; }
    WCmnUI_ListItem GetBasedOnValue();
    void SetBasedOnValue(const WCmnUI_ListItem& item);
    Str GetDescription() const { return description; }
    void SetDescription(const Str& newDescription);
    Str GetNameText() const { return name; }
    void SetCheckedAsCurrent(int checked) { checkedAsCurrent = checked; }
    int GetEnabledDuplicate() const;
    int GetHasBasedOnUI() const { return hasBasedOnUI; }

    IWorkspaceManager* workspaceManager = nullptr;
    Str name;
    Str description;
    WCmnUI_List workspaceList;
    Str basedOn;
    int checkedAsCurrent = 1;
    Result result = IUserInterfaceMgr::CloseWithCancel;
    bool hasBasedOnUI = false;
};
