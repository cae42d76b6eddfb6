/*
 * Asks the user about deleting the current workspace and hands the answer back as a close code.
 * The answer travels through the field `result`: it starts as cancel, OnDelete may change it while
 * the modal dialog runs, and it is returned after the dialog has closed.
 */
#include "datasources/DeleteWorkspaceConfirmDS.h"

#include "core/IFrameWrkMgr.h"
#include "datasources/DialogDataContext.h"
#include "platform/host.h"
#include "platform/resources.h"

namespace {

constexpr wchar_t deleteWorkspaceDialog[] = L"fcda3765-18b3-c58b-4268-ed822a1b49f3";

}  // namespace

void WDeleteWorkspaceConfirmDS::FillDataSourceMap() {
    RegisterIntProperty<&WDeleteWorkspaceConfirmDS::GetDefaultWorkAsCurrentVisible>(
        L"DefaultWorkAsCurrentVisible");
    RegisterStringProperty<&WDeleteWorkspaceConfirmDS::GetQuestion>(L"Question");
    RegisterMethod<&WDeleteWorkspaceConfirmDS::OnDelete>(L"onDelete");
    RegisterMethod<&WDeleteWorkspaceConfirmDS::OnCancel>(L"onCancel");
}

WDeleteWorkspaceConfirmDS::Result WDeleteWorkspaceConfirmDS::ShowDeleteConfirmationDialog(
    bool newDefaultWorkAsCurrentVisible) {
    defaultWorkAsCurrentVisible = newDefaultWorkAsCurrentVisible;
    result = IUserInterfaceMgr::CloseWithCancel;  // returned unless the user confirms the deletion
    // The returned GUID can be ignored: if the dialog is not shown, `result` still says cancel.
    Framework::ShowDialogOf(*this, deleteWorkspaceDialog);
    return result;
}

TmsStringT<wchar_t> WDeleteWorkspaceConfirmDS::GetQuestion() {
    IDataContext* const context = GetDataContext();
    auto* const workspaces =
        context ? InterfaceOf<IWorkspaceManager>(context->GetFrameworkManager()) : nullptr;
    const TmsStringT<wchar_t> name =
        workspaces ? workspaces->GetWorkspaceDisplayName(workspaces->GetCurrent()) : TmsStringT<wchar_t>();
    return TmsStringT<wchar_t>::FormatMessage(Framework::Resources::GetString(L"tmsfrmwk_delete_question"),
                                              name);
}

void WDeleteWorkspaceConfirmDS::OnDelete() {
    // Stored before closing, because the waiting ShowDeleteConfirmationDialog returns this field
    // once the dialog is gone.
    result = IUserInterfaceMgr::CloseWithOK;
    Framework::CloseDialogOf(*this, deleteWorkspaceDialog, result);
}

void WDeleteWorkspaceConfirmDS::OnCancel() {
    // Leaves `result` alone, which has been cancel since the dialog was opened.
    Framework::CloseDialogOf(*this, deleteWorkspaceDialog, IUserInterfaceMgr::CloseWithCancel);
}
