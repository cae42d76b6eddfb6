/*
 * Holds what a container needs to know about its look, layout and items, apart from the window
 * that shows it, so that a window can be given other data while it exists. The object owns its
 * modes but not itself: the owner pointer only records which window has to delete it. Some
 * settings are cached from the XML on first use, while others are plain members that stay at their
 * initial values until LoadFromElement or a setter changes them.
 */
#pragma once

#include <unordered_map>

#include "items/Guid.h"
#include "items/IUIItemContainerData.h"
#include "platform/xml.h"

class ICmnUI_FrameWrkMgr;
class IDataContext;

// The mode pointers that the functions return belong to this object. They are valid until Load,
// RemoveComponent or the destructor deletes the modes.
class WCmnUI_UIItemContainerData : public _ICmnUI_UIItemContainerData {
public:
    WCmnUI_UIItemContainerData(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                               const WXmlCompositeNode& node);
    WCmnUI_UIItemContainerData(const WCmnUI_UIItemContainerData& other, ICmnUI_FrameWrkMgr* frameworkManager,
                               IDataContext* dataContext);
    ~WCmnUI_UIItemContainerData() override;

    int Load() override;
    // The pointer is only stored and compared, never used to reach the owner. The window passes
    // itself converted to _ICmnUI_UIItemContainer*, and must compare with the same conversion,
    // because a pointer to another base class may have a different address.
    void SetOwner(void* newOwner) override { owner = newOwner; }
    void* GetOwner() override { return owner; }
    const TmsStringT<wchar_t>& GetComponent() override;
    bool HasModes() override;
    // Only records the guid: it neither loads the mode nor tells the window. To switch what is
    // shown, call SetCurrentMode of the window.
    void SetCurrentModeGuid(TmsStringT<wchar_t> guid) override { currentModeGuid = guid; }
    // Loads the mode if necessary, so it can be slow at first, and null if the mode cannot be
    // loaded.
    _ICmnUI_ModeData* GetCurrentModeData() override { return GetModeData(currentModeGuid); }
    _ICmnUI_ModeData* GetModeData(const TmsStringT<wchar_t>& guid) override;
    const Modes& GetModes(bool loadAll) override;
    const TmsStringT<wchar_t>& GetCurrentModeGuid() override { return currentModeGuid; }
    void SetItemFace(int face) override;
    int GetItemFace() override;
    void SetImageSize(int size) override;
    int GetImageSize() override;
    void SetDock(int dock) override;
    int GetDock() override;
    int GetOrientation() override;
    // Kept in memory only; nothing is written to the XML, in contrast to SetDock.
    void SetCollapsed(bool isCollapsed) override { collapsed = isCollapsed; }
    bool IsCollapsed() override { return collapsed; }
    void SetAutoHide(bool hides) override { autoHide = hides; }
    bool IsAutoHide() override { return autoHide; }
    void LoadFromElement(WContainer& element) override;
    void SetHeaderStyle(int style) override { headerStyle = style; }
    int GetHeaderStyle() override { return headerStyle; }
    bool GetDisableNoScroll() override { return disableNoScroll; }
    void SetDisableNoScroll(bool disable) override { disableNoScroll = disable; }
    // Decides whether GetMargins adds room for a header at the top.
    void SetHeaderCaptioned(bool captioned) override { hasCaption = captioned; }
    void GetMargins(CRect& out, const Glazier::IMetrics& metrics) override;
    bool GetInterItemSpacingOff() override { return interItemSpacingOff; }
    int GetTextJustification() override { return textJustification; }
    int GetBackgroundColour() override { return backgroundColour; }
    int GetItemBorder() override { return itemBorder; }
    bool IsVertScrollable() override { return vertScrollable; }
    bool IsHorzScrollable() override { return horzScrollable; }
    int GetMinItemHeight() override { return minItemHeight; }
    int GetMinItemWidth() override { return minItemWidth; }
    int GetMaxItemHeight() override { return maxItemHeight; }
    int GetMaxItemWidth() override { return maxItemWidth; }
    int FindItem(const TmsStringT<wchar_t>& itemGuid, TmsStringT<wchar_t>& modeGuid) override;
    int RemoveComponent(const TmsStringT<wchar_t>& component) override;
    bool SyncModes(_ICmnUI_UIItemContainerData* other, unsigned flags) override;
    bool IsSingleColumnRoot() override { return singleColumnRoot; }
    bool IsCommandArea() override { return commandArea; }
    bool IsContentArea() override { return contentArea; }
    bool GetFlyoutFlag() override { return flyout; }
    void SetFlyoutFlag(bool isFlyout) override { flyout = isFlyout; }

    const WXmlCompositeNode& GetContainerNode() const { return node; }
    ICmnUI_FrameWrkMgr* GetFrameworkManager() const { return frameworkManager; }
    IDataContext* GetContainerDataContext() const { return dataContext; }

protected:
    // Dock and orientation keep their cached values.
    void ResetAppearance() { itemFace = imageSize = 0; }  // 0: read again when needed

    WXmlCompositeNode node;

private:
    _ICmnUI_ModeData* EnterMode(const WXmlNode& modeNode, const TmsStringT<wchar_t>& guid);
    void DeleteModes();

    ICmnUI_FrameWrkMgr* frameworkManager;
    IDataContext* dataContext;
    void* owner = nullptr;
    // Empty means not read yet. For an element without this attribute, each call of GetComponent
    // therefore looks it up again.
    TmsStringT<wchar_t> component;
    // In each of the next four members, 0 means that the value has yet to be read from the container's XML
    // element.
    int itemFace = 0;
    int imageSize = 0;
    int dock = 0;
    int orientation = 0;
    bool collapsed = false;
    bool autoHide = false;
    bool disableNoScroll = false;
    bool hasCaption = false;
    CRect margins;  // in pixels at 96 dpi
    bool interItemSpacingOff = false;
    // The container window acts on 2 (left), 3 (centered) and 4 (right); other values leave the
    // alignment of the item's appearance as it is.
    int textJustification = 1;
    int minItemWidth = 0;
    int minItemHeight = 0;
    int maxItemWidth = 0;
    int maxItemHeight = 0;
    int headerStyle = 1;
    int backgroundColour = Background_Dialog;
    int itemBorder = 1;
    bool vertScrollable = false;
    bool horzScrollable = false;
    TmsStringT<wchar_t> currentModeGuid;
    // In the order in which they were loaded, which depends on what was asked for first.
    Modes modes;              // owned
    bool hasOneList = false;  // the items are not divided into modes; set by GetModes(true)
    // Points to objects in `modes` without owning them, so each removal must change both. The
    // undivided list is entered under the empty guid.
    std::unordered_map<WCmnUI_Guid, _ICmnUI_ModeData*> modesByGuid;
    bool commandArea = false;
    bool contentArea = false;
    bool singleColumnRoot = false;
    bool flyout = false;
};
