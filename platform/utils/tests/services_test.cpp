/*
 * Checks the services that connect the suite to its system: paths, the test for an internet
 * connection, the addresses and languages of the configuration, and file streams. Tables of cases
 * drive the tests of routes, addresses and languages. The route tables are passed in as text, so
 * that test does not depend on the network of the machine. The language test needs a new process,
 * a folder of its own and its own environment for each case, and reads the outcome from what that
 * process prints.
 */
#include <gtest/gtest.h>

#include "platform/kernel/text.h"
#include "platform/utils/files.h"
#include "platform/utils/internet-permission.h"
#include "platform/utils/services.h"
#include "tests/support/folder.h"

using Str = TmsStringT<wchar_t>;

namespace {

TEST(Path, AcceptsBothSeparators) {
    using namespace SystemIO::Path;
    EXPECT_EQ(Combine(L"a/b", L"c.xml"), L"a/b\\c.xml");
    EXPECT_EQ(Combine(L"a\\", L"App*", L"xslt"), L"a\\App*.xslt");
    EXPECT_EQ(AddBackslash(L""), L"");  // an empty path is not the root folder
    EXPECT_EQ(GetFolderName(L"a\\b/c.xml"), L"a\\b");
    EXPECT_EQ(GetFileName(L"a\\b/c.xml"), L"c.xml");
    EXPECT_TRUE(HasExtension(L"a\\Old.XSLT", L".xslt"));
}

TEST(Internet, NeedsADefaultRouteOfEitherProtocol) {
    // The texts imitate the route tables of Linux, where an IPv6 address is 32 hexadecimal digits
    // without colons: `none` is 32 zeros, `some` is "fe8" and 29 zeros.
    const std::string head = "Iface\tDestination\tGateway\tFlags\n", none(32, '0'),
                      some = "fe8" + std::string(29, '0');
    // The target brings its prefix length along, so `none` with " 00" is a default route. The
    // "IPv6" case and the last one differ in the flags of that route: a target of zeros alone is
    // not enough to count as connected.
    const auto route = [&](const std::string& target, const std::string& flags) {
        return target + " " + none + " 00 " + some + " 00000400 00000002 00000000 " + flags + " eth0\n";
    };
    const struct {
        const char* what;
        std::string ipv4, ipv6;
        bool isConnected;
    } cases[] = {{"no tables", "", "", false},
                 {"IPv4", head + "eth0\t00000000\t0101A8C0\t0003\n", "", true},
                 {"IPv6", head, route(some + " 40", "00000001") + route(none + " 00", "00000003"), true},
                 {"only neighbors", head, route(some + " 40", "00000001"), false},
                 {"a default route that rejects packets", head, route(none + " 00", "00200200"), false}};
    for (const auto& [what, ipv4, ipv6, isConnected] : cases)
        EXPECT_EQ(TmsUtl::HasRoute(ipv4, ipv6), isConnected) << what;
}

TEST(Configuration, AddressesStayInsideTheApplicationsFolder) {
    const Str root = SystemIO::URL::FromFilePath(INIGetAppDir());
    const struct {
        // In the last case the first ".." removes "a", the second finds nothing left to remove and
        // stays at the root, and the space becomes "%20".
        const wchar_t *text, *address;
    } cases[] = {{L"Help/start.html", L"Help/start.html"},
                 {L"..\\../etc/passwd", L"etc/passwd"},
                 {L"a\\..\\..\\b c", L"b%20c"}};
    for (const auto& [text, address] : cases) EXPECT_EQ(INIGetApplicationPath(text), root + address) << text;
    // A complete address comes back unchanged, even with ".." in it, and an empty text does not
    // become the root.
    EXPECT_EQ(INIGetApplicationPath(L"https://example.org/../x"), L"https://example.org/../x");
    EXPECT_EQ(INIGetApplicationPath(L""), L"");
}

TEST(Configuration, UsesTheFirstLanguageThatIsSetAndHasTexts) {
    // Runs each EXPECT_EXIT in a newly started process, because a process determines its language only once.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const struct {
        // `chosen` goes to Choose, `installed` into all.conf, `list` into LANGUAGE and `locale`
        // into LC_MESSAGES; `language` holds the expected folder names before the final EN. Only
        // "de" and "fa" have folders. So "da:de_AT:en" skips "da", accepts "de_AT" because of its
        // base language and gives "DE_AT DE", while the locale "C.UTF-8" makes the list count for
        // nothing.
        const char *chosen, *installed, *list, *locale, *language;
    } cases[] = {{"fr", "it", "de", "de_DE.UTF-8", "FR"},  // FR is used even though no French texts exist
                 {"sr", "", "de", "de_DE.UTF-8", "SR"},
                 {"", "it", "de", "de_DE.UTF-8", "IT"},
                 {"", "", "is:fa_IR:de", "de_DE.UTF-8", "FA_IR FA"},
                 {"", "", "..:de", "de_DE.UTF-8", "DE"},
                 {"", "", "da:de_AT:en", "en_US.UTF-8", "DE_AT DE"},
                 {"", "", "", "de_CH.UTF-8@euro", "DE_CH DE"},
                 {"", "", "en_GB:de", "de_DE.UTF-8", "EN_GB"},
                 {"", "", "de", "C.UTF-8", ""},
                 {"", "", "", "fr_FR.UTF-8", ""}};
    // The environment and all.conf must be complete before Choose and INIGetLangDirs run. Each
    // folder loses its trailing separator, as GetFileName would otherwise find no name, and is
    // printed with a space after it; the pattern is anchored at both ends, so an extra language
    // fails the case.
    for (const auto& [chosen, installed, list, locale, language] : cases)
        EXPECT_EXIT(
            {
                const TestFolder folder;
                setenv("TMS_APP_DIR", folder.Path("").c_str(), 1);
                setenv("TMS_MACHINE_DIR", folder.Path("").c_str(), 1);
                for (const char* const known : {"Languages/de", "Languages/fa"})
                    std::filesystem::create_directories(folder.Path(known));
                TmsKernel::ReplaceFile(folder.Wide("all.conf"),
                                       std::string("[Software\\Tamso\\Tamso]\nLanguage = ") + installed);
                for (const auto& [name, value] :
                     {std::pair("LANGUAGE", list), {"LC_ALL", ""}, {"LC_MESSAGES", locale}})
                    setenv(name, value, 1);
                IGLB_UILanguage::GetInst().Choose(TmsPlatform::FromUtf8(chosen));
                std::string names;
                for (const Str& directory : INIGetLangDirs())
                    names +=
                        TmsPlatform::ToUtf8(
                            SystemIO::Path::GetFileName(directory.Left(directory.GetLength() - 1)).AsView()) +
                        " ";
                std::fputs(names.c_str(), stderr);
                std::exit(0);
            },
            testing::ExitedWithCode(0), "^" + std::string(language) + (*language ? " " : "") + "EN $")
            << list << locale;
}

TEST(Files, StreamsReadWhatWasWritten) {
    const TestFolder folder;
    const Str path(folder.Wide("data.bin"));
    EXPECT_TRUE(TmsUtils::FileStream::OpenForRead(path).IsEmpty());
    {
        TmsUtils::Stream stream = TmsUtils::FileStream::Create(path);
        stream.Write("hello", 5);
        // Writing at position 1 replaces the "e", so "hello" becomes "hallo" and the size stays 5.
        stream.Seek(1);
        stream.Write("a", 1);
    }
    TmsUtils::Stream copy = TmsUtils::FileStream::OpenForRead(path), stream = copy;
    EXPECT_TRUE(stream.Seek(1));
    EXPECT_EQ(copy.ReadAll(), "allo");  // copies share the position
    EXPECT_EQ(SystemIO::File::GetSize(path), 5u);
    // The pattern finds data.bin although its case differs.
    EXPECT_EQ(SystemIO::File::Find(Str(folder.Wide("")), L"*.BIN", false, false).size(), 1u);
}

}  // namespace
