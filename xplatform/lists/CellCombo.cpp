/*
 * Implements a combo box that shows one item, as text or picture, and drops down a grid of all
 * items. Changes of the bindings and of the layout are turned into grid and cell sizes in the
 * shared `popup` state. A layout also writes the definitions of the pop-up dialog into the UI
 * document, so it has to come before the first opening. OpenPopup hands the state to the data
 * source CellComboBoxDS, to which the grid and the button of the dialog are bound. A non-null
 * `popup->context` marks the pop-up as open, and is cleared both when the combo closes it and when
 * the dialog is destroyed.
 */
#include "xplatform/lists/CellCombo.h"

#include <algorithm>

#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "core/PlatformCreators.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/CellSizes.h"
#include "items/UIItemContainer.h"
#include "items/WindowMover.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/services.h"
#include "platform/xml/attributes.h"
#include "uiconfig/GlobalItemProperties.h"

using TmsUtils::MakeDelegate;
using TmsXml::SetAttributes;

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WCellCombo>> cellComboEx_factoryfactory(L"cellComboEx");

// For example, "PopupGridSize" becomes "*Bind(DataSource=CellComboBoxDS;Path=PopupGridSize)".
TmsStringT<wchar_t> BindToPopup(const wchar_t* member) {
    return TmsStringT<wchar_t>::Format(L"*Bind(DataSource=CellComboBoxDS;Path=%s)", member);
}

}  // namespace

WCellCombo::WCellCombo(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      items(MakeDelegate<&WCellCombo::OnItemsChanged>(this)),
      currentItem(MakeDelegate<&WCellCombo::ApplyCurrentItem>(this)),
      gridSize(MakeDelegate<&WCellCombo::ComputePopupGridSize>(this)),
      autoStretchItemWidth(MakeDelegate<&WCellCombo::ComputePopupGridSize>(this)) {
    // The pop-up state only points to these two events; they belong to the combo.
    popup->onOtherButton = &onInvokeOtherBtn;
    popup->onApply = &onApply;
}

BindingMap WCellCombo::GetBindingMap() {
    // Built once and shared by all combos, which works because it refers to members of the class
    // and not to an object.
    static const BindingMapDestructor map{
        Prop(L"items", &WCellCombo::items),
        Prop(L"currentItem", &WCellCombo::currentItem),
        Prop(L"gridSize", &WCellCombo::gridSize, CSize(1, 8)),
        Prop(L"previewContentSize", &WCellCombo::previewContentSize, CSize(-1, -1)),
        Prop(L"cellSize", &WCellCombo::cellSize),
        Event<void()>(L"onInvokeOtherBtn", &WCellCombo::onInvokeOtherBtn),
        Prop(L"otherBtnText", &WCellCombo::otherBtnText),
        Prop(L"showPreview", &WCellCombo::showPreview),
        Prop(L"autoSizeToDisplayFullBitmap", &WCellCombo::autoSizeToDisplayFullBitmap),
        Prop(L"currentPreview", &WCellCombo::currentPreview),
        Prop(L"autoStretchItemWidth", &WCellCombo::autoStretchItemWidth),
        Event<void()>(L"onApply", &WCellCombo::onApply),
        PassiveEvent<void()>(L"onCancelPreview", &WCellCombo::onCancelPreview),
    };
    return map;
}

int WCellCombo::CreateItem(_ICmnUI_UIItemContainer& container) {
    gridSize.InitValue();
    cellSize.InitValue();
    otherBtnText.InitValue();  // the first layout needs this text to add the button to the pop-up
    OnItemCreated();
    autoSizeToDisplayFullBitmap.Update(false);

    IPlatformCellComboControl::RequestHandlers requests;
    IPlatformCellComboControl::EventHandlers events;
    InitializeCommonHandlers(events.common, requests.common);
    // The handlers capture `this`. The combo owns the element and releases it in DestroyItem, so
    // they are not needed after the combo.
    requests.paintFace = [this](SkCanvas* canvas) { PaintFace(canvas); };
    requests.hasBitmap = [this] { return HasPicture(); };
    requests.isOpen = [this] { return popup->context != nullptr; };
    events.onDropDown = [this] { OpenPopup(); };

    PEHandle window;
    container.GetPlatformWindow(window);
    const auto& create = GetPlatformElementCreators().cellComboControl;
    // Without a creator for this platform the element stays null, and creation fails before the
    // base class is called.
    element = create ? create(window, requests, events) : nullptr;
    return element && Base::CreateItem(container);
}

void WCellCombo::ClosePopup() {
    // The context is cleared before the dialog is closed, so calls that arrive during closing,
    // such as PopupOnDestroy or another ClosePopup, already find the combo closed. If the dialog
    // has gone by itself, nothing is left to close.
    if (IDataContext* const context = std::exchange(popup->context, nullptr);
        context && popup->uiManager->IsFrameOpen(popup->dialog, context))
        popup->uiManager->CloseDialog(popup->dialog, IUserInterfaceMgr::CloseAtOnce, context);
}

int WCellCombo::EnableItem(int enable) {
    // Closing the dialog can lead to the destruction of this combo. The weak reference tells, and
    // then no member may be touched any more.
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (!enable) ClosePopup();
    return alive ? Base::EnableItem(enable) : 0;
}

// A click on the open combo takes the focus from the pop-up, but leaves it open.
int WCellCombo::OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) {
    // With an open pop-up, Return and Escape close it and count as handled, so they do not reach
    // the dialog around the combo. Other keys, and both of these while it is closed, take the
    // usual way.
    if (!popup->context || (key != VK_RETURN && key != VK_ESCAPE))
        return Base::OnItemKeyDown(key, repeat, flags);
    ClosePopup();
    return 1;
}

