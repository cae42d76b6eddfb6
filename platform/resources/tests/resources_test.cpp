/*
 * Tests texts, icons and menu texts through the public functions, mostly with files that each test
 * writes to a temporary folder. Tests that depend on the language run in a process of their own
 * and report through stderr, because the language is fixed at the first look-up. The picture tests
 * build ICO and BMP files byte by byte, to reach sizes and damage that ordinary files do not have.
 * Other tests use identifiers of the library's own resources, so they fail if those resources
 * change.
 */
#include "platform/resources.h"
#include "include/core/SkStream.h"
#include "include/encode/SkPngEncoder.h"
#include "platform/drawing/gdi.h"
#include "platform/kernel/process.h"
#include "platform/kernel/text.h"
#include "platform/resources/lists.h"
#include "platform/utils/services.h"
#include "tests/support/folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sys/wait.h>

#include <algorithm>
#include <csignal>
#include <fstream>

using Framework::Resources;
using Framework::TextParser;
using Str = TmsStringT<wchar_t>;

namespace {

// The identifiers mix upper and lower case. An unknown identifier gives an empty text rather than
// an error.
TEST(Resources, FindsTextsInAnyCase) {
    EXPECT_EQ(Resources::GetCaption(L"C35ECBFE-ed73-4beb-8a00-5bc01da13bc7"), L"Cancel");
    EXPECT_EQ(Resources::GetString(L"a9946caf-2eb3-4fe2-84a4-6ab5f93ef0bf"), L"About ");
    EXPECT_EQ(Resources::GetString(L"nothing"), L"");
    // The numbers 3 and 7 are inserted into the text, the second with two digits.
    EXPECT_EQ(UTLLoadStringEx(17986, 3, 7), L"Driver version\t3.07");
}

// Reads texts of menus, tooltips and message boxes on a German desktop.
TEST(Resources, TranslationsOverrideEnglishTexts) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // a new process, because the language is read only once
    // Must run only inside `EXPECT_EXIT`: it changes the environment and makes the process read
    // its language, which would affect the other tests.
    const auto read = [] {
        const TestFolder folder;
        const auto write = [&](const char* name, const std::string& texts) {
            std::filesystem::create_directories(std::filesystem::path(folder.Path(name)).parent_path());
            std::ofstream(folder.Path(name)) << "<resources>" + texts + "</resources>";
        };
        // These are the English texts, which remain wherever no translation applies.
        write("Draw.xml",
              R"(<text id="file">&amp;File</text><text id="open">/CT=&amp;Open/TT=Opens a drawing</text>
                             <text id="edit">&amp;Edit</text><text id="pages">%s: page %d of %d</text>)");
        // Covers three cases: an identifier in another case, an empty translation, for which the
        // English "&Edit" must remain, and a translation that changes the order of the inserted
        // values.
        write("Languages/de/Draw.xml", R"(<text id="FILE">&amp;Datei</text><text id="edit"/>
                             <text id="open">/CT=Ö&amp;ffnen/TT=Öffnet eine Zeichnung</text>
                             <text id="pages">Seite %2$d von %3$d in %1$s</text>)");
        // The regional file has a single text. It overrides "&Datei", while the other texts still
        // come from the general German file.
        write("Languages/de_AT/Draw.xml", R"(<text id="file">&amp;Akte</text>)");
        write("Languages/de/TmsFrmWk.xml",
              R"(<text id="5a54192f-31d1-d1a8-4775-c3e99ba4488f">Jawohl</text>)");
        // The environment must be complete before the first look-up, because the folder and the
        // language are then read.
        setenv("TMS_APP_DIR", folder.Path("").c_str(), 1);
        setenv("LC_ALL", "de_AT.UTF-8", 1);
        // The tester's desktop may have this variable set, which could change the language.
        unsetenv("LANGUAGE");

        Resources::AddLegacyComponent(L"Draw", nullptr);
        // "&Nein" is in none of the files written here, so the translation of one framework text
        // must not hide the others.
        for (const Str& text :
             {Resources::GetCaption(L"file"), Resources::GetCaption(L"edit"),
              Resources::GetTooltipBody(L"open"),
              Resources::GetCaption(L"5a54192f-31d1-d1a8-4775-c3e99ba4488f"),  // used by a message box
              Resources::GetCaption(L"c04f413e-c6c6-f3be-4784-00beac76a364"),
              Str::Format(Resources::GetString(L"pages"), L"Haus", 3, 12)})
            std::fputs((TmsPlatform::ToUtf8(text.AsView()) + "; ").c_str(), stderr);
    };
    // `Eq` compares everything written to stderr, so an unexpected log message also fails the
    // test.
    EXPECT_EXIT((read(), std::exit(0)), testing::ExitedWithCode(0),
                testing::Eq("&Akte; &Edit; Öffnet eine Zeichnung; Jawohl; &Nein; Seite 3 von 12 in Haus; "));
}

