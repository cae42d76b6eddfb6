#pragma once

#include <optional>

#include "commandbars/BarData.h"
#include "items/UIItemContainerData.h"
#include "platform/bindery/data-source.h"
#include "platform/mfc/values.h"
#include "platform/windows/desktop.h"

class WCmnUI_BarDataMgr;
namespace Framework {
template <class T>
class IDataBind;
}

// The settings and items of one command bar, read from its "commandBarData" element.
class WCmnUI_ToolBarData : public WCmnUI_UIItemContainerData,
                           public DataSource<WCmnUI_ToolBarData>,
                           public Framework::Internal::IBarData {
public:
    using Str = TmsStringT<wchar_t>;
    using Modes = WCmnUI_UIItemContainerData::Modes;

    // With `nodeIsItems`, `node` is the element that contains the bar's items. Otherwise it is the
    // "commandBarData" element, and `itemsPath` leads from there to the element with the items. If the path
    // is empty, the first element that can contain items is used.
    WCmnUI_ToolBarData(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context,
                       const WXmlCompositeNode& node, const WXPath& itemsPath, bool nodeIsItems);
    WCmnUI_ToolBarData(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context,
                       const WCmnUI_ToolBarData& other);
    ~WCmnUI_ToolBarData() override;

    // Creates the "commandBarData" element of a new bar. False: `commandBars` already has a bar with this
    // GUID.
    static bool CreateBarElement(const WXmlNode& commandBars, const WCmnUI_Guid& guid, int kind,
                                 const Str& caption);

    int Load() override;
    // Deletes this object and the bar's element in the user's document.
    virtual void Delete();
    virtual WCmnUI_UIItemContainerData* AsContainerData() { return this; }
    virtual const CRect& GetRect() { return rect; }
    virtual int GetValue() { return value; }
    virtual Str GetCurrentModeAttribute();
    virtual bool IsReadOnly();
    virtual const Str& GetNewForVersion();
    virtual void SetType(const Str& newType) { type = newType; }
    virtual void SetRect(const CRect& newRect) { rect = newRect; }
    virtual void SetValue(int newValue) { value = newValue; }
    virtual void SetFlyout(bool flyout);
    // Reads the settings again after another data object of this bar has changed them.
    void ReadSettings();
    virtual WCmnUI_BarDataMgr* GetBarDataMgr() { return barDataMgr; }

    // Called by programs that use this library, never by the library itself.
    virtual bool CanFloat();
    virtual bool ForceTooltipsOn();

    // IBarData
    const WCmnUI_Guid& GetGuid() override { return guid; }
    const Str& GetCaption() override;
    const Str& GetType() override { return type; }
    int GetState() override { return state; }
    const DisplayInfo& GetDisplayInfo() override;
    unsigned GetBarImageSize() override { return displayInfo.imageSize; }
    bool IsFlyout() override;
    bool IsEnabled() override;
    bool IsVisible() override;
    bool IsListed() override;
    Str GetFramePanelsGuid() override;
    bool CanHide() override;
    bool HasCaption() override;
    unsigned GetFaceFlags() override { return displayInfo.faceFlags; }
    void SetCaption(const Str& text) override;
    void SetState(int newState) override;
    void SetBarImageSize(unsigned size) override;
    void SetFaceFlags(unsigned flags) override;
    void SetHasCaption(bool has) override;
    void SetCurrentMode(const Str& modeGuid) override { SetCurrentModeGuid(modeGuid); }
    const Str& GetCurrentMode() override { return GetCurrentModeGuid(); }
    bool HasModes() override { return WCmnUI_UIItemContainerData::HasModes(); }
    const Modes& GetModes(bool reload) override { return WCmnUI_UIItemContainerData::GetModes(reload); }
    _ICmnUI_ModeData* GetCurrentModeData() override {
        return WCmnUI_UIItemContainerData::GetCurrentModeData();
    }
    _ICmnUI_ModeData* GetModeData(const Str& mode) override {
        return WCmnUI_UIItemContainerData::GetModeData(mode);
    }
    std::unique_ptr<Framework::Internal::IItemIterator> CreateItemIterator(
        _ICmnUI_ModeData* mode, const WCmnUI_ItemIterator::Filter* filter) override;
    Str GetSynchAttributesWith() override;
    const Str& GetNonLocalizableName() override { return nonLocalizableName; }
    bool CanDockVertically() override;
    bool CanDockHorizontally() override;
    bool CanMove() override;
    void SetEnabled(bool enabled) override;
    void SetCanDockVertically(bool can) override;
    void SetCanDockHorizontally(bool can) override;
    void SetCanHide(bool can) override;
    void SetCanMove(bool can) override;
    AppItemList GetAppItemList() override;

    void FillDataSourceMap();
    std::unique_ptr<Framework::IDataBind<Str>> CreateCaptionBind();  // follows changes of the caption

private:
    bool Flag(const wchar_t* attribute, bool missing = false) const;
    // Returns false if the attribute, such as "noMoving", is set.
    bool Allows(std::optional<bool>& cache, const wchar_t* attribute);
    void Forbid(const wchar_t* attribute, bool forbidden);
    void ReadDisplayInfo();
    void NotifySettingsChanged();

    WCmnUI_Guid guid;
    WXmlCompositeNode barNode;
    WCmnUI_BarDataMgr* barDataMgr;
    Str caption;
    Str nonLocalizableName;
    int state = ApplicationBar;
    Str type = L"container";
    CRect rect;
    int value = 1;
    DisplayInfo displayInfo;
    std::optional<bool> canFloat, canMove, hasCaption;  // nullopt: not read yet
    std::optional<Str> newForVersion;
};
