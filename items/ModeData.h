#pragma once

#include <list>
#include <vector>

#include "items/IModeData.h"

class ICmnUI_FrameWrkMgr;

namespace Framework::common_types {
template <class T, class Arg>
using CList = std::list<T>;
}

class WCmnUI_ModeData : public _ICmnUI_ModeData {
public:
    using Bundles = Framework::common_types::CList<_ICmnUI_ItemBundle*, _ICmnUI_ItemBundle* const&>;
    using Iterators = std::vector<WCmnUI_ItemIterator*>;  // a vector, since they are few and short-lived

    WCmnUI_ModeData(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext, const WXmlNode& node,
                    const TmsStringT<wchar_t>& guid);
    ~WCmnUI_ModeData() override;

    int Load() override;
    const TmsStringT<wchar_t>& GetGuid() override { return guid; }
    const TmsStringT<wchar_t>& GetComponent() override;
    const TmsStringT<wchar_t>& GetCaption() override;
    int GetFloatWidth() override;
    unsigned GetCount() override { return static_cast<unsigned>(bundles.size()); }
    bool GetLeftBinding() override;
    bool GetRightBinding() override;
    bool GetTopBinding() override;
    bool GetBottomBinding() override;
    void SetFloatWidth(int width) override;
    int InsertBundle(_ICmnUI_ItemBundle* bundle, unsigned index) override;
    int InsertItemNode(const WXmlNode& node, unsigned index) override;
    int InsertItem(const TmsStringT<wchar_t>& guid, unsigned index, bool excluded) override;
    int InsertTemporaryItem(const TmsStringT<wchar_t>& guid, IDataContext* dataContext,
                            unsigned index) override;
    int RemoveItem(const TmsStringT<wchar_t>& guid) override;
    int RemoveBundle(_ICmnUI_ItemBundle* bundle) override;
    int RemoveAt(unsigned index, bool destroy) override;
    int RemoveComponentItems(const TmsStringT<wchar_t>& component) override;
    int RemoveAll() override;
    int ReplaceItems(const std::vector<WXmlNode>& items) override;
    bool GetBundleAt(unsigned index, _ICmnUI_ItemBundle** bundle) override;
    int IndexOfGuid(const TmsStringT<wchar_t>& guid) override;
    int IndexOfBundle(_ICmnUI_ItemBundle* bundle) override;
    bool SyncWith(_ICmnUI_ModeData*) override { return false; }
    void Reorder(const std::vector<_ICmnUI_ItemBundle*>& order) override;
    void SortByCaption() override;
    void AddIterator(WCmnUI_ItemIterator* iterator) override;
    void RemoveIterator(WCmnUI_ItemIterator* iterator) override;

    const WXmlNode& GetNode() const { return node; }

private:
    friend class WCmnUI_ItemIterator;

    int AddBundleFor(const WXmlNode& item, unsigned index);
    int GraftItem(const WXmlNode& item, unsigned index);
    Bundles::iterator PositionOf(unsigned index);  // fast at both ends; end() for indexes past the last one
    // Removes a bundle from the list, but does not delete the bundle. Iterators that point to this bundle
    // move on to the next one.
    void Unlink(Bundles::iterator position);

    ICmnUI_FrameWrkMgr* frameworkManager;
    IDataContext* dataContext;
    WXmlNode node;  // the element in the document to which changes are written
    TmsStringT<wchar_t> guid;
    TmsStringT<wchar_t> component;
    TmsStringT<wchar_t> caption;
    Bundles bundles;      // owned
    Iterators iterators;  // the iterators that currently walk this mode
};
