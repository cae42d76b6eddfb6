#pragma once
// The window class "SysTreeView32".
#include "platform/comctl/list-rules.h"
#include "platform/comctl/native-control.h"
#include "platform/comctl/tree-view.h"
#include "platform/comctl/type-ahead.h"

#include <unordered_set>
#include <vector>

namespace TmsControls {

class TreeWindow : public NativeControl {
public:
    ~TreeWindow() override;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void OnFontChanged() override;

private:
    struct Node {
        Node *parent = nullptr, *previous = nullptr, *next = nullptr, *first = nullptr, *last = nullptr;
        std::wstring text;
        UINT state = 0;
        int image = 0, selectedImage = 0, level = 0;
        LPARAM data = 0;
        // Index among the items whose parents are all expanded; -1: not among them. Lines() updates it.
        int line = -1;

        bool Has(UINT bits) const { return (state & bits) != 0; }
    };

    // Items
    LRESULT HandleItems(UINT message, WPARAM wParam, LPARAM lParam);
    Node* Find(HTREEITEM item);  // null for TVI_ROOT, and if the tree has no item with this handle
    static HTREEITEM HandleOf(const Node* node) {
        return reinterpret_cast<HTREEITEM>(const_cast<Node*>(node));
    }
    Node* Insert(const TVINSERTSTRUCTW& record, Node* moved = nullptr);  // moves `moved`; null: adds an item
    static void SetLevel(Node& node, int level);
    static void Unlink(Node& node);
    void Write(Node& node, const TVITEMW& item);
    bool Read(TVITEMW& item);
    bool Delete(Node& node);  // also deletes the children
    void Free(Node* node);
    Node* GetNext(HTREEITEM item, UINT which);

    // Selection and expansion
    bool Select(Node* node, UINT cause);
    void SetDropTarget(Node* node);
    bool Expand(Node& node, UINT code);
    void Open(Node* node);  // expands the node and its parents
    static bool IsInside(const Node* node, const Node& above);

    // Lines
    const std::vector<Node*>& Lines();
    int ItemHeight() const;
    int Indent() const;
    int StateWidth() const;
    int ImageWidth() const;
    int TextLeft(const Node& node) const;
    bool RowRect(const Node& node, CRect& rect);
    CRect TextRect(const Node& node);
    Node* HitTest(TVHITTESTINFO& info);
    void EnsureVisible(Node& node);
    void ScrollTo(int place);
    void UpdateScrollBar();
    void OnScroll(int code);
    void InvalidateNode(const Node* node);
    void OnLinesChanged();

    // Input
    void OnPress(CPoint point, bool isSecond);
    void OnRelease(CPoint point);
    void OnPointer(CPoint point);
    void OnKeyDown(UINT message, WPARAM key, LPARAM lParam);
    void OnChar(wchar_t character);

    // Label editing
    void EditPressed();
    HWND BeginEdit(Node& node);
    void PlaceEdit();  // moves the label editor to its item
    void EndEdit(bool discard);
    static LRESULT EditProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam);

    LRESULT Notify(UINT code);
    void NotifyDoubleClick();
    LRESULT NotifyAboutItem(UINT code, UINT action, const Node* former, const Node* now, CPoint point = {});
    void PaintItem(HDC dc, Node& node);
    DWORD CustomDraw(HDC dc, DWORD stage, const CRect& rect, const Node* node);

    Node root;
    std::unordered_set<const Node*> nodes;
    Node* lastFound = nullptr;
    Node *caret = nullptr, *dropTarget = nullptr;
    std::vector<Node*> lines;
    bool linesAreOld = true;
    HIMAGELIST normalImages = nullptr, stateImages = nullptr;
    int itemHeight = 0, indent = 0;  // 0: the default
    int lineHeight = 0;              // ItemHeight() when the lines were last updated
    int scroll = 0;
    HTREEITEM itemToShow = nullptr;  // scrolled to as soon as the window has a height

    // If no item is selected, the arrow keys start just above the line with this index: Down selects the item
    // on this line, and Up the item on the line before. If there is no such item, the key selects the nearest
    // one.
    int lineWithoutCaret = 0;
    Node* pressed = nullptr;
    CPoint pressPoint;
    bool mayBeClick = false, isSecondPress = false, wasSelected = false;
    bool isDragReported = false;  // TVN_BEGINDRAGW was sent since the last press
    bool isNewlyFocused = false;  // focused, but not clicked since: the first click edits no label
    TypeAhead typed;

    EditWait editWait{TmsUtils::MakeDelegate<&TreeWindow::EditPressed>(this)};
    HWND edit = nullptr;
    Node* edited = nullptr;
    WNDPROC editProcedure = nullptr;
};

}  // namespace TmsControls
