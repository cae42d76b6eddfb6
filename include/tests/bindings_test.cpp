// Bindings that connect data sources with code, with scripts, and with a custom control.

#include "include/UIItems.h"
#include "include/tests/paint.h"

namespace {

// Shows its value as the length of a bar. A press sets the value.
class Gauge : public WItemControl<Gauge, WCmnUI_UIItem_NonWnd> {
public:
    // The delegate makes the binding call OnValueChanged on this gauge whenever the value changes.
    explicit Gauge(WCmnUI_GlobalItemProperties& properties)
        : WItemControl(properties), value(TmsUtils::MakeDelegate<&Gauge::OnValueChanged>(this)) {}

    // The map is built on the first call and shared by all gauges. It holds a pointer to the
    // member, not to one object's value.
    static BindingMap GetBindingMap() {
        static const BindingMapDestructor map{Prop(L"value", &Gauge::value)};
        return map;
    }
    int CreateItem(_ICmnUI_UIItemContainer& container) override { return CreateBoundItem(container); }
    CMNUI_ITEM_CATEGORY GetItemCategory() const override { return CMNUI_ITEM_NONE; }
    // The distance from the left edge becomes the value, so a press 70 pixels into the item sets
    // 70. The assignment also writes to the bound source.
    int OnItemLButtonDown(unsigned, CPoint point) override {
        value = point.x - GetLayoutRect().left;
        return 1;
    }

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION) override {
        Framework::LayoutProperties size;
        size.SetFixed(CSize(100, 16));
        return size;
    }
    void DrawUIItem(const Framework::DCXCDC& dc) override {
        CRect rect = GetLayoutRect();
        rect.right = rect.left + value;
        CDC::FromHandle(dc.GetHDC())->FillSolidRect(&rect, RGB(255, 0, 0));
    }

private:
    // The size is fixed, so a new value needs only a repaint and no new layout.
    void OnValueChanged() { InvalidateItem(1); }

    ITamsoBinding<int> value;
};
const ElementRegistration<ElementFactory<Gauge>> gaugeRegistration(L"gauge");

}  // namespace

TEST_F(HostTest, ABindingMadeInCodeFollowsItsSourceBothWays) {
    Run([&] {
        PaintDS& paint = PaintOf(context);
        Framework::WDataBind<int> bind(context->GetContextName(), &paint, L"Width", Framework::TwoWay,
                                       Framework::SuperImmediate);
        bind.Connect(nullptr);
        int changes = 0;
        // The callback gets the address of the counter, which therefore has to outlive the
        // binding.
        ITamsoBinding<int> width({&changes, [](void* count) { ++*static_cast<int*>(count); }});
        width.EstablishBind(bind);
        width.Update(true);
        EXPECT_EQ(width, 3);
        paint.SetWidth(5);
        EXPECT_EQ(width, 5);
        // The two changes are the first Update, from 0 to 3, and the source's own change to 5. The
        // assignment of 8 comes later and is not counted.
        EXPECT_EQ(changes, 2);
        width = 8;
        EXPECT_EQ(paint.width, 8);

        // A bind can also be created from a text. This one must follow the check button in the frame, which
        // sets the same property.
        const std::unique_ptr<Framework::IDataBind<int>> filledBind(Framework::CreateDataBind<int>(
            context, L"*Bind(DataSource=PaintDS;Path=Filled;BindType=TwoWay;UpdateType=SuperImmediate)"));
        ASSERT_TRUE(filledBind);
        ITamsoBinding<int> filled;
        filled.EstablishBind(*filledBind);
        for (int i = 0; i < 2; ++i) {
            // The value is reset through the binding each time, so the click on the check button
            // has to turn it on again. This fails if the button did not notice the reset.
            filled = 0;
            display.Run(1000);
            display.Click(Place(L"filled").CenterPoint());
            display.Run(1000);
            EXPECT_EQ(filled, 1);
        }

        Framework::IBaseBind* const shown =
            context->GetGIPMgr()->GetItemProperties(L"save")._Binds().GetBind(L"caption");
        Str caption;
        // The cast to a reference throws if the bind has another type, so no check for null is
        // needed.
        dynamic_cast<Framework::IDataBind<Str>&>(*shown).Read(caption);
        EXPECT_EQ(caption, L"Sketch") << "the bind that the item's document has";
    });
}