void WCellCombo::DestroyItem() {
    // The dialog uses this combo as its owner, so it has to go while the element still exists.
    ClosePopup();
    element.reset();
    Base::DestroyItem();
}

int WCellCombo::GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const {
    const int result = Base::GetItemAppearance(appearance);
    appearance.windowAppearance = 1;
    return result;
}

// The closed combo shows the current item, or nothing while the selected objects have different values.

bool WCellCombo::HasPicture() { return !ShowAmbiguousBinding() && currentItem->HasBitmap(); }

// There are three cases: a text is put into entry 0 and selected; a picture leaves no entry
// selected and is drawn by PaintFace; differing values leave the face empty. Bindings may change
// before the element exists, and then there is nothing to show yet.
void WCellCombo::ApplyCurrentItem() {
    if (!element) return;
    const bool showsText =
        !ShowAmbiguousBinding() && !currentItem->HasBitmap() && !currentItem->GetString().IsEmpty();
    if (showsText) element->SetItemText(0, currentItem->GetString());
    element->SetCurrentIndex(showsText ? 0 : -1);
    // Needed even if the index stays at -1, because one picture may have replaced another.
    element->InvalidateRect(CRect(), false);
}

void WCellCombo::UpdateAvailableForShowAmbiguous() {
    // Whether the face shows the item depends on the ambiguous state as well, so a change of that
    // state needs an update here even if the item is the same.
    if (ShowAmbiguousBinding()) currentItem.DisableOnlyReadNewValues();
    currentItem.Update(true);
}

// The room around the picture: the frame, the drop-down button and a gap.
CRect WCellCombo::GetPictureMargins() const {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    // At a scale of 1 the margins are 7 on the left and at the top, 8 at the bottom, and the
    // button width plus 5 on the right.
    const int unit = metrics.ScaleH(1), x = metrics.ScaleH(5), y = metrics.ScaleV(5);
    return {2 * unit + x, 2 * unit + y, Glazier::EditControlProps::GetStandardButtonWidth(metrics) + x,
            3 * unit + y};
}

void WCellCombo::PaintFace(SkCanvas* canvas) {
    if (!HasPicture()) return;
    CRect rect = element->GetContentRect();
    rect.DeflateRect(GetPictureMargins());
    // A low or narrow combo may have no room left: at a scale of 1, a face 14 pixels high minus
    // margins of 7 and 8 gives -1, and nothing is drawn.
    if (rect.Width() <= 0 || rect.Height() <= 0) return;
    const int effect = IImage::Icon | (IsItemEnabled() ? 0 : static_cast<int>(IImage::Disabled));
    currentItem->GetImage()->Draw(DCXCDC(canvas), rect, GetLayoutMetrics(), IImage::Fit,
                                  static_cast<IImage::Effect>(effect));
}

// Sizes

void WCellCombo::OnItemsChanged() {
    // The grid size has to come first, as the cell size depends on the number of dropped columns.
    // The second call is needed because the first one measures cells only if they are stretched.
    ComputePopupGridSize();
    ComputePopupCellSize();
    currentItem.Update(true);
}

