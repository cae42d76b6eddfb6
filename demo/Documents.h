#pragma once

#include <memory>
#include <vector>

#include "core/AppEventListener.h"
#include "demo/DrawingView.h"
#include "platform/clipboard.h"
#include "platform/kernel/files.h"
#include "platform/utils/string.h"

class Document;

// The open drawings, and the commands that work on them.
class Documents : public CCmdTarget, public AppEventListener {
public:
    using Str = TmsStringT<wchar_t>;

    explicit Documents(int countAtStart);
    ~Documents() override;
    static Documents& Get();

    ToolSettings& GetTools() { return tools; }
    Document* GetActive() const;  // null: none
    Document* Find(IDataContext* context) const;
    // Opens a new drawing if `path` is empty. If `host` is empty, opens it in the active viewHost.
    Document* Open(const Str& path, const Str& host = Str());
    void OpenNoDrawings() { opensNoDrawings = true; }  // needed if the user interface has no viewHost
    // Needed if another instance of the program is already running. Otherwise both instances could open the
    // files of the last session.
    void DontReopenFormerFiles() { reopensFormerFiles = false; }
    // Needed if the program was started without arguments. The first time, it then opens a finished drawing
    // instead of an empty one.
    void OfferSample() { offersSample = true; }
    // For files that the user drags from other programs into this one.
    static DWORD GetDropEffect(const TmsClip::DataPtr& data);
    DWORD OpenDropped(const TmsClip::DataPtr& data);
    bool MayClose(Document& document);
    bool MayCloseAll(bool);
    void OnClosed(Document& document);
    // Called when the shapes, the selection or the file of the document change.
    void OnChanged(const Document& document);
    void OnVisibleAreaChanged(const Document& document);
    bool Save(Document& document, const Str& path);
    void SetDarkColors(bool dark);
    // Shows the selection of the active drawing with this outline style. nullopt ends the preview.
    void Preview(std::optional<OutlineStyle> style);

    const AFX_MSGMAP* GetMessageMap() const override;
    void InitEventMap() override;
    std::function<void(UINT)> onCommand;

private:
    void OnCommand(UINT id);
    void OnUpdate(CCmdUI* ui);
    Document* FindFor(const CCmdUI& ui) const;
    void OnStarted();
    void OnShuttingDown();
    void OnActiveViewChanged();
    void OpenFile(Str file);
    void OpenFirst();
    void OpenSample();
    void OnHelp(int) { ShowHelp(); }
    void OnThemeChange(unsigned long long, long long);
    void OnColorsChanged();
    void ShowHelp();
    void ShowOptions();
    Document* FindByFile(const Str& file) const;
    void AskForFile();
    bool Save(Document& document);  // asks for a file if the drawing has none
    bool SaveAs(Document& document);
    bool AskBeforeClosingAll();
    void SaveOpenFiles() const;  // saves the list of open files for the next start
    void RemoveClosed();

    ToolSettings tools;
    std::vector<std::unique_ptr<Document>> documents;
    std::shared_ptr<void> removal, opening;  // queued tasks, which only run while these pointers exist
    int countAtStart;
    bool opensNoDrawings = false;
    bool reopensFormerFiles = true;
    bool offersSample = false;
    int lastNumber = 0;  // the number in the title of the last new drawing
};
