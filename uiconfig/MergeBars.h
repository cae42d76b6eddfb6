#pragma once

class WXmlNode;

// Merges a bar that two programs have changed since the version `before`: applies the changes in `theirs` to
// `ours`, item by item.
void MergeBars(const WXmlNode& ours, const WXmlNode& before, const WXmlNode& theirs);
