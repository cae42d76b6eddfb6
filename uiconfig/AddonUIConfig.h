#pragma once

#include <vector>

#include "platform/xml.h"

class _ICmnUI_FrameWrkMgr;

// Applies what add-ons bring along to one document: style sheets for the application's and for the user's.
class WAddonUIConfig {
public:
    using Str = TmsStringT<wchar_t>;
    using Fragments = std::vector<TmsUtils::NamedStream>;

    WAddonUIConfig(_ICmnUI_FrameWrkMgr* frameworkManager, const WXmlDoc& document, bool includeAppScope)
        : frameworkManager(frameworkManager), document(document), includeAppScope(includeAppScope) {}
    virtual ~WAddonUIConfig() = default;

    bool Apply(bool userOnly);  // what the document notes as applied is not applied again
    bool ApplyAddonFiles(const Fragments& app, const Fragments& user);
    bool RemoveAddonsNode();  // and applies all fragments for the user anew
    void CollectAddonFiles(bool userOnly, Fragments& app, Fragments& user);
    bool IsModified() const { return modified; }  // the document, not the application's

private:
    bool ApplyFragment(TmsUtils::NamedStream fragment, WXmlDoc& target);
    bool IsMeantForUs(const WXmlNode& fragment) const;

    _ICmnUI_FrameWrkMgr* frameworkManager;
    WXmlDoc document;
    bool includeAppScope;
    bool modified = false;
};
