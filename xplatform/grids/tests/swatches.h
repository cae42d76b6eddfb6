/*
 * Supplies palettes under test with items, images and settings, and writes their clicks, drags and
 * drops to a text log. The data is static, so a test can prepare and read it without holding the
 * instance that the program creates; `live` leads to that instance when listeners have to be told
 * of new data. Palettes reach the source through the binding macros at the end. The fixture
 * restores the defaults before a test and can destroy the dialog from inside a chosen event, by
 * means of the one-time hook `act`.
 */
#pragma once
// A source of swatches that records what palettes report.

#include "binding/DropData.h"
#include "core/DragDrop.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/elements.h"
#include "platform/glazier/images.h"
#include "platform/kernel/text.h"
#include "platform/ole/data.h"

// The swatches are named after their container and their position in it: "a0", "a1", ... "b0".
class SwatchesDS : public DataSource<SwatchesDS> {
public:
    using Str = TmsStringT<wchar_t>;
    using DropDataPtr = Framework::DropDataPtr;

    SwatchesDS() { live = this; }
    // A newer instance may have taken over `live` already, and must not be cut off when the older
    // one goes.
    ~SwatchesDS() { live = live == this ? nullptr : live; }
    // These names are the paths used in BIND_SWATCHES and in the calls of UpdateListeners, so they
    // have to be changed together.
    void FillDataSourceMap() {
        RegisterProperty<&SwatchesDS::GetItems>(L"Items");
        RegisterReadWriteProperty<&SwatchesDS::GetSelection, &SwatchesDS::SetSelection>(L"Selection");
        RegisterProperty<&SwatchesDS::GetImages>(L"Images");
        RegisterProperty<&SwatchesDS::GetMultiSelect>(L"MultiSelect");
        RegisterProperty<&SwatchesDS::GetCellSize>(L"CellSize");
        RegisterReadWriteProperty<&SwatchesDS::GetLine, &SwatchesDS::SetLine>(L"Line");
        RegisterMethod<&SwatchesDS::OnClick>(L"OnClick");
        RegisterMethod<&SwatchesDS::OnDoubleClick>(L"OnDoubleClick");
        RegisterMethod<&SwatchesDS::OnDelete>(L"OnDelete");
        RegisterMethod<&SwatchesDS::OnBeginDrag>(L"OnBeginDrag");
        RegisterMethod<&SwatchesDS::OnDrag>(L"OnDrag");
        RegisterMethod<&SwatchesDS::OnDrop>(L"OnDrop");
        RegisterMethod<&SwatchesDS::OnEyeDrop>(L"OnEyeDrop");
    }

    // Replaces all swatches by blue ones. `sizes`: the number of swatches in each container.
    static void Fill(std::initializer_list<int> sizes) {
        WXmlDoc document;
        document.LoadFromString(L"<items/>");
        wchar_t letter = L'a';
        for (const int size : sizes) {
            const WXmlNode container = document.GetRootNode().CreateChild(L"container");
            for (int i = 0; i < size; ++i) {
                const WXmlNode item = container.CreateChild(L"itemData");
                item.Attribute(L"@guid").SetString(Str::Format(L"%c%d", letter, i));
                item.Attribute(L"@icon").SetString(L"x");
                item.Attribute(L"@image").SetString(L"blue");
            }
            // An empty container uses up its letter too, so {0, 2} gives b0 and b1.
            ++letter;
        }
        items = document.GetRootNode();
        if (live) live->UpdateListeners(L"Items");
    }
    // Changes the selection from the side of the test: it does not count as a write and does not
    // run `act`, unlike SetSelection.
    static void Select(const wchar_t* xml) {
        WXmlDoc document;
        document.LoadFromString(xml);
        selection = document.GetRootNode();
        if (live) live->UpdateListeners(L"Selection");
    }

