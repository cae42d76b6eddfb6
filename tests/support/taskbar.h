/*
 * Replaces the system's taskbar interfaces with objects and functions that note their calls and
 * keep the values they receive. The constructor registers them and the destructor takes them back.
 * The registered functions are plain static ones without a context, so they find the recorder
 * through `current`; hence one recorder at a time. Most results land in `calls` in the order of
 * arrival, while attributes and group ids go only into their maps.
 */
#pragma once
// A taskbar for tests that records how it is used. The platform layer has no taskbar of its own. While a
// RecordingTaskbar exists, CLSID_TaskbarList can be created, and the functions for taskbars in "dwmapi.dll",
// "shell32.dll" and "propsys.dll" are found.

#include "platform/kernel/modules.h"
#include "platform/kernel/shell.h"
#include "platform/ole/memory.h"
#include "platform/ole/taskbar.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue.h"

#include <map>
#include <string>
#include <vector>

class RecordingTaskbar {
public:
    // Handles that a call lacks stay null, and the comparison covers all three fields. A test can
    // thus compare with {"AddTab", tab}.
    struct Call {
        std::string name;
        HWND tab = nullptr;  // the window that stands for a document; its text is the title
        HWND other = nullptr;
        bool operator==(const Call&) const = default;
    };

    RecordingTaskbar() {
        // Comes before the registrations, because the functions registered below dereference this
        // pointer.
        current = this;
        // Each creation hands out the same `list` with one more reference, so all clients write to
        // the same record.
        TmsOle::RegisterClassObject(CLSID_TaskbarList, [this]() -> IUnknown* {
            list.AddRef();
            return &list;
        });
        TmsKernel::RegisterModule(L"dwmapi.dll",
                                  {
                                      {"DwmSetWindowAttribute", Entry(SetWindowAttribute)},
                                      {"DwmSetIconicThumbnail", Entry(SetIconicThumbnail)},
                                      {"DwmSetIconicLivePreviewBitmap", Entry(SetIconicLivePreviewBitmap)},
                                      {"DwmInvalidateIconicBitmaps", Entry(InvalidateIconicBitmaps)},
                                      {"DwmRegisterThumbnail", Entry(RegisterThumbnail)},
                                      {"DwmUpdateThumbnailProperties", Entry(UpdateThumbnailProperties)},
                                      {"DwmUnregisterThumbnail", Entry(UnregisterThumbnail)},
                                  });
        TmsKernel::RegisterModule(L"shell32.dll", {{"SHGetPropertyStoreForWindow", Entry(GetPropertyStore)}});
        TmsKernel::RegisterModule(L"propsys.dll", {{"InitPropVariantFromString", Entry(InitPropVariant)}});
    }
    ~RecordingTaskbar() {
        // An empty function takes the place of the one that captured `this`, which would otherwise
        // point to a destroyed object.
        TmsOle::RegisterClassObject(CLSID_TaskbarList, {});
        for (const wchar_t* module : {L"dwmapi.dll", L"shell32.dll", L"propsys.dll"})
            TmsKernel::UnregisterModule(module);
        current = nullptr;
    }
    // A copy would not be the object that `current` and the registered lambda point to.
    RecordingTaskbar(const RecordingTaskbar&) = delete;
    RecordingTaskbar& operator=(const RecordingTaskbar&) = delete;

    std::vector<Call> calls;
    std::map<HWND, std::map<DWORD, BOOL>> attributes;
    // For each window, the id by which the taskbar groups windows (PKEY_AppUserModel_ID). Stored when
    // IPropertyStore::Commit is called.
    std::map<HWND, std::wstring> modelIds;
    // The handle of the last bitmap for each window. The bitmap itself is already deleted.
    std::map<HWND, HBITMAP> thumbnails, previews;
    // The size of the thumbnails that the taskbar requests after an invalidation.
    SIZE thumbnailSize = {200, 120};

private:
    // Base of `List` and `Store`. Both are members of the taskbar, so the last Release does not delete them.
    template <class Interface>
    struct Object : Interface {
        HRESULT QueryInterface(const GUID&, void** result) override {
            *result = static_cast<Interface*>(this);
            return S_OK;
        }
        ULONG AddRef() override { return ++references; }
        ULONG Release() override { return --references; }
        ULONG references = 1;
    };

