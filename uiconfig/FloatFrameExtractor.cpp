/*
 * Finds where the floating frames of an incoming workspace stood and converts those positions to
 * the present screen. The constructor chooses one of two extractors by the version in the
 * settings, walks the visible frames and stores each position it finds under the guid of the
 * frame. One extractor scales by screen size, the other by DPI. `RemoveUnselectedToolbars` does
 * not depend on this and edits the state nodes directly.
 */
#include "uiconfig/FloatFrameExtractor.h"

#include <limits>

#include "platform/kernel/text.h"
#include "platform/utils/services.h"
#include "platform/windows/desktop.h"

using Str = TmsStringT<wchar_t>;

// Reads the position from the workspace itself, and scales it if the screen had another size.
class WFloatFrameExtractor::FrameLocationXMLExtractor : public IFrameLocationExtractor {
public:
    explicit FrameLocationXMLExtractor(const WXmlDoc& incoming) : incoming(incoming) {}

    bool Extract(const Glazier::IMetrics&, const Str& guid, FloatingFramePlacement& placement) override {
        const WXmlNode node = incoming.GetRootNode().GetNode(
            WXPath::Format(L"states/state/frame[@guidRef='%s']/placement", guid));
        const WXmlValueAccessor rect = node.Attribute(L"@rect"), screen = node.Attribute(L"@screen");
        if (!rect.Exists()) return false;
        const CRect savedRect = rect.GetRect();
        placement = {savedRect.TopLeft(), savedRect.Size()};
        const CRect savedScreen = screen.GetRect();
        const CSize currentScreen(GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN));
        // Without a usable saved screen size the position is taken unchanged. A width or height of
        // 0 would otherwise become a divisor in `ScaleToCurrentScreen`.
        if (!screen.Exists() || savedScreen.Width() < 1 || savedScreen.Height() < 1 ||
            savedScreen.Size() == currentScreen)
            return true;
        placement.position.x = ScaleToCurrentScreen(placement.position.x, placement.size.cx,
                                                    savedScreen.Width(), currentScreen.cx);
        placement.position.y = ScaleToCurrentScreen(placement.position.y, placement.size.cy,
                                                    savedScreen.Height(), currentScreen.cy);
        return true;
    }

private:
    // Scales only the position, keeps the size, and moves the frame back if it would cross the far
    // edge. With a saved width of 2000, a current width of 1000, position 900 and size 600, the
    // scaled position is 450. As 450 + 600 exceeds 1000, the result is 400.
    static LONG ScaleToCurrentScreen(LONG position, LONG size, LONG savedScreen, LONG currentScreen) {
        const auto scaled = static_cast<LONG>(static_cast<float>(currentScreen) /
                                              static_cast<float>(savedScreen) * static_cast<float>(position));
        return scaled + size > currentScreen ? currentScreen - size : scaled;
    }

    WXmlDoc incoming;
};

// Reads the position from the registry, where versions before 17 have stored it.
class WFloatFrameExtractor::FrameLocationRegistryExtractor : public IFrameLocationExtractor {
public:
    bool Extract(const Glazier::IMetrics& metrics, const Str& guid,
                 FloatingFramePlacement& placement) override {
        const Str root = Str(L"HKEY_CURRENT_USER\\") + WBoxID::GetProductRegistryKey() + L"\\" +
                         ApplicationInfo::Settings().registryKey +
                         L"\\Application Preferences\\Workspace\\Frames";
        const WUTLRegistry frames(root);
        if (!frames.IsOpen()) return false;
        Str group;
        // The frame may be stored under any group, so the groups are searched in turn, and the
        // first one that has a key for `guid` decides.
        for (unsigned i = 0; frames.GetSubKeyName(i, group); ++i) {
            const WUTLRegistry frame(root + L"\\" + group + L"\\" + guid);
            if (!frame.IsOpen()) continue;
            const int before = Read(frame, L"Before");
            // The scale counts in ten-thousandths, with 96 DPI as 10000. At 144 DPI it is 15000,
            // so a `Before` of 10000 gives the factor 1.5, and a `Left` of 101 becomes 151 after
            // truncation. A `Before` that is not positive counts as 10000, which also rules out a
            // division by zero.
            const int scale = std::max(1, metrics.DpiX() * 10000 / 96);
            const double factor = static_cast<double>(scale) / (before > 0 ? before : 10000);
            const auto scaled = [&](const wchar_t* name) {
                return TmsKernel::TruncateToInt(Read(frame, name) * factor);
            };
            placement = {CPoint(scaled(L"Left"), scaled(L"Top")), CSize(scaled(L"Width"), scaled(L"Height"))};
            return true;
        }
        return false;
    }

private:
    // The registry holds these numbers as text, so each one is parsed after reading.
    static int Read(const WUTLRegistry& key, const wchar_t* name) {
        Str text;
        key.GetString(name, text);
        return TmsKernel::ReadLong(text);
    }
};

WFloatFrameExtractor::WFloatFrameExtractor(const Glazier::IMetrics& metrics,
                                           const WorkspaceFileExportSettings& settings,
                                           const WXmlDoc& incoming,
                                           WUserUIConfig::FloatingFrames& placements) {
    std::unique_ptr<IFrameLocationExtractor> extractor;
    // Only the exact text `17` selects the XML. Any other version text leads to the registry.
    if (settings.version == L"17")
        extractor = std::make_unique<FrameLocationXMLExtractor>(incoming);
    else
        extractor = std::make_unique<FrameLocationRegistryExtractor>();
    for (const WXmlNode& frame : incoming.GetRootNode().GetNodes(L"states/state/frame/float/frame")) {
        const Str guid = frame.Attribute(L"@guid").GetString();
        FloatingFramePlacement placement;
        // A frame without the visibility attribute counts as visible. `try_emplace` keeps a
        // position that `placements` already has for this guid.
        if (frame.Attribute(L"@userVisibility").GetBool(true) && !guid.IsEmpty() &&
            extractor->Extract(metrics, guid, placement))
            placements.try_emplace(guid, placement);
    }
}

void WFloatFrameExtractor::RemoveUnselectedToolbars(const WXmlNode& state,
                                                    const WorkspaceFileExportSettings& settings) {
    for (const WXmlNode& frame : state.GetNodes(L"frame/float/frame[contains(@category, 'toolbar')]")) {
        const Str bar = frame.GetNode(L"container//toolbar").Attribute(L"@guidRef").GetString();
        const auto found = std::find_if(settings.toolbars.begin(), settings.toolbars.end(),
                                        [&](const auto& entry) { return EqualsNoCase(entry.guid, bar); });
        // A toolbar that is not in the list keeps its frame. Only an entry that is listed and not
        // selected removes it.
        if (found != settings.toolbars.end() && !found->selected) frame.Prune();
    }
}
