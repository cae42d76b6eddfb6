#include <gtest/gtest.h>

#include "platform/resources.h"

using Framework::Resources;
using Framework::TextParser;
using Str = TmsStringT<wchar_t>;

namespace {

TEST(Resources, KnowsTextsWithoutRegardToCase) {
    EXPECT_EQ(Resources::GetCaption(L"C35ECBFE-ed73-4beb-8a00-5bc01da13bc7"), L"Cancel");
    EXPECT_EQ(Resources::GetString(L"a9946caf-2eb3-4fe2-84a4-6ab5f93ef0bf"), L"About ");
    EXPECT_EQ(Resources::GetString(L"nothing"), L"");
    EXPECT_EQ(UTLLoadStringEx(17986, 3, 7), L"Driver version\t3.07");
}

TEST(Resources, DrawsIconsForAnySize) {
    for (const int size : {16, 24, 48}) {
        const auto picture = Resources::GetPicture(L"guid://ca8e1756-01f8-49cc-99cb-ff64e664bf5e", size);
        ASSERT_TRUE(picture);
        EXPECT_EQ(picture->width(), size);
        EXPECT_NE(SkColorGetA(picture->getColor(size / 2, size / 2)), 0u);
        EXPECT_EQ(SkColorGetA(picture->getColor(0, 0)), 0u);
    }
    EXPECT_FALSE(Resources::GetPicture(L"nothing", 16));
}

TEST(TextParser, AnswersTheLeadWithoutThePart) {
    Str out;
    const Str text = TextParser::CombineString(L"Lead", L"&Open", nullptr, L"Opens a file", L"Open", nullptr, nullptr);
    EXPECT_TRUE(TextParser::GetTipText(text, out));
    EXPECT_EQ(out, L"Opens a file");
    EXPECT_FALSE(TextParser::GetTipGuid(text, out));
    EXPECT_EQ(out, L"");
    EXPECT_FALSE(TextParser::GetCaptionText(L"Plain", out));
    EXPECT_EQ(out, L"Plain");
    EXPECT_TRUE(TextParser::GetCaptionText(TextParser::ReplaceSlashes(L"/CT=Save/TT=Saves"), out));
    EXPECT_EQ(out, L"Save");
    EXPECT_EQ(StripMenuText(L"&Save && close\tCtrl+S", 3), L"Save & close");
    EXPECT_EQ(StripMenuText(L"&Save && close\tCtrl+S", 2), L"&Save && close");
}

}  // namespace
