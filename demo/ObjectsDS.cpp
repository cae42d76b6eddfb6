/*
 * Presents the shapes of the active drawing as XML rows, and turns actions in the list into calls
 * on that drawing. A change marks the rows as old and notifies the listeners; the next read of
 * Items or Selection updates the rows and their elements. Shapes are stored from back to front but
 * listed from front to back, so row i shows the shape at size - 1 - i. Elements lead back to
 * shapes through the id in @guid.
 */
#include "demo/ObjectsDS.h"

#include <algorithm>
#include <span>

#include "demo/Document.h"
#include "demo/Documents.h"
#include "platform/bindery/provider.h"
#include "platform/ole/memory.h"

static DataSourceFactory<ObjectsDS> objectsDSFactory(L"frame");

namespace {

TmsClip::FormatDescriptor draggedShape{L"Demo Shape"};

}  // namespace

ObjectsDS::ObjectsDS() {
    list.LoadFromString(L"<objects><items><container/></items></objects>");
    items = list.GetRootNode().GetNode(L"items");
}

void ObjectsDS::FillDataSourceMap() {
    RegisterXmlNodeProperty<&ObjectsDS::GetItems>(L"Items");
    RegisterXmlNodeProperty<&ObjectsDS::GetSelection, &ObjectsDS::SetSelection>(L"Selection");
    RegisterXmlNodeProperty<&ObjectsDS::GetTicked, &ObjectsDS::SetTicked>(L"Ticked");
    RegisterIntProperty<&ObjectsDS::IsVisible, &ObjectsDS::SetVisible>(L"Visible");
    RegisterIntProperty<&ObjectsDS::IsRenaming, &ObjectsDS::SetRenaming>(L"Renaming");
    RegisterStringProperty<&ObjectsDS::GetNewName, &ObjectsDS::SetNewName>(L"NewName");
    RegisterMethod<&ObjectsDS::OnRename>(L"OnRename");
    RegisterMethod<&ObjectsDS::OnDelete>(L"OnDelete");
    RegisterMethod<&ObjectsDS::OnDrag>(L"OnDrag");
    // DragOver and Drop are properties so that writing to them runs a handler; reading them gives
    // an empty pointer.
    RegisterReadWriteProperty<&ObjectsDS::GetDrop, &ObjectsDS::OnDragOver>(L"DragOver");
    RegisterReadWriteProperty<&ObjectsDS::GetDrop, &ObjectsDS::OnDrop>(L"Drop");
}

Drawing* ObjectsDS::GetDrawing() {
    Document* const document = Documents::Get().GetActive();
    return document ? &document->GetDrawing() : nullptr;
}

// Searches by id, not by row position, so an element of an outdated row still leads to its own
// shape, or to -1 if that shape is gone.
int ObjectsDS::FindShape(const WXmlNode& element) {
    const Drawing* const drawing = GetDrawing();
    if (!drawing || !element.IsValid()) return -1;
    const auto& shapes = drawing->GetShapes();
    const int id = element.Attribute(L"@guid").GetInt();
    const auto found = std::ranges::find(shapes, id, &Shape::id);
    return found == shapes.end() ? -1 : static_cast<int>(found - shapes.begin());
}

// The list

// Marks the rows as outdated. They are updated when the list reads them.
void ObjectsDS::OnDrawingChanged() {
    // Set before the notification, since a listener may read Items during that call.
    areRowsOld = true;
    UpdateListeners(L"Items,Selection,Visible");
}

WXmlNode ObjectsDS::GetItems() {
    UpdateRows();
    return items;
}

void ObjectsDS::UpdateRows() {
    if (!std::exchange(areRowsOld, false)) return;
    const Drawing* const drawing = GetDrawing();
    const auto shapes = drawing ? std::span(drawing->GetShapes()) : std::span<const Shape>();
    const auto shapeAt = [&](size_t row) -> const Shape& { return shapes[shapes.size() - 1 - row]; };
    // Example: the shapes 1, 2, 3 are listed as 3, 2, 1, and shape 4 is added in front. Then front
    // is 0 and back is 3, so one row is inserted and the others keep their elements. The limit
    // keeps a row from being counted at both ends.
    const size_t most = std::min(rows.size(), shapes.size());
    size_t front = 0, back = 0;  // number of rows at each end that need not be replaced
    while (front < most && rows[front].id == shapeAt(front).id) ++front;
    while (front + back < most && rows[rows.size() - 1 - back].id == shapes[back].id) ++back;
    bool hasChanged = front + back < std::max(rows.size(), shapes.size());
    if (hasChanged) ReplaceRows(front, back, shapes.size() - front - back);

    // Without a drawing, ReplaceRows has removed the rows by now, so the loop does not run and the
    // null pointer is not used.
    for (size_t i = 0; i < rows.size(); ++i) {
        const std::vector<size_t>& selection = drawing->GetSelection();
        // The binary search relies on the selection being sorted by index.
        const bool isMarked =
            selection.size() > 1 && std::ranges::binary_search(selection, rows.size() - 1 - i);
        hasChanged |= Write(rows[i], shapeAt(i), isMarked);
    }
    if (!hasChanged) return;
    // A new items node tells readers that the content differs. The container moves to it before
    // the former node is pruned, because the elements in rows live in that container.
    const WXmlNode former = std::exchange(items, list.GetRootNode().CreateChild(L"items"));
    items.Graft(former.GetNode(L"container"));
    former.Prune();
}

