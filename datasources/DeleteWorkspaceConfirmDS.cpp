#include "datasources/DeleteWorkspaceConfirmDS.h"

#include "datasources/DialogDataContext.h"

namespace {

constexpr wchar_t deleteWorkspaceDialog[] = L"fcda3765-18b3-c58b-4268-ed822a1b49f3";

}  // namespace

void WDeleteWorkspaceConfirmDS::FillDataSourceMap() {
    RegisterIntProperty<&WDeleteWorkspaceConfirmDS::GetDefaultWorkAsCurrentVisible>(
        L"DefaultWorkAsCurrentVisible");
    RegisterMethod<&WDeleteWorkspaceConfirmDS::OnDelete>(L"onDelete");
    RegisterMethod<&WDeleteWorkspaceConfirmDS::OnCancel>(L"onCancel");
}

WDeleteWorkspaceConfirmDS::Result WDeleteWorkspaceConfirmDS::ShowDeleteConfirmationDialog(
    bool newDefaultWorkAsCurrentVisible) {
    defaultWorkAsCurrentVisible = newDefaultWorkAsCurrentVisible;
    result = IUserInterfaceMgr::CloseWithCancel;  // of an earlier showing
    Framework::ShowDialogOf(*this, deleteWorkspaceDialog);
    return result;
}

void WDeleteWorkspaceConfirmDS::OnDelete() {
    result = IUserInterfaceMgr::CloseWithOK;
    Framework::CloseDialogOf(*this, deleteWorkspaceDialog, result);
}

void WDeleteWorkspaceConfirmDS::OnCancel() {
    Framework::CloseDialogOf(*this, deleteWorkspaceDialog, IUserInterfaceMgr::CloseWithCancel);
}
