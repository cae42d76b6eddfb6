#pragma once

class WXmlDoc;

// Merges changes of the window layout that another program has saved meanwhile into our document: sizes,
// visibility, and the places of panels and bars, unless they were moved here. `known` is the last version
// that both had.
void MergeArrangements(const WXmlDoc& ours, const WXmlDoc& known, const WXmlDoc& theirs);
