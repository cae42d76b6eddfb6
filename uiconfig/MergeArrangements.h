#pragma once

class WXmlDoc;

// Merges the window layout in `theirs`, which another program has saved meanwhile, into the document that the
// handle `ours` refers to. The layout consists of sizes, visibility, and the places of panels and bars. What
// both programs have changed stays as in `ours`. `base` is the document as this program has last read or
// saved it.
void MergeArrangements(const WXmlDoc& ours, const WXmlDoc& base, const WXmlDoc& theirs);
