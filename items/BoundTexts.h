#pragma once

class WCmnUI_GlobalItemProperties;

// Controls hand their bound captions and tooltips to their items. This does it for an item that nobody has
// seen yet.
void ReadBoundTexts(WCmnUI_GlobalItemProperties& item);
