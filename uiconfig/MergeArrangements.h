#pragma once

class WXmlDoc;

// Merges changes of the window layout that another program has saved meanwhile into our document: sizes,
// visibility, and the places of panels and bars, unless they were moved here. `base` is the last version
// that both had.
void MergeArrangements(const WXmlDoc& ours, const WXmlDoc& base, const WXmlDoc& theirs);