TEST(Resources, ProgramCanChooseLanguageBeforeItsListIsRead) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto read = [] {
        const TestFolder folder;
        // The folder is in upper case, but the language is chosen as "sr", so the case must not
        // matter.
        std::filesystem::create_directories(folder.Path("Languages/SR"));
        std::ofstream(folder.Path("Languages/SR/Draw.xml"))
            << R"(<resources><text id="file">Datoteka</text></resources>)";
        setenv("TMS_APP_DIR", folder.Path("").c_str(), 1);
        // The order is the point of the test: the list is added first, the language chosen next,
        // and only the look-up reads the file.
        TmsResources::AddListLater(L"Draw", Str(folder.Wide("Draw.xml")));  // this file does not exist
        IGLB_UILanguage::GetInst().Choose(L"sr");
        std::fputs(TmsPlatform::ToUtf8(Resources::GetCaption(L"file").AsView()).c_str(), stderr);
    };
    EXPECT_EXIT((read(), std::exit(0)), testing::ExitedWithCode(0), testing::Eq("Datoteka"));
}

TEST(Resources, DrawsIconsForAnySize) {
    for (const int size : {16, 24, 48}) {
        const auto picture = Resources::GetPicture(L"guid://ca8e1756-01f8-49cc-99cb-ff64e664bf5e", size);
        ASSERT_TRUE(picture);
        EXPECT_EQ(picture->width(), size);
        // The middle must be painted and the corner empty, which shows that the icon is drawn on a
        // transparent background and not merely allocated.
        EXPECT_NE(SkColorGetA(picture->getColor(size / 2, size / 2)), 0u);
        EXPECT_EQ(SkColorGetA(picture->getColor(0, 0)), 0u);
    }
    EXPECT_FALSE(Resources::GetPicture(L"nothing", 16));
}

TEST(Resources, LinesOfIconsAreSharp) {
    for (const int size : {16, 20, 24, 32}) {
        const auto plus = *Resources::GetPicture(L"af8d6483-ff71-4c14-a72f-adc7beb0737e", size);
        // Counts the partly and the fully covered pixels of a row that crosses only the vertical line of the
        // plus.
        int soft = 0, full = 0;
        for (int x = 0; x < size; ++x) {
            // A quarter of the way down, the row lies above the horizontal line of the plus. For
            // size 16, this is row 4.
            const unsigned alpha = SkColorGetA(plus.getColor(x, size / 4));
            soft += alpha > 0 && alpha < 0xFF;
            full += alpha == 0xFF;
        }
        // A line that falls between pixels would leave partly covered ones at its sides. The
        // expected width is 1 pixel for sizes 16 and 20, and 2 pixels for 24 and 32.
        EXPECT_EQ(soft, 0) << size;
        EXPECT_EQ(full, size < 24 ? 1 : 2) << size;
    }
}

