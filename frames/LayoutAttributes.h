#pragma once

#include <string_view>

// The attributes that containers, frames and dialogs can have. "?" after a name means that the value is true
// or false, "#" that the value is a number.
namespace LayoutAttributes {

inline constexpr wchar_t ofContainers[] =
    L"guid guidRef caption captionRef dataContext state category categories component orientation "
    L"saveLayout? userVisibility? dock defaultDock itemFace itemBorder imageSize textJustification "
    L"headerStyle role backgroundColour collapsed? topLevelPadding? noPadding? interItemSpacingOff? "
    L"vertScrollable? horzScrollable? disableNoScroll? contentNode? doNotCache? Grid.Row Grid.Column "
    L"Grid.RowSpan Grid.ColumnSpan dockHost.size selectedView userCollapsed? floatWidth# leftBinding? "
    L"rightBinding? topBinding? bottomBinding? showInWin7Taskbar? defaultPushButton "
    L"nonLocalizableName userCaption currentMode";
// The attributes for sizes. All containers except hosts may have them.
inline constexpr wchar_t ofSizes[] = L"minItemWidth# minItemHeight# maxItemWidth# maxItemHeight#";
// Frames and dialogs share this list.
inline constexpr wchar_t ofFrames[] =
    L"guid category caption captionRef dataContext state userVisibility? visible? docTitleRef helpID "
    L"iconRef titleBar transient? documentPlace itemFace itemBorder textJustification dock "
    L"noPadding? closeButtonPadding? onShow onHide onClose onHelp onEnable onOK onCancel onCopy onStartUp "
    L"onPreShutDown onShutDown onSetFocus onKillFocus onDlgZoomIn onDlgZoomOut showOptions? showHelp? "
    L"anchored flyout? popUp? closeButton? dialUp? modeless? resizable? maximizeButton? "
    L"defaultPushButton initialFocus shortCutsTable dropShadow? popUpMode popoverShowsArrow? "
    L"returnKeyThrowsFocus? sendMouseWheelUnderCursor? autoSizeMode sizingSkipPlacement? "
    L"progressModal?";

// Does not use `find`, which is no constant expression in builds with sanitizers.
constexpr bool Has(std::wstring_view list, std::wstring_view name) {
    for (size_t at = 0; at + name.size() <= list.size(); ++at) {
        if (at && list[at - 1] != L' ') continue;
        const size_t end = at + name.size();
        const bool isWhole =
            end == list.size() || list[end] == L' ' || list[end] == L'?' || list[end] == L'#';
        if (isWhole && list.substr(at, name.size()) == name) return true;
    }
    return false;
}

}  // namespace LayoutAttributes

// The path of a layout attribute, like "@dock". It only compiles if the lists above contain the name: the
// check of documents has to know every attribute that the library reads.
struct LayoutAttribute {
    consteval LayoutAttribute(const wchar_t* path) : path(path) {
        using namespace LayoutAttributes;
        const std::wstring_view name = path + 1;
        if (!Has(ofContainers, name) && !Has(ofSizes, name) && !Has(ofFrames, name)) throw "it is in no list";
    }

    const wchar_t* path;
};

// An event of a frame or dialog, like "onShow".
struct FrameEvent {
    consteval FrameEvent(const wchar_t* name) : name(name) {
        if (!LayoutAttributes::Has(LayoutAttributes::ofFrames, name)) throw "it is not in the list";
    }

    const wchar_t* name;
};
