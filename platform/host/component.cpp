// Who runs the process: the host's application and its thread.
#include "platform/host.h"
#include "platform/mfc.h"

#include <atomic>
#include <thread>

namespace TmsComponent {
namespace {

ITamsoCmn_App* appInterface = nullptr;

std::atomic<std::thread::id>& MainThread() {
    static std::atomic<std::thread::id> thread(std::this_thread::get_id());
    return thread;
}
// The thread that loads the library, whoever asks first.
const bool isMainThreadKnown = (MainThread(), true);

}  // namespace

ITamsoCmn_App* GetAppInterface() { return appInterface; }
void SetAppInterface(ITamsoCmn_App* app) { appInterface = app; }

void SetWinApp(CWinApp* app) {
    if (app) MainThread() = std::this_thread::get_id();
}

bool IsOnMainThread() { return MainThread().load(std::memory_order_relaxed) == std::this_thread::get_id(); }

BOOL MenuMgr::TrackPopupMenu(CMenu* menu, unsigned int flags, int x, int y, CWnd* owner, const RECT* exclude,
                             bool) {
    if (!menu || !owner) return FALSE;
    TPMPARAMS parameters;
    if (exclude) parameters.rcExclude = *exclude;
    return TrackPopupMenuEx(menu->m_hMenu, flags, x, y, owner->m_hWnd, exclude ? &parameters : nullptr);
}

}  // namespace TmsComponent
