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

// A node of a layout while the program runs. It outlives its window: hiding destroys the visual only.
class IElement : public TmsUtils::LifetimeTracked {
public:
    using Str = TmsStringT<wchar_t>;
    using Visitor = TmsUtils::function_view<bool(IElement*)>;  // false: not what is below
    using DropZones = std::vector<DropZone>;

    IElement(IParent* parent, const WXmlNode& node, IDataContext* context);
    virtual ~IElement();
    IElement(const IElement&) = delete;
    IElement& operator=(const IElement&) = delete;

    virtual bool Initialize() = 0;  // reads what the node says and builds the children
    virtual bool Show() = 0;
    virtual void Hide() = 0;
    virtual bool IsDestroyedOnClose() { return true; }  // else closing only hides it
    virtual void RequestClose();                        // both at the next update
    virtual void RequestHide();
    void CancelRequests() { hideRequested = closeRequested = false; }
    void CancelHiding() { hideRequested = false; }
    virtual void InvalidateLayout() {}
    // False: the owner deletes it. What it updates may do so itself, which answers true.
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
    virtual Str GetFrameSourceText();  // the frame that its data context belongs to, in single-document mode
    virtual WXmlCompositeNode* FindStateNode();  // null: it keeps no state
    void ForgetState();                          // for good: nothing will ask for it again
    virtual bool Walk(Visitor visitor) = 0;
    void ForAll(void (IElement::*function)());  // what is in it, too
    virtual void SaveUserState() {}
    virtual bool IsTracked() { return false; }  // the user-interface manager knows it by its id
    virtual DropZones CollectDockTargets(Framework::IDockItem*) { return {}; }
    virtual WXmlNode Save(const WXmlNode&) { return {}; }  // invalid: nothing was written
    virtual bool IsShownAtNextStart() { return visual; }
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
    WUserInterfaceMgr* GetUIManager() const;  // null: none
    bool IsSDIMode() const;                   // each document has a frame of its own
    void SetCachedHidden(bool hidden);
    // One that outlives its data context finds another.
    bool UsesDataContext(const IDataContext* context) const { return dataContext == context; }
    void LeaveDataContext(const IDataContext* gone) {
        if (dataContext == gone) dataContext = nullptr;
    }
    void DropStateNode() { stateNode.reset(); }

    // Stands while functions of the element run. Whoever closes it, or what is around it, waits for their
    // end.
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

        IElement* element;  // null: none, or it has gone
        Work work;
        Busy* outer;
    };
    bool IsBusy() const;     // it, or something in it
    bool IsUpdating();       // it, or what is around it in its frame
    bool IsClosing() const;  // it, or what is around it: nothing opens there
    // Busy, or a message to its window or one that would go with it is being handled. `besides`: other than
    // the present one.
    bool IsAtWork(bool besides = false) const;

protected:
    void Register();
    bool MarkShown();  // false: it must not open
    void MarkHidden();
    void CancelHide() { hideRequested = false; }
    bool HasRequests() const { return hideRequested || closeRequested; }
    // Every kind's update begins with it. False: it was asked to close, and is hidden.
    bool ConsumeRequests();
    bool IsVisualFit(bool mustBeVisible, bool mustHaveVisual) const;

    IParent* parent;
    WXmlNode node;
    IDataContext* dataContext;
    IVisual* visual = nullptr;  // goes by IVisual::Destroy
    bool shown = false;
    bool userVisible = true;

private:
    std::optional<Str> caption;  // nothing: not loaded yet
    Str id;
    std::unique_ptr<WXmlCompositeNode> stateNode;
    bool hideRequested = false;
    bool closeRequested = false;
    bool tracked = false;
    Str key;

    bool IsIn(const IElement* around) const;
};
