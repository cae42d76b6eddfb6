#pragma once

#include <functional>

class ICmnUI_UIItem;

using UIItemCreator = std::function<ICmnUI_UIItem*()>;  // the caller owns the new item

namespace Framework::UI::Experimental {

// Creates the items that have no attribute "type", such as buttons for commands that the program adds.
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
