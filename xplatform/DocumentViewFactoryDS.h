#pragma once

#include "binding/IDataContext.h"
#include "core/AppEventListener.h"

// Gives bindings of a frame access to the active document view.
class WDocumentViewFactoryDS : public AppEventListener, public DataSource<WDocumentViewFactoryDS> {
public:
    void FillDataSourceMap();
    void InitEventMap() override;
    void OnActiveViewChange();

private:
    IDataContext* GetDocumentViewDataContext();
    IDataSource* GetActiveDocumentViewDS();
};
