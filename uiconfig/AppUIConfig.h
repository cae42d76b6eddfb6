#pragma once

#include <set>

#include "platform/xml.h"

class _ICmnUI_FrameWrkMgr;

// Shows an error message with the path of the file and the reason why it cannot be loaded: the file cannot be
// read, its XML is invalid, or else `fallbackReason`.
void ShowLoadError(const TmsStringT<wchar_t>& path, const TmsStringT<wchar_t>& fallbackReason = {});

// The document of the application, merged with that of the library. If both define the same GUID, the
// application's definition counts. Loaded at the start, never saved.
class WAppUIConfig {
public:
    explicit WAppUIConfig(_ICmnUI_FrameWrkMgr* frameworkManager) : frameworkManager(frameworkManager) {}
    virtual ~WAppUIConfig() = default;

    virtual bool Load();  // shows errors itself
    virtual WXmlDoc& GetDoc() { return doc; }
    bool ValidateApplicationInfo();
    // Gives each host without a GUID one that is the same at every start. Otherwise the host could not be
    // found in the user's saved layout, and its items and new panels would be missing.
    void NameHosts();

    // Style sheets of add-ons that were applied to this document since it was loaded.
    std::set<TmsStringT<wchar_t>>& GetAppliedFragments() { return appliedFragments; }

private:
    void AddStandardParts();

    _ICmnUI_FrameWrkMgr* frameworkManager;
    WXmlDoc doc;
    std::set<TmsStringT<wchar_t>> appliedFragments;
};