    WXmlNode GetItems() { return items; }
    WXmlNode GetSelection() { return selection; }
    void SetSelection(const WXmlNode& node) {
        selection = node;
        ++writes;
        UpdateListeners(L"Selection");
        // Comes last because the hook may destroy the dialog whose palette is making this call.
        Act(L"select");
    }
    Framework::ImageList GetImages() {
        static const Framework::ImageList images = [] {
            SkBitmap pixels;
            pixels.allocN32Pixels(16, 16);
            pixels.eraseColor(SK_ColorBLUE);
            // Attach takes over the reference that comes with the new bitmap instead of adding
            // another one.
            const auto blue = TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(
                Framework::ImageListBase::CreateNewBitmap());
            blue->SetBitmap(pixels);
            Framework::ImageList list(new Framework::ImageListBase);
            // Fill writes this name into the "image" attribute of the swatches.
            list->SetItem(L"blue", blue.get());
            return list;
        }();
        return images;
    }
    int GetMultiSelect() { return multiSelect; }
    CSize GetCellSize() { return cellSize; }
    double GetLine() { return line; }
    void SetLine(const double& value) { line = value; }
    void OnClick(TmsClr::OnSwatchClickData data, bool* handled) {
        // Flags are logged in hexadecimal: a click on the second swatch with flags 16 adds "a1:10
        // ".
        log += Str::Format(L"%s:%x ", data.swatch.Attribute(L"@guid").GetString(), data.flags);
        clickRect = data.swatch.Attribute(L"@cellRect").GetRect();
        if (handled) *handled = true;
        Act(L"click");
    }
    void OnDoubleClick() { log += L"double "; }
    void OnDelete() { log += L"delete "; }
    void OnBeginDrag(WXmlNode node) {
        log += Str::Format(L"drag %s ", node.Attribute(L"@guid").GetString());
        // A copy is called, so `onDrag` may be replaced or cleared while the function is still
        // running.
        if (const auto drag = onDrag) drag();
        Act(L"drag");
    }
    void OnDrag(DropDataPtr data) { Record(L"over", data); }
    void OnDrop(DropDataPtr data) { Record(L"drop", data); }
    void OnEyeDrop(WXmlNode node, DropDataPtr& data) {
        log += Str::Format(L"eye %s ", node.Attribute(L"@guid").GetString());
        data->effect = effect;
    }
    static void Record(const wchar_t* what, const DropDataPtr& data) {
        // The answer to the palette is set before the hook runs, since the hook may close the
        // dialog.
        data->effect = effect;
        log += Str::Format(L"%s %s %s ", what, data->target.Attribute(L"@guid").GetString(), data->position);
        Act(what);
    }

    // Also tells a live source about the new selection and items. `writes` keeps counting, so a
    // test has to compare it with an earlier reading.
    static void Reset() {
        multiSelect = 0;
        cellSize = {16, 16};
        line = 0;
        effect = DROPEFFECT_COPY;
        onDrag = nullptr;
        TakeLog();
        Select(L"<container/>");
        Fill({25, 8});
    }
    // Empties the log as it returns it, so the next check sees only what happened since.
    static std::wstring TakeLog() { return std::exchange(log, Str()).c_str(); }
    // Gives the names with a blank after each, such as "a0 a3 ". The path includes the node
    // itself, so a selection that is a single itemData counts as well.
    static std::wstring Selected() {
        std::wstring names;
        for (const WXmlNode& item : selection.GetNodes(L"descendant-or-self::itemData"))
            names += item.Attribute(L"@guid").GetString().ToStdString() + L" ";
        return names;
    }

    static inline SwatchesDS* live = nullptr;
    static inline WXmlNode items, selection;
    static inline Str log;
    static inline int multiSelect = 0, writes = 0;  // `writes`: how often a palette has set the selection
    static inline CSize cellSize{16, 16};
    static inline double line = 0;  // scroll position of the palette "strip"
    static inline CRect clickRect;
    static inline DWORD effect = DROPEFFECT_COPY;
    static inline std::function<void()> onDrag;
    // The function is called once, during the event with this name.
    static inline std::pair<std::wstring, std::function<void()>> act;
    static void Act(std::wstring_view event) {
        // The hook is removed before the call, so events that it causes cannot start it again. An
        // event with another name leaves it waiting.
        if (act.second && event == act.first) std::exchange(act.second, nullptr)();
    }
};
inline const DataSourceFactory<SwatchesDS> swatchesFactory(L"frame");

