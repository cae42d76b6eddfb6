// Painting, the row under the pointer, and pictures, which may arrive late.
#include <algorithm>

#include "controls/ListBox.h"
#include "core/LogicalDrawingMgr.h"
#include "items/ItemState.h"
#include "items/UIItemContainer.h"
#include "platform/comctl/looks.h"
#include "platform/glazier/services.h"
#include "platform/windows/desktop.h"

using Framework::DCXCDC;
using Framework::IImage;
using Glazier::SchemeColorAt;

namespace {

constexpr int shownBySeveralRows = -1;
constexpr int cellAtLeft = 4, cellAtRight = 8, cellCentered = 48, cellInOneLine = 3;
constexpr Glazier::Font pictureRowFont = 9;

}  // namespace

bool WListBox::HasCompositeRows() const { return navigableList && navigableList->IsComposite(); }

void WListBox::OnPaint() {
    if (!std::exchange(isPainted, true))
        if (const int row = FirstSelectedRow(); row >= 0) EnsureVisible(row, FALSE);
    savedScroll = {};
    AskList(LVM_GETTOPINDEX);  // lays the rows out, which may invalidate more of the window
    CPaintDC dc(this);
    const CRect dirty = dc.m_ps.rcPaint;
    if (dirty.IsRectEmpty()) return;

    // No double buffering: the windows of a frame are shown together when all of them have been painted.
    const DCXCDC target(&dc);
    WGlazier glazier(GetLayoutMetrics());
    glazier.FillSolidRect(target, dirty,
                          SchemeColorAt(IsWindowEnabled() ? Glazier::Color_Field : Glazier::Color_Base));
    if (!RowCount()) {
        CRect client;
        GetClientRect(&client);
        Glazier::ItemPaintState cue(Glazier::Schemes().Style(Glazier::Style_EmptyListText));
        cue.text = cueText;
        cue.textFormat = 4;
        if (!cue.text.IsEmpty()) glazier.DrawButton(target, client, cue);
    } else if (HasCompositeRows()) {
        PaintCompositeRows(target, dirty);
    } else {
        PaintGroupHeaders(target, dirty);
        PaintRows(target, dirty);
    }
    if (mode->isDropList || mode->isStatic || !TmsControls::ShowsFocus(m_hWnd)) return;
    // Paints the focus ring around the focused row or, if there is none, around the whole list.
    CRect ring;
    if (!RowRect(NextRow(-1, LVNI_FOCUSED), ring)) return TmsControls::PaintFocusRing(m_hWnd, dc);
    ring.DeflateRect(extraWidth / 2, 0);
    TmsControls::PaintFocusRing(m_hWnd, dc, ring);
}

void WListBox::OnCueTextChanged() {
    if (HasWindow() && !RowCount()) Invalidate();
}

// Returns the rows that intersect `area`, and perhaps some beside it. Searches each group separately, because
// the rows of a collapsed group have no rectangle.
std::vector<int> WListBox::RowsIn(const CRect& area) const {
    std::vector<int> result;
    const bool isSideways = mode->view == LVS_LIST;
    const auto add = [&](int count, auto rowAt) {
        const auto find = [&](auto isBefore) {
            int first = 0, last = count;
            while (first < last) {
                const int middle = first + (last - first) / 2;
                CRect rect;
                if (RowRect(rowAt(middle), rect) && isBefore(rect))
                    first = middle + 1;
                else
                    last = middle;
            }
            return first;
        };
        const int begin = find([&](const CRect& rect) {
            return isSideways ? rect.right <= area.left : rect.bottom <= area.top;
        });
        const int end = find(
            [&](const CRect& rect) { return isSideways ? rect.left < area.right : rect.top < area.bottom; });
        for (int i = begin; i < end; ++i) result.push_back(rowAt(i));
    };
    if (groups.empty()) return add(RowCount(), [](int i) { return i; }), result;
    for (size_t i = 0; i < groups.size(); ++i) {
        RECT rect{.top = LVGGR_GROUP};
        if (!AskList(LVM_GETGROUPRECT, i, reinterpret_cast<LPARAM>(&rect)) || rect.bottom <= area.top ||
            rect.top >= area.bottom || AskList(LVM_GETGROUPSTATE, i, LVGS_COLLAPSED))
            continue;
        const std::vector<int>& rowsOfGroup = groups[i].rows;
        add(static_cast<int>(rowsOfGroup.size()),
            [&](int at) { return rowsOfGroup[static_cast<size_t>(at)]; });
    }
    return result;
}