TEST_F(HostTest, ABindFollowsTheActiveDrawing) {
    Run([&] {
        IDataContext* drawings[2];
        for (IDataContext*& drawing : drawings)
            drawing = context->CreateChildDataContext(L"Drawing", L"view");
        PaintDS &first = PaintOf(drawings[0]), &second = PaintOf(drawings[1]);
        // The drawings get different widths, 3 and 9, so that the value shows which of them the
        // bind reads.
        second.width = 9;
        auto& active = *Framework::FindDataSource<ActiveViewDataContextDS>(context);
        IDataContext* const none = active.GetActiveViewDataContext();
        active.put_ActiveViewDataContext(drawings[0]);

        Framework::DynamicDataContextBind<int> bind(Framework::MakeActiveViewDataContextBind(context), L"",
                                                    &first, L"Width", Framework::TwoWay,
                                                    Framework::SuperImmediate);
        bind.Connect(nullptr);
        ITamsoBinding<int> width;
        width.EstablishBind(bind);
        width.Update(true);
        EXPECT_EQ(width, 3);
        // No Update is called here: the switch alone must bring the other drawing's value.
        active.put_ActiveViewDataContext(drawings[1]);
        EXPECT_EQ(width, 9);
        width = 4;
        EXPECT_EQ(first.width, 3);
        EXPECT_EQ(second.width, 4);
        // The bind has to leave the second drawing before the contexts are destroyed, or it would
        // still refer to a deleted source.
        active.put_ActiveViewDataContext(none);
        for (IDataContext* const drawing : drawings) IDataContext::Destroy(drawing);
        width = 5;
        EXPECT_EQ(PaintOf(context).width, 3) << "no drawing is left";
    });
}

TEST_F(HostTest, ScriptsReadAndWritePropertiesAndCallMethods) {
    Run([&] {
        using namespace Framework::Internal;
        PaintDS& paint = PaintOf(context);
        // The map keeps the binds that were made, so asking again for the same property returns
        // the same pointer. They are destroyed together at the end.
        VariantBindMap binds;
        VariantDataBind* const width = GetVariantDataBind(binds, context, L"PaintDS", L"Width");
        ASSERT_TRUE(width);
        EXPECT_EQ(GetVariantDataBind(binds, context, L"PaintDS", L"Width"), width);
        EXPECT_FALSE(GetVariantDataBind(binds, context, L"OtherDS", L"Width"));

        VARIANT text;
        text.vt = VT_BSTR;
        const struct {
            const wchar_t* text;
            bool succeeds;
            int width;
        } cases[] = {{L"12", true, 12}, {L"abc", false, 12}};
        // The property is a number, so the text is converted. "abc" cannot be, and the failed
        // write must leave the 12 from the case before.
        for (const auto& c : cases) {
            text.bstrVal = SysAllocString(c.text);
            EXPECT_EQ(SUCCEEDED(width->WriteDataSource(text)), c.succeeds);
            SysFreeString(text.bstrVal);
            EXPECT_EQ(paint.width, c.width);
        }
        VARIANT title;
        EXPECT_EQ(GetVariantDataBind(binds, context, L"PaintDS", L"Title")->ReadDataSource(&title), S_OK);
        EXPECT_EQ(Str(title.bstrVal), L"Sketch");
        // The string that was read belongs to the caller and has to be freed here.
        VariantClear(&title);

        EXPECT_EQ(GetVariantEventBind(binds, context, L"PaintDS", L"OnSave")->FireEvent(nullptr), S_OK);
        // FireEvent only queues the call and reports success at once. The method has not run until
        // messages are processed.
        EXPECT_EQ(paint.saved, 0);
        display.Run(50);
        EXPECT_EQ(paint.saved, 1) << "runs after the current message";
        // Width is a property and not a method, so a bind is returned, but firing it fails.
        EXPECT_EQ(GetVariantEventBind(binds, context, L"PaintDS", L"Width")->FireEvent(nullptr),
                  E_INVALIDARG);
        DestroyVariantBindMap(binds);
    });
}

TEST_F(HostTest, ACustomControlShowsAndWritesItsBoundValue) {
    Run([&] {
        const CRect place = Place(L"gauge");
        EXPECT_EQ(place.Size(), CSize(100, 16));
        // The length is measured on the screen: red pixels are counted from the left edge, at half
        // of the height of 16, up to the first one of another color.
        const auto length = [&] {
            int x = place.left;
            while (display.GetPixel(CPoint(x, place.top + 8)) == SK_ColorRED) ++x;
            return x - place.left;
        };
        EXPECT_EQ(length(), 3);
        PaintOf(context).SetWidth(20);
        display.Run(1000);
        EXPECT_EQ(length(), 20);
        display.Click(place.TopLeft() + CSize(70, 8));
        display.Run(1000);
        EXPECT_EQ(PaintOf(context).width, 70);
        EXPECT_EQ(length(), 70);
    });
}
