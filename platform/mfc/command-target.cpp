/*
 * Routes commands to the handlers in message maps, answers automation calls, and keeps menu
 * entries and controls in step with the program's state. AfxUpdateMenu walks over a menu and calls
 * CCmdUI::DoUpdate, which sends the entry's id through OnCmdMsg so that a handler can call Enable,
 * SetCheck or SetText. The automation interface is counted separately from its target, and the
 * target's destructor disconnects it.
 */
#include "platform/mfc/message-map.h"

#include "platform/comctl/basic.h"
#include "platform/mfc/window.h"
#include "platform/ole/counted.h"

#include <algorithm>

const CRuntimeClass CCmdTarget::classCCmdTarget = {"CCmdTarget", sizeof(CCmdTarget), 0xFFFF, nullptr,
                                                   &CObject::classCObject};

const CRuntimeClass* CCmdTarget::GetRuntimeClass() const { return &classCCmdTarget; }

const AFX_MSGMAP* CCmdTarget::GetMessageMap() const {
    static const AFX_MSGMAP map(nullptr, {});
    return &map;
}

// With handlerInfo this is a mere question: it stores the target and reports success without
// running the handler. DoUpdate relies on this to find out whether a command has a handler.
BOOL CCmdTarget::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) {
    return GetMessageMap()->ForCommand(id, code, [&](const AFX_MSGMAP_ENTRY& entry) {
        if (handlerInfo) {
            handlerInfo->pTarget = this;
            return true;
        }
        // The value stored here is dropped; the search gets only what entry.call returns.
        LRESULT result = 0;
        return entry.call(this, {.message = WM_COMMAND, .id = id, .extra = extra, .result = &result});
    });
}

// The automation interface of an object. Callers may keep it longer than the object exists.
class CCmdTarget::AutomationInterface final : public TmsOle::Counted<IDispatch> {
public:
    explicit AutomationInterface(CCmdTarget* target) : target(target) {}
    // Clears the target before Release, because Release may delete this object.
    void Disconnect() {
        target = nullptr;
        Release();
    }

    // Only names[0] can name a member. Further names, which stand for arguments, get the id -1, so
    // two names give DISP_E_UNKNOWNNAME even if the first is found.
    HRESULT GetIDsOfNames(const wchar_t* const* names, UINT count, DISPID* ids) override {
        HRESULT answer = target ? S_OK : E_FAIL;
        for (UINT i = 0; target && i < count; ++i) {
            ids[i] = -1;
            for (const AFX_DISPMAP_ENTRY& entry : target->GetDispatchMap())
                if (i == 0 && std::wstring_view(entry.name) == names[0]) ids[0] = entry.id;
            if (ids[i] == -1) answer = DISP_E_UNKNOWNNAME;
        }
        return answer;
    }

    HRESULT Invoke(DISPID member, WORD, DISPPARAMS* parameters, VARIANT* result) override {
        if (!target) return E_FAIL;
        for (const AFX_DISPMAP_ENTRY& entry : target->GetDispatchMap()) {
            if (entry.id != member) continue;
            const UINT given = parameters ? parameters->cArgs : 0;
            if (given != entry.arguments) return DISP_E_BADPARAMCOUNT;
            std::vector<const VARIANT*> arguments(given);
            // DISPPARAMS holds the last argument first. With three arguments, arguments[0] is
            // rgvarg[2].
            for (UINT i = 0; i < given; ++i) arguments[i] = &parameters->rgvarg[given - 1 - i];
            // The entry is not given the result, so the caller gets an empty VARIANT.
            if (result) VariantInit(result);
            return entry.call(target, arguments.data()) ? S_OK : DISP_E_TYPEMISMATCH;
        }
        return DISP_E_MEMBERNOTFOUND;
    }

private:
    // Null as soon as the target is destroyed; both methods then answer E_FAIL.
    CCmdTarget* target;
};

CCmdTarget::~CCmdTarget() {
    if (automation) automation->Disconnect();
}

void CCmdTarget::EnableAutomation() {
    if (!automation) automation = new AutomationInterface(this);
}

// With addReference the caller owns a reference and must release it. The answer is null before
// EnableAutomation.
IDispatch* CCmdTarget::GetIDispatch(BOOL addReference) {
    if (automation && addReference) automation->AddRef();
    return automation;
}

void CCmdUI::Enable(BOOL on) {
    // Set even if nothing can be enabled below, so that DoUpdate respects the handler's decision.
    m_bEnableChanged = TRUE;
    if (m_pMenu) {
        if (!m_pSubMenu)
            m_pMenu->EnableMenuItem(m_nIndex, MF_BYPOSITION | (on ? MF_ENABLED : MF_DISABLED | MF_GRAYED));
    } else if (m_pOther) {
        m_pOther->EnableWindow(on);
    }
}

