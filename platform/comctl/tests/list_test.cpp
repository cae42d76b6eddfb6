// The list view on the headless display: what the user does, and which notifications the parent gets.
#include "platform/display.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/glazier/theme.h"
#include "platform/mfc/image-list.h"
#include "platform/mfc/list-ctrl.h"
#include "tests/support/user.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using Log = std::vector<std::string>;

// Stands in for the program's window: it turns the notifications of the list into short strings,
// so that a test can compare their order and row numbers with one expression. A row that becomes
// selected gives "+3", one that loses the selection "-3".
class ListParent : public CWnd {
public:
    Log log;
    // If set, it is called for each notification, before the log entry is made, and its value
    // becomes the reply to the list. A test that sets it must clear it before steps that need
    // other replies.
    std::function<LRESULT(const NMHDR&)> answer;

protected:
    BOOL OnNotify(WPARAM, LPARAM lParam, LRESULT* result) override {
        const NMHDR& header = *reinterpret_cast<const NMHDR*>(lParam);
        if (answer) *result = answer(header);
        // The reference is bound before the code is known, so its row fields may be read only in
        // the cases below, whose records carry them.
        const auto& row = reinterpret_cast<const NMLISTVIEW&>(header);
        const auto addToLog = [&](const char* name) { log.push_back(name + std::to_string(row.iItem)); };
        switch (header.code) {
            case LVN_ITEMCHANGED:
                // The exclusive or keeps the bits that differ. If the selected bit is not among
                // them, for example when only the focus or a check mark changed, the entry is "~".
                addToLog(((row.uOldState ^ row.uNewState) & LVIS_SELECTED)
                             ? (row.uNewState & LVIS_SELECTED ? "+" : "-")
                             : "~");
                break;
            case NM_CLICK:
                addToLog("click ");
                break;
            case NM_DBLCLK:
                addToLog("double ");
                break;
            case NM_RETURN:
                addToLog("return ");
                break;
            case LVN_BEGINDRAG:
                addToLog("drag ");
                break;
            case LVN_COLUMNCLICK:
                log.push_back("column " + std::to_string(row.iSubItem));
                break;
            case LVN_GROUPSTATECHANGED:
                log.push_back("group");
                break;
            default:
                break;
        }
        // TRUE marks the notification as handled, so the list receives the value in result.
        return TRUE;
    }
};

class ListTest : public UserTest {
protected:
    // The popup has no border, so its client area starts at (100, 100) on the screen; the click
    // and drag coordinates in the tests build on that.
    ListTest() {
        display.Reset();
        parent.CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 500, 400),
                        nullptr, 0);
        parent.SetForegroundWindow();
    }
    // The child window goes before its parent, and the display is reset last so that the next test
    // finds no windows or input of this one.
    ~ListTest() override {
        list.DestroyWindow();
        parent.DestroyWindow();
        display.Reset();
    }
    // Creates a list of 200 by 100 pixels. Its columns take 100 + 60 = 160 of them, which leaves a
    // strip without rows at the right. The names start with a, b, c and so on, and begin again
    // with a at row 26, which the search by letter relies on.
    void Make(DWORD style, int rows) {
        list.Create(WS_VISIBLE | WS_TABSTOP | style, CRect(0, 0, 200, 100), &parent, 5);
        // The images are 20 pixels high to fix the row height: without a header, row 2 covers 40
        // to 60.
        images.Create(1, 20, ILC_COLOR32, 0, 1);
        list.SetImageList(&images, LVSIL_SMALL);
        list.InsertColumn(0, L"Name", LVCFMT_LEFT, 100);
        list.InsertColumn(1, L"Size", LVCFMT_LEFT, 60);
        // With LVS_OWNERDATA the list stores no rows; the test sets a count instead.
        for (int i = 0; i < rows && !(style & LVS_OWNERDATA); ++i) {
            std::wstring text = std::wstring(1, static_cast<wchar_t>(L'a' + i % 26)) + L"row";
            LVITEMW item;
            item.mask = LVIF_TEXT;
            item.iItem = i;
            item.pszText = text.data();
            list.InsertItem(&item);
        }
        display.Run();
        // Notifications from the setup must not show up in the first log that a test takes.
        parent.log.clear();
    }
    // Takes list coordinates and adds the position of the parent. Run then handles the queued
    // input, so the log is complete on return.
    void Click(int x, int y) { display.Click({100 + x, 100 + y}), display.Run(); }
    // Hands over the entries and leaves an empty log, so each check sees only what happened since
    // the last one.
    Log TakeLog() { return std::exchange(parent.log, {}); }

    ListParent parent;
    CListCtrl list;
    CImageList images;
};

