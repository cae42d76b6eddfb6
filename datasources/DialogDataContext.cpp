/*
 * Opens and closes dialogs through the user-interface manager of the data source's context.
 * Without a context or a manager, both functions return without doing anything.
 */
#include "datasources/DialogDataContext.h"

namespace {

IUserInterfaceMgr* ManagerOf(DataSourceImpl& source) {
    IDataContext* const context = source.GetDataContext();
    return context ? context->GetUIMgr() : nullptr;
}

}  // namespace

TmsStringT<wchar_t> Framework::ShowDialogOf(DataSourceImpl& source, const WCmnUI_Guid& dialog) {
    IUserInterfaceMgr* const manager = ManagerOf(source);
    if (!manager) return {};
    IDataContext* const context = source.GetDataContext();
    if (!manager->IsFrameOpen(dialog.GetString(), context)) return manager->ShowDialog(dialog, context);
    const HWND open = manager->GetFrameHandle(dialog.GetString(), context).GetWindow();
    if (IsWindowEnabled(open)) SetForegroundWindow(open);
    return {};
}

void Framework::CloseDialogOf(DataSourceImpl& source, const WCmnUI_Guid& dialog,
                              IUserInterfaceMgr::CloseCode code) {
    IUserInterfaceMgr* const manager = ManagerOf(source);
    if (!manager) return;
    IDataContext* const own = source.GetDataContext();
    // The own context is passed only if the dialog is open there; null leaves it to the manager to
    // find the dialog in another frame.
    manager->CloseDialog(dialog, code, manager->IsFrameOpen(dialog.GetString(), own) ? own : nullptr);
}
