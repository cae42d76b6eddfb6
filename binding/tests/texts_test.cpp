// What binding texts read and write: constants, functions, expressions, paths into a document.

#include "binding/ActiveViewDataContextDS.h"
#include "binding/BindParser.h"
#include "binding/CreateBind.h"
#include "binding/DataContext.h"
#include "binding/XmlNodeDataSource.h"
#include "platform/bindery/data-source.h"
#include "platform/glazier/images.h"
#include "platform/kernel/text.h"

namespace {

using Str = TmsStringT<wchar_t>;

// Supplies the values that the texts below refer to, as `DataSource=ValuesDS;Path=Number` in binds
// and as `ValuesDS.Number` in expressions. The fields are public so that a test can set and check
// them directly. Neither an assignment nor a setter notifies anyone; a test that wants a
// notification calls `UpdateListeners` with the registered name.
class ValuesDS : public DataSource<ValuesDS> {
public:
    int number = 6;
    // The largest 32-bit value, which becomes -1 when its bits are read as a signed number.
    unsigned size = 4294967295u;
    double real = 2;
    Str text = L"old";
    bool flag = true;
    CPoint point{3, 4};

    // Number, Real and Point can be written through a two-way bind. The other three have getters
    // only.
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&ValuesDS::GetNumber, &ValuesDS::SetNumber>(L"Number");
        RegisterReadWriteProperty<&ValuesDS::GetReal, &ValuesDS::SetReal>(L"Real");
        RegisterReadWriteProperty<&ValuesDS::GetPoint, &ValuesDS::SetPoint>(L"Point");
        RegisterProperty<&ValuesDS::GetSize>(L"Size");
        RegisterProperty<&ValuesDS::GetText>(L"Text");
        RegisterProperty<&ValuesDS::GetFlag>(L"Flag");
    }
    int GetNumber() { return number; }
    void SetNumber(const int& value) { number = value; }
    double GetReal() { return real; }
    void SetReal(const double& value) { real = value; }
    CPoint GetPoint() { return point; }
    void SetPoint(const CPoint& value) { point = value; }
    unsigned GetSize() { return size; }
    Str GetText() { return text; }
    bool GetFlag() { return flag; }
};

std::string Narrow(const Str& text) { return TmsPlatform::ToUtf8(text.AsView()); }

// Each test gets a fresh context that holds one `ValuesDS`. Tests about views take the source out
// of this context and put it into a view, so that it can be reached only through that view.
class TextsTest : public testing::Test {
protected:
    TextsTest() : source(*ValuesDS::CreateDataSourceInstance(context.GetDataSourceProvider())) {
        context.AddDataSource(&source);
    }

    // Returns the value that a text stands for, or `none` if there is no such value.
    template <class T>
    T Read(const Str& text, T none) {
        // `none` is both the fallback and the output variable: it stays unchanged if no bind is
        // created. A caller should pass a value that the text cannot produce, or success and
        // failure look alike. The caller of `CreateDataBind` owns the result and deletes it.
        const std::unique_ptr<Framework::IDataBind<T>> bind(Framework::CreateDataBind<T>(&context, text));
        if (bind) bind->Read(none);
        return none;
    }
    template <class T>
    void Write(const Str& text, const T& value) {
        // `ASSERT_TRUE` returns from `Write` only. The calling test continues and then fails at
        // its own checks, too.
        const std::unique_ptr<Framework::IDataBind<T>> bind(Framework::CreateDataBind<T>(&context, text));
        ASSERT_TRUE(bind) << Narrow(text);
        bind->Write(value);
    }

    // Must be declared before `source`, because members are initialized in the order of their
    // declaration and the source is created from the provider of this context.
    DataContext context{static_cast<ICmnUI_FrameWrkMgr*>(nullptr), L"Test", L"textsTest", nullptr};
    ValuesDS& source;
};

// Differs from every value expected in the table below, so it clearly marks a text that gave no
// bind.
constexpr int kNone = -77;

}  // namespace

