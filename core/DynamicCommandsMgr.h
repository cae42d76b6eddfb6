#pragma once

#include <vector>

#include "core/DynamicCategory.h"
#include "platform/host/unknown.h"

class ICmnUI_FrameWrkMgr;

// Runs the command, unless its category disables it.
void RunDynamicCommand(WCmnUI_DynamicCategory& category, const TmsStringT<wchar_t>& command);

class ICmnUI_DynamicCommandsMgr : public ICmnUI_Unknown {
public:
    virtual int AddCategory(WCmnUI_DynamicCategory* category) = 0;  // does not take ownership
    virtual WCmnUI_DynamicCategory* FindCategory(const TmsStringT<wchar_t>& nameOrId) = 0;
    virtual WCmnUI_DynamicCategory* FindCategoryByName(const TmsStringT<wchar_t>& name) = 0;
};

class _ICmnUI_DynamicCommandsMgr : public ICmnUI_DynamicCommandsMgr {
public:
    // Runs the command later, not inside the click that triggered it. Replaces a command that is still
    // waiting.
    virtual void PostCommand(WCmnUI_DynamicCategory* category, const TmsStringT<wchar_t>& command) = 0;
    virtual void RunPendingCommand() = 0;
};

class WCmnUI_DynamicCommandsMgr : public _ICmnUI_DynamicCommandsMgr {
public:
    explicit WCmnUI_DynamicCommandsMgr(ICmnUI_FrameWrkMgr* manager) : manager(manager) {}

    int AddCategory(WCmnUI_DynamicCategory* category) override;
    WCmnUI_DynamicCategory* FindCategory(const TmsStringT<wchar_t>& nameOrId) override;
    WCmnUI_DynamicCategory* FindCategoryByName(const TmsStringT<wchar_t>& name) override;
    void PostCommand(WCmnUI_DynamicCategory* category, const TmsStringT<wchar_t>& command) override;
    void RunPendingCommand() override;

private:
    std::vector<WCmnUI_DynamicCategory*> categories;  // in the order of their registration
    ICmnUI_FrameWrkMgr* manager;
    WCmnUI_DynamicCategory* pendingCategory = nullptr;
    TmsStringT<wchar_t> pendingCommand;
};
