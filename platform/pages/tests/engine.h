/*
 * Gives tests a view that writes its navigation events into a log, and a fixture that shows this
 * view in a popup window on the simulated desktop. A test writes a page into its folder, lets the
 * view navigate to it and runs the desktop. Then it checks the log, the HTML of the body or single
 * pixels. The view reads its public fields inside its callbacks, so a test has to set them before
 * the step that they influence.
 */
#pragma once
// For tests of pages with scripts, which run in the real engine. The simulated desktop waits while a page is
// busy.

#include "platform/display.h"
#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/text.h"
#include "platform/ole/memory.h"
#include "platform/pages.h"
#include "platform/utils/lifetime.h"
#include "platform/utils/string.h"
#include "tests/support/folder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <functional>

class ScriptView : public CHtmlView {
public:
    std::vector<std::string> log;
    std::string refused;  // navigation to addresses that end with this text is refused
    TmsUtils::comlike_ptr<IDispatch> external;
    std::wstring styles;
    std::string closesAt;  // the window is closed when this line is logged; must begin with "complete"

    void OnBeforeNavigate2(const wchar_t* url, DWORD flags, const wchar_t*, const std::string&,
                           const wchar_t*, BOOL* cancel) override {
        // The line is logged before the decision, so refused navigation shows up, too. The test
        // for an empty `refused` is needed because every string ends with the empty one.
        log.push_back((flags & 0x40 ? "link " : "go ") + std::filesystem::path(url).filename().string());
        *cancel = !refused.empty() && log.back().ends_with(refused);
    }
    void OnNavigateComplete2(const wchar_t* url) override {
        log.push_back("navigated " + std::filesystem::path(url).filename().string());
    }
    void OnDocumentComplete(const wchar_t* url) override {
        log.push_back("complete " + std::filesystem::path(url).filename().string());
        // Compares the whole line, for example "complete page.htm". The window is then destroyed
        // while the callback is still running.
        if (log.back() == closesAt) DestroyWindow();
    }
    // The pointer is detached from a copy, so `external` stays set for later calls. Without an
    // object, the result is null and E_FAIL.
    HRESULT OnGetExternal(IDispatch** given) override {
        *given = TmsUtils::comlike_ptr<IDispatch>(external).Detach();
        return *given ? S_OK : E_FAIL;
    }
    HRESULT OnGetHostInfo(DOCHOSTUIINFO* info) override {
        // The receiver has to free this text with CoTaskMemFree, hence this allocator. The
        // additional character is the terminating zero, so empty styles give an empty string.
        info->pchHostCss = static_cast<wchar_t*>(CoTaskMemAlloc((styles.size() + 1) * sizeof(wchar_t)));
        std::copy_n(styles.c_str(), styles.size() + 1, info->pchHostCss);
        return S_OK;
    }
};

class EngineTest : public testing::Test {
protected:
    void SetUp() override {
        // Skipping here prevents the test body from running, but the constructor and the
        // destructor of the fixture still run.
        if (!TmsKernel::GetFileInfo(TmsKernel::GetLibraryFolder() + L"libtmswebkit.so"))
            GTEST_SKIP() << "built without the engine";
    }
    EngineTest() {
        TmsBrowser::UsePlainPages(false);
        display.Reset();
        parent.CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 500, 400),
                        nullptr, 0);
        parent.SetForegroundWindow();
        view.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 300), &parent, 1);
    }
    // The setting for plain pages is static and outlives the fixture, so it is put back for other
    // tests.
    ~EngineTest() override {
        view.DestroyWindow();
        parent.DestroyWindow();
        display.Reset();
        TmsBrowser::UsePlainPages(true);
    }
    // The temporary stream closes the file at the end of its statement, before the view reads it.
    // Scripts with timers may need further runs of the desktop.
    void Show(const std::string& html) {
        std::ofstream(folder / "page.htm") << html;
        view.Navigate2((folder / "page.htm").wstring().c_str());
        display.Run();
    }
    // Returns an empty string if there is no document or no body.
    std::string GetBodyHtml() {
        const auto document = TmsUtils::comlike_ptr<IDispatch>::Attach(view.GetHtmlDocument());
        IHTMLElement* body = nullptr;
        if (document) static_cast<IHTMLDocument2*>(document.get())->get_body(&body);
        if (!body) return {};
        BSTR text = nullptr;
        body->get_outerHTML(&text);
        body->Release();
        const std::string source = TmsPlatform::ToUtf8(text);
        SysFreeString(text);
        return source;
    }
    // The scripts of the test pages report in `document.body.title`.
    std::string GetBodyTitle() {
        const std::string source = GetBodyHtml(), mark = " title=\"";
        // For `<body title="true">` the mark is found at 5, the value starts at 13 and ends before
        // 17. Without a title, npos + 8 wraps around to 7, which the minimum keeps within the
        // text. The next line then returns an empty string, as it does for a title that belongs to
        // a later element.
        const size_t start = std::min(source.find(mark) + mark.size(), source.size());
        return source.find(mark) < source.find('>') ? source.substr(start, source.find('"', start) - start)
                                                    : "";
    }
    // Runs the desktop until `isDone`, at most for 30 seconds.
    void RunUntil(const std::function<bool()>& isDone) {
        // Running out of time is not reported, so callers must check the result themselves.
        for (const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
             !isDone() && std::chrono::steady_clock::now() < end;)
            display.Run();
    }
    // Turns a point in the view into a point on the screen: the parent is at (100, 100) and the
    // view fills it from its corner.
    static CPoint At(int x, int y) { return {100 + x, 100 + y}; }

    // Must be declared before `folder`, which is initialized from it.
    const TestFolder own;
    const std::filesystem::path folder = own.Path("");
    HeadlessDisplay& display = HeadlessDisplay::Get();
    CWnd parent;
    ScriptView view;
};