void ObjectsDS::ReplaceRows(size_t front, size_t back, size_t count) {
    const auto first = rows.begin() + static_cast<ptrdiff_t>(front),
               last = rows.end() - static_cast<ptrdiff_t>(back);
    // Fetched before rows is changed, which invalidates the iterators. If back is 0, no row
    // follows and the new elements go to the end.
    const WXmlNode container = items.GetNode(L"container"), next = back ? last->element : WXmlNode();
    std::for_each(first, last, [](const Row& row) { row.element.Prune(); });
    std::vector<Row> added(count);
    for (Row& row : added) row.element = container.Graft(list.CreateNode(L"itemData"), next);
    rows.insert(rows.erase(first, last), added.begin(), added.end());
}

bool ObjectsDS::Write(Row& row, const Shape& shape, bool isMarked) {
    // A new row has isHidden = false, so a visible shape would seem unchanged; isNew makes sure
    // that @check is written the first time.
    const bool isNew = row.id != shape.id, isTickOld = isNew || row.isHidden != shape.isHidden;
    if (!isTickOld && row.name == shape.name && row.isMarked == isMarked) return false;
    if (isNew) row.element.Attribute(L"@guid").SetInt(shape.id);
    if (row.name != shape.name) row.element.Attribute(L"@text").SetString(shape.name);
    if (isTickOld) row.element.Attribute(L"@check").SetBool(!shape.isHidden);
    if (row.isMarked != isMarked) row.element.Attribute(L"@bold").SetBool(isMarked);
    row = {shape.id, shape.name, shape.isHidden, isMarked, row.element};
    return true;
}

// Actions in the list

WXmlNode ObjectsDS::GetSelection() {
    // The index below is valid only if rows and shapes match in number and order.
    UpdateRows();
    const Drawing* const drawing = GetDrawing();
    if (!drawing || drawing->GetSelection().size() != 1) return {};
    return rows[rows.size() - 1 - drawing->GetSelection().front()].element;
}
void ObjectsDS::SetSelection(const WXmlNode& element) {
    // An index of 0 or more implies an active drawing, so GetDrawing is not null here.
    if (const int shape = FindShape(element); shape >= 0) GetDrawing()->Select({static_cast<size_t>(shape)});
}

void ObjectsDS::SetTicked(const WXmlNode& element) {
    if (const int shape = FindShape(element); shape >= 0)
        GetDrawing()->SetHidden({static_cast<size_t>(shape)}, !element.Attribute(L"@check").GetBool());
}

int ObjectsDS::IsVisible() const {
    const Drawing* const drawing = GetDrawing();
    return drawing && drawing->IsSelectionVisible();
}
void ObjectsDS::SetVisible(int isVisible) {
    if (Drawing* const drawing = GetDrawing()) drawing->SetHidden(drawing->GetSelection(), !isVisible);
}

void ObjectsDS::SetRenaming(int renaming) {
    isRenaming = renaming;
    UpdateListeners(L"Renaming");
}
void ObjectsDS::SetNewName(const Str& name) {
    Drawing* const drawing = GetDrawing();
    if (drawing && drawing->GetSelection().size() == 1)
        drawing->Rename(drawing->GetSelection().front(), name);
}

void ObjectsDS::OnDelete() {
    if (Drawing* const drawing = GetDrawing()) drawing->DeleteSelection();
}

// Drags the selected shape. Returns when the drag has ended.
void ObjectsDS::OnDrag() {
    auto* const data = new COleDataSource;
    // One byte is enough: the drop handlers check only that the format is present, and take the
    // shape from the selection.
    data->CacheGlobalData(draggedShape.Number(), GlobalAlloc(GMEM_MOVEABLE, 1));
    data->DoDragDrop(DROPEFFECT_MOVE);
    data->Release();
}
void ObjectsDS::OnDragOver(const Framework::DropDataPtr& drop) {
    drop->effect = drop->data.Has(draggedShape) ? DROPEFFECT_MOVE : DROPEFFECT_NONE;
}
// Moves the dragged shape to the row on which it is dropped, or to the end of the list if it is dropped below
// the last row.
void ObjectsDS::OnDrop(const Framework::DropDataPtr& drop) {
    // Sets the effect again, so that foreign data gives DROPEFFECT_NONE, which is 0, and ends the
    // drop below.
    OnDragOver(drop);
    Drawing* const drawing = GetDrawing();
    if (!drop->effect || !drawing || drawing->GetSelection().size() != 1) return;
    // No target gives -1, which becomes 0: the rearmost shape, shown in the last row.
    const size_t from = drawing->GetSelection().front(),
                 to = static_cast<size_t>(std::max(FindShape(drop->target), 0));
    // Dragging shape 1 onto shape 3 passes 4, a position beyond the target; dragging 3 onto 1
    // passes 1.
    drawing->Reorder({from}, to > from ? to + 1 : to);
}
