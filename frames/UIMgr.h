#pragma once

#include <vector>

#include "items/Guid.h"

class IDataContext;

namespace Framework::Internal {

class IFrameWindow;
class IViewContainer;

// Gives automation access to frames, dialogs and views.
class IUIMgr {
public:
    using Str = TmsStringT<wchar_t>;

    virtual IViewContainer* FindViewContainer(const WCmnUI_Guid& viewId) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual void InvokeDialogItem(const Str& dialogId, const Str& itemGuid, IDataContext* context) = 0;
    virtual std::vector<IFrameWindow*> GetAllFrameWindows() = 0;
    virtual IFrameWindow* GetMainFrameWindow() = 0;

protected:
    ~IUIMgr() = default;
};

}  // namespace Framework::Internal