// The cases have the elements and attributes that drawing programs and icon sets write.
TEST(Resources, DrawsAllElementsOfSvgIcons) {
    // 5000 repetitions give 10,000 lines that run back and forth without enclosing an area, so the
    // path paints nothing. The rectangle begins at 8.5 and covers half of pixel 8, hence the alpha
    // of 0x80 expected below.
    std::string manyPoints = "<path d='M0 0";
    for (int i = 0; i < 5000; ++i) manyPoints += "H1H0";
    manyPoints += "'/><rect x='8.5' width='4' height='16' fill='#F00'/>";
    // `middle` is the color expected at pixel (8, 8) of a picture of 16 x 16 pixels. `size` holds
    // the attributes of the `svg` element; most cases use the default.
    const struct {
        const char* drawing;
        SkColor middle;
        const char* size = "viewBox='0 0 16 16'";
    } cases[] = {
        {"<path d='M0 0H16V16H0Z' fill='#123456'/>", 0xFF123456},
        {"<rect x='4' y='4' width='8' height='8' rx='1' fill='#F00'/>", SK_ColorRED},
        {"<g fill='#00F'><g><circle cx='8' cy='8' r='4'/></g></g>", SK_ColorBLUE},
        {"<ellipse cx='8' cy='8' rx='4' ry='3' fill='currentColor'/>", SK_ColorBLACK},
        {"<polygon points='0,0 16,0 8,16' fill='#00FF00'/>", SK_ColorGREEN},
        {"<polyline points='8 0 8 16' stroke='#00F' stroke-width='4'/>", SK_ColorBLUE},
        {"<line x1='8' y1='0' x2='8' y2='16' stroke='#F00' stroke-width='4'/>", SK_ColorRED},
        {"<defs><rect width='16' height='16'/></defs>", SK_ColorTRANSPARENT},
        {"<rect width='16' height='16' style='fill:#123456;stroke:none'/>", 0xFF123456},
        {"<rect width='16' height='16' fill='blue'/>", SK_ColorBLUE},
        {"<style>.a { fill: rgb(255, 0, 0) }</style><rect class='a' width='16' height='16'/>", SK_ColorRED},
        {"<g transform='translate(20)'><rect x='-20' width='16' height='16' fill='#F00'/></g>", SK_ColorRED},
        {"<rect width='16' height='16' fill='#F00' opacity='0'/>", SK_ColorTRANSPARENT},
        {"<defs><rect id='a' width='16' height='16' fill='#00F'/></defs><use href='#a'/>", SK_ColorBLUE},
        {"<rect x='-8' y='-40' width='16' height='16' fill='#F00'/>", SK_ColorRED, "viewBox='-8 -40 16 16'"},
        {"<rect width='4' height='16' fill='#F00'/>",
         SK_ColorRED,  // the viewBox is centered in the wider picture, so the rectangle begins at pixel 8
         "width='32' height='16' viewBox='0 0 16 16'"},
        // Only librsvg leaves the side of the rectangle between two pixels. It draws paths with many points,
        // because its time is limited.
        {manyPoints.c_str(), 0x80FF0000},
        // This drawing ends the drawing process. The next one is drawn by a new process.
        {"<rect width='16' height='16' fill='#00F'/><text fill='none' font-size='2147483648'>A</text>",
         SK_ColorBLUE},
        {"<rect width='16' height='16' style='fill:#F00'/>", SK_ColorRED},
    };
    const TestFolder folder;
    // The program may have a handler for the end of its children, which interrupts system calls.
    struct sigaction handler = {}, former = {};
    // The flags are zero, so without `SA_RESTART` an interrupted wait returns with `EINTR`, which
    // the drawing code must survive.
    handler.sa_handler = [](int) {};
    sigaction(SIGCHLD, &handler, &former);
    for (const auto& [drawing, middle, size] : cases) {
        // The long comment moves the `svg` element more than 2000 bytes into the file, so it
        // cannot be recognized by looking for that element near the start. Every case overwrites
        // the same file, so a result cached by path would show the wrong color.
        std::ofstream(folder.Path("icon.svg"))
            << "<!--" << std::string(2000, ' ') << "--><svg xmlns='http://www.w3.org/2000/svg' " << size
            << '>' << drawing << "</svg>";
        const auto picture = Resources::LoadPicture(folder.Wide("icon.svg"), 16);
        // A picture is also required in the case that ends the drawing process, so a failure of
        // librsvg alone must not lose the icon.
        ASSERT_TRUE(picture) << drawing;
        EXPECT_EQ(picture->getColor(8, 8), middle) << drawing;
    }
    // Restores the former handler, because signal handlers apply to the whole process and thus to
    // later tests.
    sigaction(SIGCHLD, &former, nullptr);
    // -1 means that there are no children at all; 0 would mean that one is still running.
    EXPECT_EQ(waitpid(-1, nullptr, WNOHANG), -1)
        << "the drawing process must not be a child of the program, which may wait for all its children";
}

