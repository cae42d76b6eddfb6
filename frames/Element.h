#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "containers/DockTarget.h"
#include "frames/LayoutAttributes.h"
#include "items/DockPosition.h"
#include "items/Guid.h"
#include "platform/xml.h"

class ICmnUI_FrameWrkMgr;
class IDataContext;
class IParent;
class IVisual;
class WCmnUI_ToolBarData;
class WContainer;
class WUserInterfaceMgr;
class _ICmnUI_FrameWrkMgr;

// The object for a node of a layout: a frame, dialog, panel, bar or item. Hiding the element destroys only
// its visual.
class IElement : public TmsUtils::LifetimeTracked {
public:
    using Str = TmsStringT<wchar_t>;
    using Visitor = TmsUtils::function_view<bool(IElement*)>;  // false: skips the element's children
    using DropZones = std::vector<DropZone>;

    IElement(IParent* parent, const WXmlNode& node, IDataContext* context);
    virtual ~IElement();
    IElement(const IElement&) = delete;
    IElement& operator=(const IElement&) = delete;

    virtual bool Initialize() = 0;  // reads the node and creates the children
    virtual bool Show() = 0;
    virtual void Hide() = 0;
    virtual bool IsDestroyedOnClose() { return true; }  // false: closing only hides the element
    virtual void RequestClose();                        // takes effect at the next update, like RequestHide
    virtual void RequestHide();
    void CancelRequests() { hideRequested = closeRequested = false; }
    void CancelHiding() { hideRequested = false; }
    virtual void InvalidateLayout() {}
    // False: the element was asked to close and has hidden itself. The caller then deletes it.
    virtual bool Update() = 0;
    virtual void Focus();
    virtual Str GetFocusItemId() { return {}; }
    virtual IElement* FindElement(const Str& id, bool mustBeVisible, bool mustHaveVisual);
    virtual int GetItemFace() { return 0; }
    virtual int GetDock() { return 0; }
    virtual void SetDock(int) {}
    virtual Str GetCaption();
    virtual void LoadCaption();
    virtual Str GetQualifiedId() { return {}; }  // "docker:" + id and the like
    virtual WCmnUI_ToolBarData* GetBarData() { return nullptr; }
    virtual IElement* GetFrame();
    // In single-document mode, returns the id of the frame to which the element belongs. For a floating
    // panel, that is the frame of its document or the application frame. Empty: none.
    virtual Str GetFrameSourceText();
    virtual WXmlCompositeNode* FindStateNode();  // null: the element saves no state
    void DeleteSavedState();                     // for elements whose state is never read again
    virtual bool Walk(Visitor visitor) = 0;
    void ForAll(void (IElement::*function)());  // calls the function for this element and all inside it
    virtual void SaveUserState() {}
    virtual bool IsTracked() { return false; }  // whether the user-interface manager finds it by id
    virtual DropZones CollectDockTargets(Framework::IDockItem*) { return {}; }
    virtual WXmlNode Save(const WXmlNode&) { return {}; }  // invalid: nothing was written
    virtual bool IsShownAtNextStart();
    virtual Str GetTypeName() { return {}; }
    virtual bool UsesItemDataContext() { return false; }

    virtual WContainer* ToContainer() { return nullptr; }

    IParent* GetParent() const { return parent; }
    const WXmlNode& GetNode() const { return node; }
    WXmlValueAccessor Attribute(LayoutAttribute name) const { return node.Attribute(name.path); }
    const Str& GetId() const { return id; }
    void SetId(const Str& newId);
    IVisual* GetVisual() const { return visual; }
    bool IsShown() const { return shown; }
    bool IsUserVisible() const { return userVisible; }
    void SetUserVisible(bool visible) { userVisible = visible; }
    IDataContext* ResolveDataContext();
    ICmnUI_FrameWrkMgr* GetFrameworkManager() const;
    _ICmnUI_FrameWrkMgr* GetInternalFrameworkManager() const;
    WUserInterfaceMgr* GetUIManager() const;  // may be null
    bool IsSDIMode() const;                   // whether each document has its own frame
    void SetCachedHidden(bool hidden);
    // An element that outlives its data context releases it, and ResolveDataContext finds another one.
    bool UsesDataContext(const IDataContext* context) const { return dataContext == context; }
    void ReleaseDataContext(const IDataContext* ended) {
        if (dataContext == ended) dataContext = nullptr;
    }
    void DropStateNode() { stateNode.reset(); }

    // Marks an element whose code is running. Closing that element, or one that contains it, waits until the
    // mark is removed.
    class Busy {
    public:
        enum Work { Working, Updating, Closing };

        explicit Busy(IElement* element, Work work = Working)
            : element(element), work(work), outer(innermost) {
            innermost = this;
        }
        ~Busy() { innermost = outer; }
        Busy(const Busy&) = delete;
        Busy& operator=(const Busy&) = delete;

    private:
        friend class IElement;
        static inline Busy* innermost = nullptr;

        IElement* element;  // null: none was given, or it was deleted meanwhile
        Work work;
        Busy* outer;
    };
    bool IsBusy() const;     // whether this element or one inside it is marked as busy
    bool IsUpdating();       // whether this element, or one around it in the same frame, is being updated
    bool IsClosing() const;  // whether this element or one around it is closing; nothing may open in it
    // Whether closing has to wait, because the element or a pop-up over it is marked as busy, or because its
    // window, or a child or owned window, is handling a message. With `ignoresCurrentMessage`, the message
    // that is being handled right now does not count.
    bool IsAtWork(bool ignoresCurrentMessage = false) const;

protected:
    void Register();
    bool MarkShown();  // false: the element is closing and must not open
    void MarkHidden();
    void CancelHide() { hideRequested = false; }
    bool HasRequests() const { return hideRequested || closeRequested; }
    // Hides the element if RequestHide or RequestClose was called, but not while code of the element is
    // running (see IsAtWork). Returns false if the element was hidden because of RequestClose. Update must
    // then return false, too, so that its caller deletes the element.
    bool ConsumeRequests();
    bool IsVisualFit(bool mustBeVisible, bool mustHaveVisual) const;

    IParent* parent;
    WXmlNode node;
    IDataContext* dataContext;
    IVisual* visual = nullptr;  // deleted by IVisual::Destroy
    bool shown = false;
    bool userVisible = true;

private:
    std::optional<Str> caption;  // nullopt: not loaded yet
    Str id;
    std::unique_ptr<WXmlCompositeNode> stateNode;
    bool hideRequested = false;
    bool closeRequested = false;
    bool tracked = false;
    Str key;

    bool IsIn(const IElement* around) const;
};
