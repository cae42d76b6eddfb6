/*
 * Runs a small program from an XML document and lets tests operate it by simulated input.
 * HostTest::Run starts the program, stores the context of its frame and then performs the test's
 * work. The document binds its items by name to PaintDS, which counts saves and collects dropped
 * text; PaintOf finds this object so that a test can check the results. PaintWindow adds a native
 * window next to the frame, which hands button presses to a callback and records commands. Since
 * Run sets context, PaintOf and Place belong inside the work given to Run.
 */
#pragma once
// A small paint program that uses only the exported headers, and functions to run and operate it.

#include "include/Automation.h"
#include "include/Bindings.h"
#include "include/Customization.h"
#include "include/DataSources.h"
#include "include/ListValues.h"
#include "include/Popups.h"
#include "tests/support/program.h"

using Str = TmsStringT<wchar_t>;
using Framework::Internal::Customize;
using Framework::Internal::WUIDriver;

// The data source of the program: one object for the frame, and one for each drawing.
class PaintDS : public DataSource<PaintDS> {
public:
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&PaintDS::GetWidth, &PaintDS::SetWidth>(L"Width");
        RegisterReadWriteProperty<&PaintDS::GetFilled, &PaintDS::SetFilled>(L"Filled");
        RegisterProperty<&PaintDS::GetTitle>(L"Title");
        RegisterProperty<&PaintDS::GetSwatches>(L"Swatches");
        RegisterMethod<&PaintDS::OnSave>(L"OnSave");
        RegisterMethod<&PaintDS::OnDragOver>(L"OnDragOver");
        RegisterMethod<&PaintDS::OnDrop>(L"OnDrop");
    }

    int GetWidth() { return width; }
    void SetWidth(int newWidth) {
        width = newWidth;
        // Tells the controls bound to this name, such as the gauge, to read the value again. The
        // name must be the one registered above.
        UpdateListeners(L"Width");
    }
    int GetFilled() { return filled; }
    void SetFilled(int newFilled) {
        filled = newFilled;
        UpdateListeners(L"Filled");
    }
    Str GetTitle() { return L"Sketch"; }
    WXmlNode GetSwatches() {
        // Each call loads the document anew. It is a member so that it still exists when the
        // caller reads the returned node.
        document.LoadFromString(L"<container><itemData guid='red' text='Red'/></container>");
        return document.GetRootNode();
    }
    void OnSave() { ++saved; }
    // Data with the format "Color" is answered with 1 and other data with 2. After a drag of
    // "Line", the tests expect DROPEFFECT_NONE and no dropped text.
    void OnDragOver(Framework::DropDataPtr data) { data->effect = data->data.Has(L"Color") ? 1 : 2; }
    void OnDrop(Framework::DropDataPtr data) {
        // Turns each byte into one character, which suits ASCII: the bytes r, e, d become L"red".
        // The text is added to what was dropped before.
        for (const BYTE byte : data->data.Get(L"Color")) dropped += static_cast<wchar_t>(byte);
        data->effect = DROPEFFECT_COPY;
    }

    int width = 3, filled = 0;
    int saved = 0;
    std::wstring dropped;

private:
    WXmlDoc document;
};
// Being inline, the factory exists once in the program even though several sources include this
// header.
inline const DataSourceFactory<PaintDS> paintSourceFactory(L"frame,view");

// The result is dereferenced without a check, so the context must have a PaintDS.
inline PaintDS& PaintOf(IDataContext* context) { return *Framework::FindDataSource<PaintDS>(context); }

