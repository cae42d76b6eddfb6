#pragma once

#include <set>

#include "platform/xml.h"

class _ICmnUI_FrameWrkMgr;

// Names the file and the line that cannot be read; what else may be wrong with it says the caller.
void ShowLoadError(const TmsStringT<wchar_t>& path, const TmsStringT<wchar_t>& otherwise = {});

// The document that the application ships, over the one that comes with the library: what both define by the
// same GUID is the application's. It is read at the start and never written.
class WAppUIConfig {
public:
    explicit WAppUIConfig(_ICmnUI_FrameWrkMgr* frameworkManager) : frameworkManager(frameworkManager) {}
    virtual ~WAppUIConfig() = default;

    virtual bool Load();  // says itself what went wrong
    virtual WXmlDoc& GetDoc() { return doc; }
    bool ValidateApplicationInfo();

    // Fragments of add-ons that were applied since it was loaded.
    std::set<TmsStringT<wchar_t>>& GetAppliedFragments() { return appliedFragments; }

private:
    void AddStandardParts();

    _ICmnUI_FrameWrkMgr* frameworkManager;
    WXmlDoc doc;
    std::set<TmsStringT<wchar_t>> appliedFragments;
};
