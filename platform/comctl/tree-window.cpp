#include "platform/comctl/tree-window.h"

#include "platform/comctl/edit.h"
#include "platform/comctl/looks.h"
#include "platform/drawing/gdi.h"
#include "platform/glazier/painter.h"
#include "platform/windows/desktop.h"
#include "platform/windows/scroll-target.h"

#include <algorithm>
#include <utility>

namespace TmsControls {
namespace {

const struct TreeWindowRegistration {
    TreeWindowRegistration() { NativeControl::Register<TreeWindow>(WC_TREEVIEWW, CS_DBLCLKS); }
} treeWindowRegistration;

}  // namespace

TreeWindow::~TreeWindow() {
    while (root.first) Free(root.first);
}

LRESULT TreeWindow::Notify(UINT code) {
    NMHDR notification{window, static_cast<UINT_PTR>(GetDlgCtrlID(window)), code};
    return SendMessageW(GetParent(window), WM_NOTIFY, notification.idFrom,
                        reinterpret_cast<LPARAM>(&notification));
}

LRESULT TreeWindow::NotifyAboutItem(UINT code, UINT action, const Node* former, const Node* now,
                                    CPoint point) {
    NMTREEVIEWW notification;
    notification.hdr = {window, static_cast<UINT_PTR>(GetDlgCtrlID(window)), code};
    notification.action = action;
    notification.ptDrag = point;
    const auto fill = [](TVITEMW& item, const Node* node) {
        if (!node) return;
        item.mask = TVIF_HANDLE | TVIF_STATE | TVIF_PARAM;
        item.hItem = HandleOf(node), item.state = node->state, item.lParam = node->data;
    };
    fill(notification.itemOld, former);
    fill(notification.itemNew, now);
    return SendMessageW(GetParent(window), WM_NOTIFY, notification.hdr.idFrom,
                        reinterpret_cast<LPARAM>(&notification));
}

// Items

TreeWindow::Node* TreeWindow::Find(HTREEITEM item) {
    Node* const node = reinterpret_cast<Node*>(item);
    if (node && node == lastFound) return node;  // consecutive messages often ask for the same item
    lastFound = nodes.contains(node) ? node : nullptr;
    return lastFound;
}

LRESULT TreeWindow::HandleItems(UINT message, WPARAM wParam, LPARAM lParam) {
    const auto item = reinterpret_cast<HTREEITEM>(lParam);
    switch (message) {
        case TVM_INSERTITEMW:
            return reinterpret_cast<LRESULT>(
                HandleOf(Insert(*reinterpret_cast<const TVINSERTSTRUCTW*>(lParam))));
        case TVM_MOVEITEM: {
            const auto& record = *reinterpret_cast<const TVINSERTSTRUCTW*>(lParam);
            Node* const node = Find(record.item.hItem);
            return node && Insert(record, node);
        }
        case TVM_GETLINES: {
            auto& shown = *reinterpret_cast<std::vector<HTREEITEM>*>(lParam);
            for (const Node* const node : Lines()) shown.push_back(HandleOf(node));
            return TRUE;
        }
        case TVM_SETGAP:
            lineWithoutCaret = static_cast<int>(wParam);
            return TRUE;
        case TVM_GETGAP:
            return lineWithoutCaret;
        case TVM_DELETEITEM: {
            if (Node* const node = Find(item)) return Delete(*node);
            if (item && item != TVI_ROOT) return FALSE;
            while (root.first) Delete(*root.first);
            lineWithoutCaret = 0;
            return TRUE;
        }
        case TVM_GETITEMW:
            return Read(*reinterpret_cast<TVITEMW*>(lParam));
        case TVM_SETITEMW: {
            const auto& record = *reinterpret_cast<const TVITEMW*>(lParam);
            Node* const node = Find(record.hItem);
            if (!node) return FALSE;
            Write(*node, record);
            return TRUE;
        }
        case TVM_GETCOUNT:
            return static_cast<LRESULT>(nodes.size());
        case TVM_GETNEXTITEM:
            // The item found is remembered, because the next message is often about it.
            lastFound = GetNext(item, static_cast<UINT>(wParam));
            return reinterpret_cast<LRESULT>(HandleOf(lastFound));
        case TVM_SELECTITEM: {
            Node* const node = Find(item);
            if (item && !node) return FALSE;
            if (wParam == TVGN_DROPHILITE) return SetDropTarget(node), TRUE;
            if (wParam == TVGN_FIRSTVISIBLE && node) EnsureVisible(*node);
            if (wParam != TVGN_CARET) return node != nullptr;
            return Select(node, TVC_UNKNOWN);
        }
        case TVM_EXPAND: {
            Node* const node = Find(item);
            return node && Expand(*node, static_cast<UINT>(wParam));
        }
        case TVM_GETITEMRECT: {
            Node* const node = Find(*reinterpret_cast<HTREEITEM*>(lParam));
            CRect rect;
            if (!node || !RowRect(*node, rect)) return FALSE;
            *reinterpret_cast<RECT*>(lParam) = wParam ? TextRect(*node) : rect;
            return TRUE;
        }
        case TVM_HITTEST:
            return reinterpret_cast<LRESULT>(HandleOf(HitTest(*reinterpret_cast<TVHITTESTINFO*>(lParam))));
        case TVM_ENSUREVISIBLE:
            if (Node* const node = Find(item)) EnsureVisible(*node);
            return 0;
        case TVM_EDITLABELW: {
            Node* const node = Find(item);
            return node ? reinterpret_cast<LRESULT>(BeginEdit(*node)) : 0;
        }
        case TVM_ENDEDITLABELNOW:
            if (!edit) return FALSE;
            EndEdit(wParam != 0);
            return TRUE;
        case TVM_GETIMAGELIST:
            return reinterpret_cast<LRESULT>(wParam == TVSIL_STATE ? stateImages : normalImages);
        case TVM_SETIMAGELIST: {
            HIMAGELIST& list = wParam == TVSIL_STATE ? stateImages : normalImages;
            const HIMAGELIST former = std::exchange(list, reinterpret_cast<HIMAGELIST>(lParam));
            OnLinesChanged();
            return reinterpret_cast<LRESULT>(former);
        }
        case TVM_GETITEMHEIGHT:
            return ItemHeight();
        case TVM_SETITEMHEIGHT: {
            const int former = ItemHeight();
            itemHeight = std::max(static_cast<int>(wParam), 0);
            OnLinesChanged();
            return former;
        }
        case TVM_GETINDENT:
            return Indent();
        case TVM_SETINDENT:
            indent = static_cast<int>(wParam);
            OnLinesChanged();
            return 0;
        default:
            return Default(message, wParam, lParam);
    }
}

void TreeWindow::SetLevel(Node& node, int level) {
    node.level = level;
    for (Node* child = node.first; child; child = child->next) SetLevel(*child, level + 1);
}

void TreeWindow::Unlink(Node& node) {
    (node.previous ? node.previous->next : node.parent->first) = node.next;
    (node.next ? node.next->previous : node.parent->last) = node.previous;
}

TreeWindow::Node* TreeWindow::Insert(const TVINSERTSTRUCTW& record, Node* moved) {
    const bool isTop = !record.hParent || record.hParent == TVI_ROOT;
    Node* const parent = isTop ? &root : Find(record.hParent);
    if (!parent) return nullptr;
    Node* after = record.hInsertAfter == TVI_FIRST ? nullptr : Find(record.hInsertAfter);
    if (!after && record.hInsertAfter != TVI_FIRST) after = parent->last;
    if (after && after->parent != parent) return nullptr;
    if (moved && IsInside(parent, *moved)) return nullptr;
    if (moved && moved == after) return moved;

    Node* const node = moved ? moved : new Node;
    moved ? Unlink(*moved) : static_cast<void>(nodes.insert(node));
    node->parent = parent;
    node->previous = after;
    node->next = after ? after->next : parent->first;
    (node->previous ? node->previous->next : parent->first) = node;
    (node->next ? node->next->previous : parent->last) = node;
    SetLevel(*node, isTop ? 0 : parent->level + 1);
    if (!moved) Write(*node, record.item);
    if (moved || isTop || (parent->line >= 0 && parent->Has(TVIS_EXPANDED))) OnLinesChanged();
    if (moved && caret && IsInside(caret, *moved)) Open(parent);  // the selected item must stay visible
    return node;
}

void TreeWindow::Write(Node& node, const TVITEMW& item) {
    if ((item.mask & TVIF_TEXT) && item.pszText) node.text = item.pszText;
    if (item.mask & TVIF_PARAM) node.data = item.lParam;
    if (item.mask & TVIF_IMAGE) node.image = item.iImage;
    if (item.mask & TVIF_SELECTEDIMAGE) node.selectedImage = item.iSelectedImage;
    if (item.mask & TVIF_STATE) {
        const UINT mask = item.stateMask & ~(TVIS_SELECTED | TVIS_EXPANDED);
        node.state = (node.state & ~mask) | (item.state & mask);
    }
    InvalidateNode(&node);
}

bool TreeWindow::Read(TVITEMW& item) {
    const Node* const node = Find(item.hItem);
    if (!node) return false;
    if ((item.mask & TVIF_TEXT) && item.pszText && item.cchTextMax > 0) {
        const size_t length = std::min(node->text.size(), static_cast<size_t>(item.cchTextMax) - 1);
        node->text.copy(item.pszText, length);
        item.pszText[length] = 0;
    }
    if (item.mask & TVIF_PARAM) item.lParam = node->data;
    if (item.mask & TVIF_IMAGE) item.iImage = node->image;
    if (item.mask & TVIF_SELECTEDIMAGE) item.iSelectedImage = node->selectedImage;
    if (item.mask & TVIF_CHILDREN) item.cChildren = node->first != nullptr;
    // Returns the state also to callers that set stateMask, but not TVIF_STATE.
    if ((item.mask & TVIF_STATE) || item.stateMask)
        item.state = item.stateMask ? node->state & item.stateMask : node->state;
    return true;
}

void TreeWindow::Free(Node* node) {
    while (node->first) Free(node->first);
    Unlink(*node);
    nodes.erase(node);
    if (lastFound == node) lastFound = nullptr;
    if (dropTarget == node) dropTarget = nullptr;
    if (pressed == node) pressed = nullptr;
    delete node;
}

bool TreeWindow::Delete(Node& node) {
    const HWND self = window;
    const HTREEITEM handle = HandleOf(&node);
    if (edit && IsInside(edited, node)) EndEdit(true);
    if (caret && IsInside(caret, node)) {
        Node* const above = node.parent == &root ? nullptr : node.parent;
        Select(node.next ? node.next : node.previous ? node.previous : above, TVC_UNKNOWN);
    }
    if (!IsWindow(self) || !Find(handle)) return true;  // a handler has deleted the item or the tree
    if (caret && IsInside(caret, node)) caret = nullptr;
    Free(&node);
    OnLinesChanged();
    return true;
}

TreeWindow::Node* TreeWindow::GetNext(HTREEITEM item, UINT which) {
    Node* const node = Find(item);
    const auto lineAt = [&](int line) -> Node* {
        const auto& all = Lines();
        return line >= 0 && line < static_cast<int>(all.size()) ? all[static_cast<size_t>(line)] : nullptr;
    };
    switch (which) {
        case TVGN_ROOT:
            return root.first;
        case TVGN_CARET:
            return caret;
        case TVGN_DROPHILITE:
            return dropTarget;
        case TVGN_PRESSED:
            return pressed;
        case TVGN_FIRSTVISIBLE:
            return lineAt(scroll / ItemHeight());
        case TVGN_CHILD:
            return node ? node->first : root.first;
        default:
            break;
    }
    if (!node) return nullptr;
    switch (which) {
        case TVGN_NEXT:
            return node->next;
        case TVGN_PREVIOUS:
            return node->previous;
        case TVGN_PARENT:
            return node->parent == &root ? nullptr : node->parent;
        case TVGN_NEXTVISIBLE:
            return Lines(), node->line < 0 ? nullptr : lineAt(node->line + 1);
        case TVGN_PREVIOUSVISIBLE:
            return Lines(), node->line < 0 ? nullptr : lineAt(node->line - 1);
        default:
            return nullptr;
    }
}

// Selection and expansion

bool TreeWindow::IsInside(const Node* node, const Node& above) {
    while (node && node != &above) node = node->parent;
    return node != nullptr;
}

bool TreeWindow::Select(Node* node, UINT cause) {
    if (node == caret) return true;
    const HWND self = window;
    if (!node) Lines(), lineWithoutCaret = std::max(caret->line, 0);
    Node* const former = std::exchange(caret, node);
    // Without a selected item, the focus ring is around the whole tree.
    if (!former || !node) Invalidate();
    if (former) former->state &= ~TVIS_SELECTED;
    InvalidateNode(former);
    if (node) {
        node->state |= TVIS_SELECTED;
        Open(node->parent);
        if (!IsWindow(self)) return false;
    }
    InvalidateNode(node);
    NotifyAboutItem(TVN_SELCHANGEDW, cause, former, node);
    return true;
}

void TreeWindow::SetDropTarget(Node* node) {
    if (node == dropTarget) return;
    for (Node* const each : {dropTarget, node}) {
        if (!each) continue;
        each->state ^= TVIS_DROPHILITED;
        InvalidateNode(each);
    }
    dropTarget = node;
}

bool TreeWindow::Expand(Node& node, UINT code) {
    const bool isOpen = node.Has(TVIS_EXPANDED);
    if ((code & 3) == TVE_TOGGLE) code = isOpen ? TVE_COLLAPSE : TVE_EXPAND;
    const bool opens = (code & 3) == TVE_EXPAND;
    if (!node.first || opens == isOpen) return false;
    const HWND self = window;
    const HTREEITEM handle = HandleOf(&node);
    const auto isAlive = [&] { return IsWindow(self) && Find(handle); };
    if (NotifyAboutItem(TVN_ITEMEXPANDINGW, opens ? TVE_EXPAND : TVE_COLLAPSE, nullptr, &node) || !isAlive())
        return false;
    node.state ^= TVIS_EXPANDED;
    OnLinesChanged();
    if (!opens && caret && caret != &node && IsInside(caret, node)) Select(&node, TVC_UNKNOWN);
    if (isAlive()) NotifyAboutItem(TVN_ITEMEXPANDEDW, opens ? TVE_EXPAND : TVE_COLLAPSE, nullptr, &node);
    return true;
}

void TreeWindow::Open(Node* node) {
    const HWND self = window;
    for (; node && node != &root; node = node->parent) {
        const HTREEITEM handle = HandleOf(node);
        Expand(*node, TVE_EXPAND);
        if (!IsWindow(self) || !Find(handle)) return;
    }
}

// Lines

void TreeWindow::OnLinesChanged() {
    linesAreOld = true;
    Invalidate();
}

const std::vector<TreeWindow::Node*>& TreeWindow::Lines() {
    if (!std::exchange(linesAreOld, false)) return lines;
    for (Node* const node : lines)
        if (nodes.contains(node)) node->line = -1;
    lines.clear();
    for (Node* node = root.first; node;) {
        node->line = static_cast<int>(lines.size());
        lines.push_back(node);
        if (node->first && node->Has(TVIS_EXPANDED)) {
            node = node->first;
            continue;
        }
        while (node && !node->next) node = node->parent == &root ? nullptr : node->parent;
        if (node) node = node->next;
    }
    UpdateScrollBar();
    PlaceEdit();
    return lines;
}

int TreeWindow::ItemHeight() const {
    if (itemHeight) return itemHeight;
    int width = 0, height = 0;
    ImageList_GetIconSize(normalImages, &width, &height);
    return std::max(height, LineHeight(Font())) + Scaled(4);
}
int TreeWindow::Indent() const { return indent ? indent : Scaled(19); }
int TreeWindow::StateWidth() const {
    int width = 0, height = 0;
    return ImageList_GetIconSize(stateImages, &width, &height) ? width : 0;
}
int TreeWindow::ImageWidth() const {
    int width = 0, height = 0;
    return ImageList_GetIconSize(normalImages, &width, &height) ? width + Scaled(3) : 0;
}

int TreeWindow::TextLeft(const Node& node) const {
    const bool hasRoom = HasStyle(TVS_LINESATROOT) && HasStyle(TVS_HASBUTTONS | TVS_HASLINES);
    return (node.level + hasRoom) * Indent() + StateWidth() + ImageWidth();
}

bool TreeWindow::RowRect(const Node& node, CRect& rect) {
    Lines();
    if (node.line < 0) return false;
    const int height = ItemHeight(), top = node.line * height - scroll;
    rect = {0, top, ClientRect().right, top + height};
    return true;
}

CRect TreeWindow::TextRect(const Node& node) {
    CRect rect;
    if (!RowRect(node, rect)) return {};
    const HFONT measured = node.Has(TVIS_BOLD) ? SchemeFont(window, Glazier::Font_Bold) : Font();
    rect.left = TextLeft(node);
    rect.right = rect.left + TextWidth(measured, node.text) + Scaled(4);
    return rect;
}

TreeWindow::Node* TreeWindow::HitTest(TVHITTESTINFO& info) {
    info.flags = TVHT_NOWHERE;
    info.hItem = nullptr;
    if (!ClientRect().PtInRect(info.pt)) return nullptr;
    const auto& all = Lines();
    const auto line = static_cast<size_t>((info.pt.y + scroll) / ItemHeight());
    if (line >= all.size()) return nullptr;
    Node* const node = all[line];
    info.hItem = HandleOf(node);
    const int textLeft = TextLeft(*node), iconLeft = textLeft - ImageWidth(),
              stateLeft = iconLeft - StateWidth();
    const int x = info.pt.x;
    if (x >= TextRect(*node).right)
        info.flags = TVHT_ONITEMRIGHT;
    else if (x >= textLeft)
        info.flags = TVHT_ONITEMLABEL;
    else if (x >= iconLeft)
        info.flags = TVHT_ONITEMICON;
    else if (x >= stateLeft)
        info.flags = TVHT_ONITEMSTATEICON;
    else if (x >= stateLeft - Indent() && node->first && HasStyle(TVS_HASBUTTONS))
        info.flags = TVHT_ONITEMBUTTON;
    else
        info.flags = TVHT_ONITEMINDENT;
    return node;
}

void TreeWindow::InvalidateNode(const Node* node) {
    if (!node || linesAreOld || node->line < 0) return;
    const CRect client = ClientRect();
    const int top = node->line * lineHeight - scroll;
    // Many items may change at once, so those out of sight are skipped.
    if (top < client.bottom && top + lineHeight > 0) Invalidate({0, top, client.right, top + lineHeight});
}

void TreeWindow::EnsureVisible(Node& node) {
    const HWND self = window;
    Open(node.parent);
    CRect rect;
    if (!IsWindow(self) || !RowRect(node, rect)) return;
    const int height = ClientRect().Height();
    itemToShow = height > 0 ? nullptr : HandleOf(&node);
    if (itemToShow) return;
    if (rect.top < 0 || rect.Height() > height)
        ScrollTo(scroll + rect.top);
    else if (rect.bottom > height)
        ScrollTo(scroll + rect.bottom - height);
}

void TreeWindow::UpdateScrollBar() {
    const int former = std::exchange(lineHeight, ItemHeight());
    if (former) scroll = MulDiv(scroll, lineHeight, former);  // the same item stays at the top
    const int extent = static_cast<int>(lines.size()) * lineHeight, page = ClientRect().Height();
    scroll = std::clamp(scroll, 0, std::max(extent - page, 0));
    const SCROLLINFO info{.fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
                          .nMax = std::max(extent - 1, 0),
                          .nPage = static_cast<UINT>(std::max(page, 1)),
                          .nPos = scroll};
    SetScrollInfo(window, SB_VERT, &info, TRUE);
}

void TreeWindow::ScrollTo(int place) {
    const int last = static_cast<int>(Lines().size()) * ItemHeight() - ClientRect().Height();
    place = std::clamp(place, 0, std::max(last, 0));
    if (std::exchange(scroll, place) == place) return;
    SetScrollPos(window, SB_VERT, scroll, TRUE);
    PlaceEdit();
    Invalidate();
}

void TreeWindow::OnScroll(int code) {
    const int line = ItemHeight(), page = std::max(ClientRect().Height() - line, line);
    ScrollTo(GetScrollTarget(window, SB_VERT, code, scroll, line, page));
}

// Painting

DWORD TreeWindow::CustomDraw(HDC dc, DWORD stage, const CRect& rect, const Node* node) {
    NMTVCUSTOMDRAW record;
    record.nmcd.hdr = {window, static_cast<UINT_PTR>(GetDlgCtrlID(window)), NM_CUSTOMDRAW};
    record.nmcd.dwDrawStage = stage;
    record.nmcd.hdc = dc;
    record.nmcd.rc = rect;
    if (node) {
        record.nmcd.dwItemSpec = reinterpret_cast<DWORD_PTR>(node);
        record.nmcd.lItemlParam = node->data;
        record.iLevel = node->level;
        if (node->Has(TVIS_SELECTED)) record.nmcd.uItemState = CDIS_SELECTED | (IsFocused() ? CDIS_FOCUS : 0);
    }
    return static_cast<DWORD>(SendMessageW(GetParent(window), WM_NOTIFY, record.nmcd.hdr.idFrom,
                                           reinterpret_cast<LPARAM>(&record)));
}

void TreeWindow::Paint(HDC dc) {
    const HWND self = window;
    const CRect client = ClientRect();
    const DWORD response = CustomDraw(dc, CDDS_PREPAINT, client, nullptr);
    if (!IsWindow(self) || (response & CDRF_SKIPDEFAULT)) return;
    Fill(dc, client, IsEnabled() ? FieldColor() : SchemeColorRef(Glazier::Color_Base));
    CRect clip;
    GetClipBox(dc, &clip);
    const int height = ItemHeight();
    const auto all = Lines();  // a copy: handlers may change the lines
    for (auto line = static_cast<size_t>(std::max<int>(clip.top + scroll, 0) / height); line < all.size();
         ++line) {
        CRect rect;
        if (!IsWindow(self)) return;
        if (!nodes.contains(all[line]) || !RowRect(*all[line], rect)) continue;
        if (rect.top >= clip.bottom) break;
        Node& node = *all[line];
        const DWORD itemResponse =
            response & CDRF_NOTIFYITEMDRAW ? CustomDraw(dc, CDDS_ITEMPREPAINT, rect, &node) : 0;
        if (!IsWindow(self) || !nodes.contains(&node)) continue;
        if (!(itemResponse & CDRF_SKIPDEFAULT)) PaintItem(dc, node);
        if ((response | itemResponse) & CDRF_NOTIFYPOSTPAINT) CustomDraw(dc, CDDS_ITEMPOSTPAINT, rect, &node);
    }
    if (IsWindow(self) && !caret) PaintFocusRing(self, dc);
}

void TreeWindow::PaintItem(HDC dc, Node& node) {
    CRect row;
    RowRect(node, row);
    const CRect text = TextRect(node);
    const bool isSelected = node.Has(TVIS_SELECTED) && (IsFocused() || HasStyle(TVS_SHOWSELALWAYS));
    const bool isDropTarget = node.Has(TVIS_DROPHILITED);
    const Glazier::RowColors colors =
        Glazier::GetRowColors((isSelected || isDropTarget ? Glazier::State_Pressed : 0u) |
                              (IsFocused() || isDropTarget ? Glazier::State_Focused : 0u) |
                              (IsEnabled() ? 0u : Glazier::State_Disabled));
    if (colors.ground.alpha) Fill(dc, HasStyle(TVS_FULLROWSELECT) ? row : text, colors.ground.ToColorRef());
    const int iconLeft = text.left - ImageWidth(), stateLeft = iconLeft - StateWidth();
    if (node.first && HasStyle(TVS_HASBUTTONS) && stateLeft >= Indent()) {
        const int side = Scaled(16);
        const CRect button(CPoint(stateLeft - (Indent() + side) / 2, row.top + (row.Height() - side) / 2),
                           CSize(side, side));
        Glazier::WGlazier(Glazier::Metrics(window))
            .DrawTreeExpandCollapse(dc, button,
                                    (node.Has(TVIS_EXPANDED) ? Glazier::State_Dropped : 0u) |
                                        (IsEnabled() ? 0u : Glazier::State_Disabled));
    }
    const auto center = [&](HIMAGELIST list) {
        int width = 0, height = 0;
        ImageList_GetIconSize(list, &width, &height);
        return row.top + (row.Height() - height) / 2;
    };
    if (const int index = static_cast<int>((node.state & TVIS_STATEIMAGEMASK) >> 12); index && stateImages)
        ImageList_Draw(stateImages, index, dc, stateLeft, center(stateImages), ILD_TRANSPARENT);
    if (normalImages)
        ImageList_Draw(normalImages, node.Has(TVIS_SELECTED) ? node.selectedImage : node.image, dc, iconLeft,
                       center(normalImages), ILD_TRANSPARENT);
    CRect place = text;
    place.DeflateRect(Scaled(2), 0, 0, 0);
    PaintText(dc, place, node.text, node.Has(TVIS_BOLD) ? SchemeFont(window, Glazier::Font_Bold) : Font(),
              colors.text.ToColorRef());
}

}  // namespace TmsControls
