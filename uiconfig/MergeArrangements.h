#pragma once

class WXmlDoc;

// Merges the window layout that another program has saved meanwhile into `ours`: sizes, visibility, and the
// places of panels and bars. What both programs have changed stays as in `ours`. `base` is the document as
// this program has last read or saved it.
void MergeArrangements(const WXmlDoc& ours, const WXmlDoc& base, const WXmlDoc& theirs);
