#pragma once

#include "frames/FrameWindow.h"

class WMainFrame;

// A floating frame. It goes when its last panel or view has gone.
class WSubFrame : public WFrameWindow {
public:
    WSubFrame(WMainFrame& main, const WXmlNode& node, IDataContext* context, FrameHolder holder);
    ~WSubFrame() override;

    bool Show() override;
    void Hide() override;
    bool Update() override;
    void SaveUserState() override;
    WXmlCompositeNode* FindStateNode() override;

    bool IsSubFrame() override { return true; }
    bool IsWelcomeFrame() override;
    bool CanHostDocuments() override { return windowKind < ToolWindow; }
    void OnSetFocus() override;
    void OnActivated() override;
    void OnMoved() override;
    std::pair<unsigned, unsigned> GetGrowthAnchors() override { return growthAnchors; }
    bool IsWidthUserSized() override { return widthUserSized; }
    bool IsHeightUserSized() override { return heightUserSized; }
    void SetWidthUserSized(bool value) override;
    void SetHeightUserSized(bool value) override;
    bool IsToolWindow() override { return windowKind == ToolWindow; }
    void SetTitle(const Str& docTitle) override;
    // As shown. A single panel host that has a title bar, which moves the frame, needs no second caption.
    Glazier::FrameType GetShownChromeKind();
    void LeaveLayout(WKeptContent& kept) override;
    void BuildNextLayout(WKeptContent& kept) override;
    IVisual* CreateVisual() override;

    // Of a document with a frame of its own: whether it was arranged since it came, or since this was last
    // asked, or is complete and `isNeeded`.
    bool TakeArrangement(const Str& now, bool isNeeded);

    void SetGrowthAnchors(unsigned horizontal, unsigned vertical) { growthAnchors = {horizontal, vertical}; }

    struct Content {
        bool exists = false;  // anything but dock hosts
        bool isShown = false;
    };
    static Content FindContent(WFrameWindow& frame);
    void ClosePanels();  // that float around its document, while they share the data context

protected:
    FloatingPanels FindPanelsAround() override;

private:
    void UpdateCaption();
    void NoteArrangement();
    void FollowBarCaption();
    void ShowUnlessEmpty();

    WMainFrame& main;                                        // outlives it
    std::unique_ptr<Framework::IDataBind<Str>> captionBind;  // of the toolbar in it
    bool hasPanels = false;                                  // that may float around it
    bool isEmpty = false;            // a toolbar that shows no items, and is hidden for that
    std::optional<Str> arrangement;  // nothing: it has just come
    // That of a document or its panels has another id each time: no workspace keeps its state.
    std::optional<WXmlCompositeNode> ownState;
    bool widthUserSized = false;
    bool heightUserSized = false;
    std::pair<unsigned, unsigned> growthAnchors{Anchor_Left, Anchor_Top};
};
