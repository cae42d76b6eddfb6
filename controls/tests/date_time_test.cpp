// The element "dateTime"

#include <cstdlib>

#include "binding/IDataContext.h"
#include "controls/DateTime.h"
#include "platform/bindery/provider.h"
#include "platform/mfc/date-time.h"
#include "platform/mfc/values.h"
#include "platform/utils/any.h"
#include "platform/windows/keys.h"
#include "platform/windows/window.h"
#include "tests/support/window.h"

namespace {

class DateTestDS : public DataSource<DateTestDS> {
public:
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&DateTestDS::GetDate, &DateTestDS::SetDate>(L"Date");
        RegisterReadWriteProperty<&DateTestDS::GetDays, &DateTestDS::SetDays>(L"Days");
    }
    TmsUtils::Any GetDate() { return date; }
    void SetDate(const TmsUtils::Any& value) {
        Change(value);
        ++writes;
    }
    void Change(const TmsUtils::Any& value) {
        date = value;
        UpdateListeners(L"Date");
    }
    TmsUtils::Any GetDays() { return days; }
    void SetDays(const TmsUtils::Any& value) { days = value; }

    TmsUtils::Any date = ATL::COleDateTime(2024, 1, 31, 10, 20, 30);
    TmsUtils::Any days;
    int writes = 0;
};
DataSourceFactory<DateTestDS> dateSourceFactory(L"frame");

class DateTimeTest : public WindowTest {
protected:
    DateTimeTest()
        : WindowTest(
              LR"xml(
<itemData guid="date" type="dateTime" editable="1" format="yyyy-MM-dd" length="140"
  curSel="*Bind(DataSource=DateTestDS;Path=Date;BindType=TwoWay;UpdateType=Immediate)"
  curSelDouble="*Bind(DataSource=DateTestDS;Path=Days;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="time" type="dateTime" mode="time" editable="1" format="HH:mm" length="140"
  curSel="*Bind(DataSource=DateTestDS;Path=Date;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="days" type="dateTime" curSelDouble="*Bind(DataSource=DateTestDS;Path=Days)"/>
<itemData guid="plain" type="dateTime" mode="Time"/>)xml",
              L"<commandBarData guid='bar' type='toolbar'><toolbar><item guidRef='date'/>"
              L"<item guidRef='time'/><item guidRef='plain'/><item guidRef='days'/>"
              L"</toolbar></commandBarData>") {}

    static std::string Shown(const wchar_t* item) {
        ATL::COleDateTime time;
        SYSTEMTIME s;
        if (!Get<WDateTime>(item)->GetTime(time) || !time.GetAsSystemTime(s)) return "-";
        char text[40];
        std::snprintf(text, sizeof text, "%d-%d-%d %d:%02d:%02d", s.wYear, s.wMonth, s.wDay, s.wHour,
                      s.wMinute, s.wSecond);
        return text;
    }
    CPoint Field(const wchar_t* item) {
        CRect rect;
        Get<WDateTime>(item)->GetWindowRect(&rect);
        return {rect.left + 12, rect.CenterPoint().y};
    }
    void Type(const wchar_t* item, const wchar_t* text) {
        Click(Field(item));
        Key(VK_F2);
        display.Key('A', {VK_CONTROL});
        display.Type(text);
        Key(VK_RETURN);
    }

    DateTestDS& source =
        dynamic_cast<DateTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"DateTestDS"));
};

}  // namespace

TEST_F(DateTimeTest, TheCalendarWritesOnceWhenItCloses) {
    EXPECT_EQ(Shown(L"date"), "2024-1-31 10:20:30");
    EXPECT_EQ(Shown(L"plain"), "1899-12-30 0:00:00");
    Click(Field(L"date"));
    Key(VK_F4);
    if (const char* const folder = std::getenv("TMS_PICTURES"))
        display.SavePng(std::string(folder) + "/date-time.png");
    Key(VK_DOWN);
    Key(VK_RIGHT);
    EXPECT_EQ(source.writes, 0);
    Key(VK_ESCAPE);
    EXPECT_EQ(source.writes, 0);
    EXPECT_EQ(Shown(L"date"), "2024-1-31 10:20:30");

    Click(Field(L"date"));
    Key(VK_F4);
    Key(VK_RIGHT);
    Key(VK_RETURN);
    EXPECT_EQ(source.writes, 1);
    EXPECT_EQ(Shown(L"date"), "2024-2-1 10:20:30");
    ASSERT_TRUE(source.days.TryGet<double>());
    EXPECT_EQ(source.days.Get<double>(), source.date.Get<ATL::COleDateTime>().m_dt);
}

TEST_F(DateTimeTest, TypedTextKeepsThePartsThatItOmits) {
    Type(L"date", L"2025-03-04");
    EXPECT_EQ(Shown(L"date"), "2025-3-4 10:20:30");
    Type(L"time", L"18:05");
    EXPECT_EQ(Shown(L"date"), "2025-3-4 18:05:30");
    EXPECT_EQ(source.writes, 2);
    Type(L"date", L"soon");
    Click(Field(L"date"));
    Key(VK_F2);
    display.Type(L"2026-01-01");
    Key(VK_ESCAPE);
    Click(Field(L"plain"));
    EXPECT_EQ(source.writes, 2);
    EXPECT_EQ(Shown(L"date"), "2025-3-4 18:05:30");
}

TEST_F(DateTimeTest, ReturnAcceptsTypedDigits) {
    Click(Field(L"date"));
    Key(VK_LEFT);  // selects the day
    Key('2');      // incomplete: a second digit may follow
    EXPECT_EQ(source.writes, 0);
    Key(VK_RETURN);
    EXPECT_EQ(Shown(L"date"), "2024-1-2 10:20:30");
    EXPECT_EQ(source.writes, 1);
}

TEST_F(DateTimeTest, AnEmptyFieldAcceptsText) {
    ATL::COleDateTime none;
    none.SetStatus(ATL::COleDateTime::null);
    source.Change(none);
    Run();
    EXPECT_EQ(Shown(L"date"), "-");
    EXPECT_EQ(Shown(L"days"), "-");
    Type(L"date", L"2025-03-04");
    EXPECT_EQ(Shown(L"date"), "2025-3-4 0:00:00");
}

TEST_F(DateTimeTest, ValuesOfOtherTypesAreIgnored) {
    source.Change(Str(L"tomorrow"));
    Run();
    EXPECT_EQ(Shown(L"date"), "2024-1-31 10:20:30");
}
