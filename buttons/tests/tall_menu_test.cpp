// A menu with more entries than the screen has room for.

#include "items/UIItemContainer.h"
#include "platform/glazier/services.h"
#include "platform/windows/desktop.h"
#include "tests/support/window.h"

namespace {

// The scroll test spells out the last entry as "entry419", so that name and this number change
// together.
constexpr int entryCount = 420;  // so many that the last entries are created after the menu has opened

const wchar_t* TallItems() {
    static const std::wstring text = [] {
        std::wstring items =
            LR"(<itemData guid="menu" userCaption="Menu" type="flyout" flyoutBarRef="tall"/>)";
        // Only entry 300 has a caption starting with Z, so the key Z can lead to no other entry.
        // XML decoding leaves "Zoom && Co".
        for (int i = 0; i < entryCount; ++i)
            items += L"<itemData guid='entry" + std::to_wstring(i) + L"' userCaption='" +
                     (i == 300 ? L"Zoom &amp;&amp; Co" : L"Entry") + L"' type='button'/>";
        return items;
    }();
    return text.c_str();
}

const wchar_t* TallBars() {
    static const std::wstring text = [] {
        std::wstring bars =
            LR"(<commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly">
            <item guidRef="menu"/></toolbar></commandBarData><commandBarData guid="tall" type="menu"><menu>)";
        for (int i = 0; i < entryCount; ++i) bars += L"<item guidRef='entry" + std::to_wstring(i) + L"'/>";
        return bars + L"</menu></commandBarData>";
    }();
    return text.c_str();
}

class TallMenuTest : public WindowTest {
protected:
    TallMenuTest() : WindowTest(TallItems(), TallBars()) {
        Click(Center(L"menu"));
        EXPECT_TRUE(IsOpen(L"menu"));
        // The window that holds entry0 is the open menu itself; its screen rectangle is what
        // IsEntryVisible measures against.
        Get(L"entry0", L"tall")->GetItemContainer()->GetContainerWnd()->GetWindowRect(&menu);
    }
    // True only if the whole entry lies inside the menu. An entry from 590 to 610 in a menu ending
    // at 600 is cut to 590 to 600, which differs from its own rectangle, so it does not count.
    bool IsEntryVisible(int entry) {
        const std::wstring name = L"entry" + std::to_wstring(entry);
        CRect rect, common;
        Framework::Internal::WUIDriver().GetItemScreenRect(L"tall", name.c_str(), rect);
        return common.IntersectRect(rect, menu) && common == rect;
    }
    CRect menu;
};

}  // namespace

TEST_F(TallMenuTest, StaysOnTheScreenAndScrolls) {
    const CRect screen = Glazier::GetNearestMonitorWorkRect(menu);
    EXPECT_GE(menu.top, screen.top);
    EXPECT_LE(menu.bottom, screen.bottom);
    EXPECT_TRUE(IsEntryVisible(0));
    EXPECT_FALSE(IsEntryVisible(entryCount - 1));

    const CPoint inside = menu.CenterPoint(), lowerArrow(inside.x, menu.bottom - 8);
    MoveTo(inside);
    display.TurnWheel(-1);
    Run();
    EXPECT_FALSE(IsEntryVisible(0));
    EXPECT_TRUE(IsEntryVisible(3));
    // Five notches up exceed the one notch down, so the list also has to stop at its first entry.
    display.TurnWheel(5);
    Run();
    EXPECT_TRUE(IsEntryVisible(0));

    // The pointer only moves here; without a click, the arrow has to scroll all the way down.
    MoveTo(lowerArrow, 30000);
    EXPECT_TRUE(IsEntryVisible(entryCount - 1));
    EXPECT_TRUE(IsOpen(L"menu"));
    EXPECT_GT(Center(L"entry419", L"tall").y, menu.bottom - 60)
        << "the last entry is directly above the scroll arrow";
}

TEST_F(TallMenuTest, ScrollsToTheEntrySelectedByKey) {
    // Up and Down wrap around: from 419, Down leads to 0, and Up leads back to 419. The first
    // element is written as std::pair because the list's type is deduced from it.
    for (const auto& [key, entry] : {std::pair(VK_UP, entryCount - 1),
                                     {VK_DOWN, 0},
                                     {VK_UP, entryCount - 1},
                                     {VK_UP, entryCount - 2},
                                     {VK_DOWN, entryCount - 1},
                                     {VK_DOWN, 0},
                                     {VK_END, entryCount - 1},
                                     {VK_HOME, 0},
                                     {int{'Z'}, 300}}) {
        display.Key(key);
        Run();
        EXPECT_TRUE(IsEntryVisible(entry)) << entry;
    }
}