void WListBox::PaintRows(const DCXCDC& dc, const CRect& dirty) {
    const int focused = NextRow(-1, LVNI_FOCUSED);
    bool paintsFocused = false;
    for (const int row : RowsIn(dirty))
        if (row == focused)
            paintsFocused = true;
        else
            PaintRow(dc, row);
    if (paintsFocused) PaintRow(dc, focused);  // last, so that no neighbor covers a part of it
}

// Paints rows that are made of parts. Deletes the parts of rows that are no longer visible, unless they are
// still in use.
void WListBox::PaintCompositeRows(const DCXCDC& dc, const CRect& dirty) {
    CRect client;
    GetClientRect(&client);
    const std::vector<int> shown = RowsIn(client);
    std::unordered_set<Row> visibleEntries;
    const int count = RowCount();
    Row index = shown.empty() ? kNoRow : ShownRowToIndex(static_cast<Row>(shown.front()));
    for (const int row : shown) {
        if (row != shown.front()) index = index == kNoRow ? kNoRow : NextShownIndex(index);
        if (index == kNoRow) continue;  // the source gave no index for this row: it stays empty
        visibleEntries.insert(index);
        CRect rect;
        if (!RowRect(row, rect) || CRect(rect & dirty).IsRectEmpty()) continue;
        RecordPaintedRow(index);
        navigableList->EnsureEntry(index, *this);
        if (WNavigableListEntryBase* const entry = navigableList->GetEntry(index))
            entry->PaintEntry(dc, GetLayoutMetrics(), rect, GetLook(row, WXmlNode()).state, row == count - 1);
    }
    for (const Row former : std::exchange(shownEntries, visibleEntries))
        if (!visibleEntries.contains(former)) navigableList->HideEntry(former);
}

void WListBox::PaintGroupHeaders(const DCXCDC& dc, const CRect& dirty) {
    WGlazier glazier(GetLayoutMetrics());
    for (size_t i = 0; i < groups.size(); ++i) {
        RECT rect{.top = LVGGR_HEADER};
        if (!AskList(LVM_GETGROUPRECT, i, reinterpret_cast<LPARAM>(&rect)) ||
            CRect(CRect(rect) & dirty).IsRectEmpty())
            continue;
        const auto number = static_cast<int>(i);
        const Glazier::WHotTrackedLikeThing* const thing = groupThings.Find(number);
        Glazier::ItemPaintState headerPart(Glazier::Schemes().Style(Glazier::Style_GroupHeader));
        Glazier::ItemPaintState buttonPart(Glazier::Schemes().Style(Glazier::Style_GroupCollapseButton));
        headerPart.text = GetItemNodeText(groups[i].node);
        if ((lastHit.flags & LVHT_EX_GROUP_HEADER) && lastHit.iGroup == number)
            headerPart.state = Glazier::State_Hot;
        if (thing && thing->ThingIsHot()) buttonPart.state = Glazier::State_Hot;
        if (!IsWindowEnabled()) headerPart.state = buttonPart.state = Glazier::State_Disabled;
        glazier.DrawListGroupHeader(dc, rect, headerPart, buttonPart, collapsibleGroups != 0,
                                    AskList(LVM_GETGROUPSTATE, i, LVGS_COLLAPSED) != 0);
    }
}

// Rows

bool WListBox::HasFocusedLook(int row, const WXmlNode& node) {
    if (HasFocus() || (mode->isDropList && LeavesFocusInField())) return true;
    if (!navigableList) return noFocusSelection != 0;
    if (HasFocusedSibling()) return false;
    if (noFocusSelection) return true;
    if (!node.IsValid() || node.Attribute(L"@flyoutBarRef").GetString().IsEmpty()) return false;
    const WNavigableListEntryBase* const entry = navigableList->GetEntry(static_cast<Row>(row));
    return entry && entry->IsBusy();  // for instance, the flyout of the row is open
}