TEST_F(ListTest, EscapeCancelsTheDragOfAColumnOrThumb) {
    Make(LVS_REPORT, 30);
    const auto drag = [&](CPoint from, CSize way, bool isCancelled) {
        display.MovePointer(from);
        display.PressButton();
        display.MovePointer(from + way);
        if (isCancelled) display.Key(VK_ESCAPE);
        display.ReleaseButton();
        display.Run();
    };
    // The cancelled round must come first: it leaves the column border at 200 and the thumb at the
    // top, where the second round grabs them again. After a completed drag the border would be at
    // 230.
    for (const bool isCancelled : {true, false}) {
        drag({200, 110}, {30, 0}, isCancelled);
        EXPECT_EQ(list.SendMessage(LVM_GETCOLUMNWIDTH, 0), isCancelled ? 100 : 130);
        drag({294, 122}, {0, 20}, isCancelled);
        EXPECT_EQ(list.SendMessage(LVM_GETTOPINDEX) > 0, !isCancelled);
    }
}

// If each changed row caused a mouse move, a program that changes rows at each mouse move would never be
// idle.
TEST_F(ListTest, ChangedRowsSendNoMouseMoveToTheHeader) {
    Make(LVS_REPORT, 6);
    MoveTo({150, 105});
    CRect rect;
    list.DeleteItem(0), list.GetItemRect(0, rect, LVIR_BOUNDS);
    MSG move;
    // The filter keeps other messages, such as a pending paint, from counting.
    EXPECT_FALSE(PeekMessageW(&move, nullptr, WM_MOUSEMOVE, WM_MOUSEMOVE, PM_NOREMOVE));
}

TEST_F(ListTest, SelectionIsCompleteBeforeItIsReported) {
    Make(LVS_REPORT | LVS_NOCOLUMNHEADER | LVS_SHOWSELALWAYS, 30);
    Click(50, 30);
    EXPECT_EQ(TakeLog(), (Log{"+1", "click 1"}));
    // The move from row 1 to row 2 causes two notifications. Even during the first, "-1", the list
    // must already name row 2 as selected.
    parent.answer = [&](const NMHDR& header) -> LRESULT {
        if (header.code == LVN_ITEMCHANGED) {
            EXPECT_EQ(list.GetNextItem(-1, LVNI_SELECTED), 2);
        }
        return 0;
    };
    Click(50, 50);
    // The check above expects row 2 and would fail at the later selections.
    parent.answer = nullptr;
    EXPECT_EQ(TakeLog(), (Log{"-1", "+2", "click 2"}));
    // Lets the time for a double click pass, so that the last click does not join the next one.
    display.Run(1000);
    display.DoubleClick({150, 150}), display.Run();
    EXPECT_EQ(TakeLog(), (Log{"click 2", "double 2"}));

    // Shift extends the selection from row 2 to row 3; End without Shift then moves on alone.
    Key(VK_DOWN, {VK_SHIFT});
    EXPECT_EQ(list.SendMessage(LVM_GETSELECTEDCOUNT), 2);
    Key(VK_END);
    EXPECT_EQ(list.GetNextItem(-1, LVNI_FOCUSED), 29);
    CRect rect;
    EXPECT_TRUE(list.GetItemRect(29, rect, LVIR_BOUNDS));
    // The last row ends exactly at the lower edge, 100, and is as wide as both columns.
    EXPECT_EQ(rect, CRect(0, 80, 160, 100));
    list.EnsureVisible(3, FALSE);
    list.GetItemRect(3, rect, LVIR_BOUNDS);
    EXPECT_EQ(rect.top, 0);
    // The search starts from row 29, finds no f after it and wraps around to row 5, "frow".
    display.Type(L"f"), display.Run();
    EXPECT_EQ(list.GetNextItem(-1, LVNI_SELECTED), 5);
    TakeLog();
    Key(VK_RETURN);
    EXPECT_EQ(TakeLog(), Log{"return 5"});
    Click(170, 50);  // beside the columns
    EXPECT_EQ(TakeLog(), (Log{"-5", "click -1"}));
}

