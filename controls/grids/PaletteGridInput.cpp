// The pointer over the palette, drags from it and onto it, and what its buttons open.

#include <utility>

#include "controls/grids/PaletteGrid.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/Orientation.h"
#include "items/UIItemContainer.h"
#include "platform/glazier/services.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::DropDataPtr;

// The pointer

WXmlNode WPaletteGrid::NodeAt(CPoint point) const { return cells.GetNode(cells.HitTest(ToContent(point))); }

bool WPaletteGrid::IsAnyButtonHot() const {
    return backButton.ThingIsHot() || forwardButton.ThingIsHot() || menuButton.ThingIsHot() ||
           popupButton.ThingIsHot();
}

void WPaletteGrid::InvalidateCell(PaletteCell cell) {
    if (!cells.IsInside(cell)) return;
    CRect rect = cells.GetRect(cell) + GetContentOffset();
    rect.InflateRect(1, 1);
    InvalidateRect(&rect, FALSE);
}

void WPaletteGrid::SetHotCell(PaletteCell cell) {
    if (cell == hotCell) return;
    InvalidateCell(std::exchange(hotCell, cell));
    InvalidateCell(cell);
}

void WPaletteGrid::OnMouseMove(UINT, CPoint point) {
    if (IsDragging()) return;
    ShowCellTooltip(point);
    const PaletteCell cell = IsAnyButtonHot() ? PaletteCell() : cells.HitTest(ToContent(point));
    SetHotCell(cells.GetNode(cell).IsValid() ? cell : PaletteCell());
}

LRESULT WPaletteGrid::OnPointerLeft(WPARAM, LPARAM) {
    // The tooltip is made again when the pointer returns, because another palette may have changed the data
    // source of the tooltip meanwhile.
    tooltipSwatch.reset();
    SetHotCell({});
    return 0;
}

void WPaletteGrid::ShowCellTooltip(CPoint point) {
    const bool isButton = IsAnyButtonHot();
    const WXmlNode swatch = isButton ? WXmlNode() : NodeAt(point);
    if (swatch == tooltipSwatch && isButton == isButtonTooltip) return;
    tooltipSwatch = swatch;
    isButtonTooltip = isButton;
    Str text = PaletteHelpers::DescribeSwatch(swatch, GetImageList(), GetDataContext());
    if (isButton) GetCaptionText(text);
    SetToolTip(text);
    if (text.IsEmpty()) WToolTipController::Instance().CancelToolTips();
}

// Clicks

void WPaletteGrid::RecordPress(CPoint point) {
    pressedSwatch = GetView().PtInRect(point) ? NodeAt(point).Clone(true) : WXmlNode();
    if (!pressedSwatch.IsValid()) return;
    CRect rect = GetImageRect(cells.HitTest(ToContent(point))) + GetContentOffset();
    ClientToScreen(&rect);
    ClientToScreen(&point);
    pressedSwatch.Attribute(L"@cellRect").SetRect(rect);
    pressedSwatch.Attribute(L"@clickPt").SetPoint(point);
}

bool WPaletteGrid::OnClick(CPoint point, unsigned flags) {
    if (flags & Glazier::WMouseClickMixin::DoubleClick) RecordPress(point);
    const WXmlNode swatch = pressedSwatch.Clone(true);
    return swatch.IsValid() && PaletteHelpers::FireClick(onClick, {swatch, flags, {}});
}

void WPaletteGrid::OnLButtonDown(UINT, CPoint point) {
    RecordPress(point);
    if (NodeAt(point).IsValid()) ArmDrag(point);
}

void WPaletteGrid::OnDragStart(CPoint point) {
    // The source may have moved or removed the pressed swatch.
    const Str guid = pressedSwatch.Attribute(L"@guid").GetString();
    const WXmlNode swatch = guid.IsEmpty() ? NodeAt(point) : cells.GetSwatch(cells.GetIndex(guid));
    if (!swatch.IsValid()) return;
    WToolTipController::Instance().CancelToolTips();
    CancelClick();
    const Alive alive(this);
    onBeginDrag.FireAs<void(WXmlNode)>(swatch);
    if (alive && GetKeyState(VK_LBUTTON) >= 0) {  // button released while onBeginDrag ran: the drag is over
        EndDrag();
        TmsReleaseCapture();
    }
    // Usually WindowProc returns the focus to the document on WM_LBUTTONUP, but the drag may have taken that
    // message.
    if (alive && GetFocus() == this) ThrowFocusToDocumentIfRequired();
}

// Drops

DropDataPtr WPaletteGrid::MakeDropData(const TmsClip::DataPtr& data, CPoint point, PaletteCell& cell) const {
    return GetView().PtInRect(point) ? cells.MakeDropData(ToContent(point), data, cell) : nullptr;
}

void WPaletteGrid::SetDropMarker(const CRect& marker) {
    if (std::exchange(dropMarker, marker) == marker) return;
    Invalidate();
    UpdateWindow();
}

DWORD WPaletteGrid::OnDataEnter(CWnd* target, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    return OnDataOver(target, data, keyState, point);
}

