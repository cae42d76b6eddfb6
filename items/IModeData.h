#pragma once

#include <vector>

#include "platform/host/unknown.h"
#include "platform/xml.h"

class IDataContext;
class WCmnUI_ItemIterator;
class _ICmnUI_ItemBundle;

// One mode of a container: a list of items. The insert functions return the index used, or -1 if they fail.
class _ICmnUI_ModeData : public ICmnUI_Unknown {
public:
    virtual int Load() = 0;
    virtual const TmsStringT<wchar_t>& GetGuid() = 0;
    virtual const TmsStringT<wchar_t>& GetComponent() = 0;
    virtual const TmsStringT<wchar_t>& GetCaption() = 0;
    virtual int GetFloatWidth() = 0;
    virtual unsigned GetCount() = 0;
    virtual void SetFloatWidth(int width) = 0;
    virtual int InsertBundle(_ICmnUI_ItemBundle* bundle, unsigned index) = 0;
    virtual int InsertItemNode(const WXmlNode& node, unsigned index) = 0;
    virtual int InsertItem(const TmsStringT<wchar_t>& guid, unsigned index, bool excluded) = 0;
    virtual int InsertTemporaryItem(const TmsStringT<wchar_t>& guid, IDataContext* dataContext,
                                    unsigned index) = 0;
    virtual int RemoveItem(const TmsStringT<wchar_t>& guid) = 0;
    virtual int RemoveBundle(_ICmnUI_ItemBundle* bundle) = 0;
    virtual int RemoveAt(unsigned index, bool destroy) = 0;
    virtual int RemoveComponentItems(const TmsStringT<wchar_t>& component) = 0;
    virtual int RemoveAll() = 0;
    virtual bool GetBundleAt(unsigned index, _ICmnUI_ItemBundle** bundle) = 0;
    virtual int IndexOfGuid(const TmsStringT<wchar_t>& guid) = 0;
    virtual int IndexOfBundle(_ICmnUI_ItemBundle* bundle) = 0;
    virtual bool SyncWith(_ICmnUI_ModeData* other) = 0;
    virtual void Reorder(const std::vector<_ICmnUI_ItemBundle*>& bundles) = 0;
    virtual void SortByCaption() = 0;
    virtual void AddIterator(WCmnUI_ItemIterator* iterator) = 0;
    virtual void RemoveIterator(WCmnUI_ItemIterator* iterator) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual bool GetLeftBinding() = 0;
    virtual bool GetRightBinding() = 0;
    virtual bool GetTopBinding() = 0;
    virtual bool GetBottomBinding() = 0;
    virtual int ReplaceItems(const std::vector<WXmlNode>& items) = 0;
};
