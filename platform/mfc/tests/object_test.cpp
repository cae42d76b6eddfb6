/*
 * Tests serialization, module states, date values and rectangle arithmetic without creating a
 * window. The archive test writes two linked objects to a memory file, reads them back, then
 * passes damaged copies of the same bytes to `CauseOfReading`, which turns an exception into a
 * value that can be compared. The module state tests depend on scopes: an AFX_MAINTAIN_STATE2
 * selects a state until its block ends. The date and rectangle tests mostly walk tables whose rows
 * hold an input and the expected results.
 */
#include "platform/mfc/date-time.h"
#include "platform/mfc/window.h"
#include "platform/windows/desktop.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

// A node that owns `next`, unless `next` points to the node itself. That exception lets a test
// build a cycle that can still be destroyed.
struct Shape : CObject {
    int64_t size = 0;
    Shape* next = nullptr;
    ~Shape() override {
        // Deleting a self reference would enter this destructor again for the same object. A null
        // `next` needs no check, because deleting null does nothing.
        if (next != this) delete next;
    }
    static CObject* Make() { return new Shape; }
    static const CRuntimeClass classShape;
    const CRuntimeClass* GetRuntimeClass() const override { return &classShape; }
    // Both directions must use the same order, `size` before `next`, since the stream does not
    // name its fields.
    void Serialize(CArchive& archive) override {
        if (archive.IsStoring())
            archive << size << next;
        else
            archive >> size, next = static_cast<Shape*>(archive.ReadObject(&classShape));
    }
};
const CRuntimeClass Shape::classShape = {"Shape", sizeof(Shape), 1, &Shape::Make, &CObject::classCObject};

// Works on a copy because the file takes a pointer to writable bytes. An object that is read
// successfully is deleted at once, so the caller only learns the cause, or `none`.
CArchiveException::Cause CauseOfReading(std::span<const BYTE> bytes, const CRuntimeClass* requested) {
    std::vector<BYTE> copy(bytes.begin(), bytes.end());
    CMemFile file(copy.data(), static_cast<UINT>(copy.size()));
    CArchive archive(&file, CArchive::load);
    try {
        delete archive.ReadObject(requested);
        return CArchiveException::none;
    } catch (const CArchiveException& e) {
        return e.m_cause;
    }
}

}  // namespace

TEST(Archive, ObjectsAreReadWithTheirClassesAndReferences) {
    AfxClassInit(&Shape::classShape);
    CMemFile file;
    {
        // The block ends the archive before the bytes are examined, so that buffered output has
        // reached the file. The archive is declared last and therefore destroyed before the
        // objects it has written.
        Shape outer;
        outer.size = 0x123456789AB;
        outer.next = new Shape;
        outer.next->next = outer.next;  // refers to itself
        CArchive archive(&file, CArchive::store);
        archive << static_cast<const Shape*>(&outer);
    }
    const std::vector<BYTE> bytes(file.Bytes().begin(), file.Bytes().end());
    // Writing left the position at the end of the file, so reading must first go back to the
    // start.
    file.Seek(0);
    CArchive archive(&file, CArchive::load);
    const std::unique_ptr<Shape> read(static_cast<Shape*>(archive.ReadObject(&Shape::classShape)));
    EXPECT_EQ(read->size, 0x123456789AB);
    // This only holds if the inner object is already known to the archive while its own fields are
    // being read.
    EXPECT_EQ(read->next->next, read->next);

    EXPECT_EQ(CauseOfReading(bytes, &CWnd::classCWnd), CArchiveException::badClass);
    std::vector<BYTE> changed = bytes;
    // Shape declares version 1, so 9 cannot match.
    changed[2] = 9;  // the version number of the class Shape
    EXPECT_EQ(CauseOfReading(changed, nullptr), CArchiveException::badSchema);
    // Cuts the stream before its first byte, near its beginning and one byte before its end.
    for (const size_t length : {size_t{0}, size_t{5}, bytes.size() - 1})
        EXPECT_EQ(CauseOfReading(std::span(bytes).first(length), nullptr), CArchiveException::endOfFile)
            << length;
    // A reference to an earlier entry, in a stream that has no earlier entries.
    const BYTE unknown[] = {7, 0};
    EXPECT_EQ(CauseOfReading(unknown, nullptr), CArchiveException::badIndex);
}

