/*
 * Checks separate parts of the core by calling them directly: where a pop-up is placed, how recent
 * files are ordered and stored, how ruler images are shared, when a module is started and stopped,
 * and how keys are looked up. The tests that hand a preference store or a module to a global
 * registry take it back at their end.
 */
#include <gtest/gtest.h>

#include "core/DynamicCommandsMgr.h"
#include "core/InteropLoader.h"
#include "core/KeyDisplayNameTable.h"
#include "core/PopupPositionDeterminator.h"
#include "core/PrefObject.h"
#include "core/RecentFilesList.h"
#include "core/RulerSystem.h"
#include "platform/comctl/image-list.h"
#include "platform/glazier/metrics.h"
#include "platform/kernel/modules.h"
#include "platform/utils/files.h"
#include "platform/utils/preferences.h"

using Str = TmsStringT<wchar_t>;

TEST(PopupPosition, PrefersTheDirectionThenItsMirrorThenWhateverFits) {
    using Framework::UI::Experimental::PopupPositionDeterminator;
    using Direction = PopupPositionDeterminator::LaunchDirection;
    // The pop-up opens at the rectangle from (10, 10) to (30, 30). In the second case direction 0
    // would end at 30 + 50 = 80, beyond the limit of 70, so direction 7 is taken, which ends at
    // 60. If nothing fits, as with a width of 100 in bounds of 40, the wanted direction stays.
    const struct {
        CSize size;
        CRect bounds;
        int wanted, taken;
        CRect rect;
    } cases[] = {
        {{100, 50}, {0, 0, 1000, 1000}, 0, 0, {10, 30, 110, 80}},
        {{100, 50}, {0, 0, 1000, 70}, 0, 7, {30, 10, 130, 60}},
        {{100, 50}, {0, 0, 1000, 1000}, 1, 7, {30, 10, 130, 60}},
        {{100, 50}, {0, 0, 40, 40}, 3, 3, {30, -20, 130, 30}},  // fits nowhere
        {{0, 50}, {0, 0, 10, 10}, 2, 2, {30, -40, 30, 10}},
    };
    for (const auto& [size, bounds, wanted, taken, rect] : cases) {
        PopupPositionDeterminator position(size, {10, 10, 30, 30}, bounds, static_cast<Direction>(wanted));
        position.Calc();
        EXPECT_EQ(position.GetCalculatedDirection(), static_cast<Direction>(taken)) << wanted;
        EXPECT_EQ(position.GetCalculatedRect(), rect) << wanted;
    }
}

TEST(RecentFiles, ListTheLastOpenedFirstAndDropTheOldest) {
    RecentFilesList files(nullptr, 3);
    // The constructor loads a stored list, as the next test relies on, so this one is emptied
    // first.
    files.RemoveAll();
    for (const wchar_t* path : {L"C:\\A.doc", L"C:\\B.doc", L"c:\\a.DOC", L"C:\\C.doc", L"C:\\D.doc"})
        files.AddFile(path);
    // After two files the list is B, A. The third path differs from A only in case, so it moves to
    // the front in its new spelling: a, B. Then C gives C, a, B, and D pushes out B.
    ASSERT_EQ(files.GetCount(), 3);
    EXPECT_EQ(files.GetFileName(0), L"C:\\D.doc");
    EXPECT_EQ(files.GetFileName(2), L"c:\\a.DOC");
    EXPECT_EQ(files.GetFileIndex(L"C:\\b.doc"), -1);
    files.ReplaceRecentFile(L"C:\\c.doc", L"C:\\E.doc");
    EXPECT_EQ(files.GetFileName(1), L"C:\\E.doc");
    EXPECT_FALSE(files.RemoveFile(L"C:\\C.doc"));
    EXPECT_TRUE(files.GetFileName(-1).IsEmpty() && files.GetFileName(3).IsEmpty());
}

