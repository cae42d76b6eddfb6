/*
 * Publishes two properties of the data source registered as "frame": the data context of the
 * active view and the data source of WDocumentViewDS found in that context. Both are looked up
 * again on each read and nothing is cached here. When ActiveViewChange arrives, the listeners of
 * both are notified, because the second property is derived from the first.
 */
#include "xplatform/DocumentViewFactoryDS.h"

#include "core/IFrameWrkMgr.h"
#include "platform/host.h"
#include "xplatform/DocumentViewDS.h"

static DataSourceFactory<WDocumentViewFactoryDS> documentViewFactoryDSFactory(L"frame");

void WDocumentViewFactoryDS::FillDataSourceMap() {
    RegisterProperty<&WDocumentViewFactoryDS::GetDocumentViewDataContext>(L"DocumentViewDataContext");
    RegisterProperty<&WDocumentViewFactoryDS::GetActiveDocumentViewDS>(L"ActiveDocumentViewDS");
}

void WDocumentViewFactoryDS::InitEventMap() {
    if (BeginEventMap()) Listen<&WDocumentViewFactoryDS::OnActiveViewChange>(L"ActiveViewChange", this);
}

void WDocumentViewFactoryDS::OnActiveViewChange() {
    UpdateListeners(L"DocumentViewDataContext");
    UpdateListeners(L"ActiveDocumentViewDS");
}

IDataContext* WDocumentViewFactoryDS::GetDocumentViewDataContext() {
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    if (!app) return nullptr;
    // An active view decides the result even if its data context is null. The framework manager's
    // context serves only while no view is active.
    if (ITamsoCmn_View* view = app->GetActiveView()) return view->GetDataContext();
    ICmnUI_FrameWrkMgr* manager = app->GetFrameworkManager();
    return manager ? manager->GetDataContext() : nullptr;
}

IDataSource* WDocumentViewFactoryDS::GetActiveDocumentViewDS() {
    IDataContext* context = GetDocumentViewDataContext();
    return context ? context->GetDataSource(WDocumentViewDS::GetRegisteredDataSourceName().c_str()) : nullptr;
}
