// Drop events of the palette grid, and the pop-up that shows a larger copy of the grid. The grid's eyedropper
// button opens this pop-up.

#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/Orientation.h"
#include "platform/windows/desktop.h"
#include "platform/xml/attributes.h"
#include "uiconfig/GlobalItemProperties.h"
#include "xplatform/grids/CrossPlatformPaletteGrid.h"

using TmsXml::SetAttributes;

namespace Framework::UI::Experimental {
namespace {

constexpr int popupCellSize = 16, popupColumns = 10, popupRows = 20, popupMargin = 15;
constexpr const wchar_t* columnsWithoutBar = L"15,*,15";
constexpr const wchar_t* columnsWithBar = L"15,*,0";  // 0: no margin to the right of the scroll bar

}  // namespace

DropDataPtr WCrossPlatformPaletteGrid::MakeDropData(const DragEvent& event, PaletteCell& cell) {
    const TmsClip::DataPtr data = event.data ? TmsClip::DataPtr(*event.data) : TmsClip::DataPtr();
    return cells.MakeDropData(ToContent({event.x, event.y}), data, cell);
}

void WCrossPlatformPaletteGrid::OnDragEnterEvent(const DragEvent& event, EventResult& result) {
    result.value = 0;
    PaletteCell cell;
    const DropDataPtr data = MakeDropData(event, cell);
    if (!data) return;
    onDragEnter.FireAs<void(DropDataPtr)>(data);
    result.value = data->effect;
}

void WCrossPlatformPaletteGrid::OnDragOverEvent(const DragEvent& event, EventResult& result) {
    result.value = 0;
    PaletteCell cell{0, 0};
    const DropDataPtr data = MakeDropData(event, cell);
    if (!data) return SetDropMarker(CRect());
    const Alive alive = GetWeakThis();
    onDragOver.FireAs<void(DropDataPtr)>(data);
    result.value = data->effect;
    if (alive) SetDropMarker(data->effect ? cells.GetDropMarker(GetCellRect(cell), data->position) : CRect());
}

void WCrossPlatformPaletteGrid::OnDragLeaveEvent(EventResult& result) {
    result.value = 0;
    SetDropMarker(CRect());
    onDragLeave.Fire();
}

void WCrossPlatformPaletteGrid::OnDropEvent(const DragEvent& event, EventResult& result) {
    result.value = 0;
    SetDropMarker(CRect());
    PaletteCell cell;
    const DropDataPtr data = MakeDropData(event, cell);
    if (!data) return;
    onDrop.FireAs<void(DropDataPtr)>(data);
    result.value = data->effect;
}

void WCrossPlatformPaletteGrid::OpenEyedropperPopup() {
    auto* const uiManager = InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr());
    if (!uiManager) return;
    const Str ownGuid = GetGUID().GetString(), dialogId = ownGuid + L"_dialog";
    WritePopupDocument(dialogId, ownGuid + L"_paletteGrid");
    IDataContext* const context = PopupGetDataContext();
    if (uiManager->IsFrameOpen(dialogId, context))
        uiManager->CloseDialog(dialogId, IUserInterfaceMgr::CloseAtOnce, context);
    else
        uiManager->ShowPopupDialog(dialogId, this, true, true);
}

WXmlNode WCrossPlatformPaletteGrid::FindPopupDefinition() {
    return GlobalProperties().GetAppDocument().GetRootNode().GetNode(
        WXPath::Format(L"/uiConfig/dialogs/dialog[@guid='%s']", Str(GetGUID().GetString()) + L"_dialog"));
}

