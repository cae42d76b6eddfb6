/*
 * Stands in for the system's taskbar object, so that a test can check which calls were made and in
 * which order. While a recorder is registered, CoCreateInstance with CLSID_TaskbarList runs its
 * maker and gets a new List, and every List of a recorder appends to the same `calls`.
 */
#pragma once
// A taskbar for tests that records the calls it receives. The constructor registers it, the destructor
// removes it.

#include "platform/mfc/window.h"
#include "platform/ole/counted.h"
#include "platform/ole/taskbar.h"

#include <memory>
#include <string>
#include <vector>

class TaskbarRecorder {
public:
    std::vector<std::wstring> calls;  // operation and title of the tab, such as "AddTab Plan"

    TaskbarRecorder() {
        // The maker captures `this`, so the recorder must stay at its address until the destructor
        // has removed it.
        TmsOle::RegisterClassObject(CLSID_TaskbarList, [this]() -> IUnknown* { return new List(*this); });
    }
    ~TaskbarRecorder() { TmsOle::RegisterClassObject(CLSID_TaskbarList, nullptr); }

private:
    class List final : public TmsOle::Counted<ITaskbarList3> {
    public:
        explicit List(TaskbarRecorder& recorder) : Counted(IID_ITaskbarList3), recorder(recorder) {}
        HRESULT HrInit() override { return Record(L"HrInit", nullptr); }
        HRESULT AddTab(HWND tab) override { return Record(L"AddTab", tab); }
        HRESULT DeleteTab(HWND tab) override { return Record(L"DeleteTab", tab); }
        HRESULT RegisterTab(HWND tab, HWND) override { return Record(L"RegisterTab", tab); }
        HRESULT UnregisterTab(HWND tab) override { return Record(L"UnregisterTab", tab); }
        HRESULT SetTabOrder(HWND tab, HWND) override { return Record(L"SetTabOrder", tab); }
        HRESULT SetTabActive(HWND tab, HWND, DWORD) override { return Record(L"SetTabActive", tab); }

    private:
        HRESULT Record(std::wstring call, HWND tab) {
            // HrInit passes null and is recorded as the bare name. The title is read during the
            // call, so a later change of it does not alter the entry.
            if (tab) call += L" " + CWnd::FromHandle(tab)->GetWindowText();
            recorder.calls.push_back(std::move(call));
            return S_OK;
        }
        // Not owned: a List must not be called after its recorder is gone.
        TaskbarRecorder& recorder;
    };
};
