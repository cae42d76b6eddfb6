#pragma once

#include "items/DockPosition.h"
#include "platform/host/unknown.h"
#include "platform/ole/values.h"
#include "platform/xml.h"

class ICmnUI_FrameWrkMgr;
class IVisual;
class WCmnUI_GlobalItemProperties;
class _ICmnUI_UIItem;
class _ICmnUI_UIItemContainer;
namespace Framework {
class IWindowMover;
}
namespace Framework::Internal {
class IItemProperties;
}

// Passed to every item that a bundle creates.
class CMNUI_ITEM_INIT_INFO {
public:
    unsigned flags = 0;
    CMNUI_DOCK_POSITION dock{CMNUI_DOCK_TOP};
};

// One placement of an item in a container. Functions that return an int return 0 if they fail. Only the two
// getters of properties throw.
class _ICmnUI_ItemBundle : public ICmnUI_Unknown {
public:
    virtual int Load(CMNUI_ITEM_INIT_INFO* info) = 0;
    virtual int ShowItem(Framework::IWindowMover* mover) = 0;
    virtual int HideItem(Framework::IWindowMover* mover) = 0;
    virtual int CreateItem(_ICmnUI_UIItemContainer* container) = 0;
    virtual int DestroyItems(bool detach) = 0;
    virtual int SetContainer(_ICmnUI_UIItemContainer* container) = 0;
    virtual _ICmnUI_UIItem* GetItem(int horizontal, bool create) = 0;
    virtual ICmnUI_FrameWrkMgr* GetFrameWrkMgr() = 0;
    virtual _ICmnUI_UIItemContainer* GetContainer() = 0;
    virtual bool IsApplicable() = 0;
    virtual WCmnUI_GlobalItemProperties& GetPrimaryItemProperties() = 0;
    virtual Framework::Internal::IItemProperties& GetItemProperties() = 0;
    virtual int OnOrientationChanged(unsigned dockFlags, bool recreate) = 0;
    virtual bool IsTemporary() = 0;  // true: the bundle has no element in a document
    virtual IVisual* GetVisual() = 0;
    virtual int IsLoaded() = 0;
    virtual WXmlNode GetNode() = 0;
    virtual void GetCaption(TmsStringT<wchar_t>& caption) = 0;
    virtual void SetCaption(TmsStringT<wchar_t> caption) = 0;
    virtual void GetValue(VARIANT* value) = 0;
    virtual void SetValue(const VARIANT* value) = 0;
};
