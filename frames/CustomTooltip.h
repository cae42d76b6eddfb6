#pragma once

#include <atomic>
#include <map>

#include "items/Guid.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/lifetime.h"

class DataContext;
class IDataContext;

// A tooltip that shows a small dialog from the UI documents. It is deleted with its last reference.
class CustomTooltip : public ITamsoTip {
public:
    CustomTooltip(IDataContext* context, const TmsStringT<wchar_t>& guid);
    ~CustomTooltip() override;

    int AddRef() override { return ++references; }
    int Release() override;
    HWND Show(HWND window) override;
    HWND GetWindow() override { return tipWindow; }
    bool HasContext() const { return static_cast<bool>(context); }

private:
    std::atomic<int> references = 1;
    TmsStringT<wchar_t> guid;
    TmsUtils::Weak<DataContext> context;
    HWND tipWindow = nullptr;
};

namespace Framework {
// Returns the existing tooltip for this GUID, or a new one if there is none or its data context has ended.
// The caller must call Release().
ITamsoTip* CreateTooltip(IDataContext* context, const WCmnUI_Guid& tooltipGuid);
}  // namespace Framework

// Handles WM_TAMSOTOOLTIP for a dialog that is not defined in the UI documents. `tips` maps the id of each
// control to the id of the text resource for its tooltip.
LRESULT HandleTamsoTooltipMessage(CWnd& window, WPARAM code, LPARAM request,
                                  std::map<int, TmsStringT<wchar_t>>& tips, HINSTANCE module);
