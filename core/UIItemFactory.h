/*
 * Declares the class that supplies items to programs and to the framework itself: nodes to fill,
 * items made at run time, controls, and item windows in dialogs. The usual path is to make an
 * item, keep its GUID, and pass the GUID to a function that builds the control. The one field
 * points to the framework manager, and the private functions derive the documents, the root
 * context and its item manager from it on each call.
 */
#pragma once

#include "core/IUIItemFactory.h"

class WCmnUI_FrameWorkMgrPriv;
class WCmnUI_GlobalItemProperties;
class _ICmnUI_FrameWrkMgr;
class _ICmnUI_GlobalItemPropMgr;

class WCmnUI_UIItemFactory : public _ICmnUI_UIItemFactory {
public:
    using Str = TmsStringT<wchar_t>;

    // Only stores the pointer. The manager is not owned, must not be null and has to outlive the
    // factory.
    explicit WCmnUI_UIItemFactory(_ICmnUI_FrameWrkMgr* frameworkManager)
        : frameworkManager(frameworkManager) {}

    // ICmnUI_UIItemFactory
    WXmlNode& NewItemDataNode(WXmlNode& node) override;
    WXmlNode& NewDialogNode(WXmlNode& node) override;
    WXmlNode& NewCommandBarDataNode(WXmlNode& node) override;
    XmlContainer& NewContainerNode(XmlContainer& container, const Str& guid) override;
    void AddItemData(const WXmlNode& node) override;
    void AddCommandBar(const WXmlNode& node) override;
    void AddDialog(const WXmlNode& node) override;
    void AddContainer(const WXmlNode& node) override;
    bool CreateItemWindow(const WCmnUI_Guid& guid, CWnd* parent, const CRect& rect, unsigned id, unsigned b,
                          unsigned c, IDataContext* context, int border) override;
    bool ReplaceDlgItemEx(CWnd* parent, unsigned id, const WCmnUI_Guid& guid, unsigned b, unsigned c,
                          IDataContext* context, int border) override;
    bool ReplaceDlgItem(CWnd* parent, unsigned id, const WCmnUI_Guid& guid, IDataContext* context,
                        int border) override;
    ICmnUI_UIItem* GetDlgUIItem(unsigned id, CWnd* parent) override;
    ICmnUI_UIItem* GetDlgUIItemByGuid(const WCmnUI_Guid& guid, CWnd* parent) override;
    void UpdateDlgItems(std::vector<unsigned> ids, CWnd* parent, bool updateContainers, bool enable,
                        bool skipIdleUpdate) override;

    // _ICmnUI_UIItemFactory
    bool IsItemInAppConfig(WCmnUI_Guid guid) override;
    // Needed before a GUID is used that may be the placeholder for a new flyout. Each call with
    // the placeholder creates another bar, so keep the result.
    const WCmnUI_Guid& ResolveItemGuid(const WCmnUI_Guid& guid) override;
    const WCmnUI_Guid& CreateUserFlyoutBar() override;
    const WCmnUI_Guid& CreateDynamicCommandItem(const Str& command, const Str& category) override;
    const WCmnUI_Guid& CreateTemporaryCommandItem(IDataContext* context, unsigned commandId,
                                                  Str guid) override;
    const WCmnUI_Guid& CreateTemporaryItem(const UIItemCreator& creator, unsigned commandId,
                                           const Str& caption, const Str& tip, const Str& icon,
                                           const Str& newForVersion) override;
    const WCmnUI_Guid& CreateHostedItem(const Str& typeName, const Str& qualifier) override;
    bool CreateToggleItem(const WCmnUI_Guid& guid) override;
    bool RemoveHostedItem(const WCmnUI_Guid& guid) override;
    bool RemoveComponentItems(const Str& component) override;
    // The caller owns the new control. Throws if the item or the type is not available.
    _ICmnUI_UIItem* CreateItemControl(const WCmnUI_Guid& guid, IDataContext* context, bool flag,
                                      const Str& typeName) override;
    ICompositeItemVisualChild* CreateCompositeItemVisualChild(const WCmnUI_Guid& guid, IDataContext* context,
                                                              const Str& typeName) override;
    const WCmnUI_Guid& GetPlaceholderItem(IDataContext* context, unsigned commandId, unsigned placement,
                                          const Str& caption, const Str& tip, const Str& icon,
                                          const Str& newForVersion, unsigned flags) override;
    // `section` is an absolute path that starts with a slash and the root element, as in
    // "/uiConfig/dialogs". The first character is cut off when the section has to be created.
    void MergeIntoAppConfig(const Str& section, const Str& element, const WXmlNode& fragment) override;

private:
    WCmnUI_FrameWorkMgrPriv& Priv() const;
    WXmlDoc& AppDoc() const;
    WXmlDoc& UserDoc() const;
    IDataContext* RootContext() const;
    // Requires that the framework manager has a data context.
    _ICmnUI_GlobalItemPropMgr& RootItems() const;

    WXmlCompositeNode FindItem(const Str& guid) const;  // in the application's and the user's UI document
    // Adds an item with a new GUID to the user's UI document.
    WXmlNode AppendUserItem();
    // Takes ownership of the properties. The returned GUID comes from the stored ones, which may
    // be older ones with an equal GUID.
    const WCmnUI_Guid& AddProperties(IDataContext* context,
                                     std::unique_ptr<WCmnUI_GlobalItemProperties> properties);

    _ICmnUI_FrameWrkMgr* frameworkManager;
};
