/*
 * Publishes the state of a document view to bindings and lets programs start or stop its liquid
 * zoom. WDocumentView pushes the display type and the status in here, and listeners hear only of
 * real changes. Commands go the other way, through the application to the host's view, and do
 * nothing if that view has no liquid zoom.
 */
#include "xplatform/DocumentViewDS.h"

#include "platform/bindery/provider.h"
#include "platform/drawing/tms2d.h"
#include "platform/host.h"
#include "xplatform/DocumentView.h"

static DataSourceFactory<WDocumentViewDS> documentViewDSFactory(L"sdiView,WDocumentViewDS");

using Str = TmsStringT<wchar_t>;

void WDocumentViewDS::FillDataSourceMap() {
    using DS = WDocumentViewDS;
    RegisterStringProperty<&DS::GetDisplayType>(L"DisplayType");
    RegisterStringProperty<&DS::GetLiquidZoomPanMode>(L"LiquidZoomPanMode");
    RegisterStringProperty<&DS::GetLiquidZoomPanStatus>(L"LiquidZoomPanStatus");
    RegisterReadWriteProperty<&DS::GetEnableLiquidZoomPan, &DS::SetEnableLiquidZoomPan>(
        L"EnableLiquidZoomPan");
    RegisterMethod<&DS::StartLiquidZoomPan>(L"StartLiquidZoomPan");
    RegisterMethod<&DS::StopLiquidZoomPan>(L"StopLiquidZoomPan");
}

void WDocumentViewDS::SetDisplayType(int type) {
    static constexpr const wchar_t* names[] = {L"Default",     L"WinRaster", L"SkAppRaster",
                                               L"SkAppOpenGL", L"QtRaster",  L"QtOpenGL"};
    // The type is an index into the names: 3 gives "SkAppOpenGL", while -1 or 6 lies outside and
    // gives "Default".
    const Str name = names[type >= 0 && type < static_cast<int>(std::size(names)) ? type : 0];
    if (name == displayType) return;
    displayType = name;
    UpdateListeners(L"DisplayType");
}

void WDocumentViewDS::SetLiquidZoomPanStatus(const Str& status) {
    if (status == liquidZoomPanStatus) return;
    liquidZoomPanStatus = status;
    UpdateListeners(L"LiquidZoomPanStatus");
}

ITamsoCmn_View* WDocumentViewDS::GetHostView() {
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    return app ? app->GetViewOfDataContext(GetDataContext()) : nullptr;
}

void WDocumentViewDS::SetEnableLiquidZoomPan(bool enable) {
    if (enable == enableLiquidZoomPan) return;
    // Has to come before the flag changes, because WDocumentView::EndLiquidZoomPan returns at once
    // when the flag is false.
    if (!enable) StopLiquidZoomPan();
    enableLiquidZoomPan = enable;
    UpdateListeners(L"EnableLiquidZoomPan");
    // The mode is derived from the same flag, so its listeners need a notice, too.
    UpdateListeners(L"LiquidZoomPanMode");
}

void WDocumentViewDS::StartLiquidZoomPan() {
    ITamsoCmn_View* view = GetHostView();
    ILiquidZoomPanView* liquid = ILiquidZoomPanView::Of(view);
    if (!liquid) return;
    // Borrowed from the view and given back below, after StartZoomPan. `view` is not null here,
    // since Of returns null for a null view.
    Tms2D::MappingState* state = view->GetMappingState();
    liquid->StartZoomPan(DcxGetLPtoDPMatrix(state));
    view->ReleaseMappingState(state);
}

void WDocumentViewDS::StopLiquidZoomPan() {
    if (ILiquidZoomPanView* liquid = ILiquidZoomPanView::Of(GetHostView())) liquid->StopZoomPan();
}