// The rows cover plain numbers, functions, binds and expressions, in this order. Texts that cannot
// be parsed give no bind and thus `kNone`, rather than an exception.
TEST_F(TextsTest, WholeNumbersAreParsed) {
    const struct {
        // Digits are read up to the first other character, so `12abc` gives 12 and `0x10` gives 0,
        // but `true` allows no space before it. One bad argument makes the whole function fail.
        // `*Not` does without its closing parenthesis, `*Bind` does not. In a `*Bind`, empty parts
        // are skipped and the last `Path` wins, but a space before a key makes it fail. Text after
        // the parenthesis is ignored for `*Bind`, while even a space there spoils `*Xpr`.
        const wchar_t* text;
        // Division by zero gives the dividend, and 65536 * 65536 = 2^32 keeps its low 32 bits, 0.
        // `*F2I` truncates and clamps. `*F2ANGLE` multiplies by 1000000 and rounds halves away
        // from zero, so 0.0000005 becomes 0.5 and then 1; 3000.0 becomes 3000000000, which does
        // not fit and gives `INT_MIN`. `*EqF` has an absolute tolerance: it accepts a difference
        // of 1e-16 near 0.1 but not one of 2.2e-16 near 1.
        int value;
    } cases[] = {{L"12abc", 12},
                 {L"0x10", 0},
                 {L" true", kNone},
                 {L"true", 1},
                 {L"false", 0},
                 {L"-5", -5},
                 {L"", kNone},
                 {L"99999999999", INT_MAX},
                 {L"*Foo(1)", kNone},
                 {L"*Not(5)", 0},
                 {L"*Not( 1)", 0},
                 {L"*Not( true)", kNone},
                 {L"*Not(0", 1},
                 {L"*And(1 ,\t0)", 0},
                 {L"*And(1,,0)", kNone},
                 {L"*And(1 0)", kNone},
                 {L"*And(1)", kNone},
                 {L"*And(*Foo(1),0)", kNone},
                 {L"*Or(0,3)", 1},
                 {L"*IsEmpty('')", 1},
                 {L"*If(0,1,2)", 2},
                 {L"*BOOL(*Bind(DataSource=ValuesDS;Path=Flag))", 1},
                 {L"*BOOL(1)", kNone},
                 {L"*EqF(0.1,0.1000000000000001)", 1},
                 {L"*EqF(1.0,1.0000000000000002)", 0},
                 {L"*EqS('A','a')", 0},
                 {L"*EqGuid('{AB}','{ab}')", 1},
                 {L"*GtrU(-1,1)", 1},
                 {L"*GtrI(-1,1)", 0},
                 {L"*LssCount(1,4294967296)", 1},
                 {L"*Div(7,0)", 7},
                 {L"*Div(-7,2)", -3},
                 {L"*Div(-2147483648,-1)", INT_MIN},
                 {L"*Mult(65536,65536)", 0},
                 {L"*F2I(2.7)", 2},
                 {L"*F2I(-2.7)", -2},
                 {L"*F2I(1e10)", INT_MAX},
                 {L"*U2I(4294967295)", -1},
                 {L"*U2I(*Bind(DataSource=ValuesDS;Path=Size))", -1},
                 {L"*F2ANGLE(1.5)", 1500000},
                 {L"*F2ANGLE(0.0000005)", 1},
                 {L"*F2ANGLE(-0.0000005)", -1},
                 {L"*F2ANGLE(0.0000004)", 0},
                 {L"*F2ANGLE(3000.0)", INT_MIN},
                 {L"*Feature('')", 1},
                 {L"*Bind(DataSource=ValuesDS;Path=Number)xyz", 6},
                 {L"*Bind(;;Path=X;DataSource=ValuesDS;Path=Number;)", 6},
                 {L"*Bind(BindType=TwoWayDataSource=ValuesDS;Path=Number)", 6},
                 {L"*Bind()", kNone},
                 {L"*Bind(Path=Number)", kNone},
                 {L"*Bind(DataSource=ValuesDS; Path=Number)", kNone},
                 {L"*bind(DataSource=ValuesDS;Path=Number)", kNone},
                 {L"*Bind(DataSource=ValuesDS;Path=Number", kNone},
                 {L"*Bind(DataSource=None;Path=Number)", kNone},
                 {L"*Bind(DataSource=ValuesDS;Path=Number;UpdateType=Timer)", kNone},
                 {L"*Bind(DataSource=ValuesDS;Path=Number;UpdateType=TimeDelayed)", 6},
                 {L"*Bind(DataSource=ValuesDS;Path=Text)", kNone},  // a text, not a number
                 {L"*DynamicBind('x','Name',OneWay)", kNone},
                 {L"*XPR(ValuesDS.Number + 1)", 7},
                 {L"*Xpr(1) ", kNone}};
    for (const auto& [text, value] : cases) EXPECT_EQ(Read<int>(text, kNone), value) << Narrow(text);
}