TEST(RecentFiles, AreStoredAsOneText) {
    TmsPref::GenericPrefs store;
    CAppPrefManager::GetInstance().OnInitInstance(store);
    RecentFilesList files(nullptr, 15);
    for (const wchar_t* path : {L"/a%257Cb", L"/a|b", L"/a%7Cb", L"D:\\B.doc", L"C:\\A.doc"})
        files.AddFile(path);
    // Newest first, joined by bars. A bar within a path becomes %7C and a percent sign %25, so
    // that reading can tell them apart: /a|b is stored as /a%7Cb, and a real /a%7Cb as /a%257Cb.
    EXPECT_EQ(store.GetText(L"Framework/RecentFiles"), L"C:\\A.doc|D:\\B.doc|/a%257Cb|/a%7Cb|/a%25257Cb");
    RecentFilesList read(nullptr, 15);
    EXPECT_EQ(read.GetFileName(2), L"/a%7Cb");
    EXPECT_EQ(read.GetFileName(3), L"/a|b");
    EXPECT_EQ(read.GetFileName(4), L"/a%257Cb");
    CAppPrefManager::GetInstance().OnExitInstance();
}

TEST(Rulers, CopiesShareTheirImagesAndWrongIndicesWriteNothing) {
    RulerSystem system;
    const Glazier::IMetrics& metrics = Glazier::MetricsPrimaryDisplay();
    RulerSet& made = system.GetRulerSet(nullptr, metrics, 7, -1, 2, 5);
    // The set is made once, and the different indices of a later call change nothing.
    EXPECT_EQ(&made, &system.GetRulerSet(nullptr, metrics, 1, 1, 1, 1));
    ASSERT_TRUE(made.GetNarrowImages());
    EXPECT_GT(made.textHeight, 0);
    EXPECT_EQ(made.outerExtent, made.innerExtent + (made.markSize + 2 * made.gap) * 2);
    {
        RulerSet copy(nullptr, metrics, 7, -1, 2, 5);
        EXPECT_EQ(copy.marks[2], CSize(copy.markSize, copy.markSize));
        EXPECT_EQ(copy.marks[0], CSize());
        copy = made;
    }
    // The copy shared these images and is destroyed by now. They have to outlive it.
    EXPECT_GT(ImageList_GetImageCount(made.GetNarrowImages()), 0);
}

namespace {

int interopUsers = 0;
bool interopStarts = true;
bool StartInterop() {
    ++interopUsers;
    return interopStarts;
}
void StopInterop() { --interopUsers; }

}  // namespace

TEST(Interop, IsStoppedOnceAndOnlyIfItHasStarted) {
    InteropLoader loader;
    EXPECT_FALSE(loader.Init()) << "there is no such module";
    TmsKernel::RegisterModule(L"AutomationInterop",
                              {{"AutomationInteropInit", reinterpret_cast<FARPROC>(StartInterop)},
                               {"AutomationInteropFree", StopInterop}});
    EXPECT_TRUE(loader.Init() && loader.Init());
    EXPECT_EQ(interopUsers, 1);
    EXPECT_TRUE(loader.Shutdown() && loader.Shutdown());
    EXPECT_EQ(interopUsers, 0);
    // StartInterop counts the call before it fails, so the count goes from 0 to 1. A wrong call of
    // StopInterop would bring it back to 0.
    interopStarts = false;
    EXPECT_FALSE(loader.Init());
    EXPECT_EQ(interopUsers, 1) << "a module that failed to start must not be stopped";
    EXPECT_FALSE(loader.Initialized());
    TmsKernel::UnregisterModule(L"AutomationInterop");
}

TEST(KeyNames, AreFoundByCodeAndByExactName) {
    EXPECT_EQ(KeyDisplayNameTable::GetRows().size(), 63u);
    EXPECT_EQ(KeyDisplayNameTable::Find(0x25)->name, std::wstring_view(L"VK_LEFT"));
    EXPECT_EQ(KeyDisplayNameTable::Find(L"VK_F24")->code, 0x87);
    EXPECT_FALSE(KeyDisplayNameTable::Find(L"VK_f24"));
    EXPECT_FALSE(KeyDisplayNameTable::Find(0x5B));
    KeyCharacterTable::Update();
    EXPECT_EQ(KeyCharacterTable::GetCharacters(true)['1'], L'!');
}