void WCellCombo::ComputePopupGridSize() {
    popup->gridSize = GetDroppedGridSize(items->GetCount(), gridSize);
    // Stretched cells share the width of the combo, so another number of columns changes their
    // size.
    if (autoStretchItemWidth) ComputePopupCellSize();
}

void WCellCombo::ComputePopupCellSize() {
    const CellMeasures measures = MeasureCells(items, GetLayoutMetrics(),
                                               {.cellSize = cellSize,
                                                .gridSize = gridSize,
                                                .droppedColumns = static_cast<int>(popup->gridSize.cx),
                                                .comboSize = GetFaceSize(),
                                                .stretchesCells = autoStretchItemWidth != 0});
    // An empty size means that there is no new measure, so the previous one stays in use.
    if (measures.cell != CSize()) popup->cellSize = measures.cell;
    if (measures.picture != CSize()) SetContentSize(measures.picture);
}

void WCellCombo::SetContentSize(CSize pixels) {
    if (!autoSizeToDisplayFullBitmap) return;
    const CRect margins = GetPictureMargins();
    // At a scale of 1, a picture 32 pixels high needs 7 + 32 + 8 = 47.
    const CSize size(margins.left + pixels.cx + margins.right, margins.top + pixels.cy + margins.bottom);
    // Only a real change asks for a new layout. PerformLayoutInRect comes back here through
    // ComputePopupCellSize, so asking each time would make layouts follow one another without end.
    if (std::exchange(contentSize, size) != size) InvalidateParentLayout();
}

LayoutProperties WCellCombo::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    LayoutProperties properties = Base::CalculateLayoutProperties(dock);
    const auto isFlat = [](CSize size) { return !size.cx || !size.cy; };
    // A combo whose minimum and preferred sizes are both flat takes no room, and must not be given
    // any because of its picture.
    const bool isShown = !isFlat(properties.minimum) || !isFlat(properties.preferred);
    if (!isShown || !autoSizeToDisplayFullBitmap || contentSize == CSize()) return properties;
    const CRect padding = GetPadding();
    properties.SetFixed(contentSize);
    // The content size covers the face only. With a padding of 2 on all sides and a left label 30
    // wide, (34, 4) is added.
    properties.Inflate(
        {padding.left + padding.right + leftLabelSize.cx + rightLabelSize.cx, padding.top + padding.bottom});
    return properties;
}

void WCellCombo::PerformLayoutInRect(CRect rect, IWindowMover& mover) {
    Base::PerformLayoutInRect(rect, mover);
    // The base class has placed the element by now, so GetFaceSize returns the new size that
    // stretched cells depend on.
    ComputePopupCellSize();
    WritePopupDocument();
}

// Margins and measured cells depend on the metrics, so the sizes are computed again before the
// base class passes the change on.
void WCellCombo::InvalidateLayoutMetrics() {
    ComputePopupGridSize();
    ComputePopupCellSize();
    Base::InvalidateLayoutMetrics();
}

// The pop-up

