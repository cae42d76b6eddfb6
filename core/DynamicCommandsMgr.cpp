/*
 * Keeps the categories of the host, finds them by name or ID, and runs their commands. A posted
 * command waits in two fields of the manager while a timer of the frame window is set. The timer's
 * callback gets the manager again through GetFrameworkManager and has it run the command. There is
 * room for one waiting command only.
 */
#include "core/DynamicCommandsMgr.h"

#include "core/IFrameWrkMgr.h"
#include "core/Module.h"
#include "items/ReadableCCmdUI.h"
#include "platform/mfc/window.h"
#include "platform/utils/exceptions.h"

namespace {

constexpr UINT_PTR commandTimer = 888;

void OnCommandTimer(HWND window, UINT, UINT_PTR, DWORD) {
    const AFX_MAINTAIN_STATE2 state(TmsFrmWk::HostModuleState() ? TmsFrmWk::HostModuleState()
                                                                : AfxGetModuleState());
    // A window timer repeats until it is killed. This comes before the command, which may run a
    // message loop of its own and would otherwise let the timer fire again.
    KillTimer(window, commandTimer);
    if (auto* commands = InterfaceOf<_ICmnUI_DynamicCommandsMgr>(GetFrameworkManager()))
        commands->RunPendingCommand();
}

template <class Matches>
WCmnUI_DynamicCategory* FirstOf(const std::vector<WCmnUI_DynamicCategory*>& categories, Matches matches) {
    try {
        for (WCmnUI_DynamicCategory* category : categories)
            if (matches(*category)) return category;
    } catch (...) {  // if a category throws, the search finds nothing
        TmsPlatform::LogCaught();
    }
    return nullptr;
}

}  // namespace

void RunDynamicCommand(WCmnUI_DynamicCategory& category, const TmsStringT<wchar_t>& command) {
    WCmnUI_ReadableCCmdUI state;
    // A category that leaves the state untouched thereby allows the command.
    state.enabled = 1;
    category.OnCommandUpdate(state, command);
    if (state.enabled) category.OnCommandExecute(command);
}

int WCmnUI_DynamicCommandsMgr::AddCategory(WCmnUI_DynamicCategory* category) {
    if (category) categories.push_back(category);
    return 1;
}

WCmnUI_DynamicCategory* WCmnUI_DynamicCommandsMgr::FindCategory(const TmsStringT<wchar_t>& nameOrId) {
    // Names go first across all categories, so a later category with this name wins over an
    // earlier one with this ID. Unlike names, IDs must match exactly.
    if (WCmnUI_DynamicCategory* named = FindCategoryByName(nameOrId)) return named;
    return FirstOf(categories, [&](auto& category) { return category.GetCategoryId() == nameOrId; });
}

WCmnUI_DynamicCategory* WCmnUI_DynamicCommandsMgr::FindCategoryByName(const TmsStringT<wchar_t>& name) {
    return FirstOf(categories,
                   [&](auto& category) { return EqualsNoCase(category.GetCategoryName(), name); });
}

void WCmnUI_DynamicCommandsMgr::PostCommand(WCmnUI_DynamicCategory* category,
                                            const TmsStringT<wchar_t>& command) {
    pendingCategory = category;
    pendingCommand = command;
    CWnd* frame = manager->GetFrameWnd();
    if (!frame) return;
    frame->KillTimer(commandTimer);
    frame->SetTimer(commandTimer, 0, OnCommandTimer);
}

void WCmnUI_DynamicCommandsMgr::RunPendingCommand() {
    // Both fields are emptied before the command runs, so that a command posted while it runs is
    // kept for the next timer.
    WCmnUI_DynamicCategory* category = std::exchange(pendingCategory, nullptr);
    const TmsStringT<wchar_t> command = std::exchange(pendingCommand, {});
    if (category && !command.IsEmpty()) RunDynamicCommand(*category, command);
}
