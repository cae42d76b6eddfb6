#pragma once

#include <functional>

class ICmnUI_UIItem;

using UIItemCreator = std::function<ICmnUI_UIItem*()>;  // whoever places the new item owns it

namespace Framework::UI::Experimental {

// Makes the items that no control type describes.
class UIItemCreators {
public:
    UIItemCreator commandButton;
    UIItemCreator menuButton;
    UIItemCreator flyoutBuddyButton;
    UIItemCreator macroButton;
    UIItemCreator spacer;
};
UIItemCreators& GetUIItemCreators();

}  // namespace Framework::UI::Experimental
