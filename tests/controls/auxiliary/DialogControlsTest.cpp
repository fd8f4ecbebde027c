// The converter manager, the font mapper and the folder browser.
#include "controls/auxiliary/AuxiliaryTypes.h"
#include "tests/controls/HostedControl.h"
#include "toolkit/framework/Dialogs.h"
#include "toolkit/framework/StepNames.h"
#include "toolkit/host/Converter.h"
#include "toolkit/host/Engine.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/support/Calls.h"

#include <filesystem>

#include <unistd.h>

using namespace platform;

namespace {

template <class Interface>
struct DialogControl : testing::Test {
    explicit DialogControl(LPCWSTR name) : host(name, {0, 0, 600, 400}) {}
    // This body runs before the members are destroyed, so the calls are forgotten while the
    // control and the application still exist.
    ~DialogControl() override { toolkit::forgetCalls(); }

    Robot robot;
    RegisteredLibrary library;
    const CComPtr<IHApplication> application = CreateHostApplication();
    HostedControl<Interface> host;
    const CComPtr<Interface> control = host.control;
    // ShowCtrl takes the owner window as a number. The host must be declared above, as its window
    // is read here.
    const LONG_PTR parent = LONG_PTR(host.window.m_hWnd);
};

struct ConverterManager : DialogControl<ICmc> {
    ConverterManager() : DialogControl(u"Lumeric.Cmc") {
        CComPtr<IUnknown> factory;
        CComQIPtr<IEngine>(application)->GetConverterFactory(&factory);
        // The attached converter starts as plain text, so a change to rich text can be told from
        // no change.
        CComQIPtr<IConverterFactory>(factory)->Create(CComVariant(HM::CONVERTER_TEXT), &converter);
        EXPECT_EQ(control->Attach(converter), S_OK);
    }
    void chooseRichText(int button) {
        // Captures by value, because the dialog opens after this function has returned and
        // `button` is gone by then.
        robot.next(Robot::Dialog, [=, this](Seen dialog) {
            Robot::save(*dialog.picture(), "converter-options");
            robot.key('R', {VK_MENU});
            robot.click(dialog.item(button));
        });
    }
    // Asks the converter itself, through its options and their description, so the answer does not
    // depend on what the dialog showed.
    static std::u16string nameOf(IUnknown* converter) {
        CComPtr<IUnknown> options;
        CComPtr<HM::IConverterDescription> description;
        CComBSTR name;
        CComQIPtr<IConverterOptions>(converter)->GetOptions(&options);
        CComQIPtr<HM::IExportOptions>(options)->GetDescription(&description);
        description->GetName(&name);
        return name.m_str;
    }
    CComPtr<IUnknown> converter;
};

struct FontMapper : DialogControl<IFmc> {
    FontMapper() : DialogControl(u"Lumeric.Fmc") {}
};

struct FolderBrowser : DialogControl<IBff> {
    FolderBrowser() : DialogControl(u"Lumeric.Bff") {}
};

} // namespace

TEST_F(ConverterManager, EditsTheAttachedConverterOrMakesAnother) {
    CComPtr<IUnknown> made;
    chooseRichText(IDCANCEL);
    // Cancelling is S_FALSE and leaves `made` empty, so it can be passed again below.
    EXPECT_EQ(control->CreateConverter(parent, &made), S_FALSE);
    chooseRichText(IDOK);
    ASSERT_EQ(control->CreateConverter(parent, &made), S_OK);
    EXPECT_EQ(nameOf(made), HM::CONVERTER_RTF);
    // `made` is filled now, and a filled out pointer is refused. The address of `p` is taken
    // because CComPtr's own operator& asserts that the pointer is empty.
    EXPECT_EQ(control->CreateConverter(parent, &made.p), E_POINTER);

    chooseRichText(IDCANCEL);
    EXPECT_EQ(control->ShowCtrl(parent), S_FALSE);
    // A cancelled dialog leaves the attached converter as it was, although rich text had been
    // chosen in it.
    EXPECT_EQ(nameOf(converter), HM::CONVERTER_TEXT);
    chooseRichText(IDOK);
    // Empties the journal, so that the count below covers just the next ShowCtrl.
    toolkit::takeJournal();
    EXPECT_EQ(control->ShowCtrl(0), S_OK); // over the container
    EXPECT_EQ(std::ranges::count(toolkit::takeJournal(), "IExportAccess::GetExportManager"),
              0); // stored once
    EXPECT_EQ(nameOf(converter), HM::CONVERTER_RTF);
}

