#pragma once

#include <vector>

#include "items/Guid.h"
#include "platform/kernel/types.h"

class IDataContext;
class WXmlNode;

namespace Framework::Internal {

class IBarData;
class IBarInstance;

// All command bars, for the dialogs that customize them. A change to a bar reaches every window that shows
// the bar.
class IBarDataCollection {
public:
    using Str = TmsStringT<wchar_t>;
    enum BarKind : int { Toolbar = 0, Menu = 1, Menubar = 2, Touchbar = 3 };

    virtual ~IBarDataCollection() = default;
    virtual std::vector<Str> GetAllBarGuids() = 0;
    // Returns the GUIDs of this bar and of all bars that share settings with it.
    virtual std::vector<Str> GetSynchronizedBarGuids(const WCmnUI_Guid& bar) = 0;
    virtual bool LoadAllBars() = 0;
    virtual Str GetNewBarName() = 0;
    // False: the bar does not exist, belongs to the application, or could not be deleted.
    virtual bool DeleteBar(const WCmnUI_Guid& bar) = 0;
    virtual bool ResetBar(const WCmnUI_Guid& bar, bool withFlyoutBars) = 0;
    virtual bool CreateBar(const WCmnUI_Guid& bar, IDataContext* context, int kind, const Str& name,
                           const WXmlNode& existingNode) = 0;
    virtual IBarData* GetBarData(const WCmnUI_Guid& bar) = 0;
    // Returns `instance` if it still shows the bar, else null.
    virtual IBarInstance* FindBarInstance(const WCmnUI_Guid& bar, IBarInstance* instance) = 0;
    virtual size_t GetBarInstanceCount(const WCmnUI_Guid& bar) = 0;
    virtual Str GetBarCurrentMode(const WCmnUI_Guid& bar) = 0;
    virtual void RemoveBarItem(const WCmnUI_Guid& bar, const Str& mode, unsigned index, bool rebuild) = 0;
    virtual void RebuildBarInstances(const WCmnUI_Guid& bar) = 0;
    virtual bool MoveFloatingBar(const WCmnUI_Guid& bar, POINT point) = 0;
    virtual void SetBarItemFace(const WCmnUI_Guid& bar, unsigned faceFlags) = 0;
    virtual void SetBarImageSize(const WCmnUI_Guid& bar, unsigned size) = 0;
    virtual void SetBarMode(const WCmnUI_Guid& bar, const Str& mode) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual IBarData* GetBarDataByName(const Str& name) = 0;
    virtual void InvalidateBarLayouts(const WCmnUI_Guid& bar) = 0;
    virtual std::vector<IBarData*> GetBarInstanceData(const WCmnUI_Guid& bar) = 0;
    virtual bool IsBarVisible(const WCmnUI_Guid& bar) = 0;
    virtual void SetBarCaptionVisible(const WCmnUI_Guid& bar, bool visible) = 0;
};

}  // namespace Framework::Internal
