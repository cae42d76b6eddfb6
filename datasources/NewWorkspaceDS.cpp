#include "datasources/NewWorkspaceDS.h"

#include "datasources/DialogDataContext.h"
#include "platform/host.h"
#include "platform/host/workspaces.h"
#include "platform/resources.h"
#include "platform/resources/texts.h"
#include "platform/utils/services.h"

namespace {

constexpr wchar_t newWorkspaceDialog[] = L"7446df46-0b6c-480c-99ae-a45dc7c14e0b";

void Warn(const wchar_t* text) {
    TmsComponent::MessageMgr::ShowWarning(Framework::Resources::GetString(text));
}

}  // namespace

void NewWorkspaceDS::FillDataSourceMap() {
    RegisterMethod<&NewWorkspaceDS::OnOK>(L"OnOK");
    RegisterStringProperty<&NewWorkspaceDS::GetNameText, &NewWorkspaceDS::SetName>(L"Name");
    RegisterProperty<&NewWorkspaceDS::GetWorkspaceList>(L"WorkspaceList");
    RegisterReadWriteProperty<&NewWorkspaceDS::GetBasedOnValue, &NewWorkspaceDS::SetBasedOnValue>(
        L"BasedOnValue");
    RegisterStringProperty<&NewWorkspaceDS::GetDescription, &NewWorkspaceDS::SetDescription>(L"Description");
    RegisterIntProperty<&NewWorkspaceDS::GetCheckedAsCurrent, &NewWorkspaceDS::SetCheckedAsCurrent>(
        L"CheckedAsCurrent");
    RegisterIntProperty<&NewWorkspaceDS::GetEnabledDuplicate>(L"EnabledDuplicate");
    RegisterIntProperty<&NewWorkspaceDS::GetHasBasedOnUI>(L"HasBasedOnUI");
}

NewWorkspaceDS::Result NewWorkspaceDS::ShowDialog(IWorkspaceManager* manager, bool newHasBasedOnUI,
                                                  const Str& newBasedOn) {
    if (!manager) return result;
    workspaceManager = manager;
    basedOn = newBasedOn;
    hasBasedOnUI = newHasBasedOnUI;
    result = IUserInterfaceMgr::CloseWithCancel;  // unless the user creates a workspace
    for (const WorkspaceFile& file : manager->GetWorkspaceFiles()) {
        const Str display = manager->GetWorkspaceDisplayName(file.name);
        if (!display.IsEmpty()) workspaceList.AddItem(display)->SetDataString(display);
    }
    Framework::ShowDialogOf(*this, newWorkspaceDialog);
    return result;
}

void NewWorkspaceDS::OnOK() {
    name.Trim();
    description.Trim();
    if (!workspaceManager || !ValidateName(name)) return;

    const Str language =
        TmsUtils::MultiLanguageString::GetLanguageFromLANGID(IGLB_UILanguage::GetInst().GetLangID());
    TmsUtils::MultiLanguageString displayName, displayDescription;
    displayName.SetLangString(language, name);
    displayDescription.SetLangString(language, description);
    if (workspaceManager->CreateWorkspace(name, basedOn, displayName, displayDescription) != 0)
        return Warn(kWorkspaceNotMadeText);

    result = IUserInterfaceMgr::CloseWithOK;
    Framework::CloseDialogOf(*this, newWorkspaceDialog, result);
}

bool NewWorkspaceDS::ValidateName(const Str& name) {
    if (IsWorkspaceName(name)) return true;
    Warn(name.IsEmpty() ? L"f918e639-2169-4435-b619-e1e1f2fb0a34" : L"1e4a0666-683b-4ada-9220-c84b5f515cf2");
    return false;
}

int NewWorkspaceDS::GetEnabledDuplicate() const { return !Str(name).Trim().IsEmpty(); }

void NewWorkspaceDS::SetName(const Str& newName) {
    name = newName;
    UpdateListeners(L"Name,EnabledDuplicate");
}

void NewWorkspaceDS::SetDescription(const Str& newDescription) {
    description = newDescription;
    UpdateListeners(L"Description,EnabledDuplicate");
}

WCmnUI_ListItem NewWorkspaceDS::GetBasedOnValue() {
    if (!workspaceManager) return {};
    return *workspaceList.FindByDataString(workspaceManager->GetWorkspaceDisplayName(basedOn), true);
}

void NewWorkspaceDS::SetBasedOnValue(const WCmnUI_ListItem& item) {
    if (!workspaceManager) return;
    workspaceManager->GetWorkspaceNameFromDisplayName(item.GetString(), basedOn);
    UpdateListeners(L"BasedOnValue");
}
