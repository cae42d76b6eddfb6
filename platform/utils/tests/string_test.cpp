/*
 * Checks the string class and what is built on it: conversion and splitting of texts, numbers with
 * units, and workspace files. The unit tests share the global decimal sign, so the one that
 * changes it must put it back. The workspace tests write real files below the user's workspace
 * folder, each under a name of its own, and compare what WorkspaceFile reports with what is on
 * disk.
 */
#include <gtest/gtest.h>

#include <thread>

#include "platform/kernel/process.h"
#include "platform/kernel/text.h"
#include "platform/utils/decimal-sign.h"
#include "platform/utils/services.h"
#include "platform/utils/text.h"
#include "platform/utils/units.h"
#include "platform/utils/workspace-parts.h"
#include "platform/xml.h"

using Str = TmsStringT<wchar_t>;

namespace {

TEST(String, CopiesShareUntilOneChanges) {
    const Str original(L"Toolbar");
    Str copy = original;
    EXPECT_EQ(copy.c_str(), original.c_str());
    copy.MakeUpper();
    EXPECT_EQ(copy, L"TOOLBAR");
    EXPECT_EQ(original, L"Toolbar");
    // None of these calls has anything to change, so the text must keep its buffer: equal pointers
    // show that no copy was made.
    Str same = copy;
    EXPECT_EQ(same.MakeUpper().Trim().Replace(L"x", L"y").c_str(), copy.c_str());
}

TEST(String, AppendsTextsAndPartsOfItself) {
    Str text;
    for (int i = 0; i < 100; ++i) text += static_cast<wchar_t>(L'a' + i % 26);
    const Str before = text;
    text += text;
    // The source lies in the text's own buffer, which may move while it grows. The 200 characters
    // from 190 on give 10 more, hence 210.
    text += text.c_str() + 190;
    EXPECT_EQ(text.GetLength(), 210);
    EXPECT_EQ(text.Mid(100, 100), before);
    EXPECT_EQ(before.GetLength(), 100);
}

TEST(String, FormatsByType) {
    // "%d" takes the low 32 bits, so 4294967295 prints as -1.
    EXPECT_EQ(Str::Format(L"%s-%S-%d-%04x-%i%%", L"wide", "narrow", 4294967295LL, 0xAB, 7),
              L"wide-narrow--1-00ab-7%");
    EXPECT_EQ(Str::Format(L"%I64d|%5d|%-5d|%05d|%f", 4294967295LL, 42, 42, -42, 1.5),
              L"4294967295|   42|42   |-0042|1.500000");
    EXPECT_EQ(Str::Format(L"%+d %+.1f %+.1f %+06.1f", 5, 5.0, -5.0, 5), L"+5 +5.0 -5.0 +005.0");
    EXPECT_EQ(Str::Format(L"%s and %s", L"one"), L"one and %s");
    // After "%1$03d" the plain "%s" goes on with the second argument, and "%4$s" stays because
    // there are only three.
    EXPECT_EQ(Str::Format(L"%2$s: %1$03d, %s, %4$s", 7, L"Seite", L"x"), L"Seite: 007, Seite, %4$s");
    EXPECT_EQ(Str::FormatMessage(L"%2 before %1, 100%", L"a", L"b"), L"b before a, 100%");
    EXPECT_EQ(Str::FormatTexts(L"%s%n%s%%", {L"x"}), L"x%n%s%");
}

TEST(String, CollatesAccentedLettersBesideTheirBaseLetter) {
    // Collation treats "Ä" like "A" here, so "r" before "z" decides. CompareNoCase goes by
    // character codes, where "ä" comes after "a".
    EXPECT_LT(Str(L"Ärger").CollateNoCase(L"Azur"), 0);
    EXPECT_GT(Str(L"Ärger").CompareNoCase(L"Azur"), 0);
    EXPECT_EQ(Str(L"PANEL").CompareNoCase(L"panel"), 0);
    EXPECT_LT(Str(L"pan").CompareNoCase(L"panel"), 0);
}

TEST(String, ConvertsSurrogatesAndReplacesBrokenSequences) {
    const Str text(L"a\U0001F3A8");
    EXPECT_EQ(TmsPlatform::FromUtf16(TmsPlatform::ToUtf16(text.AsView())), text);
    EXPECT_EQ(TmsPlatform::FromUtf16(u"\xD83C"), L"\xFFFD");
    EXPECT_EQ(TmsPlatform::FromUtf8("\xC3\xA9\xFF"), L"é\xFFFD");
}

TEST(Text, SplitsTrimsAndDropsEmptyParts) {
    using TmsUtils::String::Split;
    EXPECT_EQ(Split(L"", L",").size(), 0u);
    // Without the last two arguments empty parts are kept, so the trailing comma yields a second,
    // empty part.
    EXPECT_EQ(Split(L"host+view+docker,", L",").size(), 2u);
    EXPECT_EQ(Split(L" a , ,b", L",", true, true), (std::vector<Str>{L"a", L"b"}));
}

TEST(Units, AcceptNumbersAsUsersTypeThem) {
    // The value starts with this number, and a refused text must leave it untouched.
    constexpr double refused = -999;
    // With the sign ".", a comma separates thousands only where the groups fit: "1,250" is 1250,
    // but "0,125", "3,5" and "1234,567" are read as decimals, and "1,00,000" is refused. With the
    // sign ",", a lone point is still a decimal point, so "1.250" is 1.25, while "1.250,5" is
    // 1250.5.
    const struct {
        wchar_t decimalSign;
        int unit;
        const wchar_t* typed;
        double value;
    } cases[] = {
        {L'.', TmsUnit_Millimeter, L" 1in", 25.4},
        {L'.', TmsUnit_Plain, L"-2.5", -2.5},
        {L'.', TmsUnit_Plain, L"\x2212\xFF14\xFF0E\xFF15", -4.5},
        {L'.', TmsUnit_Millimeter, L"5\x00A0mm", 5},
        {L'.', TmsUnit_Millimeter, L"12 apples", refused},
        {L'.', TmsUnit_Millimeter, L"50%", refused},
        {L'.', TmsUnit_Plain, L"5 mm", refused},
        {L'.', TmsUnit_Millimeter, L"3,5 mm", 3.5},
        {L'.', TmsUnit_Plain, L"0,125", 0.125},
        {L'.', TmsUnit_Plain, L"1234,567", 1234.567},
        {L'.', TmsUnit_Plain, L"1,250", 1250},
        {L'.', TmsUnit_Plain, L"-1,000,000.5", -1000000.5},
        {L'.', TmsUnit_Plain, L"1,00,000", refused},
        {L',', TmsUnit_Millimeter, L"3,5 mm", 3.5},
        {L',', TmsUnit_Plain, L"2.5", 2.5},
        {L',', TmsUnit_Plain, L"1.250", 1.25},
        {L',', TmsUnit_Plain, L"1,250", 1.25},
        {L',', TmsUnit_Plain, L"1.250,5", 1250.5},
        {L',', TmsUnit_Plain, L"1,000,000", refused},
        {L',', TmsUnit_Millimeter,
         L"1\x202F"
         "234,5 mm",
         1234.5},
        {L'.', TmsUnit_Plain, L"1'234.5", 1234.5},
        {L',', TmsUnit_Plain, L"12 34", refused},
    };
    for (const auto& [decimalSign, unit, typed, expected] : cases) {
        TmsUtl::DecimalSign() = decimalSign;
        double value = refused;
        WUnit::GetDefaultWUnit()->GetValueFromText(unit, typed, value);
        EXPECT_DOUBLE_EQ(value, expected) << TmsPlatform::ToUtf8(typed);
    }
    // Relies on the last case of the table, which leaves "," as the decimal sign.
    EXPECT_EQ(UNITConvToUnitAndStringEx(254000, TmsUnit_Millimeter, 0, 10000, true), L"25,4 mm");
    // The next test expects "25.4 mm" and would fail with the comma.
    TmsUtl::DecimalSign() = L'.';
}

TEST(Units, ConvertBackToTheSameNumber) {
    for (const int unit : {TmsUnit_Inch, TmsUnit_Pica, TmsUnit_Point, TmsUnit_Pixel, TmsUnit_Plain})
        for (const double number : {30.0, 0.1, 33.3, 1e-7, 123456.789, 1.0 / 3})
            EXPECT_EQ(UNITConvertBaseToUnit(unit, 300, UNITConvertUnitToBase(unit, 300, number)), number)
                << unit;
    double value = 0;
    for (const auto& [value, factor, step] : {std::tuple(0.0, 1.0, 0.1), {0.0, 10.0, 1.0}, {2.0, 0.5, 1.0}})
        EXPECT_DOUBLE_EQ(UNITGetAutoIncrement(TmsUnit_Inch, value, TmsUnit_Inch, 0, factor), step);
    EXPECT_EQ(UNITConvToUnitAndStringEx(254000, TmsUnit_Millimeter, 0, 10000, true), L"25.4 mm");
    EXPECT_DOUBLE_EQ(UNITGetAutoIncrement(TmsUnit_Plain, 37, TmsUnit_Plain, 1, 0.1), 5);

    WUnitValuePair pair;
    pair.LoadFromString(L"0.1in; 1mm");
    int defaultUnit = 0;
    ASSERT_TRUE(pair.GetDefaultValue(defaultUnit, value));
    EXPECT_EQ(defaultUnit, TmsUnit_Inch);
    EXPECT_THROW(pair.LoadFromString(L"1mm;;"), Str);
}

TEST(Workspace, SavingKeepsUnknownElements) {
    const Str folder = GetUserProfileWorkspaceDir() + L"Mine";
    const Str path = folder + L"\\Mine.tmws";
    WorkspaceFile file(path);
    WXmlDoc doc;
    EXPECT_FALSE(file.LoadUIConfigIntoXML(doc));
    ASSERT_TRUE(doc.LoadFromString(L"<uiConfig><frame name='a'/></uiConfig>"));
    ASSERT_TRUE(file.SaveUIConfigFromXML(doc));

    WXmlDoc raw;
    ASSERT_TRUE(raw.Load(path));
    raw.GetRootNode().CreateChild(L"applicationPart").SetValue(L"ours");
    ASSERT_TRUE(raw.Save(path));
    doc.GetRootNode().CreateChild(L"frame");
    ASSERT_TRUE(file.SaveUIConfigFromXML(doc));

    WXmlDoc read;
    // The saves above may have left this file, so it has to go before the check below can show
    // that loading does not create it.
    DeleteFileW((folder + L"\\workspace.lock").c_str());
    ASSERT_TRUE(WorkspaceFile(path).LoadUIConfigIntoXML(read));
    EXPECT_FALSE(SystemIO::File::Exists(folder + L"\\workspace.lock"))
        << "reading must not create the lock file";
    EXPECT_EQ(read.GetRootNode().GetNodes(L"frame").Count(), 2u);
    ASSERT_TRUE(raw.Load(path));
    EXPECT_EQ(raw.GetRootNode().GetNode(L"applicationPart").GetValue(), L"ours");
}

TEST(Workspace, NamesAreReadWithoutTheUsersChanges) {
    const Str path = GetUserProfileWorkspaceDir() + L"Named\\Named.tmws";
    const WorkspaceFile file(path);
    TmsKernel::CreateFolders(SystemIO::Path::GetFolderName(path).AsView());
    // The name must be found whatever uiConfig holds: a displayName of its own, nothing, no
    // element at all, or broken XML. In the last text the first opening tag is inside a comment
    // and must not be taken for the start of the element.
    for (const char* const changes :
         {"<uiConfig><displayName>no</displayName></uiConfig>", "<uiConfig/>", "", "<uiConfig><a></uiConfig>",
          "<!--<uiConfig>--><uiConfig><items/></uiConfig>"}) {
        ASSERT_TRUE(TmsKernel::ReplaceFile(path.AsView(), std::string("<workspace format='1'>") + changes +
                                                              "<displayName>yes</displayName></workspace>"));
        WXmlDoc doc;
        ASSERT_TRUE(TmsUtils::LoadWithoutUIConfig(file, doc)) << changes;
        EXPECT_EQ(doc.GetRootNode().Attribute(L"displayName").GetString(), L"yes") << changes;
    }
}

TEST(Workspace, LockedFileCanBeReadButNotSaved) {
    const WorkspaceFile file(GetUserProfileWorkspaceDir() + L"Held\\Held.tmws");
    WXmlDoc doc;
    ASSERT_TRUE(doc.LoadFromString(L"<uiConfig/>"));
    ASSERT_TRUE(file.SaveUIConfigFromXML(doc));
    const WorkspaceFile::Lock lock(file);
    // Lets the save below give up soon instead of waiting for the lock, which this thread holds
    // until the end of the test.
    TmsKernel::SetWaitLimit(1);
    std::thread([&] {
        EXPECT_FALSE(file.SaveUIConfigFromXML(doc));
        EXPECT_TRUE(file.LoadUIConfigIntoXML(doc));
    }).join();
    TmsKernel::SetWaitLimit(INFINITE);
}

TEST(Workspace, UnreadableFileIsNotOverwritten) {
    const Str folder = GetUserProfileWorkspaceDir() + L"Broken";
    const Str path = folder + L"\\Broken.tmws";
    WorkspaceFile file(path);
    WXmlDoc doc;
    EXPECT_FALSE(file.LoadUIConfigIntoXML(doc));
    EXPECT_FALSE(SystemIO::File::Exists(folder));  // reading must not create the folder
    ASSERT_TRUE(doc.LoadFromString(L"<uiConfig/>"));
    // A file that is cut off, has another root element or another format number makes loading
    // throw, whereas a missing file only returns false. Saving must then refuse and leave the
    // content as it is.
    for (const char* const content :
         {"<workspace format='1'><uiC", "<other/>", "<workspace format='2'><uiConfig/></workspace>"}) {
        TmsKernel::CreateFolders(folder.AsView());
        ASSERT_TRUE(TmsKernel::ReplaceFile(path.AsView(), content));
        EXPECT_THROW(file.LoadUIConfigIntoXML(doc), Str) << content;
        EXPECT_FALSE(file.SaveUIConfigFromXML(doc));
        EXPECT_EQ(TmsKernel::ReadFile(path.AsView()), content);
    }
}

}  // namespace
