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
inline constexpr UINT CF_HDROP = 15;  // here the full paths as one text block, a line each

// The clipboard itself. A window keeps it open; others cannot open it meanwhile.
BOOL OpenClipboard(HWND window);
BOOL CloseClipboard();
BOOL EmptyClipboard();
HANDLE SetClipboardData(UINT format, HANDLE block);  // takes the block when it answers it
HANDLE GetClipboardData(UINT format);                // stays the clipboard's
BOOL IsClipboardFormatAvailable(UINT format);
UINT RegisterClipboardFormatW(const wchar_t* name);  // one number per name, from 0xC000
int GetClipboardFormatNameW(UINT format, wchar_t* buffer, int size);
BOOL AddClipboardFormatListener(HWND window);  // WM_CLIPBOARDUPDATE is posted to it after each change
BOOL RemoveClipboardFormatListener(HWND window);

using DROPEFFECT = DWORD;
inline constexpr DROPEFFECT DROPEFFECT_NONE = 0;
inline constexpr DROPEFFECT DROPEFFECT_COPY = 1;
inline constexpr DROPEFFECT DROPEFFECT_MOVE = 2;
inline constexpr DROPEFFECT DROPEFFECT_LINK = 4;

inline constexpr HRESULT DRAGDROP_S_DROP = 0x00040100;
inline constexpr HRESULT DRAGDROP_S_CANCEL = 0x00040101;
inline constexpr HRESULT DRAGDROP_S_USEDEFAULTCURSORS = 0x00040102;

// Data as others see it: counted, readable as long as somebody holds it.
struct IDataObject : IUnknown {
    virtual std::vector<UINT> GetFormats() = 0;      // the source's order
    virtual HGLOBAL GetGlobalData(UINT format) = 0;  // a new block for the caller, null without that format

protected:
    ~IDataObject() = default;
};
inline constexpr GUID IID_IDataObject = {0x0000010E, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

HRESULT OleSetClipboard(IDataObject* data);  // null empties
HRESULT OleGetClipboard(IDataObject** data);
HRESULT OleFlushClipboard();  // what it holds outlives its source

// A reader's end of some data. Independent of all others on the same data.
class COleDataObject {
public:
    COleDataObject() = default;
    explicit COleDataObject(IDataObject* data) { Attach(data); }
    ~COleDataObject() { Release(); }
    COleDataObject(const COleDataObject&) = delete;
    COleDataObject& operator=(const COleDataObject&) = delete;

    void Attach(IDataObject* data, BOOL addReference = TRUE);
    BOOL AttachClipboard();  // reads when asked; without data it has no formats
    void Release();
    BOOL IsDataAvailable(CLIPFORMAT format) const;
    HGLOBAL GetGlobalData(CLIPFORMAT format) const;  // the caller frees it
    std::vector<UINT> GetFormats() const;
    IDataObject* GetIDataObject() const { return m_lpDataObject; }

private:
    IDataObject* m_lpDataObject = nullptr;
};

// How a drag looks and when it ends.
class COleDropSource {
public:
    COleDropSource() = default;
    virtual ~COleDropSource() = default;

    // Before the drag: waits until the pointer leaves the start rectangle, or a moment has passed. FALSE: it
    // was a click.
    virtual BOOL OnBeginDrag(CWnd* window);
    virtual HRESULT QueryContinueDrag(BOOL escapePressed, DWORD keyState);  // S_OK: goes on
    virtual HRESULT GiveFeedback(DROPEFFECT effect);                        // after each answer of a target

    CRect m_rectStartDrag;  // screen; empty: until the pointer moves
    BOOL m_bDragStarted = FALSE;
    DWORD m_dwButtonDrop = 0;    // the button that drags
    DWORD m_dwButtonCancel = 0;  // the one that ends it without a drop
};

// Made with new and released. Gives its blocks out in copies.
class COleDataSource : public IDataObject {
public:
    COleDataSource() = default;

    void CacheGlobalData(CLIPFORMAT format, HGLOBAL block);  // frees the block in the end
    void Empty();
    // Runs the drag and answers the effect performed. Rectangle and source may be null.
    DROPEFFECT DoDragDrop(DWORD allowed = DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK,
                          const RECT* startDrag = nullptr, COleDropSource* source = nullptr);
    void SetClipboard();                         // the clipboard holds it from now on
    static COleDataSource* GetClipboardOwner();  // null unless one of this process has the clipboard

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

// Takes drops for one window and all below it that have none of their own. Points are that window's client
// points.
class COleDropTarget {
public:
    COleDropTarget() = default;
    virtual ~COleDropTarget() { Revoke(); }
    COleDropTarget(const COleDropTarget&) = delete;
    COleDropTarget& operator=(const COleDropTarget&) = delete;

    BOOL Register(CWnd* window);  // FALSE: it has one already
    void Revoke();                // at the latest when the window goes

    virtual DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point);
    virtual DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point);
    virtual void OnDragLeave(CWnd* window);
    virtual BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point);
    // -1: OnDrop decides instead.
    virtual DROPEFFECT OnDropEx(CWnd* window, COleDataObject* data, DROPEFFECT drop, DROPEFFECT allowed,
                                CPoint point);

private:
    HWND registered = nullptr;
};

namespace TmsOle {

// One drag over the windows of this program, wherever it comes from. Every target entered is left or dropped
// on.
class DragSession {
public:
    DragSession(IDataObject* data, DROPEFFECT allowed);
    ~DragSession();  // leaves
    DragSession(const DragSession&) = delete;
    DragSession& operator=(const DragSession&) = delete;

    DROPEFFECT Move(POINT screen, DWORD keyState);
    void Leave();
    DROPEFFECT Drop(POINT screen, DWORD keyState);  // 0 when nobody took it

private:
    COleDataObject data;
    DROPEFFECT allowed, effect = DROPEFFECT_NONE;
    HWND window = nullptr;  // of the target that was entered
};

// Files and text from another application. The caller releases it.
IDataObject* DataFromOutside(const std::vector<std::wstring>& files, const std::wstring& text);

}  // namespace TmsOle