class SwatchesTest : public FramesTest {
protected:
    SwatchesTest() { SwatchesDS::Reset(); }
    // Checks that the dialog "window" may be destroyed in each of these events of its palette.
    void CloseInEvents(std::initializer_list<const wchar_t*> events, bool (*exists)(),
                       CPoint (*cell)(int column, int row)) {
        // Each event gets a new dialog and the same gesture: press on cell 1, drag to cell 2,
        // release, then click. The gesture has to reach the event somewhere, or the hook is left
        // over and the first check at the end fails.
        for (const wchar_t* const event : events) {
            uiMgr.ShowDialog(L"window", manager.GetDataContext());
            Run();
            ASSERT_TRUE(exists()) << TmsPlatform::ToUtf8(event);
            SwatchesDS::act = {event, [&] { uiMgr.DestroyFrame(L"window", manager.GetDataContext()); }};
            SwatchesDS::onDrag = [&] {
                if (!exists()) return;
                // The steps are queued before the drag starts because they have to run while
                // DoDragDrop is busy. `column` is copied, as the loop is over by the time a step
                // runs.
                for (const int column : {3, 4})
                    display.QueueStep([&, column] {
                        if (exists()) display.MovePointer(cell(column, 0));
                    });
                // Queued without asking for the palette, so the drag ends even if the dialog is
                // gone.
                display.QueueStep([&] { display.ReleaseButton(); });
                Framework::DoDragDrop(TmsClip::MimeDataView({{L"test", {1}}}), false);
            };
            display.MovePointer(cell(1, 0));
            display.PressButton();
            Run();
            if (exists()) MoveTo(cell(2, 0));
            // Done in any case, so that the button is not still down when the next event is tried.
            display.ReleaseButton();
            Run();
            if (exists()) Click(cell(1, 0));
            EXPECT_FALSE(SwatchesDS::act.second) << TmsPlatform::ToUtf8(event);
            EXPECT_FALSE(exists()) << TmsPlatform::ToUtf8(event);
        }
    }
};

// The tooltip of swatches: an item, and the dialog that contains it.
#define SWATCH_TIP_ITEM \
    "<itemData guid='tip' type='statusText' text='*Bind(DataSource=WPaletteGridDS;Path=Header)'/>"
// Refers to the item "tip", so a document with this dialog needs SWATCH_TIP_ITEM as well.
#define SWATCH_TIP_DIALOG                                                                               \
    "<dialog guid='f3e6cdbb-6206-48ee-7e7a-a2b77ec439e2' popUp='true'><container><item guidRef='tip'/>" \
    "</container></dialog>"

// PATH has to be a string literal, as it is joined to its neighbours. The result brings its own
// quotes and a blank at the end, so attributes can follow one another.
#define BIND_SWATCHES(PATH) "'*Bind(DataSource=SwatchesDS;Path=" PATH ")' "
#define BIND_SWATCHES_NOW(PATH) "'*Bind(DataSource=SwatchesDS;Path=" PATH ";UpdateType=Immediate)' "
// Attributes for a palette element. MultiSelect, Line and OnEyeDrop are not among them; a test
// that needs these adds its own binding.
#define SWATCHES \
    "caption='Colors' items=" BIND_SWATCHES("Items")                           \
    "selectedItems='*Bind(DataSource=SwatchesDS;Path=Selection;BindType=TwoWay;UpdateType=Immediate)' " \
    "imageList=" BIND_SWATCHES("Images")                  \
    "cellSize=" BIND_SWATCHES("CellSize") "onClick=" BIND_SWATCHES_NOW("OnClick")                    \
    "onDoubleClick=" BIND_SWATCHES_NOW("OnDoubleClick") "onDeleteKey=" BIND_SWATCHES_NOW("OnDelete") \
    "onBeginDrag=" BIND_SWATCHES_NOW("OnBeginDrag") "onDragOver=" BIND_SWATCHES_NOW("OnDrag")        \
    "onDrop=" BIND_SWATCHES_NOW("OnDrop")