TEST_F(TextsTest, OtherValuesAreParsed) {
    // Unlike signed numbers, unsigned ones may be hexadecimal, but only with a small x: `0X1F`
    // stops after its 0. A negative number wraps around.
    EXPECT_EQ(Read<unsigned>(L"0x10", 7), 16u);
    EXPECT_EQ(Read<unsigned>(L"0X1F", 7), 0u);
    EXPECT_EQ(Read<unsigned>(L"-1", 7), 4294967295u);
    EXPECT_EQ(Read<unsigned>(L"*I2U(-1)", 7), 4294967295u);

    // Red is in the lowest byte, so full red is 255 and full blue is 0xFF0000. Components keep
    // their low 8 bits, which turns 256 into 0. The name `rgb` must be in small letters, or the
    // fallback 7 remains.
    const struct {
        const wchar_t* text;
        unsigned long value;
    } colors[] = {{L"rgb( 255 , 0 , 0 )", 255},
                  {L"rgb(256,0,0)", 0},
                  {L"0x0000FF", 255},
                  {L"rgb(0,0,255)", 0xFF0000},
                  {L"RGB(255,0,0)", 7}};
    for (const auto& [text, value] : colors) EXPECT_EQ(Read<unsigned long>(text, 7), value) << Narrow(text);

    const CRect noRect(9, 9, 9, 9);
    // One number sets all four edges. Two numbers are neither one nor four, so the fallback
    // remains.
    EXPECT_EQ(Read<CRect>(L"5", noRect), CRect(5, 5, 5, 5));
    EXPECT_EQ(Read<CRect>(L"1, 2 , 3, 4", noRect), CRect(1, 2, 3, 4));
    EXPECT_EQ(Read<CRect>(L"1,2", noRect), noRect);
    EXPECT_EQ(Read<CRect>(L"*Xpr(rect(1,2,11,22))", noRect), CRect(1, 2, 11, 22));
    // The arguments of `rect` are edges, not a position and a size: the width is 11 - 1 = 10 and
    // the height 22 - 2 = 20.
    EXPECT_EQ(Read<CSize>(L"*Xpr(rect(1,2,11,22).size)", CSize()), CSize(10, 20));
    EXPECT_EQ(Read<CSize>(L"(3,4)", CSize()), CSize(3, 4));
    EXPECT_EQ(Read<CSize>(L"7", CSize()), CSize(7, 7));
    // A space is not accepted before the closing parenthesis here, although rectangles allow
    // spaces around their commas.
    EXPECT_EQ(Read<CSize>(L"(3,4 )", CSize()), CSize());
    // The second size is a percentage for each direction: 200 * 50 / 100 = 100 and 100 * 150 / 100
    // = 150.
    EXPECT_EQ(Read<CSize>(L"*Mult((200,100),(50,150))", CSize()), CSize(100, 150));
    EXPECT_EQ(Read<CPoint>(L"3,4", CPoint()), CPoint());
    EXPECT_EQ(Read<CPoint>(L"*Xpr(7)", CPoint()), CPoint(7, 7));

    // A text that does not start with an asterisk and a name stands for itself, including its
    // quotes. Within a function the quotes are required and removed, so the bare `a` makes `*If`
    // fail. An empty text is a valid value, different from `none`.
    const struct {
        const wchar_t *text, *value;
    } texts[] = {{L"", L""},
                 {L"'abc'", L"'abc'"},
                 {L"*", L"*"},
                 {L"*,x", L"*,x"},
                 {L"*Foo", L"none"},
                 {L"*If(1,'a','b')", L"a"},
                 {L"*If(1,a,'b')", L"none"},
                 {L"*F2S(0.5)", L"0.500000"},
                 {L"*I2S(-3)", L"-3"},
                 {L"*B2S(*BOOL(*Bind(DataSource=ValuesDS;Path=Flag)))", L"1"},
                 {L"*Attr('x','y')", L"none"},
                 {L"*Xpr(ValuesDS.Text)", L"old"}};
    for (const auto& [text, value] : texts) EXPECT_EQ(Read<Str>(text, L"none"), value) << Narrow(text);

    EXPECT_EQ(Read<double>(L"*DivF(1,0)", 7), 1);
    EXPECT_EQ(Read<double>(L"*ANGLE2F(-1)", 7), -0.000001);
    EXPECT_EQ(Read<double>(L"*Y(*Bind(DataSource=ValuesDS;Path=Point))", 7), 4);
    EXPECT_EQ(Read<double>(L"*TMicron('')", 7), 0);  // an empty text counts as 0
}

