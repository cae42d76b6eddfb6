#pragma once

#include "frames/FrameWindow.h"

class WMainFrame;

// A floating frame for panels, toolbars or documents. It closes when its content has closed.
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
    // Returns the frame type that is shown. A floating frame for panels has no caption if it contains only
    // one panel host, and this host has a title bar: the title bar then moves the frame.
    Glazier::FrameType GetShownChromeKind();
    void DeleteFormerLayout(WKeptContent& kept) override;
    void BuildNextLayout(WKeptContent& kept) override;
    IVisual* CreateVisual() override;

    // Records `now`, the result of DescribeArrangement for this frame. Returns whether it has to be saved,
    // because it has changed or `isNeeded` is set. Always false until the frame is complete.
    bool UpdateArrangement(const Str& now, bool isNeeded);

    void SetGrowthAnchors(unsigned horizontal, unsigned vertical) { growthAnchors = {horizontal, vertical}; }

    // Returns the outermost container that is marked as "contentNode". Null: none is marked.
    static WContainer* FindMarkedContainer(WFrameWindow& frame);
    struct Content {
        bool exists = false;  // false: the content is empty, or consists only of empty dock hosts
        bool isShown = false;
    };
    static Content FindContent(WFrameWindow& frame);
    void ClosePanels();  // closes the panels that float around this document

protected:
    FloatingPanels FindFloatingPanels() override;

private:
    void UpdateCaption();
    void RecordFirstArrangement();
    void BindBarCaption();
    void ShowUnlessEmpty();

    WMainFrame& main;                                        // outlives this frame
    std::unique_ptr<Framework::IDataBind<Str>> captionBind;  // gives the frame the toolbar's caption
    bool mayHavePanels = false;  // true: floating panels that belong to this frame may be open
    bool isEmpty = false;        // hidden because its toolbar shows no items
    // The arrangement that was recorded last, only for a document's frame in single-document mode. Nullopt
    // until the frame is complete.
    std::optional<Str> arrangement;
    // The state of a frame that belongs to a document in single-document mode. Workspaces do not save this
    // state, because it could not be found again: each new frame gets a new id.
    std::optional<WXmlCompositeNode> ownState;
    bool widthUserSized = false;
    bool heightUserSized = false;
    std::pair<unsigned, unsigned> growthAnchors{Anchor_Left, Anchor_Top};
};