void WCellCombo::WritePopupDocument() {
    // Runs at each layout, so each definition is added only if it is not there yet. The dialog and
    // the items are looked up separately because they are kept in different places.
    auto* const factory = InterfaceOf<_ICmnUI_UIItemFactory>(GetFrameWorkMgr());
    if (!factory) return;
    // A combo with the guid "fonts" gets "fonts_dialog", "fonts_gridPickerEx" and "fonts_button".
    // OpenPopup and ClosePopup find the dialog by the name stored here.
    const Str ownGuid = GetGUID().GetString();
    const Str picker = ownGuid + L"_gridPickerEx", button = ownGuid + L"_button";
    const bool hasButton = !otherBtnText->IsEmpty();
    popup->dialog = ownGuid + L"_dialog";

    WXmlDoc document;
    const WXmlNode dialogs = GlobalProperties().GetAppDocument().GetRootNode().GetNode(L"/uiConfig/dialogs");
    if (!dialogs.DoesNodeExist(WXPath::Format(L"dialog[@guid='%s']", popup->dialog))) {
        const WXmlNode dialog = SetAttributes(document.CreateNode(L"dialog"), {{L"@guid", popup->dialog},
                                                                               {L"@initialFocus", picker},
                                                                               {L"@popUp", L"true"},
                                                                               {L"@noPadding", L"true"}});
        const WXmlNode container = SetAttributes(dialog.CreateChild(L"container"), {{L"@dock", L"fill"}});
        const auto addItem = [&](const Str& guid, const wchar_t* dock) {
            SetAttributes(container.CreateChild(L"item"), {{L"@guidRef", guid}, {L"@dock", dock}});
        };
        addItem(picker, L"fill");
        if (hasButton) addItem(button, L"bottom");
        dialogs.Graft(dialog);
    }
    if (!factory->IsItemInAppConfig(picker)) {
        // The binding texts of the combo are copied, not their current values, so the picker is
        // bound to the same list and the same current item as the combo.
        const WXmlNode definition = GlobalProperties().Node().GetReadOnlyNode();
        factory->AddItemData(
            SetAttributes(document.CreateNode(L"itemData"),
                          {{L"@guid", picker},
                           {L"@type", L"gridPickerEx"},
                           {L"@cellSize", BindToPopup(L"PopupCellSize")},
                           {L"@gridSize", BindToPopup(L"PopupGridSize")},
                           {L"@onItemSelected", BindToPopup(L"PopUpItemSelected")},
                           {L"@items", definition.Attribute(L"@items").GetString()},
                           {L"@currentItem", definition.Attribute(L"@currentItem").GetString()}}));
    }
    if (hasButton && !factory->IsItemInAppConfig(button)) {
        factory->AddItemData(SetAttributes(document.CreateNode(L"itemData"),
                                           {{L"@guid", button},
                                            {L"@type", L"button"},
                                            {L"@caption", otherBtnText},
                                            {L"@appearance", L"dialog"},
                                            {L"@onInvoke", BindToPopup(L"PopUpOtherButtonClick")}}));
    }
}

void WCellCombo::OpenPopup() {
    auto* const uiManager = InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr());
    IDataContext* const context = GetDataContext();
    if (!uiManager) return;
    // Asking for the pop-up while it is open cancels it instead of opening another one.
    if (uiManager->IsFrameOpen(popup->dialog, context)) return Cancel();
    auto* const source =
        dynamic_cast<CellComboBoxDS*>(IDataSourceRegistrar::GetInstance().GetRootProvider()->FindDataSource(
            CellComboBoxDS::GetRegisteredDataSourceName()));
    // Leaving before the context is set keeps the combo marked as closed.
    if (!source) return;
    popup->uiManager = uiManager;
    popup->context = context;
    // The source is found by name and not owned by this combo, so it is given this combo's state
    // at each opening. This has to precede ShowPopupDialog, as the dialog reads its sizes from
    // there.
    source->SetPopup(popup);
    uiManager->ShowPopupDialog(popup->dialog, this, true, false);
}

void WCellCombo::PopupOnDestroy() {
    // Also reached when the dialog closes without ClosePopup. The face is repainted because its
    // handler `isOpen` now gives another answer.
    popup->context = nullptr;
    if (element) element->InvalidateRect(CRect(), false);
}

void WCellCombo::PopupGiveOwnerFocus() {
    if (element) element->GetElement()->SetFocus(0);
}

LayoutProperties WCellCombo::PopupGetLayoutProperties() {
    LayoutProperties properties = IPopupDialogOwner::PopupGetLayoutProperties();
    if (!element) return properties;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    CRect face = element->GetElement()->ClientToScreen(element->GetContentRect());
    // Without stretching, the pop-up is at least as wide as one cell, however wide the combo is.
    if (!autoStretchItemWidth) face.right = face.left + popup->cellSize.cx;
    CRect inside = face;
    // The frame is taken off, since the limits apply to the content of the pop-up.
    Glazier::FrameChrome::AdjustWindowRectDown(metrics, Glazier::FrameType::Popup, inside, false);
    properties.WidthAtLeast(inside.Width());
    properties.MaximumWidthAtLeast(inside.Width());

    const CRect work = GetNearestMonitorWorkRect(face);
    // The pop-up may open on either side, so the larger one limits its height. With a work area
    // from 0 to 1040 and a face from 900 to 924, there are 900 pixels above and 116 below, so 900
    // counts. The width is not used.
    CRect room(0, 0, 0, std::max(face.top - work.top, work.bottom - face.bottom));
    Glazier::FrameChrome::AdjustWindowRectDown(metrics, Glazier::FrameType::ResizablePopup, room, false);
    properties.HeightAtMost(room.Height());
    return properties;
}

}  // namespace Framework::UI::Experimental
