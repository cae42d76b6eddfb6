#pragma once

#include <map>

#include "frames/Element.h"
#include "frames/Parent.h"

class ICompositeItem;
class WCmnUI_Control;
class WKeptContent;
namespace Framework::Internal {
class IDockHost;
}

bool IsCommandBarName(const TmsStringT<wchar_t>& element);  // "toolbar", "menu", ...

// An element that can contain other elements, such as a dock host, view, panel, toolbar or group. Frames are
// not containers, but each has one as its content.
class WContainer : public IElement, public IParent {
public:
    enum Role : int {
        Role_NotRead = 0,
        Role_SingleColumnRoot = 1,
        Role_OptionsPageSection = 2,
        Role_Subsection = 3,
        Role_OptionsPage = 4,
        Role_ContentArea = 5,
        Role_CommandArea = 6,
        Role_LayoutOnly = 7,
        Role_ToolBar = 8,
        Role_PropertyBar = 9,
        Role_DockerRoot = 10,
        Role_TabbedPropertySheet = 11,
        Role_AdvancedSection = 12,
        Role_DialogRoot = 13,
        Role_PopupDialogRoot = 14,
        Role_GroupBox = 15,
        Role_ListBoxFrame = 16,
        Role_ListBoxFrameMacOSOnly = 17,
        Role_SpecialExternalTabStrip = 18,
    };
    enum HeaderStyle : int {
        Header_NotRead = 0,
        Header_None = 1,
        Header_GroupBox = 2,
        Header_Flat = 3,
        Header_FlatCollapsible = 4,
        Header_Superflat = 5,
        Header_SuperflatCollapsible = 6,
        Header_SuperflatSeparator = 7,
        Header_DialogCollapsible = 8,
        Header_LightBorder = 9,
        Header_LineCollapsible = 10,
        Header_TriangleCollapsible = 11,
    };

    WContainer(IParent* parent, const WXmlNode& node, IDataContext* context = nullptr);
    ~WContainer() override;

    // IElement
    bool Initialize() override;
    bool Show() override;
    void Hide() override;
    void InvalidateLayout() override;
    bool Update() override;
    Str GetFocusItemId() override;
    IElement* FindElement(const Str& id, bool mustBeVisible, bool mustHaveVisual) override;
    int GetItemFace() override;
    int GetDock() override;
    void SetDock(int position) override;
    Str GetQualifiedId() override { return key; }
    bool Walk(Visitor visitor) override;
    void SaveUserState() override;
    DropZones CollectDockTargets(Framework::IDockItem* dragged) override;
    WXmlNode Save(const WXmlNode& parentNode) override;
    Str GetTypeName() override { return L"container"; }
    WContainer* ToContainer() override { return this; }

    // IParent
    IVisual* GetVisual() override { return visual; }
    IElement* GetElement() override { return this; }
    ICmnUI_FrameWrkMgr* GetFrameWrkMgr() override { return GetFrameworkManager(); }
    IDataContext* GetDataContext() override { return ResolveDataContext(); }
    void OnChildShown(IElement*, bool isShown) override {
        childrenChanged = true;
        if (isShown) CancelHide();  // the container may have asked to hide while it was empty
    }

    virtual bool HasPersistentId() { return hasOwnId; }  // whether the id is the same after a restart
    virtual int GetRole();
    virtual bool UpdateChild(IElement* child) { return child->Update(); }
    virtual void SetParent(WContainer* newParent);
    virtual bool IsCollapsible();
    virtual CRect GetPadding();  // in pixels at 96 dpi
    void DropPadding() { padding = CRect(); }
    virtual int GetMinItemHeight();
    virtual int GetMinItemWidth();
    virtual int GetMaxItemHeight();
    virtual int GetMaxItemWidth();
    virtual bool GetToolbarFlag() { return false; }
    virtual IVisual* CreateVisual();

