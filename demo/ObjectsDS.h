#pragma once

#include <vector>

#include "binding/DropData.h"
#include "platform/bindery/data-source.h"
#include "platform/xml.h"

class Drawing;
struct Shape;

// The data source for the panel that lists the shapes of the active drawing, with the foremost shape first.
class ObjectsDS : public DataSource<ObjectsDS> {
public:
    using Str = TmsStringT<wchar_t>;

    ObjectsDS();
    void FillDataSourceMap();
    void OnDrawingChanged();  // called when the shapes, their selection or the active drawing change

private:
    // The values that the list shows for a shape.
    struct Row {
        int id = 0;
        Str name;
        bool isHidden = false;
        bool isMarked = false;  // the shape is one of several selected ones
        WXmlNode element;
    };

    WXmlNode GetItems();
    WXmlNode GetSelection();  // empty unless exactly one shape is selected
    void SetSelection(const WXmlNode& element);
    WXmlNode GetTicked() const { return {}; }  // always empty: the list reads the check marks from Items
    void SetTicked(const WXmlNode& element);
    int IsVisible() const;
    void SetVisible(int isVisible);

    void OnRename() { SetRenaming(1); }
    int IsRenaming() const { return isRenaming; }
    void SetRenaming(int renaming);
    Str GetNewName() const { return {}; }
    void SetNewName(const Str& name);
    void OnDelete();

    void OnDrag();
    Framework::DropDataPtr GetDrop() const { return {}; }
    void OnDragOver(const Framework::DropDataPtr& drop);
    void OnDrop(const Framework::DropDataPtr& drop);

    void UpdateRows();
    void ReplaceRows(size_t front, size_t back, size_t count);
    static bool Write(Row& row, const Shape& shape, bool isMarked);  // false: unchanged
    static Drawing* GetDrawing();                                    // null: no drawing is active
    static int FindShape(const WXmlNode& element);                   // index in the drawing; -1: not found

    WXmlDoc list;
    WXmlNode items;  // a new node whenever the rows have changed
    std::vector<Row> rows;
    bool areRowsOld = true;
    int isRenaming = 0;
};
