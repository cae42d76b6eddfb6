#pragma once

#include <memory>

#include "platform/glazier/metrics.h"
#include "platform/utils/workspace.h"
#include "uiconfig/UserUIConfig.h"

// For workspaces of older versions: reads the positions of the visible floating frames, adapts them to this
// screen, and adds them to `placements`. The constructor does all the work.
class WFloatFrameExtractor {
public:
    using Str = TmsStringT<wchar_t>;

    WFloatFrameExtractor(const Glazier::IMetrics& metrics, const WorkspaceFileExportSettings& settings,
                         const WXmlDoc& incoming, WUserUIConfig::FloatingFrames& placements);

    // Removes from `state` the floating frames of toolbars that the user has excluded from the import.
    static void RemoveUnselectedToolbars(const WXmlNode& state, const WorkspaceFileExportSettings& settings);

    class IFrameLocationExtractor {
    public:
        virtual ~IFrameLocationExtractor() = default;
        // False: the position of this frame is unknown.
        virtual bool Extract(const Glazier::IMetrics& metrics, const Str& guid,
                             FloatingFramePlacement& placement) = 0;
    };
    class FrameLocationXMLExtractor;
    class FrameLocationRegistryExtractor;
};
