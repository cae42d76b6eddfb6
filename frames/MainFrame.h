#pragma once

#include "frames/FrameWindow.h"
#include "frames/IMainFrame.h"

class WApplication;
class WSubFrame;
class WTrackerWnd;

inline constexpr const wchar_t* MainFrameId = L"Framework_MainFrame";

// The application frame. It creates and lists the floating frames. An item that is dropped outside all other
// targets gets a floating frame of its own.
class WMainFrame : public WFrameWindow, public IMainFrame {
public:
    using WFrameWindow::Str;

    WMainFrame(WApplication* application, IParent* parent, const WXmlNode& node);
    ~WMainFrame() override;

    bool Initialize() override;
    bool Show() override;
    void Hide() override;  // also closes the floating frames; later calls do nothing
    IElement* FindElement(const Str& id, bool mustBeVisible, bool mustHaveVisual) override;
    void SaveUserState() override;
    DropZones CollectDockTargets(Framework::IDockItem* dragged) override;

    bool IsMainFrame() override { return true; }
    bool CanHostDocuments() override { return true; }
    void SetTitle(const Str& docTitle) override;
    void DockTopmostFloatingDocument(const Str& category) override;
    bool HasFloatingDocumentFrames() override;
    std::vector<WFrameWindow*> GetDocumentFrames() override;
    std::unique_ptr<WKeptContent> ReadNextLayout(const WorkspaceComparison* comparison) override;
    void EndLayoutReload() override;
    IVisual* CreateVisual() override;

    void DragEnter(const DropZone& zone, Framework::IDockItem* item) override;
    bool DragOver(const DropZone& zone, Framework::IDockItem* item, CPoint start, CPoint current) override;
    void DragLeave(const DropZone& zone, Framework::IDockItem* item) override;
    bool Drop(const DropZone& zone, Framework::IDockItem* item, CPoint start, CPoint current) override;
    IFrameWindow* FloatItem(Framework::IDockItem* item, CPoint start, CPoint current,
                            const CRect* rect) override;

    // IMainFrame
    WContainer* CreateFloatingFrame(const Str& category, const CRect& rect, IDataContext* context,
                                    double scale, FrameHolder holder) override;
    void AddFloatingFrame(WFrameWindow* frame) override { floatingFrames.push_back(frame); }
    void RemoveFloatingFrame(WFrameWindow* frame) override;
    WFrameWindow* GetLowestFrameAbove(WFrameWindow* frame) override;
    WFrameWindow* GetTopmostFloatingFrame(unsigned kind) override;
    void RestoreStashedFrames() override;
    void StashFloatingFrames() override;

    void RestoreFloatingFrames(const WXmlNode& floatNode);
    void EnableFloatingFrames(bool enable);

    // In single-document mode each document has its own floating panels and toolbars. These functions find,
    // close and restore them.
    bool BelongsToDocument(WFrameWindow& frame);
    WFrameWindow* FindDocumentFrameOf(WFrameWindow& panel);  // null: not a panel of a document
    void ClosePanelsOf(WFrameWindow& document);              // first saves their arrangement, if necessary
    void RestorePanelsOf(WFrameWindow& document, WKeptContent* kept = nullptr);
    using WFrameWindow::FindFloatingPanels;
    FloatingPanels FindFloatingPanels(WFrameWindow& document);
    // Whether a document's frame has its top left corner at this point.
    bool HasDocumentAt(CPoint corner) const;
    Str DescribeArrangement(WFrameWindow& document);
    const std::vector<WFrameWindow*>& GetFloatingFrames() const { return floatingFrames; }

private:
    std::vector<WFrameWindow*> GetPanelsOf(WFrameWindow& document);
    std::vector<WFrameWindow*> GetFramesOf(WFrameWindow& document);  // the document's frame and its panels
    void SavePanels(const std::vector<WFrameWindow*>& panels, const WXmlNode& floating);
    bool HasUnplacedUserBar(WFrameWindow& document);
    void SaveDocument(WSubFrame& document);
    void SaveDocuments();
    WXmlNode FindSavedFrames();  // the "float" element of the workspace; invalid: none
    WXmlNode MakeSavedFrames();  // creates the workspace's "float" element if it is missing
    bool RestoreFloatingFrame(const WXmlNode& saved, const CRect& rect, IDataContext* context,
                              WKeptContent* kept = nullptr);
    WSubFrame* CreateSubFrame(WXmlNode node, const CRect& rect, const Str& category, double scale,
                              IDataContext* context, FrameHolder holder, WKeptContent* kept = nullptr);
    void AvoidOtherDocuments(CRect& document) const;
    void ApplyLegacyFloatingPlacements();
    bool KeepFloatingFrame(WFrameWindow& frame, WKeptContent& kept, const WorkspaceComparison& comparison);
    void SetApplicationVisual(IVisual* mainVisual);

    WApplication* application;
    std::unique_ptr<WTrackerWnd> dockTracker;   // the outline of a dragged item
    std::vector<WFrameWindow*> floatingFrames;  // the user-interface manager owns them
    bool shuttingDown = false;
    WXmlDoc stash;  // the frames that StashFloatingFrames has saved
    Str sdiTitle;
};
