#pragma once

#include <set>

#include "binding/List.h"
#include "buttons/IdentifierButton.h"
#include "demo/Documents.h"
#include "platform/bindery/data-source.h"
#include "platform/elements.h"
#include "platform/glazier/images.h"
#include "platform/xml.h"
#include "xplatform/lists/ListDataControl.h"

// The data source of `demo/controls`, the gallery of all controls. Controls of the same kind share their
// values.
class ControlsDS : public DataSource<ControlsDS> {
public:
    using Str = TmsStringT<wchar_t>;

    void FillDataSourceMap();

private:
    using Row = unsigned long long;

    void OnStartUp();
    void OnReset() { Set<&ControlsDS::isChecked>(0); }
    void SetRow(const WXmlNode& chosen);
    Str GetPaint() const { return paint; }
    // For the list with editable cells: reading, changing and sorting its rows
    Str GetName() const { return FindEditedRow().Attribute(L"@text").GetString(); }
    Str GetCode() const { return FindEditedRow().Attribute(L"@code").GetString(); }
    void SetName(Str text) { SetCell(L"@text", text); }
    void SetCode(Str text) { SetCell(L"@code", text); }
    WXmlNode FindEditedRow() const;
    void SetCell(const wchar_t* attribute, const Str& text);
    void SetSortColumn(int column);
    void SetSortAscending(int isAscending);
    void SortRows();
    void SetWheelDrag(const TmsUtils::Any& newDrag);
    Str GetBranchName() const { return {}; }
    void SetBranchName(Str name);
    TmsUtils::Any GetRowCount() { return TmsUtils::MakeDelegate<&ControlsDS::CountRows>(this); }
    TmsUtils::Any GetRowDelegate() { return TmsUtils::MakeDelegate<&ControlsDS::GetRow>(this); }
    Row CountRows() { return 40; }
    TmsUtils::Any GetNoRowCount() { return TmsUtils::MakeDelegate<&ControlsDS::CountNoRows>(this); }
    Row CountNoRows() { return 0; }
    WXmlNode GetRow(Row row);
    TmsUtils::Any GetRowEvent() { return TmsUtils::MakeDelegate<&ControlsDS::OnRowEvent>(this); }
    void OnRowEvent(Row row, Framework::ListData::Event event, Framework::ListData::Item part);

    // Buttons of the type idButton find their icon through this property: they write their identifier, then
    // read the icon for this identifier.
    TmsUtils::Any GetIcon() { return icon; }
    void SetIcon(const TmsUtils::Any& request);
    // Returns a delegate that creates a control which is not part of the framework.
    TmsUtils::Any GetForeignControl();
    Framework::PEHandle MakeForeignControl(Framework::PEHandle& parent);

    template <auto field>
    static inline const wchar_t* nameOf = nullptr;
    template <auto field>
    auto Get() {
        return this->*field;
    }
    template <auto field>
    void Set(const std::remove_cvref_t<decltype(std::declval<ControlsDS&>().*field)>& newValue) {
        this->*field = newValue;
        UpdateListeners(nameOf<field>);
    }
    // Makes the member `field` a property that documents can read and write.
    template <auto field>
    void Publish(const wchar_t* name) {
        nameOf<field> = name;
        RegisterReadWriteProperty<&ControlsDS::Get<field>, &ControlsDS::Set<field>>(name);
    }

    Framework::ImageList images{new Framework::ImageListBase};
    WXmlNode rows, columns, tree, swatches, wheelMarkers, entries;
    WCmnUI_List words, cells;
    TmsUtils::Any markers;
    WXmlNode editedRows, editedRow, editors;
    int sortColumn = -1, sortAscending = 1;  // -1: not sorted
    // The values of the controls. Names with "chosen" are for examples in which something is selected from
    // the start, names with "no" for empty examples.
    WXmlNode selection, row, branch, swatch, wheelMarker, contentSelection;
    WXmlNode chosen, chosenSwatch, contentChosen, noRows;
    WCmnUI_List selectedCells, chosenCells, noCells;
    WCmnUI_ListItem word, cell, noCell;
    TmsUtils::Any date, selectedMarkers, chosenMarkers, noMarkers, wheelDrag, icon = ID_CString();
    double value = 40, height = 25, fraction = 0.4;
    int anchor = 4;
    int isChecked = 0;
    std::set<Row> hiddenRows;
    Str page = L"buttons";  // the page that is shown
    Str text = L"Text", noText;
    Str paint;                       // name of the color in `row`, such as "red"
    Str rowCommand;                  // a command to the list with virtual rows, such as "invalidate"
    std::shared_ptr<void> focusing;  // the task that sets the focus; only runs while this pointer exists
};