TEST_F(ListTest, OwnerDataRequestsOnlyVisibleRows) {
    Make(LVS_REPORT | LVS_OWNERDATA, 0);
    std::pair<int, int> hint;
    parent.answer = [&](const NMHDR& header) -> LRESULT {
        if (header.code == LVN_ODCACHEHINT) {
            const auto& record = reinterpret_cast<const NMLVCACHEHINT&>(header);
            hint = {record.iFrom, record.iTo};
        }
        if (header.code != LVN_ODFINDITEMW) return 0;
        const auto& record = reinterpret_cast<const NMLVFINDITEMW&>(header);
        EXPECT_EQ(record.lvfi.flags, 0x26u);
        // The parent holds the data and so does the search: the list must select the row it names
        // and scroll there, which the next hint shows.
        return 700;
    };
    list.SetItemCountEx(1000000);
    // No Run comes in between, so the hint must arrive before SetItemCountEx returns.
    EXPECT_EQ(hint.first, 0);
    EXPECT_LT(hint.second, 10);
    list.SetFocus();
    display.Type(L"x"), display.Run();
    EXPECT_EQ(list.GetNextItem(-1, LVNI_SELECTED), 700);
    EXPECT_LE(hint.first, 700);
    EXPECT_GE(hint.second, 700);
    Key('A', {VK_CONTROL, VK_MENU});  // AltGr+A is a letter in some keyboard layouts
    EXPECT_EQ(list.SendMessage(LVM_GETSELECTEDCOUNT), 1);
    Key('A', {VK_CONTROL});
    TakeLog();
    list.SetItemState(-1, 0, LVIS_SELECTED);
    // Item -1 stands for all rows. The list sends one notification for it, not a million; the
    // entry is the minus sign followed by "-1".
    EXPECT_EQ(TakeLog(), Log{"--1"});
}

TEST_F(ListTest, GroupsCollapseAndKeysSkipThem) {
    Make(LVS_REPORT | LVS_NOCOLUMNHEADER, 4);
    const LVGROUPMETRICS metrics{.mask = LVGMF_BORDERSIZE, .Top = 23};
    list.SendMessage(LVM_SETGROUPMETRICS, 0, reinterpret_cast<LPARAM>(&metrics));
    list.SendMessage(LVM_ENABLEGROUPVIEW, TRUE);
    for (int i = 0; i < 2; ++i) {
        std::wstring text = L"Group";
        LVGROUP group;
        group.mask = LVGF_HEADER | LVGF_GROUPID | LVGF_STATE;
        group.pszHeader = text.data();
        group.iGroupId = i;
        group.state = LVGS_COLLAPSIBLE;
        EXPECT_EQ(
            list.SendMessage(LVM_INSERTGROUP, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(&group)), i);
    }
    LVITEMW item;
    item.mask = LVIF_GROUPID, item.iItem = 3, item.iGroupId = 1;
    list.SetItem(&item);
    CRect rect;
    EXPECT_TRUE(list.GetItemRect(3, rect, LVIR_BOUNDS));
    // Header 0 to 23, three rows to 83, second header to 106, where row 3 starts. Rows without a
    // group of their own count to the first group.
    EXPECT_EQ(rect.top, 23 + 3 * 20 + 23);
    LVGROUP collapse;
    collapse.mask = LVGF_STATE, collapse.stateMask = collapse.state = LVGS_COLLAPSED;
    list.SendMessage(LVM_SETGROUPINFO, 0, reinterpret_cast<LPARAM>(&collapse));
    EXPECT_EQ(TakeLog(), Log{"group"});
    EXPECT_FALSE(list.GetItemRect(1, rect, LVIR_BOUNDS));
    EXPECT_TRUE(list.GetItemRect(3, rect, LVIR_BOUNDS));
    // Only the two headers of 23 pixels remain above row 3.
    EXPECT_EQ(rect.top, 46);
    LVHITTESTINFO hit;
    hit.pt = {5, 30};
    // The point lies in the second header, 23 to 46, so the result names group 1 and not a row.
    EXPECT_EQ(list.SendMessage(LVM_HITTEST, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(&hit)), 1);
    EXPECT_EQ(hit.flags, LVHT_EX_GROUP_HEADER);

    // The Up and Home keys reach the first group only while it is expanded.
    Click(10, 50);
    const struct {
        bool isOpen;
        int key, row;
    } steps[] = {
        {false, VK_UP, 3}, {false, VK_HOME, 3}, {true, VK_UP, 2}, {true, VK_HOME, 0}, {true, VK_NEXT, 3}};
    // The steps build on each other: each key starts from the row that the previous step selected,
    // so their order matters.
    for (const auto& [isOpen, key, row] : steps) {
        // stateMask still names the collapsed bit, so a state of 0 clears it and opens the group.
        collapse.state = isOpen ? 0 : LVGS_COLLAPSED;
        list.SendMessage(LVM_SETGROUPINFO, 0, reinterpret_cast<LPARAM>(&collapse));
        Key(key);
        EXPECT_EQ(list.GetNextItem(-1, LVNI_SELECTED), row) << "key " << key;
    }
    collapse.state = LVGS_COLLAPSED;
    list.SendMessage(LVM_SETGROUPINFO, 0, reinterpret_cast<LPARAM>(&collapse));
    Key('A', {VK_CONTROL});
    // Rows 0 to 2 are hidden in the collapsed group, so Ctrl+A takes row 3 alone.
    EXPECT_EQ(list.SendMessage(LVM_GETSELECTEDCOUNT), 1);
}

