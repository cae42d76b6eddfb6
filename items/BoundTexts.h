#pragma once

class WCmnUI_GlobalItemProperties;

// Reads the bound caption and tooltip of an item into its properties. Controls do this themselves; this is
// for items that have not been shown yet.
void ReadBoundTexts(WCmnUI_GlobalItemProperties& item);
