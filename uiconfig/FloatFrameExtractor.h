#pragma once

#include <memory>

#include "platform/glazier/metrics.h"
#include "platform/utils/workspace.h"
#include "uiconfig/UserUIConfig.h"

// Finds out where the visible floating frames of an incoming workspace stood, and notes it for this screen.
// All of it happens in the constructor.
class WFloatFrameExtractor {
public:
    using Str = TmsStringT<wchar_t>;

    WFloatFrameExtractor(const Glazier::IMetrics& metrics, const WorkspaceFileExportSettings& settings,
                         const WXmlDoc& incoming, WUserUIConfig::FloatingFrames& placements);

    // Takes the frames of toolbars that were not chosen out of a state.
    static void RemoveUnselectedToolbars(const WXmlNode& state, const WorkspaceFileExportSettings& settings);

    class IFrameLocationExtractor {
    public:
        virtual ~IFrameLocationExtractor() = default;
        // False: nothing is known of this frame.
        virtual bool Extract(const Glazier::IMetrics& metrics, const Str& guid,
                             FloatingFramePlacement& placement) = 0;
    };
    class FrameLocationXMLExtractor;
    class FrameLocationRegistryExtractor;
};
