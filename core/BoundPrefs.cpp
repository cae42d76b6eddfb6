// Preferences that the library reads through bindings, not in code.

#include "core/PrefObject.h"

namespace {

CAppPrefObject<int> menuBarVisible(L"Framework", L"MenuBarVisible", 1);
CAppPrefObject<int> lockToolbars(L"Framework", L"LockToolbars", 1);

}  // namespace