inline constexpr char paintDocument[] = R"xml(
<items>
  <controlResources><toolbar locked="0" hidden="0"/><menu locked="0" hidden="0"/></controlResources>
  <itemData guid="save" type="button" caption="*Bind(DataSource=PaintDS;Path=Title)" onInvoke="*Bind(DataSource=PaintDS;Path=OnSave;UpdateType=Immediate)"/>
  <itemData guid="filled" type="checkButton" caption="Filled" check="*Bind(DataSource=PaintDS;Path=Filled;BindType=TwoWay;UpdateType=Immediate)"/>
  <itemData guid="colors" type="paletteGrid" items="*Bind(DataSource=PaintDS;Path=Swatches)" onDragOver="*Bind(DataSource=PaintDS;Path=OnDragOver;UpdateType=Immediate)" onDrop="*Bind(DataSource=PaintDS;Path=OnDrop;UpdateType=Immediate)"/>
  <itemData guid="gauge" type="gauge" value="*Bind(DataSource=PaintDS;Path=Width;BindType=TwoWay;UpdateType=Immediate)"/>
  <itemData guid="size" type="spinner"/>
  <itemData guid="zoom" type="button" caption="Zoom"/>
  <itemData guid="hint" type="statusText" text="Drag a color here"/>
</items>
<commandBars>
  <commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="save"/><item guidRef="filled"/></toolbar></commandBarData>
  <commandBarData guid="menu" type="menu" flyout="true"><menu><item guidRef="save"/></menu></commandBarData>
</commandBars>
<shortcutKeyTables><table tableID="main"><keySequence itemRef="save"><key ctrl="true">s</key></keySequence></table></shortcutKeyTables>
<dialogs><dialog guid="tip" popUp="true"><container guid="tip-content"><item guidRef="hint"/></container></dialog>
  <dialog guid="options" popUp="true"><container guid="options-content"><item guidRef="size"/><item guidRef="zoom"/></container></dialog></dialogs>
<frame><container guid="main"><toolbar guidRef="bar" dock="top"/><item guidRef="gauge" dock="bottom"/><item guidRef="colors" dock="fill"/></container></frame>)xml";

class HostTest : public testing::Test {
protected:
    ~HostTest() override { display.Reset(); }

    void Run(const std::function<void()>& work) {
        Program program(programInfo + std::string(paintDocument));
        EXPECT_EQ(program.Run([&] {
            context = GetFrameworkManager()->GetDataContext();
            // Lets the frame be laid out first, so that the work can ask for the places of items.
            display.Run(100);
            work();
        }),
                  0);
    }
    static CRect Place(const wchar_t* item) {
        CRect rect;
        EXPECT_TRUE(WUIDriver().GetItemScreenRect(L"", item, rect)) << TmsPlatform::ToUtf8(item);
        return rect;
    }

    HeadlessDisplay& display = HeadlessDisplay::Get();
    IDataContext* context = nullptr;  // of the frame
};

// A native window that can start a drag, records its commands, and has tooltips.
class PaintWindow : public CWnd {
public:
    PaintWindow() {
        CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE, CRect(600, 400, 1200, 600), nullptr,
                 0);
    }
    // Destroys the window here, while WindowProc and the members are still those of PaintWindow;
    // in the destructor of CWnd they would be gone.
    ~PaintWindow() override { DestroyWindow(); }

    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) override {
        // Disables the command "Copy" of the menu test whenever its state is asked for.
        if (code == CN_UPDATE_COMMAND_UI && id == 12) static_cast<CCmdUI*>(extra)->Enable(FALSE);
        return CWnd::OnCmdMsg(id, code, extra, info);
    }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The callback may take as long as a whole drag, and CWnd sees the message only
        // afterwards.
        if (message == WM_LBUTTONDOWN && onPress) onPress();
        // For a menu command the high word of wParam is 0, so the value is the ID itself, such as
        // 11.
        if (message == WM_COMMAND) commands.push_back(static_cast<int>(wParam));
        if (message == WM_TAMSOTOOLTIP)
            return HandleTamsoTooltipMessage(*this, wParam, lParam, tips, nullptr);
        return CWnd::WindowProc(message, wParam, lParam);
    }

    std::function<void()> onPress;
    std::vector<int> commands;
    // Maps the ID of a child window to the ID of its text in the resources, for example 7 to
    // "plain".
    std::map<int, Str> tips;
};
