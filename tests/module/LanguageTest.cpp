// The language of the user interface follows the document's setting.
#include "frame/control/RegistrationIds.h"
#include "frame/control/UIResource.h"
#include "platform/core/ResourceFile.h"
#include "tests/LoadedLibrary.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/kernel/Languages.h"

using namespace platform;

namespace {

// The constructor body runs after the members are made, so it can fill the store from the finished
// root. Each test then changes the setting with follow() and judges the outcome by a text that
// really comes out of the loaded language module.
class Language : public testing::Test {
protected:
    Language() { root->GetPropertyStore(store.Out()); }

    // What a control does when the document has this setting, and the language of texts afterwards.
    std::string follow(LONG language) {
        // Adding is tried only when setting fails, so follow() works on a store without the
        // property and can be called again and again on the same one.
        if (FAILED(store->SetLong("uilang", language)))
            store->AddLong("uilang", language);
        FollowUILanguage(root);
        return nameShown();
    }
    std::string nameShown() {
        // LoadString searches the resources of the current module state, so the library's state
        // must be in force until the text is loaded.
        const AFX_MAINTAIN_STATE2 inside(library.state());
        CString name;
        name.LoadString(IDS_LANGUAGE_NAME);
        return toUtf8(name.view());
    }
    std::vector<std::u16string> languagesLoaded() {
        std::vector<std::u16string> names;
        for (const auto& module : loadedModules())
            if (module->name.starts_with(u"LmRes"))
                names.push_back(module->name);
        return names;
    }

    // Declared first and so destroyed last: the store and the root are released while the library
    // is still loaded.
    const LoadedLibrary library;
    const CComPtr<HM::IHollowmere> root = HM::makeRoot();
    HM::IP<HM::IPropertyStore> store;
};

} // namespace

// With neither English nor German to be had, loading settles on French. Following a document
// without the setting then keeps French, although the same call gives English when that module can
// be loaded.
TEST(Installation, WithoutEnglishSpeaksWhatThereIs) {
    // A start that returns false makes loading the module fail.
    for (const LPCWSTR missing : {u"LmResEng.dll", u"LmResGer.dll"})
        registerModule({.name = missing, .start = [] { return false; }});
    {
        const LoadedLibrary library;
        EXPECT_EQ(GetLumericModule().GetUILangID(), UINT(LANGUAGE_FRENCH));
        FollowUILanguage(HM::makeRoot());
        EXPECT_EQ(GetLumericModule().GetUILangID(), UINT(LANGUAGE_FRENCH));
    }
    // The registrations outlive the library object, so without this later tests would still find
    // both languages unavailable.
    for (const LPCWSTR missing : {u"LmResEng.dll", u"LmResGer.dll"})
        removeModule(missing);
}

TEST_F(Language, EachNumberHasItsModule) {
    // English stands last, so the way back to 0 from another language is tried as well as the
    // start in English.
    const struct {
        LONG id;
        const char* name;
    } rows[] = {
        {1, "Deutsch"}, {2, "Français"}, {3, "Nederlands"}, {13, "Italiano"}, {45, "Português (Brasil)"},
        {5, "Svenska"}, {10, "Español"}, {36, "Русский"},   {0, "English"}};
    EXPECT_EQ(nameShown(), "English");
    for (const auto& row : rows) {
        EXPECT_EQ(follow(row.id), row.name);
        EXPECT_EQ(GetLumericModule().GetUILangID(), UINT(row.id));
        // Exactly one language module may remain after each switch, so the former one must have
        // been released, and the resource handle must belong to the one that is left.
        EXPECT_EQ(languagesLoaded().size(), 1u);
        EXPECT_EQ(_AtlBaseModule.GetResourceInstance(), GetModuleHandle(languagesLoaded()[0].c_str()));
    }
}

TEST_F(Language, StaysWhenTheOtherOneCannotBeHad) {
    EXPECT_EQ(follow(1), "Deutsch");
    // Kept to show that asking for the same language again, or for one that cannot be had, leaves
    // this very module in use.
    const HINSTANCE german = _AtlBaseModule.GetResourceInstance();
    EXPECT_EQ(follow(1), "Deutsch");
    EXPECT_EQ(_AtlBaseModule.GetResourceInstance(), german);

    registerModule({.name = u"LmResFre.dll", .start = [] { return false; }});
    // Number 2 has a module, but its start fails; 4 and -1 are not among the numbers that the test
    // above pairs with a language. Each must leave German in place, both through the document's
    // setting and when the module is asked directly.
    for (const LONG unavailable : {2, 4, -1}) {
        EXPECT_EQ(follow(unavailable), "Deutsch") << unavailable;
        EXPECT_FALSE(GetLumericModule().LoadUIResourceModule(UINT(unavailable)));
        EXPECT_EQ(_AtlBaseModule.GetResourceInstance(), german);
    }
    removeModule(u"LmResFre.dll");
    // The earlier failure is not remembered: the same number works as soon as its module can be
    // loaded.
    EXPECT_EQ(follow(2), "Français");

    FollowUILanguage(HM::makeRoot()); // without the setting
    EXPECT_EQ(nameShown(), "English");
    EXPECT_EQ(follow(2), "Français");
    // No document at all counts like one without the setting. French is chosen again just before,
    // so that the return to English can be seen.
    FollowUILanguage(nullptr);
    EXPECT_EQ(nameShown(), "English");
}

// An event counts only when SenderName is exactly DORVDocument and ChangeType is 7. Another type,
// either parameter missing, a name in other case or no event at all gives false.
TEST_F(Language, OnlyTheDocumentsOwnNewsCount) {
    const auto announces = [&](const std::vector<HM::EventParameter>& parameters) {
        return IsUILangChange(HM::fire(root, "DocMan", "DocumentCDChange", parameters));
    };
    const std::u16string document = u"DORVDocument";
    EXPECT_TRUE(announces({{"SenderName", document}, {"ChangeType", LONG(7)}}));
    EXPECT_FALSE(announces({{"SenderName", document}, {"ChangeType", LONG(5)}}));
    EXPECT_FALSE(announces({{"SenderName", document}}));
    EXPECT_FALSE(announces({{"SenderName", std::u16string(u"dorvdocument")}, {"ChangeType", LONG(7)}}));
    EXPECT_FALSE(announces({{"ChangeType", LONG(7)}}));
    EXPECT_FALSE(IsUILangChange(nullptr));
}

// Compares pairs of type and number as sets, so a resource missing from German fails the test and
// so does one that only German has. What the resources contain is not compared.
TEST_F(Language, ATranslationHasEveryResourceOfEnglish) {
    const auto contents = [](LPCWSTR file) {
        std::set<std::pair<ResourceType, uint32_t>> ids;
        const auto resources = ResourceFile::load(toUtf8((GetLibraryFolder() + file).view()));
        for (const auto& entry : resources->entries())
            ids.insert({entry.type, entry.id});
        return ids;
    };
    EXPECT_EQ(contents(u"LmResGer.dll"), contents(u"LmResEng.dll"));
}
