#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>

#include "binding/BindCollection.h"
#include "platform/bindery/data-source.h"
#include "platform/xml.h"
#include "uiconfig/ItemProperties.h"

class ICmnUI_UIItem;
class IControlFactory;
class IDataContext;
class _ICmnUI_FrameWrkMgr;

// This id names the default caption, tooltip and icon of flyouts that the user creates.
inline constexpr wchar_t kBlankItem[] = L"06a175cb-64af-78a1-4ab6-5e8c1d9a184a";

inline constexpr wchar_t kNoTooltip[] = L"{none}";  // value of "tooltipRef": no tooltip

// These command ids are shared by many items, so they identify none.
inline constexpr unsigned kMadeInCodeCommand = 57534;
inline constexpr unsigned kMacroButtonCommand = 57496;

// The properties of one item, as defined in the application's document and changed in the user's document.
// Properties in the member `cache` are kept after the first reading, all others are read at each call.
// Listeners can register for "Caption", "Bitmap" and "Shortcut".
class WCmnUI_GlobalItemProperties : public IBroadcasterImpl<IBroadcaster>,
                                    public Framework::Internal::IItemProperties {
public:
    using Str = TmsStringT<wchar_t>;
    using ItemCreator = std::function<ICmnUI_UIItem*()>;

    // For an item that is defined in the application's or the user's document. `node`: the item's element in
    // these documents. If `node` is null, the element is searched for when it is needed.
    WCmnUI_GlobalItemProperties(_ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context,
                                const WCmnUI_Guid& guid, std::unique_ptr<WXmlCompositeNode> node);
    // For an item that is made in code.
    WCmnUI_GlobalItemProperties(_ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context,
                                const WCmnUI_Guid& guid, const ItemCreator& creator, unsigned commandId = 0);
    ~WCmnUI_GlobalItemProperties() override;
    WCmnUI_GlobalItemProperties(const WCmnUI_GlobalItemProperties&) = delete;
    WCmnUI_GlobalItemProperties& operator=(const WCmnUI_GlobalItemProperties&) = delete;

    virtual bool IsTemporary() const { return false; }
    virtual bool HasNoAttributes() const { return false; }  // true: there is no node to read attributes from
    virtual bool HasUserLayer() const { return true; }  // false: the user's changes to the item are not saved
    virtual bool IsIconCleared() const { return false; }
    virtual void OnShortcutChanged();
    virtual void SetIconCleared(bool) {}
    virtual WXmlDoc& GetAppDocument();
    virtual WXmlDoc& GetUserDocument();
    // Throws if neither document has the item.
    virtual WXmlCompositeNode& FindCompositeNodeInUIConfigFiles();

    // IItemProperties
    const WCmnUI_Guid& GetGuid() const override { return guid; }
    const Str& GetType() override;
    bool HasAttribute(const Str& name) override;
    bool HasFlyoutBarRef() override { return HasAttribute(L"flyoutBarRef"); }
    const Str& GetFlyoutBarRef() override;
    const Str& GetPrefillBarGuid() override;
    const Str& GetCaption() override;
    void SetUserCaption(const Str& text) override;
    const Str& GetToolTipBody() override;
    const Str& GetToolTipHeader() override;
    const Str& GetPlainToolTip() override;
    void SetUserToolTip(const Str& text) override;
    Str GetIcon() override;
    void SetIcon(const Str& icon) override;
    Str TakeUserIcon() override;
    bool HasUserCaption() override { return HasAttribute(L"userCaption"); }
    bool HasUserIcon() override;
    const Str& GetDynamicCommand() override;
    void ResetCache() override;
    Framework::IBaseBind* GetBind(const Str& name) override;

    const Str& NewForVersion();
    const Str& Component();
    const Str& DynamicCategory();
    const Str& GetToolTipGuid();
    bool IsToolTipCached() const { return cache.tip.has_value(); }
    CSize GetLength();
    const Str& GetShortcutText();
    bool IsUserCreated();
    // `places`: 1 toolbars, 2 menus, 4 status bar, 8 dockers, 16 palettes, 32 in-place editing.
    bool IsExcludedFrom(unsigned places);
    bool HasNoBitmapOnMenu();
    IControlFactory& ControlFactory();  // throws if there is no control for the item's type
    WBindCollection& _Binds();
    // Returns the value of a flag such as "enable", even if no control has been created for the item. Returns
    // false if the value cannot be read. Throws if items of this type have no such flag, or if the item's
    // binds cannot be created.
    bool IsOn(const wchar_t* property);
    // Returns the data context that the attribute "dataContext" of the item names, or null.
    static IDataContext* GetDataContext(const WCmnUI_Guid& guid, IDataContext* context);

    // Attributes in the user's document
    void SetCaptionRef(const Str& text);
    void SetTooltipRef(const Str& text);
    void SetType(const Str& text);
    void SetComponent(const Str& text);
    void SetNewForVersion(const Str& text);
    void SetFlyoutBarRef(const Str& text);
    void SetUserCreated();
    void SetAttribute(const Str& name, const Str& value);
    void SetLongPrompt(const Str& text) {
        WriteAttribute(L"@userLongPrompt", text);
        if (cache.plainTooltip) cache.plainTooltip = text;
    }
    void SetLength(int length) {  // -1: the control's own length
        Node().WriteableAttribute(L"@length").SetInt(length, -1);
        if (cache.length) cache.length = CSize(length, length);
    }
    void ResetLength() { cache.length.reset(); }

    // These changes last until the definition is read again. They do not replace texts set by the user.
    void SetCaption(const Str& text);
    void SetCachedText(const Str& newForVersion);
    void SetCurrentIcon(const Str& icon);
    void SetTipGuid(const Str& tipGuid);
    void NormalizeTipMarkup(const Str& text);
    // Removes the caption and the tooltip that the user has set.
    void ResetUserProperties();
    // Calls `use` with the properties of this item in each data context: open documents have their own.
    void ForEachContext(const std::function<void(WCmnUI_GlobalItemProperties&)>& use);

    void WatchDataSource(IDataSource& dataSource);  // releases the binds when the source is destroyed
    void ReleaseBinds();

    IDataContext* GetItemDataContext() const { return context; }
    _ICmnUI_FrameWrkMgr* GetFrameworkManager() const { return frameworkManager; }
    const ItemCreator& GetCreator() const { return creator; }
    unsigned GetCommandId() const { return commandId; }
    void SetCommandId(unsigned id) { commandId = id; }  // for all instances of the item
    bool IsUnavailable() const { return unavailable; }
    WXmlCompositeNode& Node();  // the merged node; throws when there is none

protected:
    void SetNode(std::unique_ptr<WXmlCompositeNode> newNode) { node = std::move(newNode); }
    // Finds the node at this path and keeps it. Null: there is none.
    WXmlCompositeNode* TryNode(const WXPath& path);
    virtual void WriteAttribute(const wchar_t* name, const Str& value);

private:
    using Text = std::optional<Str>;  // nullopt: not read yet
    struct Tip {
        Str body, header, guid;
        bool isCaption = false;  // true: the item has no tooltip, and `body` is its caption
    };

    WXmlValueAccessor Attribute(const wchar_t* name);
    const Str& Cached(Text& cache, const wchar_t* attribute);
    Str GetUserAttribute(const wchar_t* attribute);
    Tip ReadTip();
    Tip& CurrentTip();
    void SetTip(std::optional<Tip> tip);  // nullopt: reads the tooltip again when needed
    void LoadIcon();
    void RepairUserIcon();
    Str GetDefaultIcon();

    std::unique_ptr<WXmlCompositeNode> node;
    _ICmnUI_FrameWrkMgr* frameworkManager;
    IDataContext* context;
    WCmnUI_Guid guid;
    ItemCreator creator;
    unsigned commandId = 0;
    bool unavailable = false;

    struct Cache {
        Text newForVersion, type, caption, plainTooltip, shortcut, component, icon, flyoutBarRef,
            prefillBarGuid, dynamicCommand, dynamicCategory;
        std::optional<Tip> tip;
        std::optional<CSize> length;
        std::optional<bool> noBitmapOnMenu;
    } cache;
    IControlFactory* factory = nullptr;
    std::shared_ptr<WBindCollection> binds;  // also kept by other items that use these binds
    std::set<IDataSource*> watchedSources;
};
