#include "datasources/DialogDataContext.h"

namespace {

IUserInterfaceMgr* ManagerOf(DataSourceImpl& source) {
    IDataContext* const context = source.GetDataContext();
    return context ? context->GetUIMgr() : nullptr;
}

}  // namespace

TmsStringT<wchar_t> Framework::ShowDialogOf(DataSourceImpl& source, const WCmnUI_Guid& dialog) {
    IUserInterfaceMgr* const manager = ManagerOf(source);
    return manager ? manager->ShowDialog(dialog, source.GetDataContext()) : TmsStringT<wchar_t>();
}

void Framework::CloseDialogOf(DataSourceImpl& source, const WCmnUI_Guid& dialog,
                              IUserInterfaceMgr::CloseCode code, IDataContext* context) {
    if (IUserInterfaceMgr* const manager = ManagerOf(source)) manager->CloseDialog(dialog, code, context);
}
