#pragma once

class WXmlDoc;

// Gives our document what another program has changed in the user's arrangement of windows since both knew
// the same one: sizes, what is hidden, and where panels and bars are, unless they were moved here.
void MergeArrangements(const WXmlDoc& ours, const WXmlDoc& known, const WXmlDoc& theirs);