TEST_F(TextsTest, FunctionsWriteTheirInverse) {
    // `BindType=TwoWay` is needed for writing. The tests below wrap this bind in functions, and a
    // value written to the function arrives in the source converted back.
    const Str number = L"*Bind(DataSource=ValuesDS;Path=Number;BindType=TwoWay)";
    // The text is parsed as a number on its way back. Leading spaces and trailing letters do no
    // harm, and `true` counts as 1.
    Write<Str>(L"*I2S(" + number + L")", L" 42abc");
    EXPECT_EQ(source.number, 42);
    Write<Str>(L"*I2S(" + number + L")", L"true");
    EXPECT_EQ(source.number, 1);
    // Reading divides by 1000000, so writing multiplies: -2.5 becomes -2500000.
    Write<double>(L"*ANGLE2F(" + number + L")", -2.5);
    EXPECT_EQ(source.number, -2500000);
    Write<int>(L"*If(1," + number + L",0)", 5);  // writes nothing: *If needs two writable branches
    EXPECT_EQ(source.number, -2500000);
    Write<int>(L"*If(1," + number + L"," + number + L")", 5);
    EXPECT_EQ(source.number, 5);
    const Str x = L"*X(*Bind(DataSource=ValuesDS;Path=Point;BindType=TwoWay))";
    // Only one coordinate is replaced, and the fraction is cut off: -3.9 becomes -3, while the 4
    // stays.
    Write<double>(x, -3.9);
    EXPECT_EQ(source.point, CPoint(-3, 4));
    // A number that is too large becomes `INT_MIN` here, whereas `*F2I` clamps it to `INT_MAX`.
    Write<double>(x, 1e10);
    EXPECT_EQ(source.point, CPoint(INT_MIN, 4));

    // Writing to *Mult(x,0) changes nothing. Writing to *Div(x,0) stores the written value in x.
    const Str real = L"*Bind(DataSource=ValuesDS;Path=Real;BindType=TwoWay)";
    // Both start at 3, so that an ignored write leaves 3 and a stored one shows as 5.
    source.number = 3, source.real = 3;
    Write<int>(L"*Mult(" + number + L",0)", 5);
    Write<double>(L"*MulF(" + real + L",0)", 5);
    EXPECT_EQ(source.number, 3);
    EXPECT_EQ(source.real, 3);
    Write<int>(L"*Div(" + number + L",0)", 5);
    Write<double>(L"*DivF(" + real + L",0)", 5);
    EXPECT_EQ(source.number, 5);
    EXPECT_EQ(source.real, 5);
}

TEST_F(TextsTest, AFunctionNotifiesOfChangesOfAnyArgument) {
    int calls = 0;
    // The listener is kept in a variable because removing it takes an equal listener, with the
    // same object and function. The lambda captures nothing and reaches the counter through its
    // argument.
    const Framework::BindListener listener(&calls, [](void* counter) { ++*static_cast<int*>(counter); });
    // The changing argument is second and nested, then within the second factor, then the only
    // one.
    for (const wchar_t* text : {L"*Not(*EqI(0,*Bind(DataSource=ValuesDS;Path=Number)))",
                                L"*Mult(2,*Not(*Bind(DataSource=ValuesDS;Path=Number)))",
                                L"*Not(*Bind(DataSource=ValuesDS;Path=Number))"}) {
        const std::unique_ptr<Framework::IDataBind<int>> bind(Framework::CreateDataBind<int>(&context, text));
        ASSERT_TRUE(bind);
        EXPECT_EQ(bind->GetBindType(), Framework::OneWay);
        EXPECT_EQ(bind->GetUpdateType(), Framework::Immediate);
        bind->AddListener(listener);
        source.UpdateListeners(L"Number");
        // One change must cause one call, however deeply the bind is nested. The exchange also
        // resets the counter for the next text.
        EXPECT_EQ(std::exchange(calls, 0), 1);
        bind->RemoveListener(listener);
    }
    const std::unique_ptr<Framework::IDataBind<int>> fixed(
        Framework::CreateDataBind<int>(&context, L"*Mult(2,3)"));
    // Without a bind among its arguments a function can never change, which its type tells.
    EXPECT_EQ(fixed->GetBindType(), Framework::OneTime);
}