WListBox::RowLook WListBox::GetLook(int row, const WXmlNode& node) {
    const unsigned rowState = RowState(row);
    const bool isMenu = mode->isDropList || mode->isOwnerDrawn;
    const bool isChosen = rowState & LVIS_SELECTED;
    const bool isEnabled = IsWindowEnabled();
    const bool hasFocusedLook = isChosen && isEnabled && HasFocusedLook(row, node);
    const bool isSelected = isChosen && !mode->isLinkList && !mode->isStatic && !mode->hasCustomCells &&
                            (hasFocusedLook || (GetStyle() & LVS_SHOWSELALWAYS));
    const bool isUnderPointer = !mode->isStatic && !isHotLookSuppressed &&
                                (!mode->isDropList || mode->hasCustomCells) && AskList(LVM_GETHOTITEM) == row;
    const bool isHot = isEnabled && (isUnderPointer || (isMenu && isSelected && useHotSelectedItem));
    const bool isDisabled = !isEnabled || (node.IsValid() && node.Attribute(L"@greyed").GetBool());

    RowLook look;
    if (isSelected) look.state |= Glazier::State_Pressed | (hasFocusedLook ? Glazier::State_Focused : 0u);
    if (isHot) look.state |= Glazier::State_Hot;
    if (isDisabled) look.state |= Glazier::State_Disabled;
    look.effect = isDisabled ? IImage::Icon | IImage::Disabled
                  : !isSelected
                      ? IImage::Icon
                      : IImage::Icon | (hasFocusedLook ? IImage::Selected : IImage::SelectedInactive);
    if (isHot) look.effect = look.effect | IImage::Hot;
    return look;
}

void WListBox::PaintRow(const DCXCDC& dc, int row) {
    CRect bounds;
    if (!RowRect(row, bounds)) return;
    WGlazier glazier(GetLayoutMetrics());
    if (UsesVirtualRows()) RecordPaintedRow(static_cast<Row>(row));
    const WXmlNode node = NodeOf(row);
    if (IsSeparator(node)) {
        const Glazier::ItemPaintState line(Glazier::Schemes().Style(Glazier::Style_RowSeparator));
        return glazier.DrawListGroupHeader(dc, bounds, line, Glazier::ItemPaintState(), false, false);
    }
    const RowLook look = GetLook(row, node);
    const CRect box = GetCheckBox(bounds);
    bounds.DeflateRect(extraWidth / 2, 0);
    if (look.state & ~Glazier::State_Disabled && !mode->isLinkList)
        glazier.DrawButton(dc,
                           WGlazier::Button{.colors = Glazier::Schemes().Style(Glazier::Style_ListRow).colors,
                                            .rect = bounds,
                                            .state = look.state & ~Glazier::State_Disabled,
                                            .row = true});
    PaintRowContent(dc, row, node, bounds, look);
    if (showCheckBoxes)
        glazier.DrawCheckbox(dc, box, look.state & Glazier::State_Disabled,
                             (RowState(row) & LVIS_STATEIMAGEMASK) != 0x1000, false);
}

void WListBox::PaintRowContent(const DCXCDC& dc, int row, const WXmlNode& node, const CRect& bounds,
                               const RowLook& look) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const CPoint shift(metrics.ScaleH(std::max<int>(itemsTopLeftPadding->cx, 0)),
                       metrics.ScaleV(std::max<int>(itemsTopLeftPadding->cy, 0)));
    if (IsReport() && !mode->isOwnerDrawn) return PaintReportRow(dc, row, node, look);

    CRect picture, label;
    if (mode->hasCustomCells) return PaintPicture(dc, row, bounds + shift, look);
    RowRect(row, picture, LVIR_ICON);
    RowRect(row, label, LVIR_LABEL);
    // Rows without a positive "iconSize", and grid cells with "fitCaptionMaxWidth", have no room for both a
    // picture and a text. There, the picture replaces the text.
    const bool showsPictureOrLabel = IsReport() ? iconSize <= 0 : fitCaptionMaxWidth >= 0;
    if (showsPictureOrLabel && IsReport()) {
        picture = bounds;
        picture.left += CheckWidth(bounds);
    } else if (showsPictureOrLabel) {
        label = bounds;
    }
    PaintPicture(dc, row, picture + shift, look);
    if (IsReport()) label.DeflateRect(metrics.ScaleH(4), 0);
    const bool showsLabel = !(GetExtendedStyle() & LVS_EX_HIDELABELS) && !UsesVirtualRows();
    if (showsLabel && !(showsPictureOrLabel && GetRowImage(row)))
        PaintLabel(dc, GetItemNodeText(node), label + shift, look, IsReport() ? cellAtLeft : cellCentered);
    if (mode->isOwnerDrawn && !node.Attribute(L"@flyoutBarRef").GetString().IsEmpty()) {
        CRect arrow = bounds;
        arrow.left = std::max(arrow.right - arrow.Height(), arrow.left);
        WGlazier(metrics).DrawButtonArrow(
            dc, WGlazier::Button{.colors = Glazier::Schemes().Style(Glazier::Style_ListRow).colors,
                                 .rect = arrow,
                                 .state = look.state,
                                 .row = true,
                                 .arrowAside = true});
    }
}

