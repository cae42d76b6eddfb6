#pragma once

#include <memory>

#include "items/IItemBundle.h"

class IDataContext;

// Owns the item at one place in a container, and the button that may replace it in vertical containers.
class WCmnUIItemBundle : public _ICmnUI_ItemBundle {
public:
    WCmnUIItemBundle(const WXmlNode& node, IDataContext* dataContext, ICmnUI_FrameWrkMgr* frameworkManager);
    ~WCmnUIItemBundle() override;

    int Load(CMNUI_ITEM_INIT_INFO* info) override;
    int ShowItem(Framework::IWindowMover* mover) override;
    int HideItem(Framework::IWindowMover* mover) override;
    int CreateItem(_ICmnUI_UIItemContainer* container) override;
    int DestroyItems(bool detach) override;
    int SetContainer(_ICmnUI_UIItemContainer* container) override;
    _ICmnUI_UIItem* GetItem(int horizontal, bool create) override;
    ICmnUI_FrameWrkMgr* GetFrameWrkMgr() override { return frameworkManager; }
    _ICmnUI_UIItemContainer* GetContainer() override { return container; }
    bool IsApplicable() override;
    WCmnUI_GlobalItemProperties& GetPrimaryItemProperties() override;
    Framework::Internal::IItemProperties& GetItemProperties() override;
    int OnOrientationChanged(unsigned dockFlags, bool recreate) override;
    bool IsTemporary() override { return false; }
    IVisual* GetVisual() override { return nullptr; }
    int IsLoaded() override { return loaded; }
    // True if the bundle is in a container, but not loaded yet. GetItem creates no item then.
    bool IsLoadPending() const { return container && !loaded; }
    WXmlNode GetNode() override { return node; }
    void GetCaption(TmsStringT<wchar_t>& text) override { text = caption; }
    void SetCaption(TmsStringT<wchar_t> text) override { caption = text; }
    void GetValue(VARIANT* out) override;
    void SetValue(const VARIANT* in) override;

protected:
    virtual int PlaceItem(_ICmnUI_UIItem*& item);

private:
    bool CreateVariant(int horizontal);
    const TmsStringT<wchar_t>& GetGuidRef();
    const TmsStringT<wchar_t>& GetBuddyGuid();
    _ICmnUI_UIItem*& Slot(int horizontal) { return horizontal ? primaryItem : buddyItem; }
    void DeleteItem(_ICmnUI_UIItem*& item);

    int horizontal = 1;
    WXmlNode node;
    IDataContext* dataContext;
    // Null: the item cannot be shown, or IsApplicable has not been called yet.
    WCmnUI_GlobalItemProperties* primaryProperties = nullptr;
    TmsStringT<wchar_t> guidRef;
    TmsStringT<wchar_t> buddyGuid;
    int loaded = 0;
    int placed = 0;
    ICmnUI_FrameWrkMgr* frameworkManager;
    _ICmnUI_UIItemContainer* container = nullptr;
    CMNUI_ITEM_INIT_INFO initInfo;
    _ICmnUI_UIItem* primaryItem = nullptr;  // owned
    _ICmnUI_UIItem* buddyItem = nullptr;    // owned
    bool guidRefEmpty = false;
    bool buddyEmpty = false;
    bool applicabilityKnown = false;
    TmsStringT<wchar_t> caption;
    VARIANT value;
};
