#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "commandbars/BarDataCollection.h"
#include "platform/host/unknown.h"
#include "platform/mfc/values.h"
#include "platform/utils/delegate.h"

struct AFX_CMDHANDLERINFO;
class ICmnUI_FrameWrkMgr;
class IPopupDialogOwner;
class WCmnUI_ToolBarData;
class WCommandHandlingEmulator;
class WXPath;
class _ICmnUI_GlobalItemPropMgr;
class _ICmnUI_ItemBundle;

// Remembers the mode and data context of a bar while it is reloaded.
class BarReloadState {
public:
    TmsStringT<wchar_t> guid;
    TmsStringT<wchar_t> mode;
    IDataContext* context = nullptr;
};

// How a bar is shown as a flyout.
struct FlyoutBarOptions {
    static constexpr unsigned ByKey = 0, ByMouse = 0x1, FromItem = 0x2, AtPointer = 0x4;

    bool isMenu = true;  // shows even a toolbar as a menu
    unsigned opening = ByKey;
    CRect rect{};  // only for programs, which read it with WCmnUI_ToolBarData::GetRect
    bool isFromHorizontalBar = true;
    bool hidesDisabledItems = false;
};

// The registry of command bars. Owns the data of bars, separately for each data context, and lists the
// windows that show bars.
class WCmnUI_BarDataMgr : public ICmnUI_Unknown, public Framework::Internal::IBarDataCollection {
public:
    using Str = TmsStringT<wchar_t>;
    using IBarInstance = Framework::Internal::IBarInstance;
    using Instances = std::set<IBarInstance*>;

    explicit WCmnUI_BarDataMgr(ICmnUI_FrameWrkMgr* frameworkManager);
    ~WCmnUI_BarDataMgr() override;
    WCmnUI_BarDataMgr(const WCmnUI_BarDataMgr&) = delete;
    WCmnUI_BarDataMgr& operator=(const WCmnUI_BarDataMgr&) = delete;

    // Shows a bar as a flyout and returns the GUID of the flyout's dialog. Empty: there is no such bar, or it
    // did not open.
    virtual Str PrepareFlyoutBar(const WCmnUI_Guid& bar, IDataContext* context, IPopupDialogOwner* owner,
                                 const FlyoutBarOptions& options);
    // Returns the flyout bars of all items in the bar's current mode, and in turn the flyout bars of their
    // items.
    virtual std::vector<Str> GetFlyoutBarGuids(const WCmnUI_Guid& bar);
    virtual ICmnUI_FrameWrkMgr* GetFrameWrkMgr() { return frameworkManager; }
    // The set changes when a bar opens or closes. Iterate over a copy if a call in the loop may cause that.
    virtual const Instances& GetBarInstances(const WCmnUI_Guid& bar);
    std::vector<WCmnUI_Guid> GetShownBars() const;
    virtual Str SynthesizeFlyoutBar(IPopupDialogOwner* owner, WCmnUI_ToolBarData* bar, unsigned opening);
    virtual HMENU BuildNativeMenu(const WCmnUI_Guid& bar, bool popup);

    // IBarDataCollection
    std::vector<Str> GetAllBarGuids() override;
    std::vector<Str> GetSynchronizedBarGuids(const WCmnUI_Guid& bar) override;
    bool LoadAllBars() override;
    Str GetNewBarName() override;
    bool DeleteBar(const WCmnUI_Guid& bar) override;
    bool ResetBar(const WCmnUI_Guid& bar, bool withFlyoutBars) override;
    bool CreateBar(const WCmnUI_Guid& bar, IDataContext* context, int kind, const Str& name,
                   const WXmlNode& existingNode) override;
    Framework::Internal::IBarData* GetBarData(const WCmnUI_Guid& bar) override;
    Framework::Internal::IBarData* GetBarDataByName(const Str& name) override;
    IBarInstance* FindBarInstance(const WCmnUI_Guid& bar, IBarInstance* instance) override;
    size_t GetBarInstanceCount(const WCmnUI_Guid& bar) override { return GetBarInstances(bar).size(); }
    Str GetBarCurrentMode(const WCmnUI_Guid& bar) override;
    void RemoveBarItem(const WCmnUI_Guid& bar, const Str& mode, unsigned index, bool rebuild) override;
    void RebuildBarInstances(const WCmnUI_Guid& bar) override;
    void InvalidateBarLayouts(const WCmnUI_Guid& bar) override;
    bool MoveFloatingBar(const WCmnUI_Guid& bar, POINT point) override;
    std::vector<Framework::Internal::IBarData*> GetBarInstanceData(const WCmnUI_Guid& bar) override;
    bool IsBarVisible(const WCmnUI_Guid& bar) override;
    void SetBarItemFace(const WCmnUI_Guid& bar, unsigned faceFlags) override;
    void SetBarImageSize(const WCmnUI_Guid& bar, unsigned size) override;
    void SetBarCaptionVisible(const WCmnUI_Guid& bar, bool visible) override;
    void SetBarMode(const WCmnUI_Guid& bar, const Str& mode) override;