void WListBox::PaintReportRow(const DCXCDC& dc, int row, const WXmlNode& node, const RowLook& look) {
    const int columns = static_cast<int>(columnAttributes.size());
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const CPoint shift(metrics.ScaleH(std::max<int>(itemsTopLeftPadding->cx, 0)),
                       metrics.ScaleV(std::max<int>(itemsTopLeftPadding->cy, 0)));
    CRect rect, label;
    const bool hasPicture = iconSize && CellRect(row, 0, LVIR_ICON, rect);
    // A picture that does not fit into its column is left out. Otherwise it would be under the text of the
    // next column.
    if (hasPicture && CellRect(row, 0, LVIR_LABEL, label) && rect.right <= label.right)
        PaintPicture(dc, row, rect + shift, look);
    if (UsesVirtualRows()) return;
    for (int column = 0; column < columns; ++column) {
        const Str& attribute = columnAttributes[static_cast<size_t>(column)];
        const Str text = attribute == L"@text" ? GetItemNodeText(node)
                         : attribute.IsEmpty() ? Str()
                                               : node.Attribute(attribute.c_str()).GetString();
        if (text.IsEmpty() || !CellRect(row, column, LVIR_LABEL, rect)) continue;
        int alignment = cellAtLeft;
        bool isPath = false;
        if (static_cast<size_t>(column) < headerNodes.Count()) {
            const WXmlNode& headerNode = headerNodes[static_cast<size_t>(column)];
            const Str wanted = headerNode.Attribute(L"@alignment").GetString();
            alignment = wanted == L"right" ? cellAtRight : wanted == L"center" ? cellCentered : cellAtLeft;
            isPath = headerNode.Attribute(L"@displayStyle").GetString() == L"pathEllipsis";
        }
        rect.DeflateRect(metrics.ScaleH(4), 0);
        PaintLabel(dc, text, rect + shift, look, alignment, isPath);
    }
}

void WListBox::PaintLabel(const DCXCDC& dc, const Str& text, const CRect& rect, const RowLook& look,
                          int alignment, bool isPath) {
    if (text.IsEmpty() || rect.IsRectEmpty()) return;
    WGlazier glazier(GetLayoutMetrics());
    const bool isHot = look.state & Glazier::State_Hot, isDisabled = look.state & Glazier::State_Disabled;
    if (mode->isLinkList && isHot)
        return glazier.DrawLinkText(dc, rect, text, true, false, isDisabled, alignment == cellCentered, false,
                                    alignment == cellCentered);
    const Glazier::StyleRecord& style = Glazier::Schemes().Style(Glazier::Style_ListRow);
    const auto state = Glazier::ColorsState(look.state, false, true);
    if (isPath) {
        Glazier::ItemPaintState item(Glazier::Schemes().Style(Glazier::Style_CellLabel));
        Glazier::StyleRecord label = *item.style;
        label.colors.Get(Glazier::ButtonColors::Rest, Glazier::ButtonColors::Text) =
            style.colors.Get(state, Glazier::ButtonColors::Text);
        item.style = &label;
        item.text = text;
        item.alignment = alignment;
        item.pathEllipsis = true;
        return glazier.DrawButton(dc, rect, item);
    }
    glazier.DrawUIText(dc, text, rect, mode->isOwnerDrawn ? pictureRowFont : Glazier::Font_Default,
                       style.colors.Get(state, Glazier::ButtonColors::Text), alignment, cellInOneLine);
}

void WListBox::RepaintRow(int row) {
    CRect rect;
    if (row >= 0 && HasWindow() && RowRect(row, rect)) InvalidateRect(&rect, FALSE);
}