// An expression that is recognized but cannot be evaluated throws a text, unlike other bad texts,
// which just give no bind.
TEST_F(TextsTest, BrokenExpressionsSayWhatIsWrong) {
    const struct {
        const wchar_t *text, *message;
    } cases[] = {{L"*Xpr(None.Number)", L"DataSource 'None' doesn't exist"},
                 {L"*Xpr(ValuesDS.None)", L"DataSource 'ValuesDS' doesn't have property 'None'"},
                 {L"*Xpr(ValuesDS.Text)", L"Unable to convert 'old' to"},
                 {L"*Xpr(ValuesDS.Flag)",
                  L"Property 'Flag' of datasource 'ValuesDS' returns a type which is currently "
                  L"unsupported by XPR"}};
    for (const auto& [text, message] : cases) {
        try {
            Read<int>(text, 0);
            ADD_FAILURE() << Narrow(text);
        } catch (const Str& thrown) {
            // Only a part of the message is looked for, so a row may leave out its end. The
            // expression itself follows after the `\rExpression: ` checked next.
            EXPECT_GE(thrown.Find(message), 0) << Narrow(thrown);
            EXPECT_GE(thrown.Find(L"\rExpression: "), 0);
        }
    }
    // The expression is fine here, but its result cannot be converted to an image list. This
    // throws, too, instead of returning the fallback.
    EXPECT_THROW(Read(L"*Xpr(1)", Framework::ImageList()), Str);
}

TEST_F(TextsTest, ExpressionsListenToWhatTheyReadLast) {
    const std::unique_ptr<Framework::IDataBind<int>> bind(
        Framework::CreateDataBind<int>(&context, L"*Xpr(ValuesDS.Number + ValuesDS.Number)"));
    int calls = 0, value = 0;
    const Framework::BindListener listener(&calls, [](void* counter) { ++*static_cast<int*>(counter); });
    // Nothing has been read through the bind by this test yet, but the listener must already be
    // told of changes.
    bind->AddListener(listener);
    source.number = 4;
    source.UpdateListeners(L"Number");
    // The property occurs twice in the expression but causes one call. The read below then gives 4
    // + 4 = 8.
    EXPECT_EQ(calls, 1);
    bind->Read(value);
    EXPECT_EQ(value, 8);
    // The expression does not use this property, so the count must stay the same.
    source.UpdateListeners(L"Real");
    EXPECT_EQ(calls, 1);
    bind->RemoveListener(listener);
    source.UpdateListeners(L"Number");
    EXPECT_EQ(calls, 1);
}

TEST_F(TextsTest, ListenersAreRemovedFromTheSourceThatTheyWereAddedTo) {
    DataContext inner(&context, L"Inner", nullptr);
    // The inner context has no `ValuesDS` yet, so the expression finds the one of the outer
    // context, and the listener is added there.
    const std::unique_ptr<Framework::IDataBind<int>> bind(
        Framework::CreateDataBind<int>(&inner, L"*Xpr(ValuesDS.Number)"));
    int calls = 0, value = 0;
    const Framework::BindListener listener(&calls, [](void* counter) { ++*static_cast<int*>(counter); });
    bind->AddListener(listener);
    auto* const nearer = ValuesDS::CreateDataSourceInstance(inner.GetDataSourceProvider());
    // From now on a search from the inner context finds this source first. A removal that searched
    // by name again would miss the outer source and leave the listener there.
    inner.AddDataSource(nearer);
    for (const bool isReadAgain : {false, true}) {
        // The listener is added before the read, so the read has to move it from the outer source
        // to the nearer one.
        if (isReadAgain) bind->AddListener(listener), bind->Read(value);
        nearer->UpdateListeners(L"Number");
        // The first round has not read again, so the nearer source is still unknown to the bind
        // and causes no call. In the second round it causes one, and `true` compares equal to 1.
        EXPECT_EQ(std::exchange(calls, 0), isReadAgain);
        bind->RemoveListener(listener);
        source.UpdateListeners(L"Number");
        nearer->UpdateListeners(L"Number");
        EXPECT_EQ(calls, 0);
    }
}

