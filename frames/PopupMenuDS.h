#pragma once

#include "platform/bindery/data-source.h"
#include "platform/glazier/images.h"
#include "platform/mfc/message-map.h"
#include "platform/windows/menu.h"
#include "uiconfig/XmlContainer.h"

// The entries of a native menu that is shown as a pop-up of the library, and the command that was chosen.
class PopupMenuDS : public DataSource<PopupMenuDS> {
public:
    PopupMenuDS();
    void FillDataSourceMap();

    XmlContainer& GetItems() { return items; }
    Framework::ImageList& GetImages() { return images; }
    bool IsInvoked() const { return isInvoked; }
    int GetCommand() const { return command; }

private:
    WXmlNode ReadItems() { return items.GetNode(); }
    int ReadCommand() { return command; }
    void Invoke(int id) {
        command = id;
        isInvoked = true;
    }
    Framework::ImageList ReadImages() { return images; }

    WXmlDoc document;
    XmlContainer items;
    int command = 0;
    bool isInvoked = false;
    Framework::ImageList images;
};

namespace Framework::Menu {

// Shows a native menu as a pop-up of the library, and returns after it has closed. With TPM_RETURNCMD,
// returns the chosen command (0: none), else whether one was chosen. Also posts the command to `owner`,
// unless TPM_NONOTIFY is set.
int TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner, const RECT* rect,
                   bool focusDocumentOnClose);

}  // namespace Framework::Menu

// Adds the entries of a native menu to `target`. If `updateWindow` is not null, it can change the text and
// state of each entry first. False: the menu is invalid or empty.
bool CreateFromHmenuRecursive(HMENU menu, HWND updateWindow, XmlContainer& target,
                              const TmsStringT<wchar_t>& category, Framework::ImageList* images);
