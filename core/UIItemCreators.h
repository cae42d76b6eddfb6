#pragma once

#include <functional>

class ICmnUI_UIItem;

using UIItemCreator = std::function<ICmnUI_UIItem*()>;  // the caller owns the new item

namespace Framework::UI::Experimental {

// Functions to create items that have no attribute "type", such as the entries that a program adds to a
// CMenu.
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
