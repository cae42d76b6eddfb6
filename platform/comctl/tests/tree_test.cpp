// The tree view on the headless display: what the user does, and which notifications the parent gets.
#include "platform/display.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/glazier/theme.h"
#include "platform/mfc/tree-ctrl.h"
#include "tests/support/user.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using Log = std::vector<std::string>;

// Records the notifications of the tree by name only; which item they concern is checked through
// the tree itself.
class TreeParent : public CWnd {
public:
    Log log;
    // Runs after the log entry and replaces the reply set there, including the 1 that accepts a
    // new label. While it is empty, that reply stands.
    std::function<LRESULT(const NMHDR&)> answer;

protected:
    BOOL OnNotify(WPARAM, LPARAM lParam, LRESULT* result) override {
        const NMHDR& header = *reinterpret_cast<const NMHDR*>(lParam);
        switch (header.code) {
            case TVN_SELCHANGEDW:
                log.push_back("selected");
                break;
            case TVN_ITEMEXPANDINGW:
                log.push_back("expanding");
                break;
            case NM_CLICK:
                log.push_back("click");
                break;
            case NM_DBLCLK:
                log.push_back("double");
                break;
            case NM_RCLICK:
                log.push_back("menu");
                break;
            case TVN_BEGINDRAGW:
                log.push_back("drag");
                break;
            case TVN_ENDLABELEDITW: {
                // The text is null when the user cancelled the edit, which the log shows as "label
                // -". Copying character by character suits the plain ASCII labels used here.
                const wchar_t* const text = reinterpret_cast<const NMTVDISPINFOW&>(header).item.pszText;
                log.push_back("label " + (text ? std::string(text, text + wcslen(text)) : "-"));
                *result = 1;
                break;
            }
            default:
                break;
        }
        if (answer) *result = answer(header);
        return TRUE;
    }
};

class TreeTest : public UserTest {
protected:
    // Builds One, with First and Second below it, then Two and Three. The branch starts collapsed,
    // so the items in below have no rectangle until One is expanded.
    TreeTest() {
        display.Reset();
        parent.CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 500, 400),
                        nullptr, 0);
        parent.SetForegroundWindow();
        tree.Create(0x1001902D, CRect(0, 0, 200, 120), &parent, 5);
        for (const wchar_t* const name : {L"One", L"Two", L"Three"}) top.push_back(Insert(TVI_ROOT, name));
        for (const wchar_t* const name : {L"First", L"Second"}) below.push_back(Insert(top[0], name));
        display.Run();
    }
    ~TreeTest() override {
        tree.DestroyWindow();
        parent.DestroyWindow();
        display.Reset();
    }
    // The text is taken by value because the record needs a writable pointer, which stays valid
    // until InsertItem returns.
    HTREEITEM Insert(HTREEITEM above, std::wstring text) {
        TVINSERTSTRUCTW record;
        record.hParent = above, record.hInsertAfter = TVI_LAST;
        record.item.mask = TVIF_TEXT, record.item.pszText = text.data();
        return tree.InsertItem(&record);
    }
    // Gives the center of the item's text on the screen; the 100 is the position of the parent.
    // The item must not be inside a collapsed branch, or GetItemRect fails.
    CPoint PlaceOf(HTREEITEM item) const {
        CRect rect;
        EXPECT_TRUE(tree.GetItemRect(item, rect, TRUE));
        return rect.CenterPoint() + CPoint(100, 100);
    }
    std::wstring TextOf(HTREEITEM item) const {
        // Zeroed, so the result is an empty string if the tree fills in nothing.
        wchar_t text[50] = {};
        TVITEMW record;
        record.mask = TVIF_TEXT, record.hItem = item, record.pszText = text, record.cchTextMax = 50;
        tree.GetItem(&record);
        return text;
    }
    Log TakeLog() { return std::exchange(parent.log, {}); }

    TreeParent parent;
    CTreeCtrl tree;
    std::vector<HTREEITEM> top, below;
};

TEST_F(TreeTest, PressSelectsAndReleaseReportsAClick) {
    Click(PlaceOf(top[1]));
    EXPECT_EQ(TakeLog(), (Log{"selected", "click"}));
    EXPECT_EQ(tree.GetSelectedItem(), top[1]);
    // This click brings up "menu" and must leave the selection on Two.
    Click(PlaceOf(top[2]), 2);
    EXPECT_EQ(TakeLog(), Log{"menu"});
    EXPECT_EQ(tree.GetSelectedItem(), top[1]);

    CRect rect;
    EXPECT_FALSE(tree.GetItemRect(below[0], rect, FALSE));
    // Up selects One, the first Right expands it and the second goes to its first child, which
    // gives the three entries below.
    Key(VK_UP);
    Key(VK_RIGHT);
    Key(VK_RIGHT);
    EXPECT_EQ(tree.GetSelectedItem(), below[0]);
    EXPECT_EQ(TakeLog(), (Log{"selected", "expanding", "selected"}));
    // First has no children, so Left returns to One, where the plus and minus keys open and close
    // the branch.
    Key(VK_LEFT);
    Key(VK_ADD);
    Key(VK_SUBTRACT);
    EXPECT_FALSE(tree.GetItemRect(below[0], rect, FALSE));
    display.DoubleClick(PlaceOf(top[0])), display.Run();
    EXPECT_TRUE(tree.GetItemRect(below[0], rect, FALSE));
    // Both letters must count as one search: "t" alone would also fit Two.
    display.Type(L"th"), display.Run();
    EXPECT_EQ(tree.GetSelectedItem(), top[2]);
    if (const char* const folder = std::getenv("TMS_PICTURES")) {
        display.SavePng(std::string(folder) + "/tree.png");
        Glazier::Schemes().Select(true);
        display.Run();
        display.SavePng(std::string(folder) + "/tree-dark.png");
        Glazier::Schemes().Select(false);
    }
}