    WXmlNode ResolveReference(Str guidRef, const Str& elementName);
    // Returns the element for a node: a new one, or one that was kept from the former workspace. The caller
    // inserts and shows it. Null: the node needs no element, or it could not be created.
    // `keepsPlaceOfAbsent`: returns a WAbsentPanel for a panel or bar whose definition is missing, but may
    // come back.
    IElement* CreateChildElement(const WXmlNode& child, bool keepsPlaceOfAbsent = false);
    const std::vector<IElement*>& GetChildren() const { return children; }
    int IndexOfChild(const IElement* child) const;  // -1: not a child
    bool HasChildShownAtNextStart() const;
    void InsertChild(IElement* child, int index);  // takes ownership; index -1: at the end
    void RemoveChild(IElement* child);             // does not delete it
    void ClearChildren();
    // ShowChildren and HideChildren do not show or hide the container's own window.
    void ShowChildren();
    void HideChildren();
    bool ShowsChildren() const { return childrenShown; }
    bool IsCollapsed();
    void SetCollapsed(bool collapse);
    // False: code of the placeholder item's content is still running, so the content cannot be replaced yet.
    bool CanSwapContent() const;
    // Replaces the content that is shown for the placeholder item `placeholderId`, the only item in this
    // container. If the new content has the same GUID as the old one, children with a "guidRef" are reused,
    // except those with the attribute "doNotCache".
    void SetPlaceholderContent(const WXmlNode& content, const Str& placeholderId);
    int GetHeaderStyle();
    int GetItemBorder();
    int GetTextJustification();
    int GetBackgroundColour();
    void SetTooltipBackground();
    ICompositeItem* GetCompositeItem() const { return compositeItem; }
    void SetCompositeItem(ICompositeItem* item) { compositeItem = item; }
    void SetRole(int newRole) { role = newRole; }
    // Returns the node in the layout, which may be a mere reference to a definition.
    const WXmlNode& GetSourceNode() const { return sourceNode; }
    const WXmlNode& GetChildNode() const { return childNode; }  // the node whose children become elements
    const WXPath& GetDefinition() const { return definition; }

    Framework::Internal::IDockHost* FindDocumentDockHost();

    // A change of workspace calls these three functions in this order.
    void ReadNextLayout();
    void DeleteFormerLayout(WKeptContent& kept);  // except the elements in `kept`
    void BuildNextLayout(WKeptContent& kept);
    // The elements in `kept` are reused when the children are created. Null: none.
    void SetKeptContent(WKeptContent* kept) { keptContent = kept; }
    // The next call of Show() moves the element to another parent, if possible with its window.
    void MoveWhenShown(WContainer& newParent, const WXmlNode& place);
    // Completes the move that MoveWhenShown has prepared. If Show() has not moved the element's window yet,
    // the window is destroyed, and the next call of Show() creates a new one.
    void EndMove();

protected:
    void MarkClosedByUser();  // does nothing if this element was hidden together with its parent
    void LoadState();
    WXmlNode SaveAttributes(const WXmlNode& parentNode);
    WCmnUI_Control* GetControl() const;

    bool hasOwnId = true;  // false: the id is generated
    WXmlNode sourceNode;
    WXmlNode childNode;
    Str key;

private:
    int InheritedAttribute(int& cache, LayoutAttribute name, const WXmlNode& from, int absent,
                           int (*parse)(const Str&));
    int SizeAttribute(std::optional<int>& cache, LayoutAttribute name, int absent);
    CRect CalculatePadding();
    std::unique_ptr<IElement> MakeElement(const WXmlNode& child);
    bool IsInsideItself() const;
    bool LacksDefinition();
    // The action may remove other children, which are then skipped.
    void ForEachChild(TmsUtils::function_view<void(IElement*)> action);
    void UpdateContent();
    void BuildChildren();
    void DropEmptyState();
    bool MoveToNextParent();  // false: the new parent cannot be shown
    void RefreshContent(WContainer& shown, const WXmlNode& content);

    WXPath definition;                 // path of the definition to which the node refers; empty: none
    WContainer* nextParent = nullptr;  // target of MoveWhenShown, until the move is done
    WKeptContent* keptContent = nullptr;
    std::vector<IElement*> children;
    // Elements that a placeholder can reuse when its content changes. The key is the GUID of the element.
    // Elements that the present content does not contain are hidden.
    std::map<Str, IElement*, LessNoCase> contentCache;
    // In the members from `role` to `headerStyle`, 0 means that the value has not been read yet.
    int role = 0;
    int itemFace = 0;
    int itemBorder = 0;
    int backgroundColour = 0;
    int textJustification = 0;
    int dock = 0;
    int headerStyle = 0;
    std::optional<CRect> padding;
    std::optional<int> minItemHeight, minItemWidth, maxItemHeight, maxItemWidth;
    std::optional<bool> collapsed;
    bool initialized = false;
    bool childrenShown = false;
    bool childrenChanged = false;
    ICompositeItem* compositeItem = nullptr;  // null: there is no window
};

inline WContainer* AsContainer(IElement* element) { return element ? element->ToContainer() : nullptr; }
