// The workflow control, driven by automation, with the assistant as a person uses it.
#include "controls/workflow/control/ResourceIds.h"
#include "controls/workflow/control/WfcTypes.h"
#include "tests/RecognitionData.h"
#include "tests/controls/HostedControl.h"
#include "tests/toolkit/host/WorkflowRig.h"
#include "toolkit/framework/workflow/AssistantDialog.h"

using platform::Robot;
using platform::Seen;
using Assistant = HM::AssistantDialog;

namespace {

// Drives the workflow control through its automation interface while a robot plays the person in
// the dialogs the control opens. Such a call returns only once its dialog is closed, so each
// answer is queued with robot.next before the call or click that brings the dialog up. Outcomes
// are read from the returned code, the text of Letters.xwf and the control's properties. Attach
// has to come before a workflow is made or changed, while properties can be put and stored without
// it.
struct HostedWfc : HostedControl<IWfc> {
    HostedWfc() : HostedControl(u"Lumeric.Wfc", {0, 0, 100, 100}) {}
};

struct WfcTest : PropertyPagesTest<HostedWfc>, WorkflowRig {
    const CComBSTR path{folder.file(u"Letters.xwf").c_str()};

    // Rows are compared as whole texts, so "Scan" does not match a row that reads "Scan images".
    static bool offers(Seen assistant, const std::u16string& type) {
        return std::ranges::count(assistant.item(Assistant::typeList).rows(), type) > 0;
    }
};

} // namespace

TEST_F(WfcTest, MakesAndChangesAWorkflowWithTheAllowedSteps) {
    // The same null path gives two codes: without an application the call ends with E_FAIL before
    // the path matters, and after Attach the path itself is refused.
    EXPECT_EQ(host.control->CreateWorkflow(nullptr), E_FAIL);
    ASSERT_EQ(host.control->Attach(application), S_OK);
    EXPECT_EQ(host.control->CreateWorkflow(nullptr), E_INVALIDARG);
    host.put(u"ShowScanImages", no);
    host.put(u"ShowZoneImages", one);
    robot.next(Robot::Dialog, [&](Seen assistant) {
        EXPECT_FALSE(offers(assistant, u"Scan"));
        EXPECT_FALSE(offers(assistant, u"Zone Images")) << "only true is on";
        // Recognize is added before Load Files, yet the file below lists load first. The assistant
        // places a step by its kind and not by the order of the clicks.
        for (const char16_t* type : {u"Recognize", u"Load Files", u"Save Text"}) {
            robot.click(assistant.item(Assistant::typeList).row(type));
            robot.click(assistant.item(Assistant::addButton));
        }
        // The choice belongs to the step added last, Save Text, and ends up as the sxpConvName
        // line under export.
        robot.choose(assistant.item(Assistant::firstChoice), u"Rich text, with fonts and tables");
        Robot::save(*assistant.picture(), "workflow-assistant");
        robot.click(assistant.item(IDOK));
    });
    EXPECT_EQ(host.control->CreateWorkflow(path), S_OK);
    const std::string written =
        "workflow 1\nname=Letters\nsteps=3\nload\nrecognise\nexport\n  sxpConvName=converters.text.rtf6\n";
    EXPECT_EQ(read(u"Letters.xwf"), written);

    host.put(u"ShowRecognize", no);
    host.put(u"EditMode", LONG(AEMFLAG_DENY_SETTINGCHANGE));
    robot.next(Robot::Dialog, [&](Seen assistant) {
        EXPECT_TRUE(offers(assistant, u"Recognize")) << "the workflow holds it already";
        // Steps count from 0 here: the 2 given to ModifyWorkflowEx below opens the assistant on
        // the third step, the export.
        EXPECT_EQ(assistant.item(Assistant::stepList).selected(), 2);
        EXPECT_FALSE(assistant.item(Assistant::firstChoice).enabled());
        // The step is removed only in the assistant. After Cancel the file must still hold all
        // three steps.
        robot.click(assistant.item(Assistant::removeButton));
        robot.click(assistant.item(IDCANCEL));
    });
    // S_FALSE is a success code, so a FAILED test would not tell a cancelled dialog from a saved
    // one.
    EXPECT_EQ(host.control->ModifyWorkflowEx(path, 2), S_FALSE);
    EXPECT_EQ(read(u"Letters.xwf"), written);
}