    struct List : Object<ITaskbarList3> {
        HRESULT HrInit() override { return Note({"HrInit"}); }
        HRESULT AddTab(HWND tab) override { return Note({"AddTab", tab}); }
        HRESULT DeleteTab(HWND tab) override { return Note({"DeleteTab", tab}); }
        HRESULT RegisterTab(HWND tab, HWND frame) override { return Note({"RegisterTab", tab, frame}); }
        HRESULT UnregisterTab(HWND tab) override { return Note({"UnregisterTab", tab}); }
        HRESULT SetTabOrder(HWND tab, HWND before) override { return Note({"SetTabOrder", tab, before}); }
        // The flags in the last argument are not recorded.
        HRESULT SetTabActive(HWND tab, HWND frame, DWORD) override {
            return Note({"SetTabActive", tab, frame});
        }
    };

    // One store serves all windows. GetPropertyStore chooses the window, SetValue holds the id
    // back, and Commit files it under that window.
    struct Store : Object<IPropertyStore> {
        HRESULT SetValue(const PROPERTYKEY& key, const PROPVARIANT& value) override {
            // Copies the text, so the caller may free its value afterwards. Other keys are
            // accepted and ignored.
            if (key == PKEY_AppUserModel_ID && value.pwszVal) modelId = value.pwszVal;
            return S_OK;
        }
        HRESULT Commit() override {
            current->modelIds[window] = modelId;
            return S_OK;
        }
        HWND window = nullptr;
        std::wstring modelId;
    };

    // Erases the signature, as a lookup by name in a module does. The caller casts back to the
    // type it expects, so each function here must keep exactly that signature.
    template <class F>
    static FARPROC Entry(F* function) {
        return reinterpret_cast<FARPROC>(function);
    }
    static HRESULT Note(Call call) {
        current->calls.push_back(std::move(call));
        return S_OK;
    }

    static HRESULT SetWindowAttribute(HWND window, DWORD attribute, const void* value, DWORD size) {
        // Only attributes as large as a BOOL can be stored, because the value is read as one
        // below. Others are refused before the read.
        if (size != sizeof(BOOL)) return E_INVALIDARG;
        current->attributes[window][attribute] = *static_cast<const BOOL*>(value);
        return S_OK;
    }
    static HRESULT SetIconicThumbnail(HWND window, HBITMAP bitmap, DWORD) {
        current->thumbnails[window] = bitmap;
        return Note({"DwmSetIconicThumbnail", window});
    }
    static HRESULT SetIconicLivePreviewBitmap(HWND window, HBITMAP bitmap, POINT*, DWORD) {
        current->previews[window] = bitmap;
        return Note({"DwmSetIconicLivePreviewBitmap", window});
    }
    // Imitates the requests of the desktop by posting them, so the window handles them only after
    // this call has returned. The width goes into the high word and the height into the low word:
    // 200 x 120 gives 200 * 65536 + 120 = 13107320.
    static HRESULT InvalidateIconicBitmaps(HWND window) {
        const SIZE size = current->thumbnailSize;
        PostMessageW(window, WM_DWMSENDICONICTHUMBNAIL, 0,
                     MAKELPARAM(static_cast<unsigned>(size.cy), static_cast<unsigned>(size.cx)));
        PostMessageW(window, WM_DWMSENDICONICLIVEPREVIEWBITMAP, 0, 0);
        return Note({"DwmInvalidateIconicBitmaps", window});
    }
    // The source window itself serves as the thumbnail handle, so no table of handles is needed.
    static HRESULT RegisterThumbnail(HWND target, HWND source, HTHUMBNAIL* thumbnail) {
        *thumbnail = source;
        return Note({"DwmRegisterThumbnail", target, source});
    }
    static HRESULT UpdateThumbnailProperties(HTHUMBNAIL, const DWM_THUMBNAIL_PROPERTIES*) {
        return Note({"DwmUpdateThumbnailProperties"});
    }
    static HRESULT UnregisterThumbnail(HTHUMBNAIL) { return Note({"DwmUnregisterThumbnail"}); }

    // Changes the window of the shared store, so a caller must commit before the store for another
    // window is requested.
    static HRESULT GetPropertyStore(HWND window, const GUID&, void** result) {
        current->store.window = window;
        current->store.AddRef();
        *result = static_cast<IPropertyStore*>(&current->store);
        return S_OK;
    }
    static HRESULT InitPropVariant(const wchar_t* text, PROPVARIANT* value) {
        const size_t length = std::wcslen(text);
        value->vt = VT_LPWSTR;
        // Includes the terminating zero: "Writer" takes 7 characters. The memory comes from the
        // COM allocator because the receiver of the value has to free it.
        value->pwszVal = static_cast<wchar_t*>(CoTaskMemAlloc((length + 1) * sizeof(wchar_t)));
        std::wmemcpy(value->pwszVal, text, length + 1);
        return S_OK;
    }

    inline static RecordingTaskbar* current = nullptr;
    List list;
    Store store;
};
