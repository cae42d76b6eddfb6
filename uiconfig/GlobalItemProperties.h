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

// Its texts and picture stand in for those that a user's own item has not got yet.
inline constexpr wchar_t kBlankItem[] = L"06a175cb-64af-78a1-4ab6-5e8c1d9a184a";

inline constexpr wchar_t kNoTooltip[] = L"{none}";  // as "tooltipRef"

// One item of the documents, the user's layer over the application's. Each answer is read once and kept until
// the cache is reset. Listeners hear of "Caption", "Bitmap" and "Shortcut".
class WCmnUI_GlobalItemProperties : public IBroadcasterImpl<IBroadcaster>,
                                    public Framework::Internal::IItemProperties {
public:
    using Str = TmsStringT<wchar_t>;
    using ItemCreator = std::function<ICmnUI_UIItem*()>;

    // Of the documents; takes the node over, which may be null.
    WCmnUI_GlobalItemProperties(_ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context,
                                const WCmnUI_Guid& guid, std::unique_ptr<WXmlCompositeNode> node);
    // Of an item made in code.
    WCmnUI_GlobalItemProperties(_ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context,
                                const WCmnUI_Guid& guid, const ItemCreator& creator, unsigned commandId = 0);
    ~WCmnUI_GlobalItemProperties() override;
    WCmnUI_GlobalItemProperties(const WCmnUI_GlobalItemProperties&) = delete;
    WCmnUI_GlobalItemProperties& operator=(const WCmnUI_GlobalItemProperties&) = delete;

    virtual bool IsTemporary() const { return false; }
    virtual bool HasNoAttributes() const { return false; }  // true spares it a node
    virtual bool HasUserLayer() const { return true; }      // false: all that is written is the program's
    virtual bool IsIconCleared() const { return false; }
    virtual void OnShortcutChanged();
    virtual void SetIconCleared(bool) {}
    virtual WXmlDoc& GetAppDocument();
    virtual WXmlDoc& GetUserDocument();
    virtual WXmlCompositeNode&
    FindCompositeNodeInUIConfigFiles();  // throws when neither document has the item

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
    bool HasReadToolTip() const { return cache.tip.has_value(); }
    CSize GetLength();
    const Str& GetShortcutText();
    bool IsUserCreated();
    bool IsExcludedFrom(
        unsigned places);  // 1 toolbars, 2 menus, 4 status bar, 8 dockers, 16 palettes, 32 in place
    bool HasNoBitmapOnMenu();
    IControlFactory& ControlFactory();  // throws when nobody makes this type
    WBindCollection& _Binds();
    bool IsOn(const wchar_t* property);  // without a live control; a source that fails says no
    static IDataContext* GetDataContext(const WCmnUI_Guid& guid,
                                        IDataContext* context);  // that its item names, or null

    // The documents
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
    void SetLength(int length) {  // -1: the control's own
        Node().WriteableAttribute(L"@length").SetInt(length, -1);
        if (cache.length) cache.length = CSize(length, length);
    }
    void ReadLengthAgain() { cache.length.reset(); }

    // What is shown, until the definition is read again. What the user has given himself stays.
    void SetCaption(const Str& text);
    void SetCachedText(const Str& newForVersion);
    void SetCurrentIcon(const Str& icon);
    void SetTipGuid(const Str& tipGuid);
    void NormalizeTipMarkup(const Str& text);
    void ResetUserProperties();

    void WatchDataSource(IDataSource& dataSource);  // the binds are read again when it goes
    void ReleaseBinds();

    IDataContext* GetItemDataContext() const { return context; }
    _ICmnUI_FrameWrkMgr* GetFrameworkManager() const { return frameworkManager; }
    const ItemCreator& GetCreator() const { return creator; }
    unsigned GetCommandId() const { return commandId; }
    void SetCommandId(unsigned id) { commandId = id; }  // of every live item
    bool IsUnavailable() const { return unavailable; }
    WXmlCompositeNode& Node();  // the merged node; throws when there is none

protected:
    void SetNode(std::unique_ptr<WXmlCompositeNode> newNode) { node = std::move(newNode); }
    // Keeps and answers the node at this path, or null.
    WXmlCompositeNode* TryNode(const WXPath& path);
    virtual void WriteAttribute(const wchar_t* name, const Str& value);

private:
    using Text = std::optional<Str>;  // nothing: not read yet
    struct Tip {
        Str body, header, guid;
        bool isCaption = false;  // for want of another
    };

    WXmlValueAccessor Attribute(const wchar_t* name);
    const Str& Cached(Text& cache, const wchar_t* attribute);
    Str GetUsersOwn(const wchar_t* attribute);
    Tip ReadTip();
    Tip& CurrentTip();
    void SetTip(std::optional<Tip> tip);  // nothing: it is read again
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
    std::shared_ptr<WBindCollection> binds;  // controls use them until they end
    std::set<IDataSource*> watchedSources;
};