TEST(Resources, LoadsImagesByNumberAndName) {
    // Bitmaps can be requested by number; the number is turned into a textual identifier for the
    // look-up.
    const HBITMAP marks = LoadBitmapW(nullptr, MAKEINTRESOURCEW(27974));
    BITMAP record;
    ASSERT_TRUE(GetObjectW(marks, sizeof record, &record));
    EXPECT_EQ(record.bmHeight, 12);
    // The bitmap is a strip of marks, each 12 pixels wide and high, so its width must be a
    // multiple of 12.
    EXPECT_EQ(record.bmWidth % 12, 0);
    DeleteObject(marks);
    EXPECT_FALSE(LoadBitmapW(nullptr, MAKEINTRESOURCEW(1)));

    // With width and height 0, a cursor is loaded for 32 pixels, so the expected hot spot of 16 is
    // its middle.
    const auto refused = static_cast<HCURSOR>(
        LoadImageW(nullptr, L"ee85f62e-ca4f-f1a6-4015-ee14bf090690", IMAGE_CURSOR, 0, 0, 0));
    ICONINFO info;
    ASSERT_TRUE(GetIconInfo(refused, &info));
    EXPECT_EQ(info.xHotspot, 16u);
    // `GetIconInfo` creates both bitmaps for the caller, who must delete them in addition to the
    // icon.
    DeleteObject(info.hbmColor);
    DeleteObject(info.hbmMask);
    DestroyIcon(refused);
    // Text after the colon of the default icon must not prevent the look-up.
    EXPECT_TRUE(Resources::GetPicture(L"guid://default_icon:anything", 16));
}

// The file contains a picture of 2 x 2 pixels and one of 1 x 1. Each consists of its colors and a mask, both
// from the bottom up. The file is deleted after it has been registered.
TEST(Resources, ReadsIconFileWhenItIsRegistered) {
    // The length is explicit, because the text contains zero bytes. The header announces an icon
    // file with two pictures.
    std::string file("\0\0\1\0\2\0", 6);
    const auto put = [&](std::initializer_list<uint32_t> values) {
        for (const uint32_t value : values) file.append(reinterpret_cast<const char*>(&value), 4);
    };
    // `large` is a header of 40 bytes, 4 pixels of 4 bytes and 2 mask rows of 4 bytes, together
    // 64; `small` is 48. The pictures start after 6 bytes and two directory entries of 16 bytes,
    // at 38.
    constexpr uint32_t large = 40 + 16 + 8, small = 40 + 4 + 4, start = 6 + 2 * 16;
    // Each entry has the width and height in its lowest bytes, then one plane with 32 bits per
    // pixel, the length and the position. The second picture follows the first, at 38 + 64 = 102.
    put({0x00000202, 0x00200001, large, start});
    put({0x00000101, 0x00200001, small, start + large});
    // The height is 4 for a picture of 2 rows, because it counts the colors and the mask together.
    put({40, 2, 4, 0x00200001, 0, 24, 0, 0, 0, 0});
    // The bottom row comes first: blue and transparent, then green and red. 0x40 in the first mask
    // row marks the second pixel, at the bottom right.
    put({0xFF0000FF, 0, 0xFF00FF00, 0xFFFF0000, 0x00000040, 0});
    put({40, 1, 2, 0x00200001, 0, 8, 0, 0, 0, 0});
    put({0xFFFFFFFF, 0});

    const TestFolder folder;
    const std::wstring path = folder.Wide("user.ico");
    std::ofstream(folder.Path("user.ico"), std::ios::binary) << file;
    const Resources::RegistrarMapEntry entry{L"user icon", 0, path.c_str()};
    Resources::AddLegacyResources(L"wkspIcon", &entry, 1, Resources::Icon);
    // From here on, only the contents kept in memory can provide the icon.
    std::filesystem::remove(folder.Path("user.ico"));

    // The prefix and the different case must lead to the same entry as the registered "user icon".
    const auto two = Resources::GetPicture(L"guid://User Icon", 2);
    ASSERT_TRUE(two);
    ASSERT_EQ(two->width(), 2);
    // Green comes third in the file but is at the top left, which shows that the rows are turned
    // over.
    EXPECT_EQ(two->getColor(0, 0), SK_ColorGREEN);
    EXPECT_EQ(two->getColor(1, 0), SK_ColorRED);
    EXPECT_EQ(two->getColor(0, 1), SK_ColorBLUE);
    EXPECT_EQ(two->getColor(1, 1), SK_ColorTRANSPARENT);
    // Size 1 must select the second picture of the file instead of shrinking the first.
    const auto one = Resources::GetPicture(L"user icon", 1);
    ASSERT_TRUE(one);
    EXPECT_EQ(one->width(), 1);
}