DWORD WPaletteGrid::OnDataOver(CWnd*, TmsClip::DataPtr data, DWORD, CPoint point) {
    PaletteCell cell{0, 0};
    const DropDataPtr drop = MakeDropData(data, point, cell);
    const Alive alive(this);
    if (drop) onDragOver.FireAs<void(DropDataPtr)>(drop);
    if (!alive) return DROPEFFECT_NONE;
    const DWORD effect = drop ? drop->effect : DROPEFFECT_NONE;
    SetDropMarker(effect ? cells.GetDropMarker(cells.GetRect(cell), drop->position) : CRect());
    return effect;
}

bool WPaletteGrid::OnDataDrop(CWnd*, TmsClip::DataPtr data, DWORD, CPoint point) {
    SetDropMarker(CRect());
    PaletteCell cell;
    const DropDataPtr drop = MakeDropData(data, point, cell);
    if (drop) onDrop.FireAs<void(DropDataPtr)>(drop);
    return drop != nullptr;
}

void WPaletteGrid::OnDragLeave(CWnd*) {
    SetDropMarker(CRect());
    onDragLeave.Fire();
}

LRESULT WPaletteGrid::OnEyedropperDrop(WPARAM data, LPARAM place) {
    const WXmlNode swatch = NodeAt(CPoint(place));
    if (data && swatch.IsValid() && onEyeDrop.GetEventBind()->IsBound())
        onEyeDrop.FireAs<void(WXmlNode, DropDataPtr&)>(swatch, *reinterpret_cast<DropDataPtr*>(data));
    return 1;
}

// Pop-ups

void WPaletteGrid::OpenMenu() {
    if (menuFlyoutBarRef->IsEmpty() || !GetItemContainer() || isMenuClosing) return;
    isPopupMenu = true;
    const Alive alive(this);
    const Str name = GetItemContainer()->ShowItemDialog(menuFlyoutBarRef, GetDataContext(), *this);
    if (alive) menuName = name;
}

void WPaletteGrid::OpenPopup() {
    ICmnUI_FrameWrkMgr* const manager = GetFrameWorkMgr();
    auto* const uiManager = InterfaceOf<IUserInterfaceMgr>(manager);
    auto* const factory = InterfaceOf<_ICmnUI_UIItemFactory>(manager);
    if (!uiManager || !factory) return;
    const Str direction = OrientationToString(isHorizontal ? Orientation_Horizontal : Orientation_Vertical);
    Str own = GetGUID().GetString();
    // If this palette is itself the larger copy in a pop-up, the suffix is removed from its GUID. Then the
    // code below finds the open pop-up and closes it, instead of opening another one.
    if (const int suffix = own.Find(L"_popup_"); suffix >= 0) own = own.Left(suffix);
    const Str copy = own + L"_popup_" + direction, dialog = copy + L"_dialog";
    if (!factory->IsItemInAppConfig(copy)) {
        WXmlDoc document;
        const WXmlNode node = document.CreateNode(L"itemData");
        node.Attribute(L"@guid").SetString(copy);
        node.Attribute(L"@type").SetString(L"paletteGrid");
        PaletteHelpers::CopyBoundAttributes<WPaletteGrid>(GlobalProperties().Node().GetReadOnlyNode(), node);
        node.Attribute(L"@maxRows").Delete();  // the larger copy has no such limit
        node.Attribute(L"@wrap").SetBool(true);
        node.Attribute(L"@orientation").SetString(direction);
        node.Attribute(L"@border").SetInt(1);
        factory->AddItemData(node);
    }
    isPopupMenu = false;
    if (uiManager->IsFrameOpen(dialog, GetDataContext()))
        uiManager->CloseDialog(dialog, IUserInterfaceMgr::CloseAtOnce, GetDataContext());
    else
        uiManager->ShowPopupDialog(copy, this, true, true);
}

IPopupDialogOwner::LaunchDirection WPaletteGrid::PopupGetLaunchDirection() {
    if (isPopupMenu) return isHorizontal ? BelowAtLeft : RightAtTop;  // the menu button is at the left or top
    return IsInToolFrame() ? BelowAtRight : PaletteHelpers::GetLaunchDirection(*this);
}

// The pop-up with the larger copy of the palette is as wide as the palette itself, and at most four rows
// high. If the palette is vertical, width and height are exchanged.
Framework::LayoutProperties WPaletteGrid::PopupGetLayoutProperties() {
    if (isPopupMenu) return IPopupDialogOwner::PopupGetLayoutProperties();
    constexpr int mostLines = 4;
    const int length = Along(GetLayoutRect().Size()), most = mostLines * Across(cells.GetPitch()) + 1;
    Framework::LayoutProperties properties;
    properties.StretchHorizontally();
    properties.StretchVertically();
    for (CSize* const size : {&properties.preferred, &properties.minimum, &properties.maximum})
        (isHorizontal ? size->cx : size->cy) = length;
    isHorizontal ? properties.HeightAtMost(most) : properties.WidthAtMost(most);
    return properties;
}