    // Returns the data of a bar, and loads this data on first use. Returns null if the bar is not defined, is
    // a leftover (see IsLeftoverBar) or cannot be loaded.
    WCmnUI_ToolBarData* FindBarData(const WCmnUI_Guid& bar, IDataContext* context);
    WCmnUI_ToolBarData* FindAppBarData(const WCmnUI_Guid& bar);  // like FindBarData, in the program's context
    WCmnUI_ToolBarData* FindBarDataByName(const Str& name);
    bool RemoveBarData(WCmnUI_ToolBarData* bar, bool prune);
    void DeleteAll();
    void OnDataContextEnding(IDataContext* context);  // deletes the data of the context's bars
    // Deletes the data of closed bars that `select` chooses, except temporary bars. The data is read again
    // when it is next needed.
    void DeleteDataOfClosedBars(TmsUtils::function_view<bool(WCmnUI_ToolBarData&)> select);
    // Returns the data of a bar if it is loaded already, else null.
    WCmnUI_ToolBarData* FindCachedBarData(const WCmnUI_Guid& bar, IDataContext* context) const;
    // Creates an empty menu that is shown once and never saved. Null: it could not be created.
    WCmnUI_ToolBarData* GenerateMenu(const WCmnUI_Guid& bar, IDataContext* context, const Str& name);
    // Bars that must not be saved, such as generated menus.
    std::vector<Str> GetTemporaryBarGuids() const;

    // Removes the data from the bar's windows. ReloadBar then gives them new data.
    BarReloadState RefreshBarInstances(WCmnUI_ToolBarData& bar);
    void ReloadBar(const BarReloadState& state);

    void RegisterBarInstance(IBarInstance* instance);
    void UnregisterBarInstance(IBarInstance* instance);
    // Makes all other data objects of the same bar read the settings again. A bar may have a data object for
    // each window and each data context.
    void OnBarSettingsChanged(WCmnUI_ToolBarData& changed);
    // `previousSizeIndex`: 0 small or not set, 1 medium, 2 large.
    void OnBarImageSizeChanged(const WCmnUI_Guid& bar, int previousSizeIndex);

    // Native menus.
    HMENU BuildNativeMenu(const WCmnUI_Guid& bar, bool popup, _ICmnUI_GlobalItemPropMgr* itemProperties);
    int OnNativeMenuCmdMsg(unsigned id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo);
    WCommandHandlingEmulator& CommandEmulator() { return *commandEmulator; }

private:
    std::vector<Str> CollectBarGuids(const WXPath& path) const;
    void RemoveFromBars(const Str& item);
    // Loads the data of a bar and adds it to `bars`. If loading fails, deletes the data and returns null.
    WCmnUI_ToolBarData* Adopt(std::unique_ptr<WCmnUI_ToolBarData> bar);
    void RestoreFromWorkspace(const WCmnUI_Guid& bar);
    void ResetItemLengths(const WCmnUI_Guid& bar);
    void CollectFlyoutBars(const WCmnUI_Guid& bar, const WCmnUI_Guid& root, std::vector<Str>& found);
    void FillNativeMenu(HMENU menu, WCmnUI_ToolBarData& bar, _ICmnUI_GlobalItemPropMgr* itemProperties);
    void AppendItem(HMENU menu, _ICmnUI_ItemBundle& bundle, _ICmnUI_GlobalItemPropMgr* itemProperties);
    void DeleteClosedFlyoutBars();
    // Calls `call` for each window of the bar. Skips windows that an earlier call has closed.
    template <class F>
    void ForEachInstance(const WCmnUI_Guid& bar, F&& call);

    // A copy of a bar's data. It holds settings that apply only to one opening of the bar as a flyout.
    struct FlyoutCopy {
        Str dialogGuid;  // empty while the dialog opens
        IDataContext* context;
        std::unique_ptr<WCmnUI_ToolBarData> bar;
    };

    std::vector<WCmnUI_ToolBarData*> bars;  // this object deletes the bars
    std::vector<FlyoutCopy> flyoutCopies;
    // Maps each menu from GenerateMenu to the GUID of its dialog. The GUID is empty until the menu opens.
    std::map<WCmnUI_ToolBarData*, Str> generatedMenus;
    std::map<WCmnUI_Guid, Instances> instances;
    ICmnUI_FrameWrkMgr* frameworkManager;
    std::unique_ptr<WCommandHandlingEmulator> commandEmulator;
};
