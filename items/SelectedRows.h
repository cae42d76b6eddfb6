#pragma once

#include <functional>

#include "binding/TamsoBinding.h"
#include "platform/xml.h"

// Rows that the user has selected in a list, and that the data source may have changed, hidden or removed
// since. `selection` is the property with the selected rows.

using HasRow = std::function<bool(const WXmlNode& row)>;  // whether the list contains the row

// Call this function when the data source may have changed `selection` while the user edits `row`. If the
// user has typed a name that is not written yet, selects the row in the source again, because the source
// gives the name to the selected row. Returns false if the source has selected another row instead.
bool KeepEditedRowSelected(ITamsoBinding<WXmlNode>& selection, const WXmlNode& row);
// Call this function before the data source deletes or renames the selected rows, or a menu opens for them.
// Some of these rows may be hidden, for instance by a filter, and would be changed although the user does not
// see them. If so, writes `shown`, the selected rows that the list shows. Returns false if there are none, or
// if the list was destroyed.
bool DeselectHiddenRows(ITamsoBinding<WXmlNode>& selection, const WXmlNode& shown, const HasRow& hasRow);
// The same for grids, whose selected cells are only recorded in `selection`.
bool DeselectHiddenCells(ITamsoBinding<WXmlNode>& selection, const HasRow& hasCell);
// Call this function when the list has new rows. If the source has removed the rows that the user has
// selected, and has selected another one before this was written, the list shows the selection of the source.
void DropRemovedSelection(ITamsoBinding<WXmlNode>& selection, const HasRow& hasRow);
// Call this function when the data source sets `isEditing`, but the list has no selected row. Resets
// `isEditing`, otherwise setting it to 1 again later would change nothing. Keeps it if the source has
// selected a row that the list does not contain yet.
void ResetEditingWithoutRow(ITamsoBinding<int>& isEditing, const WXmlNode& selection);