TEST_F(TextsTest, PathsReadAndWriteADocument) {
    WXmlDoc doc;
    ASSERT_TRUE(doc.LoadFromString(L"<data/>"));
    context.AddDataSource(new WXmlNodeDataSource(doc.GetRootNode(), L"Data"));
    const Str flag = L"*Bind(DataSource=Data;Path=@flag;BindType=TwoWay)";
    // The attribute does not exist yet. Its path is valid all the same and reads as 0, not as
    // `kNone`.
    EXPECT_EQ(Read<int>(flag, kNone), 0);
    Write<int>(flag, 5);
    // The attribute holds a flag rather than a number: the 5 comes back as 1.
    EXPECT_EQ(Read<int>(flag, kNone), 1);
    Write<int>(flag, 0);
    EXPECT_EQ(Read<int>(flag, kNone), 0);
    const Str nested = L"*Bind(DataSource=Data;Path=a/b/@c;BindType=TwoWay)";
    // Neither `a` nor `b` exists at this point, so writing has to create both elements as well as
    // the attribute.
    Write<Str>(nested, L"deep");
    EXPECT_EQ(Read<Str>(nested, L"none"), L"deep");
    // Looks into the document itself, since two binds could agree on a wrong place.
    EXPECT_EQ(doc.GetRootNode().GetNode(L"a/b").Attribute(L"@c").GetString(), L"deep");
    // `*Attr` takes a bind to an element and the name of the attribute without the @ that paths
    // need.
    const Str attribute = L"*Attr(*Bind(DataSource=Data;Path=a/b),'c')";
    EXPECT_EQ(Read<Str>(attribute, L"none"), L"deep");
}

// Binds of controls and events may outlive the data context of their dialog.
TEST_F(TextsTest, AnExpressionOutlivesItsContext) {
    DataContext view(&context, L"View", nullptr), next(&context, L"Next", nullptr);
    auto* const active = ActiveViewDataContextDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    context.AddDataSource(active);
    // Moves the source into the view, so that the dialog can find it only by way of the active
    // view.
    context.RemoveDataSource(&source);
    view.AddDataSource(&source);
    active->put_ActiveViewDataContext(&view);
    IDataContext* const dialog = context.CreateChildDataContext(L"Dialog", nullptr);
    const std::unique_ptr<Framework::IDataBind<int>> bind(
        Framework::CreateDataBind<int>(dialog, L"*Xpr(ValuesDS.Number)"));
    // The bind stays alive while the context it was created with is gone.
    IDataContext::Destroy(dialog);
    // The new view has no `ValuesDS`. The change must not make the bind use the destroyed dialog
    // context, and reading must then throw instead of returning an old value.
    active->put_ActiveViewDataContext(&next);
    int value = 0;
    EXPECT_THROW(bind->Read(value), Str);
}

TEST_F(TextsTest, ADestroyedViewIsNotActive) {
    auto* const active = ActiveViewDataContextDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    context.AddDataSource(active);
    IDataContext* const view = context.CreateChildDataContext(L"View", nullptr);
    active->put_ActiveViewDataContext(view);
    // If the destruction of the view calls this listener, the exception must not leave `Destroy`,
    // because nothing here catches it. It is an `int`, so a handler for particular exception
    // classes would not stop it.
    active->Register({nullptr, [](void*) { throw 1; }}, L"ActiveViewDataContext");
    IDataContext::Destroy(view);
    EXPECT_EQ(active->GetActiveViewDataContext(), nullptr);
}