TEST(Resources, ReadsIconFileWithSingleLargePicture) {
    SkBitmap gray;
    // 4200 x 4200 is 17,640,000 pixels, more than the 2^24 = 16,777,216 up to which the decoder
    // lets Skia choose a picture. One byte per pixel keeps the test small.
    gray.allocPixels(SkImageInfo::Make(4200, 4200, kGray_8_SkColorType, kOpaque_SkAlphaType));
    gray.eraseColor(SK_ColorWHITE);
    SkDynamicMemoryWStream png;
    SkPngEncoder::Options quick;
    quick.fZLibLevel = 1;
    ASSERT_TRUE(SkPngEncoder::Encode(&png, gray.pixmap(), quick));
    const sk_sp<SkData> picture = png.detachAsData();
    const auto size = static_cast<uint32_t>(picture->size());
    const TestFolder folder;
    for (const uint16_t announced : {1, 2}) {  // pictures in the file; if there are two, one is damaged
        std::string file("\0\0\1\0", 4);
        file.append(reinterpret_cast<const char*>(&announced), 2);
        const uint32_t start = 6 + 16 * announced;
        // The values describe two directory entries, but writing stops at `start`: at 22 bytes for
        // one announced picture, at 38 for two. The second entry points to the four question marks
        // after the PNG file, which are no picture. Width and height 0 stand for 256, the most
        // that an entry can state.
        for (const uint32_t value : {0u, 0x00200001u, size, start, 0u, 0x00200001u, 4u, start + size})
            if (file.size() < start) file.append(reinterpret_cast<const char*>(&value), 4);
        file.append(static_cast<const char*>(picture->data()), size).append("????");
        std::ofstream(folder.Path("large.ico"), std::ios::binary) << file;
        const auto shown = Resources::LoadPicture(folder.Wide("large.ico"), 16);
        ASSERT_TRUE(shown);
        EXPECT_EQ(shown->getColor(5, 5), SK_ColorWHITE);

        // The picture now claims to be 65536 pixels wide and high. The last four bytes are the checksum.
        constexpr std::string_view header("\0\1\0\0\0\1\0\0\x08\0\0\0\0\x49\xEF\x6F\x3F", 17);
        // The size follows 8 bytes of signature, 4 of length and 4 of type, hence 16. The 17 bytes
        // are the 13 of the PNG header data and the checksum, which must match or the file would
        // be refused as damaged instead.
        std::ofstream(folder.Path("huge.ico"), std::ios::binary) << file.replace(start + 16, 17, header);
        // 65536 x 65536 is 2^32, which overflows an `int`, so the size check must calculate with
        // more bits.
        EXPECT_FALSE(Resources::LoadPicture(folder.Wide("huge.ico"), 16));
    }
}

