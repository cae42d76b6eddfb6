#pragma once

#include "platform/bindery/data-source.h"
#include "platform/glazier/images.h"
#include "platform/mfc/message-map.h"
#include "platform/windows/menu.h"
#include "uiconfig/XmlContainer.h"

// The entries of a native menu while it is shown as one of ours, and the command that was chosen.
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

// Shows a native menu as one of ours, until it closes. With TPM_RETURNCMD it answers the command, else
// whether one was chosen; that is posted to the owner unless TPM_NONOTIFY.
int TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner, const RECT* rect,
                   bool focusDocumentOnClose);

}  // namespace Framework::Menu

// False: there is no menu, or it has no entries. `updateWindow` may refresh each entry's state first.
bool CreateFromHmenuRecursive(HMENU menu, HWND updateWindow, XmlContainer& target,
                              const TmsStringT<wchar_t>& category, Framework::ImageList* images);