// Pictures

void WListBox::PaintPicture(const DCXCDC& dc, int row, const CRect& rect, const RowLook& look) {
    if (rect.IsRectEmpty()) return;
    const TmsUtils::comlike_ptr<IImage> image = GetRowImage(row);
    if (image)
        image->Draw(dc, rect, GetLayoutMetrics(), mode->hasCustomCells ? IImage::Natural : IImage::Fit,
                    look.effect);
}

// A row can name its picture in several attributes. Returns the first of these pictures that the image list
// contains. If a picture is loaded later, the rows that show it are painted again.
TmsUtils::comlike_ptr<IImage> WListBox::GetRowImage(int row) {
    if (!watchedImages) return {};
    const WXmlNode node = NodeOf(row);
    const auto find = [&](const Str& key) -> TmsUtils::comlike_ptr<IImage> {
        if (key.IsEmpty()) return {};
        {
            const std::scoped_lock lock(imageLock);
            const auto [entry, isNew] = imageRows.try_emplace(key, row);
            if (!isNew && entry->second != row) entry->second = shownBySeveralRows;
        }
        const auto image = watchedImages->GetItem(key);
        if (image && !image->HasPicture()) image->Load(key, 0);
        return image;
    };
    const auto findAt = [&](const wchar_t* attribute) { return find(node.Attribute(attribute).GetString()); };
    if (UsesVirtualRows()) return node.IsValid() ? findAt(L"@icon") : find(IndexToKey(static_cast<Row>(row)));
    if (mode->hasCustomCells)
        if (const auto image = findAt(L"@guid")) return image;
    if (!mode->isOwnerDrawn && iconSize > 16)
        if (const auto image = findAt(L"@thumbnail")) return image;
    const auto image = findAt(L"@icon");
    if (const Str name = image ? Str() : node.Attribute(L"@icon").GetString(); !name.IsEmpty())
        LogFault(L"there is no picture \"" + name + L"\" for \"icon\" of a row");
    return image;
}

void WListBox::UpdateAvailableForImageList() {
    Framework::ImageList images = GetImageList();
    if (!images) images = WCmnUI_ItemAppearanceState(*this).imageList;
    ICmnUI_FrameWrkMgr* const manager = GetFrameWorkMgr();
    if (!images && manager && manager->GetDrawingMgr()) images = manager->GetDrawingMgr()->imageList;
    // Even an empty image list finds the icons of `Resources`, by names that begin with "guid://".
    if (!images) images = Framework::ImageList(new Framework::ImageListBase);
    watchedImages.Watch(images);
    if (HasWindow()) Invalidate();
}

void WListBox::OnImageUpdated(const Str& key) {
    const std::scoped_lock lock(imageLock);
    const auto found = imageRows.find(key);
    if (found == imageRows.end() || !m_hWnd) return;
    const bool isSeveral = found->second == shownBySeveralRows;
    PostMessage(LVM_REDRAWITEMS, isSeveral ? 0 : static_cast<WPARAM>(found->second),
                isSeveral ? INT_MAX : found->second);
}

// The row under the pointer

void WListBox::HighlightRowAt(CPoint point) {
    const int row = RowAt(point);
    const int former = static_cast<int>(AskList(LVM_SETHOTITEM, static_cast<WPARAM>(row)));
    if (std::exchange(isHotLookSuppressed, false) || former != row) {
        RepaintRow(former);
        RepaintRow(row);
    }
    SetHotRow(row);
}

void WListBox::SetHotRow(int row) {
    RestartHotTimer();
    if (row != lastPaintedHotRow) {
        if (mode->isDropList) {
            DetectTextFieldFocus();
            constexpr unsigned chosen = LVIS_SELECTED | LVIS_FOCUSED;
            const Alive alive(this);
            if (row >= 0 && (RowState(row) & chosen) != chosen && !IsSeparatorRow(row)) {
                SetRowState(row, chosen, chosen);
                if (alive) isSelectedByHover = true;
            }
            if (alive && row >= 0 && !HasFocus() && !LeavesFocusInField()) SetFocus();
            if (!alive) return;
        } else if (mode->isOwnerDrawn) {
            RepaintRow(std::exchange(lastPaintedHotRow, row));
            RepaintRow(row);
        }
    }
    if (mode->isOwnerDrawn && row >= 0 && navigableList)
        if (WNavigableListEntryBase* const entry = EntryOf(row))
            entry->OnItemPianoModeMouseEnter(0, lastPoint);
}