TEST_F(TextsTest, AnExpressionNotifiesOfTheNextViewUnlessThatLacksItsSource) {
    DataContext frame(&context, L"Frame", nullptr), first(&context, L"First", nullptr),
        second(&context, L"Second", nullptr), empty(&context, L"Empty", nullptr);
    auto* const active = ActiveViewDataContextDS::CreateDataSourceInstance(frame.GetDataSourceProvider());
    frame.AddDataSource(active);
    context.RemoveDataSource(&source);
    first.AddDataSource(&source);
    auto* const other = ValuesDS::CreateDataSourceInstance(second.GetDataSourceProvider());
    // Differs from the 6 in the first view's source, so the value read shows which source was
    // used.
    other->number = 7;
    second.AddDataSource(other);
    active->put_ActiveViewDataContext(&first);
    const std::unique_ptr<Framework::IDataBind<int>> bind(
        Framework::CreateDataBind<int>(&frame, L"*Xpr(ValuesDS.Number)"));
    int calls = 0, value = 0;
    const Framework::BindListener listener(&calls, [](void* counter) { ++*static_cast<int*>(counter); });
    bind->AddListener(listener);
    active->put_ActiveViewDataContext(&second);
    EXPECT_EQ(calls, 1);
    bind->Read(value);
    EXPECT_EQ(value, 7);
    // This view has no source for the expression, so listeners are not told and the count stays at
    // 1.
    active->put_ActiveViewDataContext(&empty);
    EXPECT_EQ(calls, 1);
    // The bind must still follow the active view after one without the source, so returning to the
    // first view counts again.
    active->put_ActiveViewDataContext(&first);
    EXPECT_EQ(calls, 2);
    bind->RemoveListener(listener);
}

// A bind to a data source of the active view follows the active view: it moves to the new view's source of
// the same name, if there is one.
TEST_F(TextsTest, BindsFollowTheActiveView) {
    DataContext frame(&context, L"Frame", nullptr);
    auto* const active = ActiveViewDataContextDS::CreateDataSourceInstance(frame.GetDataSourceProvider());
    frame.AddDataSource(active);
    const Str text = L"*Bind(DataSource=View;Path=@n)";
    // No view is active yet, so there is no source to attach to and no bind is created. The
    // temporary pointer would delete a bind that was created against expectation.
    EXPECT_FALSE(std::unique_ptr<Framework::IDataBind<Str>>(Framework::CreateDataBind<Str>(&frame, text)));
    // The documents are declared before the contexts and are thus destroyed after them, because
    // the data sources in the contexts refer to their nodes.
    WXmlDoc docs[2];
    DataContext first(&context, L"First", nullptr), second(&context, L"Second", nullptr),
        empty(&context, L"Empty", nullptr);
    const auto fill = [](DataContext& view, WXmlDoc& doc, const wchar_t* content) {
        ASSERT_TRUE(doc.LoadFromString(content));
        auto* const data = new WXmlNodeDataSource(doc.GetRootNode(), L"View");
        data->AddDynamicProperty<Str>(L"@n");
        view.AddDataSource(data);
    };
    fill(first, docs[0], L"<v n='1'/>");
    fill(second, docs[1], L"<v n='2'/>");
    active->put_ActiveViewDataContext(&first);
    const std::unique_ptr<Framework::IDataBind<Str>> bind(Framework::CreateDataBind<Str>(&frame, text));
    ASSERT_TRUE(bind);
    int calls = 0;
    const Framework::BindListener listener(&calls, [](void* counter) { ++*static_cast<int*>(counter); });
    bind->AddListener(listener);
    Str value;
    // Setting the view that is already active causes no call. The second view causes one. The
    // empty view has no such source, so the bind keeps that of the second view and still reads 2
    // without a call. Returning to the first view makes the second call.
    const struct {
        IDataContext* view;
        const wchar_t* value;
        int calls;
    } steps[] = {{&first, L"1", 0}, {&second, L"2", 1}, {&empty, L"2", 1}, {&first, L"1", 2}};
    for (const auto& step : steps) {
        active->put_ActiveViewDataContext(step.view);
        bind->Read(value);
        EXPECT_EQ(value, step.value);
        EXPECT_EQ(calls, step.calls);
    }
    bind->RemoveListener(listener);
}
