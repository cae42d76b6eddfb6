#pragma once

class WXmlNode;

// Two programs have changed a bar since it was as `before`: ours gets what the other one has done to it, item
// by item.
void MergeBars(const WXmlNode& ours, const WXmlNode& before, const WXmlNode& theirs);