TEST_F(ListTest, ReportsColumnsChecksAndDrags) {
    Make(LVS_REPORT, 6);
    Click(120, 5);
    EXPECT_EQ(TakeLog(), Log{"column 1"});
    display.MovePointer({200, 105}), display.PressButton(), display.MovePointer({180, 105}),
        display.ReleaseButton();
    display.Run();
    EXPECT_EQ(list.SendMessage(LVM_GETCOLUMNWIDTH, 0), 80);

    // If dragging makes the columns wider than the list, the list can scroll sideways.
    display.MovePointer({180, 105}), display.PressButton(), display.MovePointer({290, 105});
    display.ReleaseButton();
    list.SetFocus();
    Key(VK_RIGHT);
    EXPECT_GT(::GetScrollPos(list.m_hWnd, SB_HORZ), 0);
    // Scrolls back, so that the positions used below are valid again.
    Key(VK_LEFT);
    list.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
    CRect rect;
    list.GetItemRect(1, rect, LVIR_BOUNDS);
    TakeLog();
    Click(rect.left + 5, rect.top + 5);
    // 0x2000 is state image 2 shifted left by 12 bits, the ticked box.
    EXPECT_EQ(list.GetItemState(1, LVIS_STATEIMAGEMASK), 0x2000u);
    // The Home key ends the search, so the space bar ticks the row.
    display.Type(L"f"), Key(VK_HOME), Key(VK_SPACE);
    EXPECT_EQ(list.GetItemState(0, LVIS_STATEIMAGEMASK), 0x2000u);
    TakeLog();
    const CPoint start(100 + 50, 100 + rect.top + 5);
    // Two moves follow the press, yet each log below holds "drag 1" once: a drag is reported only
    // when it starts. The final wait keeps the next press from becoming a double click.
    const auto dragBy = [&](CPoint way) {
        display.MovePointer(start), display.PressButton(), display.MovePointer(start + way);
        display.MovePointer(start + way + CPoint(1, 0)), display.ReleaseButton();
        display.Run(1000);
        return TakeLog();
    };
    // The press moves the selection from row 0 to row 1. As the parent returned 0, the release on
    // the same row still counts as a click.
    EXPECT_EQ(dragBy({30, 0}), (Log{"-0", "+1", "drag 1", "click 1"})) << "no drag was started";
    EXPECT_EQ(dragBy({0, 30}), Log{"drag 1"}) << "released on another row";
    // A nonzero reply says that the parent has taken over the drag, so no click may follow.
    parent.answer = [](const NMHDR& header) -> LRESULT { return header.code == LVN_BEGINDRAG; };
    EXPECT_EQ(dragBy({30, 0}), Log{"drag 1"});
    parent.answer = nullptr;
    if (const char* const folder = std::getenv("TMS_PICTURES"))
        for (const bool dark : {false, true}) {
            Glazier::Schemes().Select(dark);
            display.Run();
            display.SavePng(std::string(folder) + "/list" + (dark ? "-dark" : "") + ".png");
        }
    // The color scheme is shared by the whole program, so the light one is restored for later
    // tests.
    Glazier::Schemes().Select(false);
}

}  // namespace