TEST_F(ConverterManager, ShowsNothingWhenAStepFails) {
    // Each row names a call that is made to fail with E_ABORT and the result expected of ShowCtrl.
    // A failure on the way to the dialog becomes S_FALSE; one in GetDialogValue or ShowAttached
    // comes back unchanged.
    const std::pair<const char*, HRESULT> rows[] = {{"IExportAccess::GetExportManager", S_FALSE},
                                                    {"IConverterOptions::GetOptions", S_FALSE},
                                                    {"IConverter::GetEngine", S_FALSE},
                                                    {"IEngine::GetConverterFactory", S_FALSE},
                                                    {"IRootAccess::GetRoot", S_FALSE},
                                                    {"HM::IDLMManager::CreateInstance", S_FALSE},
                                                    {"IConverter::GetDialogValue", E_ABORT},
                                                    {"HM::_IAdvConvOptionsDlg::ShowAttached", E_ABORT}};
    for (const auto& [operation, result] : rows) {
        toolkit::failCall(operation, E_ABORT, 1);
        EXPECT_EQ(control->ShowCtrl(parent), result) << operation;
    }
    EXPECT_EQ(control->Attach(application), E_NOINTERFACE);
    EXPECT_EQ(control->Attach(nullptr), E_POINTER);
    // The refused objects must not leave the earlier converter in use, so there is nothing to
    // show.
    EXPECT_EQ(control->ShowCtrl(parent), S_FALSE);
}

TEST_F(ConverterManager, StoresItsExtentAlone) {
    // A new instance without a host, since a host would give it the size of its window.
    CComPtr<IUnknown> fresh;
    fresh.CoCreateInstance(CLSID_Cmc);
    // Numbers are stored with the low byte first: F6 04 00 00 is 0x04F6, or 1270, here once for
    // the width and once for the height.
    EXPECT_EQ(saved(fresh), (std::vector<uint8_t>{0, 8, 0, 0, 0xF6, 4, 0, 0, 0xF6, 4, 0, 0}));
}

TEST_F(FontMapper, ReturnsTheFontsChosenAndRelaysHelp) {
    constexpr int installedList = 100, addButton = 102;
    const auto callback = make<HelperCallback>();
    DWORD cookie = 0;
    AtlAdvise(control, callback, IID_ICmnVisualUIHelperCallback, &cookie);
    EXPECT_EQ(control->Attach(nullptr), E_INVALIDARG);
    EXPECT_EQ(control->ShowCtrl(parent), S_OK); // shows nothing
    EXPECT_EQ(control->get_OCRFontNames(nullptr), E_POINTER);

    const CComPtr<IHDocument> document = CreateHostDocument(application);
    EXPECT_EQ(control->Attach(document), S_OK);
    host.put(u"OCRFontNames", u"Arial");
    // Cancel comes first: the list must still be "Arial" after it, and the second round starts
    // from that same list.
    for (const int button : {IDCANCEL, IDOK}) {
        robot.next(Robot::Dialog, [&](Seen dialog) {
            robot.click(dialog.item(installedList).row(u"Courier New"));
            robot.click(dialog.item(addButton));
            Robot::save(*dialog.picture(), "font-matching");
            // The two keys must arrive as two separate help calls, 10 for F1 and then 108 with
            // Shift.
            robot.key(VK_F1);
            robot.key(VK_F1, {VK_SHIFT});
            robot.click(dialog.item(button));
        });
        // S_OK for Cancel too, unlike the converter manager; the property alone tells whether the
        // choice was taken.
        EXPECT_EQ(control->ShowCtrl(parent), S_OK);
        // The exchange empties the log, so the second round is compared on its own.
        EXPECT_EQ(std::exchange(callback->heard, {}), "help 10;help 108;");
        EXPECT_EQ(host.get(u"OCRFontNames"), CComVariant(button == IDOK ? u"Arial;Courier New" : u"Arial"));
    }
}

