#pragma once
// Data in several formats: on the clipboard and in a drag.

#include "platform/mfc/window.h"
#include "platform/ole/values.h"

#include <string>
#include <vector>

using CLIPFORMAT = uint16_t;
inline constexpr UINT CF_TEXT = 1;
inline constexpr UINT CF_BITMAP = 2;
inline constexpr UINT CF_DIB = 8;
inline constexpr UINT CF_UNICODETEXT = 13;
inline constexpr UINT CF_HDROP = 15;  // full paths of files as a text block, one per line

// The clipboard. While one window has it open, no other window can open it.
BOOL OpenClipboard(HWND window);
BOOL CloseClipboard();
BOOL EmptyClipboard();
HANDLE SetClipboardData(UINT format, HANDLE block);  // null: failed, the caller still owns the block
HANDLE GetClipboardData(UINT format);                // the clipboard keeps the block
BOOL IsClipboardFormatAvailable(UINT format);
UINT RegisterClipboardFormatW(const wchar_t* name);  // returns the same number for the same name
int GetClipboardFormatNameW(UINT format, wchar_t* buffer, int size);
BOOL AddClipboardFormatListener(HWND window);  // posts WM_CLIPBOARDUPDATE to the window after each change
BOOL RemoveClipboardFormatListener(HWND window);
// Replaces the content of the clipboard by a text. `window` may be null.
void CopyToClipboard(HWND window, std::wstring_view text);

using DROPEFFECT = DWORD;
inline constexpr DROPEFFECT DROPEFFECT_NONE = 0;
inline constexpr DROPEFFECT DROPEFFECT_COPY = 1;
inline constexpr DROPEFFECT DROPEFFECT_MOVE = 2;
inline constexpr DROPEFFECT DROPEFFECT_LINK = 4;

inline constexpr HRESULT DRAGDROP_S_DROP = 0x00040100;
inline constexpr HRESULT DRAGDROP_S_CANCEL = 0x00040101;
inline constexpr HRESULT DRAGDROP_S_USEDEFAULTCURSORS = 0x00040102;

// Data that can be read in several formats.
struct IDataObject : IUnknown {
    virtual std::vector<UINT> GetFormats() = 0;
    virtual HGLOBAL GetGlobalData(UINT format) = 0;  // a new block, which the caller frees, or null

protected:
    ~IDataObject() = default;
};
inline constexpr GUID IID_IDataObject = {0x0000010E, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

HRESULT OleSetClipboard(IDataObject* data);  // null: empties the clipboard
HRESULT OleGetClipboard(IDataObject** data);
HRESULT OleFlushClipboard();  // replaces this program's IDataObject on the clipboard by a copy of its data

// Reads an IDataObject. Several readers of the same data do not affect each other.
class COleDataObject {
public:
    COleDataObject() = default;
    explicit COleDataObject(IDataObject* data) { Attach(data); }
    ~COleDataObject() { Release(); }
    COleDataObject(const COleDataObject&) = delete;
    COleDataObject& operator=(const COleDataObject&) = delete;

    void Attach(IDataObject* data, BOOL addReference = TRUE);
    BOOL AttachClipboard();  // also succeeds if the clipboard is empty
    void Release();
    BOOL IsDataAvailable(CLIPFORMAT format) const;
    HGLOBAL GetGlobalData(CLIPFORMAT format) const;  // the caller frees it
    std::vector<UINT> GetFormats() const;
    IDataObject* GetIDataObject() const { return m_lpDataObject; }

private:
    IDataObject* m_lpDataObject = nullptr;
};

// Decides when a drag begins and ends, and how the pointer looks.
class COleDropSource {
public:
    COleDropSource() = default;
    virtual ~COleDropSource() = default;

    // Waits until the pointer leaves the start rectangle, or a moment has passed. FALSE: the button was
    // released first, or the drag was cancelled.
    virtual BOOL OnBeginDrag(CWnd* window);
    virtual HRESULT QueryContinueDrag(BOOL escapePressed, DWORD keyState);  // S_OK: the drag continues
    virtual HRESULT GiveFeedback(DROPEFFECT effect);  // effect: what a drop at the pointer would do

    CRect m_rectStartDrag;  // in screen coordinates; empty: any move starts the drag
    BOOL m_bDragStarted = FALSE;
    DWORD m_dwButtonDrop = 0;    // the button that is held: its release drops the data
    DWORD m_dwButtonCancel = 0;  // mouse buttons that cancel the drag when pressed
};

// Objects are created with `new` and deleted by the last Release. GetGlobalData returns copies of the data.
class COleDataSource : public IDataObject {
public:
    COleDataSource() = default;

    void CacheGlobalData(CLIPFORMAT format, HGLOBAL block);  // takes ownership of the block
    void Empty();
    // Runs the drag and returns the effect that the target has performed. Rectangle and source may be null.
    DROPEFFECT DoDragDrop(DWORD allowed = DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK,
                          const RECT* startDrag = nullptr, COleDropSource* source = nullptr);
    void SetClipboard();                         // the clipboard keeps a reference
    static COleDataSource* GetClipboardOwner();  // null: no COleDataSource is on the clipboard

    HRESULT QueryInterface(const GUID& iid, void** result) override;
    ULONG AddRef() override;
    ULONG Release() override;
    std::vector<UINT> GetFormats() override;
    HGLOBAL GetGlobalData(UINT format) override;

protected:
    virtual ~COleDataSource();

private:
    struct Entry {
        UINT format;
        HGLOBAL block;
    };
    std::vector<Entry> entries;
    ULONG references = 1;
};

// Receives drops for a window and for its child windows without a target of their own. Points are client
// coordinates of the window.
class COleDropTarget {
public:
    COleDropTarget() = default;
    virtual ~COleDropTarget() { Revoke(); }
    COleDropTarget(const COleDropTarget&) = delete;
    COleDropTarget& operator=(const COleDropTarget&) = delete;

    BOOL Register(CWnd* window);  // FALSE: no window, or the window or this target is registered already
    void Revoke();                // also called when the window is destroyed

    virtual DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point);
    virtual DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point);
    virtual void OnDragLeave(CWnd* window);
    virtual BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point);
    // Handles a drop and returns its effect. -1: OnDrop is called instead.
    virtual DROPEFFECT OnDropEx(CWnd* window, COleDataObject* data, DROPEFFECT drop, DROPEFFECT allowed,
                                CPoint point);

private:
    HWND registered = nullptr;
};

namespace TmsOle {

// Passes one drag on to the drop targets of this program. The drag may come from another program. A target
// that has received OnDragEnter also receives OnDragLeave or the drop, unless it is revoked first.
class DragSession {
public:
    DragSession(IDataObject* data, DROPEFFECT allowed);
    ~DragSession();  // calls Leave
    DragSession(const DragSession&) = delete;
    DragSession& operator=(const DragSession&) = delete;

    DROPEFFECT Move(POINT screen, DWORD keyState);
    void Leave();
    DROPEFFECT Drop(POINT screen, DWORD keyState);  // DROPEFFECT_NONE: no target took the data

private:
    COleDataObject data;
    DROPEFFECT allowed, effect = DROPEFFECT_NONE;
    HWND window = nullptr;  // window of the target that was entered
};

}  // namespace TmsOle