TEST(ModuleState, IsSetForOneThreadUntilTheScopeEnds) {
    AFX_MODULE_STATE own;
    AFX_MODULE_STATE* const before = AfxGetModuleState();
    try {
        const AFX_MAINTAIN_STATE2 maintained(&own);
        EXPECT_EQ(AfxGetModuleState(), &own);
        std::thread([&] { EXPECT_NE(AfxGetModuleState(), &own); }).join();
        // Leaves the scope by unwinding, so the destructor of `maintained` has to restore the
        // previous state.
        throw 1;
    } catch (int) {
    }
    EXPECT_EQ(AfxGetModuleState(), before);
}

TEST(ModuleState, LibrariesAddAndRemoveTheirClasses) {
    static const CRuntimeClass late = {"Late", 1, 1, nullptr, &CObject::classCObject};
    AFX_EXTENSION_MODULE record;
    const HMODULE module = reinterpret_cast<HMODULE>(uintptr_t{16});
    {
        // The class is registered in `loading` and then collected in `record`. `host` therefore
        // does not find it until a CDynLinkLibrary is made from the record.
        AFX_MODULE_STATE loading;
        const AFX_MAINTAIN_STATE2 maintained(&loading);
        AfxClassInit(&late);
        ASSERT_TRUE(AfxInitExtensionModule(record, module));
    }
    AFX_MODULE_STATE host;
    const AFX_MAINTAIN_STATE2 maintained(&host);
    EXPECT_EQ(CRuntimeClass::FromName("Late"), nullptr);
    // Enters itself in the list of the current module state, so no pointer is kept here.
    // AfxTermExtensionModule removes it again.
    new CDynLinkLibrary(record);
    EXPECT_EQ(CRuntimeClass::FromName("Late"), &late);
    AfxTermExtensionModule(record);
    EXPECT_EQ(CRuntimeClass::FromName("Late"), nullptr);
    EXPECT_TRUE(host.m_libraryList.empty());
}

TEST(DateTime, EqualWithinHalfASecond) {
    // Dates count in days, so a second is 1/86400. Differences of 0.49 and 0.51 seconds lie just
    // on either side of the limit.
    const double second = 1.0 / 86400;
    const COleDateTime noon(43000.5);
    EXPECT_EQ(noon, COleDateTime(43000.5 + second * 0.49));
    EXPECT_FALSE(noon == COleDateTime(43000.5 + second * 0.51));
    COleDateTime none, other(3.0);
    none.SetStatus(COleDateTime::null);
    EXPECT_FALSE(none == noon);
    other.SetStatus(COleDateTime::null);
    EXPECT_EQ(none, other);
    // Unlike two null values, an invalid value does not even equal itself.
    other.SetStatus(COleDateTime::invalid);
    EXPECT_FALSE(other == other);
}

TEST(DateTime, DaysCountFromTheEndOf1899BothWays) {
    // The fraction counts forward even in negative dates: -1.25 is one day back, December 29, plus
    // a quarter of a day, 6:00. The value 1.0 - 1e-9 is less than a millisecond before midnight
    // and rounds up to the next day.
    const struct {
        DATE date;
        int year, month, day, hour;
    } cases[] = {{0, 1899, 12, 30, 0},     {2.5, 1900, 1, 1, 12},         {-1.25, 1899, 12, 29, 6},
                 {43830, 2019, 12, 31, 0}, {1.0 - 1e-9, 1899, 12, 31, 0}, {2958465, 9999, 12, 31, 0}};
    for (const auto& c : cases) {
        SYSTEMTIME t;
        ASSERT_TRUE(VariantTimeToSystemTime(c.date, &t)) << c.date;
        EXPECT_EQ(std::tie(t.wYear, t.wMonth, t.wDay, t.wHour),
                  std::make_tuple(c.year, c.month, c.day, c.hour))
            << c.date;
        DATE back = 0;
        ASSERT_TRUE(SystemTimeToVariantTime(&t, &back));
        EXPECT_NEAR(back, c.date, 1e-6);
    }
    SYSTEMTIME t;
    // The last accepted day in the table, 2958465, is the end of the year 9999, and this number
    // lies beyond it.
    EXPECT_FALSE(VariantTimeToSystemTime(3000000, &t));
}