TEST_F(FolderBrowser, ReturnsAnExistingFolderWithoutItsLastSeparator) {
    constexpr int path = 100, folderList = 101, fileList = 102;
    // The process id keeps test programs that run at the same time out of each other's folders.
    const auto top = std::filesystem::temp_directory_path() / ("folders-" + std::to_string(getpid()));
    std::filesystem::create_directories(top / "scans" / "inner");
    std::ofstream(top / "scans" / "page.png").put(0);
    std::ofstream(top / "scans" / "notes.txt").put(0);
    const auto former = std::filesystem::current_path();
    // The browser starts in the current folder, so this decides what it lists first.
    std::filesystem::current_path(top);

    CComBSTR folder;
    EXPECT_EQ(control->ShowCtrl(0, nullptr), E_POINTER);
    // Without an application the browser refuses to open.
    EXPECT_EQ(control->ShowCtrl(parent, &folder), E_FAIL);
    EXPECT_EQ(control->Attach(nullptr), E_FAIL);
    EXPECT_EQ(control->Attach(application), S_OK);
    // Null is an error while nothing has been attached, but accepted afterwards, and the browser
    // can still be shown after it.
    EXPECT_EQ(control->Attach(nullptr), S_OK);
    // An owner window is required here; zero does not stand for the container as it does in the
    // converter manager.
    EXPECT_EQ(control->ShowCtrl(0, &folder), E_FAIL);
    robot.next(Robot::Dialog, [&] { robot.key(VK_ESCAPE); });
    EXPECT_EQ(control->ShowCtrl(parent, &folder), S_FALSE);
    EXPECT_FALSE(folder);

    control->SetFilters(CComBSTR(u"*.png; *.tif"));
    robot.next(Robot::Dialog, [&](Seen dialog) {
        robot.type(u"missing");
        // The message box opens while Return is being handled, so its answer must be queued before
        // the key is pressed. The dialog stays open after it.
        robot.next(Robot::MessageBox, [&] { robot.key(VK_RETURN); });
        robot.key(VK_RETURN);
        robot.doubleClick(dialog.item(folderList).row(u"scans"));
        // The filter has two patterns: page.png matches the first, and notes.txt matches neither.
        EXPECT_EQ(dialog.item(fileList).rows(), std::vector<std::u16string>{u"page.png"});
        Robot::save(*dialog.picture(), "folder-browser");
        robot.click(dialog.item(folderList).row(u".."));
        EXPECT_EQ(toUtf8(dialog.item(path).text()), top.string());
        robot.click(dialog.item(path));
        robot.key(VK_END);
        // Makes the path end in a separator, which the returned folder must not have.
        robot.type(u"/");
        robot.click(dialog.item(IDOK));
    });
    EXPECT_EQ(control->ShowCtrl(parent, &folder), S_OK);
    EXPECT_EQ(toUtf8(view(folder)), top.string());
    // The current folder is changed back before the third showing. If the dialog still begins in
    // `top`, it has remembered that folder and not merely taken the current one.
    std::filesystem::current_path(former);
    robot.next(Robot::Dialog, [&](Seen dialog) { // begins where the last one has ended
        EXPECT_EQ(toUtf8(dialog.item(path).text()), top.string());
        robot.key(VK_ESCAPE);
    });
    EXPECT_EQ(control->ShowCtrl(parent, &folder), S_FALSE);
    std::filesystem::remove_all(top);
}