TEST_F(WfcTest, ARecognitionStepHasLanguagesOfItsOwn) {
    const RecognitionData data{"eng", "pol"};
    ASSERT_EQ(host.control->Attach(application), S_OK);
    write(u"Letters.xwf", "workflow 1\nname=Letters\nsteps=1\nrecognise\n  arcLANG=0\n");
    robot.next(Robot::Dialog, [&](Seen assistant) {
        const Seen field = assistant.item(Assistant::firstField + 1);
        EXPECT_EQ(field.text(), u"English");
        // Queued from inside the first dialog's answer, since the language dialog opens on top of
        // it. The browse click returns when that inner dialog is closed, so the field can be
        // checked straight after it.
        robot.next(Robot::Dialog, [&](Seen languages) {
            const Seen list = languages.child(u"SysListView32");
            // A click turns a box over. English is ticked because of arcLANG=0, so the two clicks
            // leave Polish alone, which is written as 18.
            robot.click(list.box(u"English"));
            robot.click(list.box(u"Polish"));
            robot.click(languages.item(IDOK));
        });
        robot.click(assistant.item(Assistant::browseButton));
        EXPECT_EQ(field.text(), u"Polish");
        Robot::save(*assistant.picture(), "workflow-assistant-languages");
        robot.click(assistant.item(IDOK));
    });
    EXPECT_EQ(host.control->ModifyWorkflow(path), S_OK);
    EXPECT_EQ(read(u"Letters.xwf"), "workflow 1\nname=Letters\nsteps=1\nrecognise\n  arcLANG=18\n");
}

TEST_F(WfcTest, AnOutputFileGetsItsFolderWhereThePersonSeesIt) {
    ASSERT_EQ(host.control->Attach(application), S_OK);
    write(u"Letters.xwf", "workflow 1\nname=Letters\nsteps=2\nrecognise\nsave\n");
    robot.next(Robot::Dialog, [&](Seen assistant) {
        const Seen field = assistant.item(Assistant::firstField);
        // Ctrl+A selects what the field holds, so the typed text takes its place instead of being
        // added to it.
        const auto replace = [&](const std::u16string& text) {
            robot.click(field);
            robot.key('A', {VK_CONTROL});
            robot.type(text);
        };
        EXPECT_EQ(assistant.item(Assistant::firstChoice).text(), u"(as in the document)");
        robot.click(assistant.item(Assistant::stepList).row(u"2. Save Document"));
        answerFileDialog(robot, folder.file(u"first"));
        robot.click(assistant.item(Assistant::browseButton));
        replace(u"second");
        // Leaving the field completes the name: "second" becomes the full path in the test's
        // folder.
        robot.key(VK_TAB);
        EXPECT_EQ(field.text(), folder.file(u"second"));

        // Both texts name the folder and no file in it: its path with an empty file name, and the
        // same without the last character.
        for (const std::u16string& noFile :
             {folder.file(u""), folder.file(u"").substr(0, folder.file(u"").size() - 1)}) {
            replace(noFile);
            // Selecting the other step first shows that OK checks steps that are not on view. The
            // assistant stays open, goes back to step 2 and keeps the faulty text.
            robot.click(assistant.item(Assistant::stepList).row(u"1. Recognize"));
            robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDOK)); });
            robot.click(assistant.item(IDOK));
            EXPECT_EQ(field.text(), noFile) << "the step with the fault";
        }
        replace(u"third");
        // Return is pressed with the cursor still in the field, so the folder has to be added
        // without the Tab used above.
        robot.key(VK_RETURN);
    });
    EXPECT_EQ(host.control->ModifyWorkflow(path), S_OK);
    // The "=" and the line break enclose the search text, so the full path must be the entire
    // value and not part of a longer one.
    EXPECT_NE(read(u"Letters.xwf").find("=" + platform::toUtf8(folder.file(u"third")) + "\n"),
              std::string::npos);
}