// Makes the pop-up just wide enough for its swatches, scroll bar and margins. Whether it has a right margin
// was decided when it was first opened.
LayoutProperties WCrossPlatformPaletteGrid::PopupGetLayoutProperties() {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const int bar = cells.CountLines(popupColumns) > popupRows ? GetSystemMetrics(SM_CXVSCROLL) : 0;
    const int side = metrics.ScaleH(popupMargin) + metrics.Spacing(Glazier::Spacing_Panel).cx;
    const bool hasOneMargin =
        FindPopupDefinition()
            .GetNode(WXPath::Format(L"container/gridContainer[@colDefs='%s']", Str(columnsWithBar)))
            .IsValid();
    const int width =
        popupColumns * (metrics.ScaleH(popupCellSize) + 1) + 1 + bar + side * (hasOneMargin ? 1 : 2);
    LayoutProperties properties = IPopupDialogOwner::PopupGetLayoutProperties();
    properties.preferred.cx = properties.minimum.cx = properties.maximum.cx = width;
    return properties;
}

void WCrossPlatformPaletteGrid::WritePopupDocument(const Str& dialogId, const Str& gridId) {
    auto* const factory = GetFrameWorkMgr()->GetInterface<_ICmnUI_UIItemFactory>();
    if (!factory) return;
    const Str ownGuid = GetGUID().GetString();
    const Str statusId = ownGuid + L"_statusText", eyedropperId = ownGuid + L"_eyedroper";

    WXmlDoc document;
    if (!FindPopupDefinition().IsValid()) {
        const WXmlNode dialog =
            SetAttributes(document.CreateNode(L"dialog"), {{L"@guid", dialogId},
                                                           {L"@initialFocus", gridId},
                                                           {L"@popUp", L"true"},
                                                           {L"@noPadding", L"true"},
                                                           {L"@popoverShowsArrow", L"true"}});
        const WXmlNode container = SetAttributes(dialog.CreateChild(L"container"), {{L"@dock", L"fill"}});
        const auto addGrid = [&](const wchar_t* dock, const wchar_t* columns, const wchar_t* rows) {
            return SetAttributes(container.CreateChild(L"gridContainer"),
                                 {{L"@dock", dock}, {L"@colDefs", columns}, {L"@rowDefs", rows}});
        };
        const auto addItem = [](const WXmlNode& grid, const Str& guid, const wchar_t* dock,
                                const wchar_t* column) {
            SetAttributes(
                grid.CreateChild(L"item"),
                {{L"@guidRef", guid}, {L"@dock", dock}, {L"@Grid.Column", column}, {L"@Grid.Row", L"1"}});
        };
        const WXmlNode header = addGrid(L"top", L"15,*,auto,*,9", L"10,auto,10");
        addItem(header, statusId, L"left", L"1");
        if (factory->IsItemInAppConfig(eyedropperId)) addItem(header, eyedropperId, L"right", L"3");
        const bool fits = cells.GetCount() <= popupColumns * popupRows;
        addItem(addGrid(L"fill", fits ? columnsWithoutBar : columnsWithBar, L"0,auto,15"), gridId, L"fill",
                L"1");
        factory->AddDialog(dialog);
    }
    if (factory->IsItemInAppConfig(gridId)) return;

    const WXmlNode grid =
        SetAttributes(document.CreateNode(L"itemData"), {{L"@guid", gridId}, {L"@type", L"paletteGrid"}});
    PaletteHelpers::CopyBoundAttributes<WCrossPlatformPaletteGrid>(
        GlobalProperties().Node().GetReadOnlyNode(), grid);
    grid.Attribute(L"@wrap").SetBool(true);
    grid.Attribute(L"@cellSize").SetSize({popupCellSize, popupCellSize});
    grid.Attribute(L"@maxRows").SetInt(popupRows);
    grid.Attribute(L"@columnsCount").SetInt(popupColumns);
    grid.Attribute(L"@orientation").SetString(OrientationToString(Orientation_Horizontal));
    grid.Attribute(L"@spacing").SetString(L"(0,0)");
    factory->AddItemData(grid);

    Str caption;
    GetCaptionText(caption);
    factory->AddItemData(SetAttributes(document.CreateNode(L"itemData"), {{L"@guid", statusId},
                                                                          {L"@type", L"statusText"},
                                                                          {L"@length", L"160"},
                                                                          {L"@text", caption},
                                                                          {L"@tooltip", caption}}));
}

}  // namespace Framework::UI::Experimental
