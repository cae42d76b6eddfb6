#pragma once

#include <vector>

#include "core/UIItemCreators.h"
#include "items/Guid.h"
#include "platform/host/unknown.h"
#include "platform/mfc/values.h"
#include "platform/xml.h"

class CWnd;
class ICompositeItemVisualChild;
class IDataContext;
class XmlContainer;
class _ICmnUI_UIItem;

// Adds elements to the documents of the user interface at run time, and creates items from their definitions.
// Additions to the application's document are never saved.
class ICmnUI_UIItemFactory : public ICmnUI_Unknown {
public:
    virtual void AddItemData(const WXmlNode& node) = 0;
    virtual void AddCommandBar(const WXmlNode& node) = 0;
    virtual void AddDialog(const WXmlNode& node) = 0;

    // Creates an item in a child window of `parent`, for dialogs that are not defined in documents.
    virtual bool CreateItemWindow(const WCmnUI_Guid& guid, CWnd* parent, const CRect& rect, unsigned id,
                                  unsigned b, unsigned c, IDataContext* context, int border) = 0;
    virtual bool ReplaceDlgItemEx(CWnd* parent, unsigned id, const WCmnUI_Guid& guid, unsigned b, unsigned c,
                                  IDataContext* context, int border) = 0;
    virtual bool ReplaceDlgItem(CWnd* parent, unsigned id, const WCmnUI_Guid& guid, IDataContext* context,
                                int border) = 0;
    virtual ICmnUI_UIItem* GetDlgUIItem(unsigned id, CWnd* parent) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual WXmlNode& NewItemDataNode(WXmlNode& node) = 0;
    virtual WXmlNode& NewDialogNode(WXmlNode& node) = 0;
    virtual WXmlNode& NewCommandBarDataNode(WXmlNode& node) = 0;
    virtual XmlContainer& NewContainerNode(XmlContainer& container, const TmsStringT<wchar_t>& guid) = 0;
    virtual void AddContainer(const WXmlNode& node) = 0;
    virtual ICmnUI_UIItem* GetDlgUIItemByGuid(const WCmnUI_Guid& guid, CWnd* parent) = 0;
    virtual void UpdateDlgItems(std::vector<unsigned> ids, CWnd* parent, bool updateContainers, bool enable,
                                bool skipIdleUpdate) = 0;
};

// A returned reference to a GUID is valid as long as the item's properties exist. `ResolveItemGuid` may also
// return its argument.
class _ICmnUI_UIItemFactory : public ICmnUI_UIItemFactory {
public:
    virtual bool IsItemInAppConfig(WCmnUI_Guid guid) = 0;
    virtual const WCmnUI_Guid& ResolveItemGuid(const WCmnUI_Guid& guid) = 0;
    virtual const WCmnUI_Guid& CreateUserFlyoutBar() = 0;
    virtual const WCmnUI_Guid& CreateDynamicCommandItem(const TmsStringT<wchar_t>& command,
                                                        const TmsStringT<wchar_t>& category) = 0;
    virtual const WCmnUI_Guid& CreateTemporaryCommandItem(IDataContext* context, unsigned commandId,
                                                          TmsStringT<wchar_t> guid) = 0;
    virtual const WCmnUI_Guid& CreateTemporaryItem(const UIItemCreator& creator, unsigned commandId,
                                                   const TmsStringT<wchar_t>& caption,
                                                   const TmsStringT<wchar_t>& tip,
                                                   const TmsStringT<wchar_t>& icon,
                                                   const TmsStringT<wchar_t>& newForVersion) = 0;
    virtual const WCmnUI_Guid& CreateHostedItem(const TmsStringT<wchar_t>& typeName,
                                                const TmsStringT<wchar_t>& qualifier) = 0;
    virtual bool CreateToggleItem(const WCmnUI_Guid& guid) = 0;
    virtual bool RemoveHostedItem(const WCmnUI_Guid& guid) = 0;
    virtual bool RemoveComponentItems(const TmsStringT<wchar_t>& component) = 0;
    // The caller owns the new item. `typeName` replaces the type in the item's definition, unless `typeName`
    // is empty or the definition has no type.
    virtual _ICmnUI_UIItem* CreateItemControl(const WCmnUI_Guid& guid, IDataContext* context, bool flag,
                                              const TmsStringT<wchar_t>& typeName) = 0;
    virtual ICompositeItemVisualChild* CreateCompositeItemVisualChild(
        const WCmnUI_Guid& guid, IDataContext* context, const TmsStringT<wchar_t>& typeName) = 0;
    virtual const WCmnUI_Guid& GetPlaceholderItem(IDataContext* context, unsigned commandId,
                                                  unsigned placement, const TmsStringT<wchar_t>& caption,
                                                  const TmsStringT<wchar_t>& tip,
                                                  const TmsStringT<wchar_t>& icon,
                                                  const TmsStringT<wchar_t>& newForVersion,
                                                  unsigned flags) = 0;
    virtual void MergeIntoAppConfig(const TmsStringT<wchar_t>& section, const TmsStringT<wchar_t>& element,
                                    const WXmlNode& fragment) = 0;
};