TEST(DateTime, ReadsCommonDateFormats) {
    // A time without a date belongs to day 0, so 20:30 is just 20.5 / 24. A month without a day
    // means its first day, hence `day - 30` for December 1.
    const DATE day = COleDateTime(2020, 12, 31, 0, 0, 0), evening = 20.5 / 24;
    const struct {
        const wchar_t* text;
        std::optional<DATE> date;
    } cases[] = {
        {L"12/31/2020", day},         {L"31.12.2020", day},          {L"2020-12-31", day},
        {L"31 Dec 2020", day},        {L"December 31, 2020", day},   {L"12/31/20 8:30 pm", day + evening},
        {L"20:30", evening},          {L"13/32/2020", std::nullopt}, {L"tomorrow", std::nullopt},
        {L"", std::nullopt},          {L"25:00", std::nullopt},      {L"12/31/2020 x", std::nullopt},
        {L"2/30/2020", std::nullopt}, {L"Thu, 31 Dec 2020", day},    {L"5 pm", 17.0 / 24},
        {L"12/2020", day - 30},       {L"2020-12", day - 30},        {L"13/2020", std::nullopt},
        {L"2020-13", std::nullopt},   {L"9/257/2020", std::nullopt}, {L"2020-31-12", std::nullopt},
        {L"3/4/202", std::nullopt},
    };
    for (const auto& [text, date] : cases) {
        // The start value shows that a failed conversion leaves the output untouched.
        DATE read = -7;
        EXPECT_EQ(SUCCEEDED(VarDateFromStr(text, 0x400, 0, &read)), date.has_value()) << text;
        EXPECT_NEAR(read, date.value_or(-7), 1e-9) << text;
    }
}

TEST(Rectangles, CombineByTheirArea) {
    const struct {
        CRect a, b, common, both, rest;
    } cases[] = {
        {{0, 0, 10, 10}, {5, 0, 20, 10}, {5, 0, 10, 10}, {0, 0, 20, 10}, {0, 0, 5, 10}},
        {{0, 0, 10, 10}, {10, 0, 20, 10}, {}, {0, 0, 20, 10}, {0, 0, 10, 10}},
        {{0, 0, 10, 10}, {3, 3, 3, 9}, {}, {0, 0, 10, 10}, {0, 0, 10, 10}},
        {{0, 0, 10, 10}, {2, 2, 8, 8}, {2, 2, 8, 8}, {0, 0, 10, 10}, {0, 0, 10, 10}},
        {{2, 2, 4, 4}, {0, 0, 9, 9}, {2, 2, 4, 4}, {0, 0, 9, 9}, {}},
    };
    for (const auto& c : cases) {
        // The result object is also an operand here, which IntersectRect must allow.
        CRect result = c.a;
        EXPECT_EQ(result.IntersectRect(result, c.b), !c.common.IsRectEmpty());
        EXPECT_EQ(result, c.common);
        result.UnionRect(c.a, c.b);
        EXPECT_EQ(result, c.both);
        // In the first row the part from 5 to 10 is removed and {0, 0, 5, 10} remains. In the
        // fourth, `b` lies inside `a`, and since the remainder is no rectangle, `a` is kept.
        result.SubtractRect(c.a, c.b);
        EXPECT_EQ(result, c.rest);
    }
}
