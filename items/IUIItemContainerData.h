#pragma once

#include <vector>

#include "items/DockPosition.h"
#include "platform/glazier/metrics.h"
#include "platform/host/unknown.h"

class WContainer;
class _ICmnUI_ModeData;

enum CMNUI_ITEM_FACE : int {
    CMNUI_ITEMFACE_NOTREAD = 0,
    CMNUI_ITEMFACE_NOTSET = 1,
    CMNUI_ITEMFACE_IMAGEONLY = 2,
    CMNUI_ITEMFACE_TEXTONLY = 3,
    CMNUI_ITEMFACE_TEXTBELOWIMAGE = 4,
    CMNUI_ITEMFACE_TEXTRIGHTOFIMAGE = 5,
};
// Converts the values of "@itemFace". An unknown text gives CMNUI_ITEMFACE_NOTSET, an unknown number
// "notRead".
int ItemFaceFromString(const TmsStringT<wchar_t>& text);
const wchar_t* ItemFaceToString(int face);
enum CMNUI_IMAGE_SIZE : int {
    CMNUI_IMAGESIZE_NOTREAD = 0,
    CMNUI_IMAGESIZE_SMALL = 1,
    CMNUI_IMAGESIZE_MEDIUM = 2,
    CMNUI_IMAGESIZE_LARGE = 3,
};

// The values of "@backgroundColour".
enum Background : int {
    Background_NotRead = 0,
    Background_Transparent = 1,
    Background_ToolBar = 2,
    Background_MenuBar = 3,
    Background_DockHost = 4,
    Background_Docker = 5,
    Background_Dialog = 6,
    Background_Page = 7,
    Background_GroupBox = 8,
    Background_List = 9,
    Background_Highlighted = 10,
    Background_Shadowed = 11,
    Background_Tooltip = 12,
    Background_OptionsPage = 13,
};

// The configuration of a container: its element, merged from the application's and the user's document, and
// its modes.
class _ICmnUI_UIItemContainerData : public ICmnUI_Unknown {
public:
    using Modes = std::vector<_ICmnUI_ModeData*>;  // in the order in which they were loaded

    virtual int Load() = 0;
    virtual void SetOwner(void* owner) = 0;
    virtual void* GetOwner() = 0;  // the container window that deletes this data
    virtual const TmsStringT<wchar_t>& GetComponent() = 0;
    virtual bool HasModes() = 0;
    virtual void SetCurrentModeGuid(TmsStringT<wchar_t> guid) = 0;
    virtual _ICmnUI_ModeData* GetCurrentModeData() = 0;
    virtual _ICmnUI_ModeData* GetModeData(const TmsStringT<wchar_t>& guid) = 0;
    virtual const Modes& GetModes(bool loadAll) = 0;
    virtual const TmsStringT<wchar_t>& GetCurrentModeGuid() = 0;
    virtual void SetItemFace(int face) = 0;
    virtual int GetItemFace() = 0;
    virtual void SetImageSize(int size) = 0;
    virtual int GetImageSize() = 0;
    virtual void SetDock(int dock) = 0;
    virtual int GetDock() = 0;
    virtual int GetOrientation() = 0;
    virtual void SetCollapsed(bool collapsed) = 0;
    virtual bool IsCollapsed() = 0;
    virtual void SetAutoHide(bool autoHide) = 0;
    virtual bool IsAutoHide() = 0;
    virtual void LoadFromElement(WContainer& element) = 0;
    virtual void SetHeaderStyle(int style) = 0;
    virtual int GetHeaderStyle() = 0;
    virtual bool GetDisableNoScroll() = 0;
    virtual void SetDisableNoScroll(bool disable) = 0;
    virtual void SetHeaderCaptioned(bool captioned) = 0;  // affects the result of GetMargins
    virtual void GetMargins(CRect& margins, const Glazier::IMetrics& metrics) = 0;
    virtual bool GetInterItemSpacingOff() = 0;
    virtual int GetTextJustification() = 0;
    virtual int GetBackgroundColour() = 0;  // a Background, such as Background_ToolBar
    virtual int GetItemBorder() = 0;
    virtual bool IsVertScrollable() = 0;
    virtual bool IsHorzScrollable() = 0;
    virtual int GetMinItemHeight() = 0;
    virtual int GetMinItemWidth() = 0;
    virtual int GetMaxItemHeight() = 0;
    virtual int GetMaxItemWidth() = 0;
    virtual int FindItem(const TmsStringT<wchar_t>& itemGuid, TmsStringT<wchar_t>& modeGuid) = 0;
    virtual int RemoveComponent(const TmsStringT<wchar_t>& component) = 0;
    virtual bool IsSingleColumnRoot() = 0;
    virtual bool IsCommandArea() = 0;
    virtual bool GetFlyoutFlag() = 0;
    virtual void SetFlyoutFlag(bool flyout) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual bool SyncModes(_ICmnUI_UIItemContainerData* other, unsigned flags) = 0;
    virtual bool IsContentArea() = 0;
};
