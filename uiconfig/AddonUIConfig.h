#pragma once

#include <vector>

#include "platform/xml.h"

class _ICmnUI_FrameWrkMgr;

// Applies the style sheets of add-ons to a user's document and, with `includeAppScope`, to the application's.
class WAddonUIConfig {
public:
    using Str = TmsStringT<wchar_t>;
    using Fragments = std::vector<TmsUtils::NamedStream>;

    WAddonUIConfig(_ICmnUI_FrameWrkMgr* frameworkManager, const WXmlDoc& document, bool includeAppScope)
        : frameworkManager(frameworkManager), document(document), includeAppScope(includeAppScope) {}
    virtual ~WAddonUIConfig() = default;

    // Skips style sheets that were applied before, and those for users' documents that have failed before.
    bool Apply(bool userOnly);
    bool ApplyAddonFiles(const Fragments& app, const Fragments& user);
    // Deletes <Addons>, the list of style sheets that were already tried on the user's document. Then calls
    // `Apply(true)` to try them again.
    bool RemoveAddonsNode();
    void CollectAddonFiles(bool userOnly, Fragments& app, Fragments& user);
    bool IsModified() const { return modified; }  // whether the user's document must be saved

private:
    bool ApplyFragment(TmsUtils::NamedStream fragment, WXmlDoc& target);
    bool IsForThisApplication(const WXmlNode& fragment) const;

    _ICmnUI_FrameWrkMgr* frameworkManager;
    WXmlDoc document;
    bool includeAppScope;
    bool modified = false;
};