void CCmdUI::SetCheck(int check) {
    if (m_pMenu) {
        if (!m_pSubMenu)
            m_pMenu->CheckMenuItem(m_nIndex, MF_BYPOSITION | (check ? MF_CHECKED : MF_UNCHECKED));
    } else if (m_pOther && (m_pOther->SendMessage(WM_GETDLGCODE) & DLGC_BUTTON)) {
        m_pOther->SendMessage(BM_SETCHECK, static_cast<WPARAM>(check));
    }
}

// Reads the entry's type first and adds one flag, so that its other type flags survive. Switching
// off removes the mark but leaves the radio type.
void CCmdUI::SetRadio(BOOL on) {
    SetCheck(on != 0);
    if (!on || !m_pMenu || m_pSubMenu) return;
    MENUITEMINFOW info;
    info.fMask = MIIM_FTYPE;
    if (!m_pMenu->GetMenuItemInfo(m_nIndex, &info, TRUE)) return;
    info.fType |= MFT_RADIOCHECK;
    m_pMenu->SetMenuItemInfo(m_nIndex, &info, TRUE);
}

void CCmdUI::SetText(const wchar_t* text) {
    if (m_pMenu) {
        if (m_pSubMenu) return;
        MENUITEMINFOW info;
        info.fMask = MIIM_STRING;
        info.dwTypeData = const_cast<wchar_t*>(text);
        m_pMenu->SetMenuItemInfo(m_nIndex, &info, TRUE);
    } else if (m_pOther && m_pOther->GetWindowText() != text) {
        m_pOther->SetWindowText(text);  // the condition above prevents flicker if the text is unchanged
    }
}

// The same CCmdUI serves many entries, so the flag is reset first. If no handler calls Enable, the
// entry is enabled exactly if the command has a handler.
BOOL CCmdUI::DoUpdate(CCmdTarget* target, BOOL disableIfNoHandler) {
    m_bEnableChanged = FALSE;
    const BOOL updated = target->OnCmdMsg(m_nID, CN_UPDATE_COMMAND_UI, this, nullptr);
    if (disableIfNoHandler && !m_bEnableChanged) {
        AFX_CMDHANDLERINFO info;
        Enable(target->OnCmdMsg(m_nID, CN_COMMAND, nullptr, &info));
    }
    return updated;
}

void AfxUpdateMenu(CMenu* menu, CCmdTarget* target, BOOL disableIfNoHandler) {
    constexpr UINT PopUp = static_cast<UINT>(-1);
    CCmdUI state;
    state.m_pMenu = menu;
    const auto count = [menu] { return static_cast<UINT>(std::max(menu->GetMenuItemCount(), 0)); };
    state.m_nIndexMax = count();
    for (state.m_nIndex = 0; state.m_nIndex < state.m_nIndexMax; ++state.m_nIndex) {
        const auto idAt = [menu](UINT index) { return menu->GetMenuItemID(static_cast<int>(index)); };
        const UINT index = state.m_nIndex;
        state.m_nID = idAt(index);
        if (state.m_nID == 0) continue;
        if (state.m_nID == PopUp) {
            state.m_pSubMenu = menu->GetSubMenu(static_cast<int>(state.m_nIndex));
            if (!state.m_pSubMenu) continue;
            // An entry that opens a menu has no id of its own, so the first entry of its submenu
            // stands for it.
            state.m_nID = state.m_pSubMenu->GetMenuItemID(0);
            if (state.m_nID == 0 || state.m_nID == PopUp) continue;
            state.DoUpdate(target, FALSE);  // FALSE: an entry that opens a menu is never disabled
        } else {
            state.m_pSubMenu = nullptr;
            state.DoUpdate(target, disableIfNoHandler);
        }

        const UINT now = count();
        // Adding 1 makes this work for index 0 too: lowering it gives the largest UINT, and the
        // addition wraps to 0.
        if (state.m_nIndex + 1 <= index) {
            // The handler has lowered m_nIndex. This means that it has removed its menu entry, or replaced
            // this entry by new ones with consecutive ids from m_nID on. The new entries need no update, so
            // the loop skips them.
            UINT next = index;
            for (UINT id = state.m_nID; next < now && idAt(next) == id; ++id) ++next;
            // The loop's increment leads to `next`. Example: new entries with the ids 100 to 102
            // at index 3 give next = 6, so m_nIndex becomes 5 and the loop goes on at 6.
            state.m_nIndex = next - 1;
        } else if (now < state.m_nIndexMax) {
            // The handler has removed entries, perhaps before the current one. Lowers m_nIndex by the number
            // of removed entries, otherwise the loop might miss some of the remaining ones. Then skips
            // entries with the id m_nID, because the handler was already called for this id.
            state.m_nIndex -= std::min(state.m_nIndex + 1, state.m_nIndexMax - now);
            while (state.m_nIndex + 1 < now && idAt(state.m_nIndex + 1) == state.m_nID) ++state.m_nIndex;
        }
        // Entries that a handler has added behind the current one are thus visited as well.
        state.m_nIndexMax = now;
    }
}
