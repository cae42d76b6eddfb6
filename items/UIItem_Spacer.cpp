#include "items/UIItem_Spacer.h"

#include "items/AbstractItemVisitor.h"
#include "items/UIItemContainer.h"
#include "platform/glazier/painter.h"
#include "platform/resources.h"

namespace {
constexpr uint32_t verticalLine = 12, horizontalLine = 3;  // values of CMNUI_ITEM_APPEARANCE::line
}

int WCmnUI_UIItem_Spacer::GetCaptionText(TmsStringT<wchar_t>& text) const {
    text = Framework::Resources::GetCaption(L"3a2facb4-6f39-41ca-8ab7-d68d1ae0ee1a");
    return 1;
}

int WCmnUI_UIItem_Spacer::ForceVerticalItemOrientation(int force) {
    if (forceVertical != force) InvalidateCachedLayout();
    forceVertical = force;
    return 1;
}

bool WCmnUI_UIItem_Spacer::FollowsHorizontalLayout() const {
    const _ICmnUI_UIItemContainer* container = GetItemContainer();
    return container && container->IsHorizontalLayout();
}

int WCmnUI_UIItem_Spacer::GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const {
    const int result = WCmnUI_UIItem_NonWnd::GetItemAppearance(appearance);
    const bool isHorizontal = appearance.orientation == Row_Horizontal ||
                              (appearance.orientation == Row_AsContainer && FollowsHorizontalLayout());
    if (forceVertical) appearance.orientation = Row_Vertical;
    appearance.line = isHorizontal && !forceVertical ? verticalLine : horizontalLine;
    return result;
}

void WCmnUI_UIItem_Spacer::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) { visitor.VisitSpacer(*this); }

Framework::LayoutProperties WCmnUI_UIItem_Spacer::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    Framework::LayoutProperties properties;
    if (!IsItemVisible()) return properties;

    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    const int thickness = appearance.faceFlags & ItemFace_MenuRow ? 7 : 5;
    if (IsVerticalArrangement(appearance)) {
        properties.SetFixed({1, thickness});
        properties.StretchHorizontally();
    } else {
        properties.SetFixed({thickness, 1});
        properties.StretchVertically();
    }
    return properties;
}

bool WCmnUI_UIItem_Spacer::IsVerticalArrangement(const CMNUI_ITEM_APPEARANCE& appearance) const {
    return appearance.orientation == Row_Vertical ||
           (appearance.orientation == Row_AsContainer && !FollowsHorizontalLayout());
}

void WCmnUI_UIItem_Spacer::DrawUIItem(const Framework::DCXCDC& dc) {
    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    const Glazier::IMetrics& metrics = GetLayoutMetrics();

    CRect rect = GetLayoutRect();
    if (appearance.faceFlags & ItemFace_MenuRow) {
        rect.left += metrics.IconSize(appearance.IconSizeIndex()) +
                     metrics.ScaleH(Glazier::LogicalDimensions::PopupMenuPadding);
    } else {
        rect.DeflateRect(std::max(1, 192 / metrics.DpiX()), std::max(1, 192 / metrics.DpiY()));
    }
    Glazier::WGlazier(metrics).DrawSeparator(dc, rect, !IsVerticalArrangement(appearance),
                                             Glazier::SchemeColorAt(Glazier::Color_LightBorder));
}