void WListBox::SuppressHotLook() {
    isHotLookSuppressed = true;
    if (HasWindow()) RepaintRow(static_cast<int>(AskList(LVM_GETHOTITEM)));
}

void WListBox::OnMouseMove(UINT flags, CPoint point) {
    CPoint screenPoint = point;
    ClientToScreen(&screenPoint);
    if (std::exchange(lastScreenPoint, screenPoint) == screenPoint && mode->isDropList) return;
    const Alive alive(this);
    CListCtrl::OnMouseMove(flags, point);
    if (!alive || !m_hWnd || std::exchange(lastPoint, point) == point) return;
    if (!std::exchange(isTrackingLeave, true)) {
        TRACKMOUSEEVENT request{.dwFlags = TME_LEAVE, .hwndTrack = m_hWnd};
        TrackMouseEvent(&request);
    }
    if (showCheckBoxes || mode->isOwnerDrawn) HighlightRowAt(point);
    if (!alive || !m_hWnd) return;
    if (collapsibleGroups) {
        LVHITTESTINFO hit{.pt = point};
        OnHitTest(static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(&hit));
        const auto headerOf = [](const LVHITTESTINFO& info) {
            return info.flags & LVHT_EX_GROUP_HEADER ? info.iGroup : -1;
        };
        for (const int group : {headerOf(lastHit), headerOf(hit)}) {
            RECT rect{.top = LVGGR_HEADER};
            if (headerOf(lastHit) != headerOf(hit) && group >= 0 &&
                AskList(LVM_GETGROUPRECT, static_cast<WPARAM>(group), reinterpret_cast<LPARAM>(&rect)))
                InvalidateRect(&rect, FALSE);
        }
        lastHit = hit;
    }
    ShowRowToolTip(point);
}

void WListBox::OnMouseLeave() {
    const Alive alive(this);
    CListCtrl::OnMouseLeave();
    if (!alive || !m_hWnd) return;
    isTrackingLeave = false;
    SuppressHotLook();
    RepaintRow(lastPaintedHotRow);
    if (lastHit.flags & LVHT_EX_GROUP_HEADER) Invalidate(FALSE);
    lastWrittenHotRow = lastPaintedHotRow = -1;
    lastHit = LVHITTESTINFO();
    lastPoint = {-1, -1};
    hotTimer.Stop();
}

LRESULT WListBox::OnHotTrack(NMLISTVIEW* track) {
    const int row = track->iItem;
    const bool isChosen = IsRow(row) && (RowState(row) & (LVIS_SELECTED | LVIS_FOCUSED));
    if (!std::exchange(isHotLookSuppressed, false) && isChosen) return 0;
    SetHotRow(row);
    return 0;
}

LRESULT WListBox::OnEndScroll(NMLVSCROLL*) {
    if (!isRebuilding) MoveEditor();
    // In a drop list, a row that scrolls under the resting pointer must not be selected.
    if (isRebuilding || mode->isDropList || IsDown(VK_LBUTTON)) return 0;
    CPoint point;
    if (!isHotLookSuppressed && UICUR_GetCursorPos(point)) {
        ScreenToClient(&point);
        HighlightRowAt(point);
    }
    return 0;
}

void WListBox::RestartHotTimer() {
    hotTimer.Start(static_cast<unsigned>(std::max<int>(hotTrackInterval, 0)));
}

void WListBox::OnHotTimer() {
    hotTimer.Stop();
    if (!HasWindow()) return;
    const int row = static_cast<int>(AskList(LVM_GETHOTITEM));
    if (row >= 0 && std::exchange(lastWrittenHotRow, row) != row)
        hotTrackItem.WriteState(CopyRowNode(NodeOf(row), static_cast<Row>(row)));
}

int WListBox::OnItemSetCursor() {
    if (!HasWindow() || !mode->isLinkList || UsesVirtualRows()) return 0;
    const int row = static_cast<int>(AskList(LVM_GETHOTITEM));
    if (row < 0 || IsSeparatorRow(row)) return 0;
    Framework::SetCursor(IDC_HAND, m_hWnd);
    return 1;
}