// Also tests that a huge picture is refused, even if its file is small. Decoding the picture would need too
// much memory.
TEST(Resources, DecodesLargePicturesAtReducedSize) {
    const TestFolder folder;
    const auto write = [&](const char* name, int side, size_t pixels) {
        std::string file = "BM";
        // Two letters and 13 numbers of 4 bytes make 54 bytes, which is also the stated position
        // of the pixels. The seventh number combines one plane with 24 bits per pixel.
        for (const int number : {0, 0, 54, 40, side, side, 1 | 24 << 16, 0, 0, 0, 0, 0, 0})
            file.append(reinterpret_cast<const char*>(&number), 4);
        // `pixels` can be fewer than the header announces. The rows of the complete file need no
        // padding, because 400 x 3 = 1200 is a multiple of 4.
        std::ofstream(folder.Path(name), std::ios::binary) << file << std::string(3 * pixels, '\x7F');
        return folder.Wide(name);
    };
    // Static, so that the lambda can use it without a capture.
    static std::wstring log;
    TmsKernel::SetLog([](std::wstring_view text) { log += text; });
    const std::wstring large = write("large.bmp", 400, 400 * 400), huge = write("huge.bmp", 22000, 1);
    // Size 0 requests the original size, so the same file gives both a reduced and a complete
    // picture.
    const auto icon = Resources::LoadPicture(large, 16), original = Resources::LoadPicture(large, 0);
    EXPECT_EQ(log, L"");
    // Three attempts with two different sizes must leave a single message in the log, which is
    // counted below.
    for (const int size : {16, 0, 16}) EXPECT_FALSE(Resources::LoadPicture(huge, size));
    // Removes the log function before the assertions, one of which may leave the test early.
    TmsKernel::SetLog(nullptr);
    ASSERT_TRUE(icon && original);
    // The factor is 400 / 32 = 12, so about 33 pixels remain: at least twice the size shown, but
    // well below the original.
    EXPECT_GE(icon->width(), 32);
    EXPECT_LT(icon->width(), 64);
    EXPECT_EQ(icon->getColor(5, 5), SkColorSetRGB(0x7F, 0x7F, 0x7F));
    EXPECT_EQ(original->width(), 400);
    EXPECT_EQ(std::ranges::count(log, L'\n'), 1) << TmsPlatform::ToUtf8(log);
    EXPECT_NE(log.find(huge), std::wstring::npos);
}

TEST(TextParser, ReturnsLeadIfPartIsMissing) {
    Str out;
    const Str text =
        TextParser::CombineString(L"Lead", L"&Open", nullptr, L"Opens a file", L"Open", nullptr, nullptr);
    // The function returns whether the part exists, and `out` is overwritten in either case. For a
    // missing part, it is empty here; a text without any parts is returned as a whole.
    EXPECT_TRUE(TextParser::GetTipText(text, out));
    EXPECT_EQ(out, L"Opens a file");
    EXPECT_FALSE(TextParser::GetTipGuid(text, out));
    EXPECT_EQ(out, L"");
    EXPECT_FALSE(TextParser::GetCaptionText(L"Plain", out));
    EXPECT_EQ(out, L"Plain");
    // Texts in resource files separate their parts with slashes, which must be replaced before the
    // parts can be found.
    EXPECT_TRUE(TextParser::GetCaptionText(TextParser::ReplaceSlashes(L"/CT=Save/TT=Saves"), out));
    EXPECT_EQ(out, L"Save");
    // Removes the mark of the access key, turns "&&" into a single "&" and cuts off the shortcut
    // after the tab. With `MenuText_Shortcut`, only the shortcut is removed.
    EXPECT_EQ(StripMenuText(L"&Save && close\tCtrl+S"), L"Save & close");
    EXPECT_EQ(StripMenuText(L"&Save && close\tCtrl+S", MenuText_Shortcut), L"&Save && close");
    // `ToMenuText` must protect the "&", so that stripping gives back the original text instead of
    // "RD".
    EXPECT_EQ(StripMenuText(ToMenuText(L"R&D")), L"R&D");
}

}  // namespace
