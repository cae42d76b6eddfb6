// Remembers the host's application and which thread is the main thread.
#include "platform/host.h"
#include "platform/mfc/application.h"

#include <atomic>

namespace TmsComponent {
namespace {

ITamsoCmn_App* appInterface = nullptr;

// The address of this variable identifies the thread. Comparing it is cheap, which matters because controls
// check the thread at each change of a value.
[[gnu::tls_model("initial-exec")]] constinit thread_local char self = 0;
constinit std::atomic<const char*> mainThread = nullptr;
// The main thread is the one that loads the library, unless SetWinApp changes that.
const bool isMainThreadKnown = (mainThread = &self, true);

}  // namespace

ITamsoCmn_App* GetAppInterface() { return appInterface; }
void SetAppInterface(ITamsoCmn_App* app) { appInterface = app; }

void SetWinApp(CWinApp* app) {
    if (app) mainThread = &self;
}

bool IsOnMainThread() {
    const char* const known = mainThread.load(std::memory_order_relaxed);
    return known == &self || !known;
}

BOOL MenuMgr::TrackPopupMenu(CMenu* menu, unsigned int flags, int x, int y, CWnd* owner, const RECT* exclude,
                             bool) {
    if (!menu || !owner) return FALSE;
    TPMPARAMS parameters;
    if (exclude) parameters.rcExclude = *exclude;
    return TrackPopupMenuEx(menu->m_hMenu, flags, x, y, owner->m_hWnd, exclude ? &parameters : nullptr);
}

}  // namespace TmsComponent
