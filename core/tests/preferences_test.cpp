/*
 * Tests preferences that are stored in a registry file, and what is built on them: bindings, the
 * list of recent files and the warnings. A ProgramRun stands for one run of the program, so two of
 * them in a row are a restart. Preference objects may exist before, during and after a run. They
 * give their default outside of a run, take the stored value when a run starts, and are saved when
 * it ends. The helpers Store and Stored go straight to the registry, as another program would.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "binding/PropertyAccessors.h"
#include "core/PrefObject.h"
#include "core/RecentFilesList.h"
#include "core/RegistryIoPolicy.h"
#include "core/WarningManager.h"
#include "platform/host.h"
#include "tests/support/folder.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t root[] = L"hkey_current_user\\Software\\Prefs";

// One run of the program: its preferences are loaded, and saved at the end.
class ProgramRun {
public:
    // The policy has to be set first, because OnInitInstance already reads the stored values
    // through it.
    ProgramRun() {
        store.SetMainPolicy(std::make_unique<TmsPref::RegistryIoPolicy>(root));
        CAppPrefManager::GetInstance().OnInitInstance(store);
    }
    // Saves the preferences. This happens in the body of the destructor, when the member `store`
    // still exists.
    ~ProgramRun() { CAppPrefManager::GetInstance().OnExitInstance(); }
    TmsPref::GenericPrefs store;
};

class PreferencesTest : public testing::Test {
protected:
    // The path of the registry file is global to the process, so it is set before each test and
    // reset after it.
    void SetUp() override { TmsKernel::SetRegistryFile(folder.Wide("registry.db")); }
    void TearDown() override { TmsKernel::SetRegistryFile(L""); }

    static void Store(const wchar_t* key, const wchar_t* text) {
        TmsPref::RegistryIoPolicy(root).Write(key, text);
    }
    // Returns "(none)" for a missing key, so that it can be told from a key with an empty text.
    static Str Stored(const wchar_t* key) {
        Str text;
        return TmsPref::RegistryIoPolicy(root).Read(key, text) ? text : L"(none)";
    }

    TestFolder folder;
};

}  // namespace

TEST_F(PreferencesTest, ValuesSurviveARestart) {
    CAppPrefObject<int> width(L"Panels/Left", L"Width", 120);
    CAppPrefObject<Str> name(L"Panels/Left", L"Name", Str());
    CAppPrefObject<bool> untouched(L"Panels/Left", L"Open", true);
    CSecretAppPrefObject<bool> secret(L"Panels", L"Secret", false), saved(L"Panels", L"Saved", false);
    CAppPrefObject<double> zoom(L"Panels", L"Zoom", 1);
    CAppPrefObject<int64_t> bytes(L"Panels", L"Bytes", 0);
    EXPECT_EQ(width, 120);
    width = 1;  // has no effect, because no ProgramRun exists yet
    EXPECT_EQ(width, 120);
    {
        ProgramRun run;
        EXPECT_EQ(width, 120);
        saved = true;
        // Writes "true" for the preference Saved. Its later return to the default must be written
        // as well, or the next run would read the old entry. The preference Secret also returns to
        // its default, but was not saved in between, so it gets no entry at all.
        run.store.SaveAll();
        saved = false;
        width = -15;
        name = L"Zeichnung \u00e4";
        zoom = 2.6;
        // This number does not fit into 32 bits. Likewise, 2.6 has no exact binary form, so it
        // must be written with enough digits to come back as the same double.
        bytes = 5'000'000'000;
        secret = true;
        secret = false;
    }
    // The run is over, so the object gives its default again, although -15 is stored.
    EXPECT_EQ(width, 120);
    EXPECT_EQ(Stored(L"Panels/Left/Width"), L"-15");
    EXPECT_EQ(Stored(L"Panels/Left/Open"), L"(none)");
    EXPECT_EQ(Stored(L"Panels/Secret"), L"(none)");
    const ProgramRun run;
    EXPECT_FALSE(saved);
    EXPECT_EQ(width, -15);
    EXPECT_EQ(name.Get(), L"Zeichnung \u00e4");
    EXPECT_EQ(zoom, 2.6);
    EXPECT_EQ(bytes, 5'000'000'000);
}

TEST_F(PreferencesTest, UnreadableTextsGiveTheDefaultAndAreCorrected) {
    // The defaults are 42 and true. Accepted are digits with at most one sign, within the range of
    // an int: 2147483648 is one too many. A flag is read as a number too, so "true" is not
    // understood and gives the default; "0" is the one text here that gives false.
    const struct {
        const wchar_t* text;
        int number;
        bool flag;
    } cases[] = {{L"1", 1, true},           {L"0", 0, false},   {L"-15", -15, true}, {L"+7", 7, true},
                 {L"", 42, true},           {L"-", 42, true},   {L"+-1", 42, true},  {L"12a", 42, true},
                 {L"2147483648", 42, true}, {L"true", 42, true}};
    for (const auto& [text, number, flag] : cases) {
        Store(L"Test/Number", text);
        Store(L"Test/Flag", text);
        {
            CAppPrefObject<int> numberPref(L"Test", L"Number", 42);
            CAppPrefObject<bool> flagPref(L"Test", L"Flag", true);
            // Declared after the preferences, so that it ends before them and saves them while
            // they still exist.
            const ProgramRun run;
            EXPECT_EQ(numberPref, number) << TmsPlatform::ToUtf8(text);
            EXPECT_EQ(flagPref, flag) << TmsPlatform::ToUtf8(text);
        }
        // The entry is rewritten in its normal form: "+7" becomes "7", and a text that cannot be
        // read becomes "42".
        EXPECT_EQ(Stored(L"Test/Number"), Str::Format(L"%d", number));
    }
}

TEST_F(PreferencesTest, ObjectsOfOneKeyShareTheValueAndDocumentsCanBindToIt) {
    const ProgramRun run;
    CAppPrefObject<int> first(L"Test", L"Shared", 1);
    CAppPrefObject<int> second(L"Test", L"Shared", 1);
    first = 3;
    EXPECT_EQ(second, 3);

    IDataSource* source = CAppPrefManager::GetInstance().GetDataSource();
    int announced = 0;
    // Counts the announcements. Setting 4 twice changes the value once, so the listener is called
    // once.
    source->Register({&announced, [](void* count) { ++*static_cast<int*>(count); }}, L"Test/Shared");
    const auto put = Framework::FindPropertySetter<int>(*source, L"Test/Shared").plain;
    ASSERT_TRUE(put);
    put(4);
    put(4);
    EXPECT_EQ(announced, 1);
    EXPECT_EQ(Framework::FindPropertyGetter<int>(*source, L"Test/Shared").plain(), 4);
    // The type has to match: there is no getter for bool, because the preference is an int.
    EXPECT_FALSE(Framework::FindPropertyGetter<bool>(*source, L"Test/Shared").plain);
    // The caller owns the data source, and has to destroy it.
    IDataSource::Destroy(source);
}

// A program may have its own object for a preference of the library, with another default.
TEST_F(PreferencesTest, AChosenValueIsKeptWhateverTheDefaults) {
    // Both objects share a key, but not the default. The value 1 chosen below equals the default
    // of the library. If it were left out of the registry for that reason, the program's own
    // object would return to 0 after a restart.
    CAppPrefObject<int> ofLibrary(L"Test", L"Lock", 1), ofProgram(L"Test", L"Lock", 0);
    // The function supplies the default at run time, here "1". So false is a choice of the user
    // that must be stored, although it equals the fixed default.
    CAppPrefObject<bool> followsDesktop(L"Test", L"Animated", false, nullptr, [] { return Str(L"1"); });
    // The second pass assigns nothing, so its values can come only from the registry.
    for (const bool isRestarted : {false, true}) {
        const ProgramRun run;
        if (!isRestarted) {
            ofProgram = 1;
            followsDesktop = false;
        }
        EXPECT_EQ(ofProgram, 1) << isRestarted;
        EXPECT_FALSE(followsDesktop) << isRestarted;
    }
}

TEST_F(PreferencesTest, AnotherObjectOfTheKeyKeepsAValueThatIsNotSavedYet) {
    Store(L"Test/Stored", L"1");
    CAppPrefObject<int> stored(L"Test", L"Stored", 0), isNew(L"Test", L"New", 0);
    {
        const ProgramRun run;
        stored = 2;
        isNew = 2;
        // The registry still holds 1 for the first key and nothing for the second one. Objects
        // created now must take the current value 2, and must not reset it by reading the registry
        // again.
        const CAppPrefObject<int> later(L"Test", L"Stored", 0), laterNew(L"Test", L"New", 0);
        EXPECT_EQ(later, 2);
        EXPECT_EQ(laterNew, 2);
    }
    EXPECT_EQ(Stored(L"Test/Stored"), L"2");
}

TEST_F(PreferencesTest, ValuesSetByAnotherProgramMeanwhileAreKept) {
    Store(L"Test/Theirs", L"1");
    Store(L"Test/Ours", L"1");
    CAppPrefObject<int> theirs(L"Test", L"Theirs", 0), ours(L"Test", L"Ours", 0);
    {
        const ProgramRun run;
        ours = 3;
        // Another program writes both keys during the run. At the end only changed values are
        // written: the 2 in Theirs stays, whereas Ours is overwritten with 3.
        Store(L"Test/Theirs", L"2");
        Store(L"Test/Ours", L"2");
    }
    EXPECT_EQ(Stored(L"Test/Theirs"), L"2");
    EXPECT_EQ(Stored(L"Test/Ours"), L"3");
}

TEST_F(PreferencesTest, RecentFilesOfTwoProgramsShareOneList) {
    Store(L"Framework/RecentFiles", L"/old");
    const ProgramRun run;
    RecentFilesList files(nullptr, 15);
    files.AddFile(L"/ours");
    EXPECT_EQ(Stored(L"Framework/RecentFiles"), L"/ours|/old")
        << "the list is saved at once, in case of a crash";
    Store(L"Framework/RecentFiles", L"/theirs|/ours|/old");
    // The list is read again before the file is added. Otherwise "/theirs", which another program
    // has added meanwhile, would be lost. Entries are separated by "|", the newest first.
    files.AddFile(L"/next");
    EXPECT_EQ(Stored(L"Framework/RecentFiles"), L"/next|/theirs|/ours|/old");
}

namespace {

// Gives the warning manager access to the preferences of a run. It registers itself for the whole
// process and holds a reference, so it must be declared after the ProgramRun and destroyed before
// it.
class Host : public ITamsoCmn_App {
public:
    explicit Host(TmsPref::GenericPrefs& preferences) : preferences(preferences) {
        TmsComponent::SetAppInterface(this);
    }
    ~Host() override { TmsComponent::SetAppInterface(nullptr); }
    CWnd* GetMainWnd() override { return nullptr; }
    ICmnUI_FrameWrkMgr* GetFrameworkManager() override { return nullptr; }
    IDataContext* GetDataContext() override { return nullptr; }
    TmsPref::GenericPrefs* GetPreferences() override { return &preferences; }
    Str GetMessageBoxCaption() override { return {}; }

private:
    TmsPref::GenericPrefs& preferences;
};

}  // namespace

TEST_F(PreferencesTest, AWarningSwitchedOffStaysOff) {
    using Framework::WarningManager;
    constexpr wchar_t warning[] = L"UnableToLoadAddonWarning";
    EXPECT_FALSE(WarningManager::GetWarningEnabled(warning)) << "no preferences yet";
    {
        ProgramRun run;
        const Host host(run.store);
        WarningManager::OnInitInstance();
        EXPECT_TRUE(WarningManager::GetWarningEnabled(warning));
        // The result holds the state from before the call, hence true. The warning itself is off
        // from now on, also in the next run.
        EXPECT_TRUE(WarningManager::DisableTemporarily(warning).enabled);
        WarningManager::OnExitInstance();
    }
    ProgramRun run;
    const Host host(run.store);
    WarningManager::OnInitInstance();
    EXPECT_FALSE(WarningManager::GetWarningEnabled(warning));
    EXPECT_THAT(WarningManager::GetWarningList(), testing::Contains(Str(warning)));
    WarningManager::OnExitInstance();
}

TEST_F(PreferencesTest, AWarningSharesItsStateWithAPreferenceOfTheProgram) {
    using Framework::WarningManager;
    constexpr wchar_t warning[] = L"UnableToLoadAddonWarning";
    ProgramRun run;
    const Host host(run.store);
    // The key of a warning is its name below "Warnings", so this object and the warning manager
    // share one value. The manager must adopt the false that was set before its start, and must
    // not write its own default over it at the end.
    CAppPrefObject<bool> shown(L"Warnings", warning, true);
    shown = false;
    WarningManager::OnInitInstance();
    EXPECT_FALSE(WarningManager::GetWarningEnabled(warning));
    WarningManager::OnExitInstance();
    EXPECT_FALSE(shown);
}
