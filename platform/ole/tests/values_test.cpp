/*
 * Checks the conversion and copying of variants, the text format of memory blocks, calls through
 * an automation interface, and the creation of objects by class id. Each test stands alone and
 * releases what it creates. The last one relies on order, because the class must be unknown before
 * the recorder is constructed.
 */
#include "platform/ole/memory.h"
#include "platform/ole/tests/taskbar-recorder.h"

#include <gtest/gtest.h>

namespace {

struct Value : VARIANT {
    Value() = default;
    explicit Value(int number) { vt = VT_I4, lVal = number; }
    explicit Value(const wchar_t* text) { vt = VT_BSTR, bstrVal = SysAllocString(text); }
    ~Value() { VariantClear(this); }
    // Two copies would free the same text in their destructors.
    Value(const Value&) = delete;
};

}  // namespace

TEST(Variant, ConvertsTextsToNumbersOrStaysUnchanged) {
    // The target starts as 99, so a row that fails and expects 99 shows that the target was left
    // alone. The rows 2.5 and 3.5 give 2 and 4 because halves go to the even number.
    const struct {
        const wchar_t* text;
        VARTYPE type;
        HRESULT result;
        LONGLONG number;
    } cases[] = {
        {L"12", VT_I4, S_OK, 12},
        {L" -7 ", VT_INT, S_OK, -7},
        {L"2.5", VT_I4, S_OK, 2},
        {L"3.5", VT_I4, S_OK, 4},
        {L"abc", VT_I4, DISP_E_TYPEMISMATCH, 99},
        {L"12x", VT_I4, DISP_E_TYPEMISMATCH, 99},
        {L"", VT_I4, DISP_E_TYPEMISMATCH, 99},
        {L"3000000000", VT_I4, DISP_E_OVERFLOW, 99},
    };
    for (const auto& c : cases) {
        const Value from(c.text);
        Value to(99);
        EXPECT_EQ(VariantChangeType(&to, &from, 0, c.type), c.result) << c.text;
        EXPECT_EQ(to.lVal, c.number) << c.text;
    }
    Value same(12);
    // Source and target are the same variant here, so the number must be read before the target is
    // cleared.
    EXPECT_EQ(VariantChangeType(&same, &same, 0, VT_BSTR), S_OK);
    EXPECT_STREQ(same.bstrVal, L"12");
    Value copy(L"old");
    VariantCopy(&copy, &same);
    EXPECT_NE(copy.bstrVal, same.bstrVal);
    EXPECT_STREQ(copy.bstrVal, L"12");
}

TEST(MemoryBlock, HoldsTextIn16Bits) {
    // The last character needs two 16-bit units, so the text has 1 + 1 + 2 units and a terminator:
    // 5 units, or 10 bytes.
    const std::wstring text = L"a\u00E9\U0001F600";
    const HGLOBAL block = TmsOle::BlockFromText(text);
    EXPECT_EQ(GlobalSize(block), 10u);
    EXPECT_EQ(TmsOle::TextFromBlock(block), text);
    GlobalFree(block);
    // A block without room for even a terminator must read as an empty text.
    const HGLOBAL empty = GlobalAlloc(GHND, 0);
    EXPECT_EQ(TmsOle::TextFromBlock(empty), L"");
    GlobalFree(empty);
    EXPECT_EQ(TmsOle::TextFromBlock(nullptr), L"");
}

namespace {

class Sink : public CCmdTarget {
public:
    IDispatch* clicked = nullptr;
    void OnClick(IDispatch* event) { clicked = event; }

protected:
    std::span<const AFX_DISPMAP_ENTRY> GetDispatchMap() const override {
        static constexpr AFX_DISPMAP_ENTRY map[] = {OnAutomation<&Sink::OnClick>(L"ONCLICK", -600)};
        return map;
    }
};

}  // namespace

TEST(Automation, InterfaceOutlivesItsObject) {
    auto sink = std::make_unique<Sink>();
    sink->EnableAutomation();
    IDispatch* const interface = sink->GetIDispatch(TRUE);
    VARIANT event;
    event.vt = VT_DISPATCH;
    // Borrows the reference held by `interface`. VARIANT has no destructor, so nothing is released
    // twice.
    event.pdispVal = interface;
    DISPPARAMS parameters{.rgvarg = &event, .cArgs = 1};
    EXPECT_EQ(interface->Invoke(-600, DISPATCH_METHOD, &parameters, nullptr), S_OK);
    EXPECT_EQ(sink->clicked, interface);
    EXPECT_EQ(interface->Invoke(-601, DISPATCH_METHOD, &parameters, nullptr), DISP_E_MEMBERNOTFOUND);
    parameters.cArgs = 0;
    EXPECT_EQ(interface->Invoke(-600, DISPATCH_METHOD, &parameters, nullptr), DISP_E_BADPARAMCOUNT);
    // The reference from GetIDispatch keeps the interface usable after the sink is deleted. Calls
    // then fail, and the final Release returns 0.
    sink.reset();
    EXPECT_EQ(interface->Invoke(-600, DISPATCH_METHOD, &parameters, nullptr), E_FAIL);
    EXPECT_EQ(interface->Release(), 0u);
}

TEST(ClassObject, IsCreatedOnlyWhileItsClassIsRegistered) {
    void* list = nullptr;
    EXPECT_TRUE(FAILED(CoCreateInstance(CLSID_TaskbarList, nullptr, CLSCTX_ALL, IID_ITaskbarList3, &list)));
    TaskbarRecorder taskbar;
    ASSERT_EQ(CoCreateInstance(CLSID_TaskbarList, nullptr, CLSCTX_ALL, IID_ITaskbarList3, &list), S_OK);
    static_cast<ITaskbarList3*>(list)->HrInit();
    EXPECT_EQ(static_cast<ITaskbarList3*>(list)->Release(), 0u);
    EXPECT_EQ(taskbar.calls, std::vector<std::wstring>{L"HrInit"});
}
