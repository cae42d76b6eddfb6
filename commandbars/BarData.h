#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "items/Guid.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemIterator.h"

namespace Framework::Internal {

// The settings of a command bar. The user's settings override the application's; changes are saved with the
// user's.
class IBarData {
public:
    using Str = TmsStringT<wchar_t>;
    using Modes = _ICmnUI_UIItemContainerData::Modes;
    // GUID of each item, and whether the item is hidden (the attribute "excluded").
    using AppItemList = std::vector<std::pair<Str, bool>>;

    enum State : int { ApplicationBar = 1, UserBar = 2, TemporaryBar = 3 };
    struct DisplayInfo {
        unsigned faceFlags = 0;  // ItemFace_ImageOnly, ItemFace_TextOnly and so on; 0: not set
        unsigned imageSize = 0;  // 1 small, 2 medium, 3 large, 0 not set
    };

    virtual ~IBarData() = default;
    virtual const WCmnUI_Guid& GetGuid() = 0;
    virtual const Str& GetCaption() = 0;
    virtual const Str& GetType() = 0;  // "toolbar", "menu", "menubar", "touchbar"
    virtual int GetState() = 0;
    virtual const DisplayInfo& GetDisplayInfo() = 0;
    virtual unsigned GetBarImageSize() = 0;
    virtual bool IsFlyout() = 0;
    virtual bool IsEnabled() = 0;
    virtual bool IsVisible() = 0;
    virtual bool IsListed() = 0;
    virtual Str GetFramePanelsGuid() = 0;
    virtual bool CanHide() = 0;
    virtual bool HasCaption() = 0;
    virtual unsigned GetFaceFlags() = 0;
    virtual void SetCaption(const Str& text) = 0;
    virtual void SetState(int state) = 0;
    virtual void SetBarImageSize(unsigned size) = 0;
    virtual void SetFaceFlags(unsigned flags) = 0;
    virtual void SetHasCaption(bool has) = 0;
    virtual void SetCurrentMode(const Str& modeGuid) = 0;
    virtual const Str& GetCurrentMode() = 0;
    virtual bool HasModes() = 0;
    virtual const Modes& GetModes(bool reload) = 0;
    virtual _ICmnUI_ModeData* GetCurrentModeData() = 0;
    virtual _ICmnUI_ModeData* GetModeData(const Str& modeGuid) = 0;
    // Returns the GUID of the bar whose settings this bar shares, or else its own GUID.
    virtual Str GetSynchAttributesWith() = 0;
    virtual const Str& GetNonLocalizableName() = 0;
    virtual bool CanMove() = 0;
    virtual void SetEnabled(bool enabled) = 0;
    virtual void SetCanMove(bool can) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual bool CanDockVertically() = 0;
    virtual bool CanDockHorizontally() = 0;
    virtual void SetCanDockVertically(bool can) = 0;
    virtual void SetCanDockHorizontally(bool can) = 0;
    virtual void SetCanHide(bool can) = 0;
    // The items of a toolbar in the application's document. Empty for other bars.
    virtual AppItemList GetAppItemList() = 0;
    // If `mode` is null, the items of all modes are visited.
    virtual std::unique_ptr<IItemIterator> CreateItemIterator(_ICmnUI_ModeData* mode,
                                                              const WCmnUI_ItemIterator::Filter* filter) = 0;
};

}  // namespace Framework::Internal
