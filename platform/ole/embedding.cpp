#include "platform/ole/embedding.h"

#include "platform/windows.h"

namespace {

// Counts itself and answers its own face and the bare one.
template <class Interface>
class Counted : public Interface {
public:
    HRESULT QueryInterface(const GUID& iid, void** result) override {
        *result = iid == IID_IUnknown ? static_cast<Interface*>(this) : nullptr;
        if (!*result) return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }
    ULONG AddRef() override { return ++references; }
    ULONG Release() override {
        const ULONG left = --references;
        if (!left) delete this;
        return left;
    }

protected:
    virtual ~Counted() = default;

private:
    ULONG references = 1;
};

class FrameWindow final : public Counted<IOleInPlaceFrame> {
public:
    explicit FrameWindow(HWND window) : window(window) {}
    HRESULT GetWindow(HWND* result) override { return *result = window, window ? S_OK : E_FAIL; }

private:
    HWND window;
};

class Site final : public Counted<IOleInPlaceSite> {
public:
    Site(HWND site, HWND frame) : site(site), frame(frame) {}
    HRESULT GetWindow(HWND* result) override { return *result = site, IsWindow(site) ? S_OK : E_FAIL; }
    HRESULT GetWindowContext(IOleInPlaceFrame** frameWindow, IOleInPlaceUIWindow** document, RECT* position, RECT* clip,
                             OLEINPLACEFRAMEINFO* info) override {
        *frameWindow = nullptr;
        *document = nullptr;
        if (!IsWindow(site) || !IsWindow(frame)) return E_FAIL;
        GetClientRect(site, position);
        *clip = *position;
        info->fMDIApp = FALSE;
        info->hwndFrame = frame;
        info->haccel = nullptr;
        info->cAccelEntries = 0;
        *frameWindow = new FrameWindow(frame);
        return S_OK;
    }

private:
    HWND site, frame;
};

}  // namespace

IOleInPlaceSite* TmsOle::MakeInPlaceSite(HWND site, HWND frame) { return new Site(site, frame); }