TEST_F(WfcTest, LendsItsParentWindowAndTellsOfADamagedFile) {
    CComPtr<HM::IPropertyStore> properties;
    model->root->GetPropertyStore(&properties);
    // This document has a window entry of its own. The control puts its parent window over it for
    // the length of a call and must bring 77 back, even when the call fails.
    properties->AddLong(HM::PROP_APPWINDOW, 77);
    host.control->Attach(document);
    host.put(u"ParentWindowHandle", LONG(reinterpret_cast<intptr_t>(host.window.m_hWnd)));
    // The text stops in the middle of a step's name, which makes reading fail and brings up the
    // message box.
    write(u"Letters.xwf", "workflow 1\nlo");
    robot.next(Robot::MessageBox, [&](Seen box) {
        EXPECT_EQ(GetWindow(box, GW_OWNER), host.window.m_hWnd);
        robot.key(VK_RETURN);
    });
    EXPECT_EQ(host.control->ModifyWorkflow(path), E_FAIL);
    LONG owner = 0;
    properties->GetLong(HM::PROP_APPWINDOW, &owner);
    EXPECT_EQ(owner, 77);

    // Where the application's was only covered, it holds again, also after a change.
    const CComPtr<IHDocument> other = CreateHostDocument(application);
    CComPtr<HM::IPropertyStore> shared;
    CComPtr<IUnknown> root;
    CComQIPtr<IRootAccess>(application)->GetRoot(&root);
    CComQIPtr<HM::IHollowmere>(root)->GetPropertyStore(&shared);
    shared->AddLong(HM::PROP_APPWINDOW, 78);
    host.control->Attach(other);
    robot.next(Robot::MessageBox, [&] { robot.key(VK_RETURN); });
    EXPECT_EQ(host.control->ModifyWorkflow(path), E_FAIL);
    // Changing the application's value after the call tells removal from restoring. Had the
    // control written 78 back into the document's store, that copy would hide the 79 and the check
    // below would read 78.
    shared->SetLong(HM::PROP_APPWINDOW, 79);
    CComPtr<HM::IPropertyStore> own;
    StoreOf(other)->root->GetPropertyStore(&own);
    EXPECT_EQ(own->GetLong(HM::PROP_APPWINDOW, &owner), S_OK);
    EXPECT_EQ(owner, 79);
}

TEST_F(WfcTest, StoresSeventyBytesAndAnnouncesALoad) {
    host.put(u"ShowSave", no);
    host.put(u"EditMode", 5);
    host.put(u"ParentWindowHandle", 9);
    std::vector<uint8_t> bytes = saved(host.control);
    ASSERT_EQ(bytes.size(), 70u);
    // Offsets 48 and 66 hold the 5 and the 9 put above. A switch takes two bytes and VARIANT_TRUE
    // is -1, hence 0xFF for one that is on and 0 for one that is off.
    EXPECT_EQ((std::vector{bytes[1], bytes[34], bytes[36], bytes[48], bytes[66]}),
              (std::vector<uint8_t>{8, 0xFF, 0, 5, 9}));

    HostedWfc other;
    const auto listener = platform::make<PropertyListener>();
    DWORD cookie;
    AtlAdvise(other.control, listener, IID_IPropertyNotifySink, &cookie);
    EXPECT_EQ(CComQIPtr<IPersistStreamInit>(other.control)->Load(platform::makeStream(bytes)), S_OK);
    EXPECT_EQ(other.get(u"ShowSave"), no);
    // One load sends 26 notifications, in rising order of their numbers. A property added to the
    // control changes this count as well as the 70 bytes.
    EXPECT_EQ(listener->changed.size(), 26u);
    EXPECT_TRUE(std::ranges::is_sorted(listener->changed));
    // The first byte is checked on loading: with another value there the stream is refused.
    bytes[0] = 1;
    EXPECT_EQ(CComQIPtr<IPersistStreamInit>(other.control)->Load(platform::makeStream(bytes)), E_FAIL);
}

TEST_F(WfcTest, ItsPageSwitchesStepTypes) {
    // Put before the page opens, so that the page has to show it and, on OK, hand it back
    // unchanged along with the one box that was clicked.
    host.put(u"ShowScanImages", no);
    inFrame([&](Seen frame) {
        const Seen list = frame.item(IDC_WFCPROPS_STEPS);
        EXPECT_EQ(list.rows().size(), 21u);
        EXPECT_FALSE(list.ticked(u"Scan images"));
        robot.click(list.box(u"Load files"));
        Robot::save(*frame.picture(), "workflow-steps-page");
        robot.click(frame.item(IDOK));
    });
    EXPECT_EQ(host.get(u"ShowLoadFiles"), no);
    EXPECT_EQ(host.get(u"ShowScanImages"), no);
    EXPECT_EQ(host.get(u"ShowSave"), yes);
}
