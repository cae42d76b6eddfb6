#pragma once
// A taskbar that writes down what it is told. It is there for as long as the object lives.

#include "platform/mfc/window.h"
#include "platform/ole/taskbar.h"

#include <memory>
#include <string>
#include <vector>

class TaskbarRecorder {
public:
    std::vector<std::wstring> calls;  // the operation, then the tab's title

    TaskbarRecorder() {
        TmsOle::RegisterClassObject(CLSID_TaskbarList, [this]() -> IUnknown* { return new List(*this); });
    }
    ~TaskbarRecorder() { TmsOle::RegisterClassObject(CLSID_TaskbarList, nullptr); }

private:
    class List final : public ITaskbarList3 {
    public:
        explicit List(TaskbarRecorder& recorder) : recorder(recorder) {}
        HRESULT QueryInterface(const GUID& iid, void** result) override {
            *result = iid == IID_ITaskbarList3 || iid == IID_IUnknown ? static_cast<ITaskbarList3*>(this) : nullptr;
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
        HRESULT HrInit() override { return Note(L"HrInit", nullptr); }
        HRESULT AddTab(HWND tab) override { return Note(L"AddTab", tab); }
        HRESULT DeleteTab(HWND tab) override { return Note(L"DeleteTab", tab); }
        HRESULT RegisterTab(HWND tab, HWND) override { return Note(L"RegisterTab", tab); }
        HRESULT UnregisterTab(HWND tab) override { return Note(L"UnregisterTab", tab); }
        HRESULT SetTabOrder(HWND tab, HWND) override { return Note(L"SetTabOrder", tab); }
        HRESULT SetTabActive(HWND tab, HWND, DWORD) override { return Note(L"SetTabActive", tab); }

    private:
        HRESULT Note(std::wstring call, HWND tab) {
            if (tab) call += L" " + CWnd::FromHandle(tab)->GetWindowText();
            recorder.calls.push_back(std::move(call));
            return S_OK;
        }
        TaskbarRecorder& recorder;
        ULONG references = 1;
    };
};
