#include "commandbars/KeyIterator.h"

#include "commandbars/KeySequence.h"
#include "commandbars/KeyTable.h"
#include "platform/resources.h"

WCmnUI_KeyIterator::WCmnUI_KeyIterator(_ICmnUI_KeyTable* table)
    : table(dynamic_cast<WCmnUI_KeyTable*>(table)) {}

bool WCmnUI_KeyIterator::ResetForId(const Str& id, int ofItems) {
    return Select(WCmnUI_KeyTable::PathOfId(id, ofItems), ofItems);
}

bool WCmnUI_KeyIterator::ResetAll(int ofItems) { return Select(L"keySequence", ofItems); }

bool WCmnUI_KeyIterator::Select(const WXPath& path, int newByItemRef) {
    if (!table) return false;
    byItemRef = newByItemRef;
    sequences = table->FindSequences(path);
    position = 0;
    return sequences.Count() > 0;
}

int WCmnUI_KeyIterator::NextWithId(Framework::Internal::IKeySequence& keys, Str& id, Str* caption) {
    if (position >= sequences.Count()) return 0;
    const WXmlNode& sequence = sequences[position++];
    keys.Load(sequence);
    id = sequence.Attribute(WCmnUI_KeyTable::IdAttribute(byItemRef)).GetString();
    if (caption)
        *caption = Framework::Resources::GetCaption(sequence.Attribute(L"@captionRef").GetString(id));
    return 1;
}

bool WCmnUI_KeyIterator::Next(Framework::Internal::IKeySequence& keys) {
    if (position >= sequences.Count()) return false;
    keys.Load(sequences[position++]);
    return true;
}
