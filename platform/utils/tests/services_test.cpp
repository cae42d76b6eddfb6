#include <gtest/gtest.h>

#include "platform/utils.h"
#include "tests/support/folder.h"

using Str = TmsStringT<wchar_t>;

namespace {

TEST(Path, JoinsAndCutsWithEitherSeparator) {
    using namespace SystemIO::Path;
    EXPECT_EQ(Combine(L"a/b", L"c.xml"), L"a/b\\c.xml");
    EXPECT_EQ(Combine(L"a\\", L"App*", L"xslt"), L"a\\App*.xslt");
    EXPECT_EQ(AddBackslash(L""), L"");  // no folder is not the root
    EXPECT_EQ(GetFolderName(L"a\\b/c.xml"), L"a\\b");
    EXPECT_EQ(GetFileName(L"a\\b/c.xml"), L"c.xml");
    EXPECT_TRUE(HasExtension(L"a\\Old.XSLT", L".xslt"));
}

TEST(Configuration, AddressesStayBelowTheApplication) {
    const Str root = SystemIO::URL::FromFilePath(INIGetAppDir());
    const struct {
        const wchar_t *text, *address;
    } cases[] = {{L"Help/start.html", L"Help/start.html"},
                 {L"..\\../etc/passwd", L"etc/passwd"},
                 {L"a\\..\\..\\b c", L"b%20c"}};
    for (const auto& [text, address] : cases) EXPECT_EQ(INIGetApplicationPath(text), root + address) << text;
    EXPECT_EQ(INIGetApplicationPath(L"https://example.org/../x"), L"https://example.org/../x");
    EXPECT_EQ(INIGetApplicationPath(L""), L"");
}

TEST(Configuration, TheLanguageIsTheInstallations) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // a process of its own: the language is asked for once
    EXPECT_EXIT(
        {
            TmsKernel::SetMachineValue(WBoxID::GetProductRegistryKey(), L"Language", L"de");
            IGLB_UILanguage& language = IGLB_UILanguage::GetInst();
            const bool isGerman = language.GetLanguageText() == L"DE" &&
                                  TmsCharacter::GetLanguageID() == 0x0407 &&
                                  INIGetLangRelDir() == INIGetAppDir() + L"Languages\\DE\\";
            std::exit(isGerman ? 0 : 1);
        },
        testing::ExitedWithCode(0), "");
}

TEST(Files, StreamsReadWhatWasWritten) {
    const TestFolder folder;
    const Str path(folder.Wide("data.bin"));
    EXPECT_TRUE(TmsUtils::FileStream::OpenForRead(path).IsEmpty());
    {
        TmsUtils::Stream stream = TmsUtils::FileStream::Create(path);
        stream.Write("hello", 5);
        stream.Seek(1);
        stream.Write("a", 1);
    }
    TmsUtils::Stream copy = TmsUtils::FileStream::OpenForRead(path), stream = copy;
    EXPECT_TRUE(stream.Seek(1));
    EXPECT_EQ(copy.ReadAll(), "allo");  // copies share the position
    EXPECT_EQ(SystemIO::File::GetSize(path), 5u);
    EXPECT_EQ(SystemIO::File::Find(Str(folder.Wide("")), L"*.BIN", false, false).size(), 1u);
}

}  // namespace
