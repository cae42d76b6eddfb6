#pragma once

class WCmnUI_GlobalItemProperties;

// Reads the bound caption and tooltip of an item into its properties. Controls read these texts themselves,
// but only once the item is shown.
void ReadBoundTexts(WCmnUI_GlobalItemProperties& item);
