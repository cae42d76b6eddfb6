/*
 * Tells whether the user is holding down the keys of a binding, by comparing the present key state
 * with the key tables that Load reads from the configuration. Until Load has run, its queries find
 * nothing.
 */
#pragma once

#include <memory>

#include "commandbars/IModifierKeyMgr.h"
#include "commandbars/KeyMgr.h"

class ICmnUI_FrameWrkMgr;
class WKeySequence;

class WCmnUI_ModifierKeyMgr : public _ICmnUI_ModifierKeyMgr {
public:
    explicit WCmnUI_ModifierKeyMgr(ICmnUI_FrameWrkMgr* frameworkManager)
        : frameworkManager(frameworkManager) {}
    ~WCmnUI_ModifierKeyMgr() override;

    int IsAnyModifierKeyActive() override;
    int IsModifierKeyActive(const Str& guid) override;
    int GetModifierKeyString(const Str& guid, Str& text) override;
    _ICmnUI_KeyMgr* GetKeyMgr() override { return keyMgr.get(); }
    int Load() override;

private:
    ICmnUI_FrameWrkMgr* frameworkManager;
    std::unique_ptr<_ICmnUI_KeyMgr> keyMgr;
};