TEST_F(TreeTest, ItemScrollsIntoViewOnceTheTreeHasAHeight) {
    // With no height there is nothing to scroll yet, so the tree must remember the request until
    // it gets one.
    tree.MoveWindow(CRect(0, 0, 200, 0));
    tree.SelectItem(below[1]);
    tree.EnsureVisible(below[1]);
    tree.MoveWindow(CRect(0, 0, 200, 60));
    CRect first, chosen;
    tree.GetItemRect(top[0], first, FALSE);
    tree.GetItemRect(below[1], chosen, FALSE);
    EXPECT_EQ(chosen.bottom, 60) << "scrolls no further than needed";
    // Second is the third visible row. Its lower edge is at 60, so the first row starts three row
    // heights above that, possibly outside the view.
    EXPECT_EQ(first.top, 60 - 3 * chosen.Height());

    // The view now fits exactly one row, which puts Second at the top. Doubling the row height
    // moves it from two to four old heights below the start, so the scroll position has to follow
    // the item, not the pixels.
    tree.MoveWindow(CRect(0, 0, 200, chosen.Height()));
    tree.EnsureVisible(below[1]);
    tree.SendMessage(TVM_SETITEMHEIGHT, static_cast<WPARAM>(2 * chosen.Height()));
    tree.GetItemRect(below[1], chosen, FALSE);
    EXPECT_EQ(chosen.top, 0) << "higher rows, as at another scale, leave the same item at the top";
}

// The selection goes to the previous sibling if there is no next one, to the parent if no sibling
// is left, and from One to the next sibling, Two. Each deletion reports one change.
TEST_F(TreeTest, DeletingTheSelectedItemSelectsItsNeighbor) {
    tree.SelectItem(below[1]);
    TakeLog();
    tree.DeleteItem(below[1]);
    EXPECT_EQ(tree.GetSelectedItem(), below[0]);
    tree.DeleteItem(below[0]);
    EXPECT_EQ(tree.GetSelectedItem(), top[0]);
    tree.DeleteItem(top[0]);
    EXPECT_EQ(tree.GetSelectedItem(), top[1]);
    EXPECT_EQ(TakeLog(), (Log{"selected", "selected", "selected"}));
    EXPECT_FALSE(tree.DeleteItem(top[0]));  // the item does not exist any more
    EXPECT_EQ(tree.SendMessage(TVM_GETCOUNT), 2);
}

// A click on the selected item opens the editor only after a delay, because it could be the first
// half of a double click. A key pressed during the delay calls the edit off.
TEST_F(TreeTest, SecondClickEditsTheLabel) {
    Click(PlaceOf(top[1]));
    // Without this wait the two clicks would form a double click.
    display.Run(1000);
    Click(PlaceOf(top[1]));
    Key(VK_UP);
    display.Run(1000);
    // The editor is a child window of the tree that takes the focus, so this tells whether a label
    // is being edited.
    EXPECT_FALSE(tree.IsChild(CWnd::GetFocus())) << "the user has pressed another key";
    Click(PlaceOf(top[1]));
    display.Run(1000);
    Click(PlaceOf(top[1]));
    EXPECT_FALSE(tree.IsChild(CWnd::GetFocus()));
    display.Run(1000);  // the time for a double click is over
    // The test stops here on failure, since the typed letters would otherwise go to the tree as a
    // search.
    ASSERT_TRUE(tree.IsChild(CWnd::GetFocus()));
    TakeLog();
    display.Type(L"New");
    Key(VK_RETURN);
    EXPECT_EQ(TakeLog(), Log{"label New"});
    // The typing replaced "Two" completely, so the editor starts with the whole label selected.
    EXPECT_EQ(TextOf(top[1]), L"New");
    ASSERT_TRUE(tree.EditLabel(top[1]));
    display.Type(L"x");
    Key(VK_ESCAPE);
    EXPECT_EQ(TakeLog(), Log{"label -"});
    EXPECT_EQ(TextOf(top[1]), L"New");
    // A nonzero reply to this notification forbids the edit, so EditLabel returns no editor.
    parent.answer = [](const NMHDR& header) -> LRESULT { return header.code == TVN_BEGINLABELEDITW; };
    EXPECT_FALSE(tree.EditLabel(top[1]));
}

}  // namespace
