// GUIDs, dock positions, layout axes, scaling and exceptions.

#include <gtest/gtest.h>

#include <unordered_set>

#include "core/DpiScale.h"
#include "items/Exception.h"
#include "items/Guid.h"
#include "items/LayoutAxis.h"

TEST(GuidTest, ComparisonIgnoresCase) {
    const WCmnUI_Guid upper(L"EC1B0083-680D-427A"), lower(L"ec1b0083-680d-427a");
    EXPECT_TRUE(upper == lower && upper == lower.GetString() &&
                TmsStringT<wchar_t>(L"EC1b0083-680d-427A") == upper);
    EXPECT_FALSE(upper != lower || upper < lower || lower < upper);
    EXPECT_TRUE(WCmnUI_Guid(L"aB") < WCmnUI_Guid(L"Ac") && WCmnUI_Guid(L"Ab") < WCmnUI_Guid(L"aC"));
    EXPECT_NE(WCmnUI_Guid(L"{ec1b}"), WCmnUI_Guid(L"ec1b"));
    EXPECT_TRUE(std::unordered_set<WCmnUI_Guid>{upper}.contains(lower));

    WCmnUI_Guid created = WCmnUI_Guid::NewGuid();
    EXPECT_NE(created, WCmnUI_Guid::NewGuid());
    EXPECT_FALSE(created.IsEmpty());
    created.Clear();
    EXPECT_TRUE(created.IsEmpty() && created == L"");
}

TEST(DockPositionTest, PlacesARectangleInItsParent) {
    const struct {
        CMNUI_DOCK_POSITION position;
        CRect parent;
        CSize size;
        CRect placed;
    } cases[] = {
        {CMNUI_DOCK_TOP, {0, 0, 200, 50}, {30, 20}, {0, 0, 200, 20}},
        {{CMNUI_DOCK_TOP, true}, {0, 0, 200, 50}, {30, 20}, {85, 0, 115, 20}},
        {{CMNUI_DOCK_LEFT, false, true}, {10, 10, 110, 210}, {40, 30}, {10, 95, 50, 125}},
        {{CMNUI_DOCK_BOTTOM, true}, {0, 0, 35, 50}, {30, 20}, {3, 30, 33, 50}},
        {{CMNUI_DOCK_BOTTOM, true}, {0, 0, 20, 50}, {30, 20}, {0, 30, 20, 50}},
        {CMNUI_DOCK_RIGHT, {0, 0, 200, 50}, {30, 20}, {170, 0, 200, 50}},
        {CMNUI_DOCK_FILL, {1, 2, 3, 4}, {30, 20}, {1, 2, 3, 4}},
        {CMNUI_DOCK_FLOAT, {5, 6, 200, 50}, {30, 20}, {5, 6, 35, 26}},
    };
    for (const auto& [position, parent, size, placed] : cases)
        EXPECT_EQ(position.LayoutInRect(parent, size), placed) << "side " << position.side;
}

TEST(DockPositionTest, ConvertsNamesAndCoordinateSystems) {
    EXPECT_EQ(DockPositionFromString(L"rightCenter", DockPosition_NotRead), DockPosition_RightCenter);
    EXPECT_EQ(DockPositionFromString(L"Top", DockPosition_Fill), DockPosition_Fill);
    EXPECT_STREQ(DockPositionToString(static_cast<DockPosition>(99)), L"notRead");
    EXPECT_EQ(CMNUI_DOCK_POSITION::FromDockPosition(DockPosition_Float).side, CMNUI_DOCK_NONE);
    EXPECT_EQ(CMNUI_DOCK_POSITION(CMNUI_DOCK_FLOAT).GetDockPosition(), DockPosition_Float);

    const CMNUI_DOCK_POSITION left(CMNUI_DOCK_LEFT), fill(CMNUI_DOCK_FILL);
    EXPECT_TRUE(IsDefaultCoordinateSystem(left.GetCoordinateSystem(CMNUI_DOCK_LEFT)));
    EXPECT_EQ(left.GetCoordinateSystem(CMNUI_DOCK_TOP).index, 7);
    EXPECT_EQ(fill.GetCoordinateSystem(CMNUI_DOCK_LEFT).index, 0);
}

TEST(LayoutAxisTest, RectanglesAndSizesAreAccessedAlongTheAxis) {
    CRect rect(1, 2, 11, 42);
    LayoutAxis::BoundRect vertical = LayoutAxis::BindRect(7, rect);
    vertical.endAlong = vertical.startAlong + 5;
    EXPECT_EQ(rect, CRect(1, 2, 11, 7));
    EXPECT_EQ(vertical.Across(), 10);

    Framework::LayoutProperties properties;
    auto [along, across, placing] = LayoutAxis::MakeOrientedAccessors(7, properties);
    along.SetAll(10);
    along.Add(5, 2, 7);
    across.SetMinimum(4);
    across.Stretch();
    EXPECT_EQ(properties.preferred, CSize(4, 15));
    EXPECT_EQ(properties.minimum, CSize(4, 12));
    EXPECT_EQ(properties.maximum, CSize(65535, 17));
    EXPECT_EQ(properties.stretchFlags, Framework::Stretch_Horizontal);
    EXPECT_EQ(along.Add(std::numeric_limits<int>::max(), 0, 0), 12) << "a sum that overflows changes nothing";
    EXPECT_EQ(properties.preferred.cy, 15);
    along.SetMaximum(11);
    EXPECT_EQ(properties.minimum.cy, 11);
    EXPECT_EQ(placing[0], 0x103u);
}

TEST(DpiScaleTest, ScalesEachEdgeForItsAxis) {
    EXPECT_EQ(ScaleEdgeThicknessByDpi({3, 3, 3, 3}, Glazier::MetricsForDpi(144)), CRect(4, 4, 4, 4));
    EXPECT_EQ(ScaleEdgeThicknessByDpi({1, 0, -1, -5}, Glazier::MetricsForDpi(96)), CRect(1, 0, -1, 1));
}

TEST(ItemExceptionTest, HoldsMessageAndLocation) {
    try {
        ThrowItemException<WCmnUI_ExceptionItemNotAvailable>(L"Item x not available.", L"Here()");
    } catch (const WCmnUI_Exception& exception) {
        EXPECT_STREQ(exception.GetMessage().c_str(), L"Item x not available.");
        EXPECT_STREQ(exception.GetLocation().c_str(), L"Here()");
    }
}
