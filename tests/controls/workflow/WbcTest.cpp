// The workflow bar's looks, choices, properties and dealings with its host.
#include "controls/workflow/bar/Wbc.h"
#include "platform/core/Machine.h"
#include "platform/widgets/Notify.h"
#include "tests/AnotherThread.h"
#include "tests/controls/workflow/WbcRig.h"
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/framework/workflow/Description.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/NotifyHandler.h"

namespace {

// Lays the numbers out as they lie in memory, four bytes each, so that they can be compared with a
// saved stream: nine numbers give 36 bytes.
std::vector<uint8_t> streamOf(const std::vector<LONG>& numbers) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(numbers.data());
    return {bytes, bytes + sizeof(LONG) * numbers.size()};
}

// The bar's parent, which notes what it is asked to draw.
struct Container final : CMessageMap {
    CContainedWindow window{this, 0};
    // The requests are copied, since the structure behind a notification is gone once it has been
    // answered. Asking for a kind that never came adds an entry of zeros.
    std::map<DWORD_PTR, NMCUSTOMDRAW> parts; // the last request for each kind

    BEGIN_MSG_MAP(Container)
    NOTIFY_CODE_HANDLER(NM_CUSTOMDRAW, OnCustomDraw)
    END_MSG_MAP()
    LRESULT OnCustomDraw(int, NMHDR* header, BOOL&) {
        const auto& part = *reinterpret_cast<NMCUSTOMDRAW*>(header);
        parts[part.dwItemSpec] = part;
        // Other drawing stages are noted too but left to the bar. At this one the part is filled
        // with the highlight colour, and the answer tells the bar not to paint over it.
        if (part.dwDrawStage != CDDS_ITEMPREPAINT)
            return CDRF_DODEFAULT;
        FillRect(part.hdc, &part.rc, GetSysColorBrush(COLOR_HIGHLIGHT));
        return CDRF_SKIPDEFAULT;
    }
};

} // namespace

TEST_F(WbcTest, OffersWhatItsModeHas) {
    EXPECT_EQ(menu(WBC_GRP_WORKFLOW),
              (Menu{WBC_CMD_START, line, WBC_CMD_PAGEREADY, WBC_CMD_DOCUMENTREADY, submenu,
                    WBC_CMD_QUERYCLOSEDOC, WBC_CMD_QUERYCLOSEAPP, WBC_CMD_QUERYCLOSEMACHINE, endOfSubmenu,
                    line, WBC_CMD_123, WBC_CMD_CREATEWORKFLOW, WBC_CMD_IMPORTWORKFLOW}));
    EXPECT_EQ(menu(WBC_GRP_PROCESS),
              (Menu{WBC_CMD_PROCESS_START, line, WBC_CMD_PROCESS_AUTOMATIC, WBC_CMD_PROCESS_SINGLECOLUMN,
                    WBC_CMD_PROCESS_MULTICOLUMN, WBC_CMD_PROCESS_TABLE, WBC_CMD_PROCESS_SPREADSHEET,
                    WBC_CMD_PROCESS_FORM, WBC_CMD_PROCESS_LEGAL, WBC_CMD_PROCESS_CUSTOM}));
    EXPECT_EQ(menu(WBC_GRP_TARGET),
              (Menu{WBC_CMD_TARGET_START, line, WBC_CMD_TARGET_SAVE, WBC_CMD_FIRSTOUTPUTLINK}));
    EXPECT_EQ(
        menu(WBC_GRP_INPUTSOURCES_EXEC),
        (Menu{WBC_CMD_SOURCE_LOAD_EXEC, WBC_CMD_SOURCE_CAMERA_EXEC, WBC_CMD_SOURCE_SCANCOLOR_EXEC,
              WBC_CMD_SOURCE_SCANGRAYSCALE_EXEC, WBC_CMD_SOURCE_SCANBW_EXEC, WBC_CMD_FIRSTINPUTLINK_EXEC}));
    // Without pages there is nothing to recognize or save, and without a run nothing to stop. One
    // page is enough to enable the first two.
    EXPECT_FALSE(enabled(WBC_CMD_PROCESS_START) || enabled(WBC_CMD_TARGET_SAVE_EXEC) ||
                 enabled(WBC_CMD_STOP));
    addPages({u"One"});
    EXPECT_TRUE(enabled(WBC_CMD_PROCESS_START) && enabled(WBC_CMD_TARGET_SAVE_EXEC));
    robot.idle();
    snapshot(host.own(), "plain");

    EXPECT_EQ(bar.put_Mode(WBCMODE(2)), E_INVALIDARG);
    // From here on the menus shrink to one workflow and one target, the links are gone, and
    // recognition can no longer be started by itself.
    bar.put_Mode(WBC_MODE_1_23);
    EXPECT_EQ(menu(WBC_GRP_WORKFLOWS), Menu{WBC_CMD_1_23});
    EXPECT_EQ(menu(WBC_GRP_OUTPUTTARGETS), Menu{WBC_CMD_TARGET_CONVERT});
    EXPECT_EQ(menu(WBC_GRP_INPUTSOURCES),
              (Menu{WBC_CMD_SOURCE_LOAD, WBC_CMD_SOURCE_CAMERA, WBC_CMD_SOURCE_SCANCOLOR,
                    WBC_CMD_SOURCE_SCANGRAYSCALE, WBC_CMD_SOURCE_SCANBW}));
    EXPECT_FALSE(enabled(WBC_CMD_PROCESS_START) || enabled(WBC_CMD_QUERYCLOSEDOC));
    EXPECT_FALSE(part(IDC_PROCESSBUTTON).visible() || part(IDC_COMPACTBUTTON).visible());
    // Three buttons of 150 with two gaps of 5 make 460.
    EXPECT_EQ(listener->size.cx, 3 * 150 + 10);
    bar.Detach();
    EXPECT_FALSE(enabled(WBC_CMD_START));
}

TEST_F(WbcTest, TheShortModeLeavesTheLongOnesBoxesAsTheyWere) {
    // The first round runs with full boxes. The click at its end makes the bar compact, so the
    // second round expects a width of 0.
    for (const int width : {150, 0}) {
        bar.put_Mode(WBC_MODE_1_23);
        // The state is saved while the short mode is on, when the process box isn't in use.
        // Loading it must still bring back the box as the long mode had it.
        const std::vector<uint8_t> stored = saved(host.control);
        bar.put_Mode(WBC_MODE_123);
        EXPECT_EQ(part(IDC_PROCESSBOX).size().cx, width);
        CComQIPtr<IPersistStreamInit>(host.control)->Load(platform::makeStream(stored)); // at the next start
        EXPECT_EQ(part(IDC_PROCESSBOX).size().cx, width);
        robot.click(part(IDC_COMPACTBUTTON));
    }
}

TEST_F(WbcTest, TheAdvisedWidthIsSharedAndANarrowBarScrolls) {
    LONG width = 0, height = 0;
    // The advised width is shared out among four buttons: 4 * 100 + 35 for gaps and edges is 435.
    bar.AdviseSize(435, 0);
    bar.GetIdealSize(&width, &height);
    EXPECT_EQ(width, 435);
    EXPECT_EQ(part(IDC_SOURCEBUTTON).size().cx, 100);
    EXPECT_FALSE(part(IDC_RIGHTARROW).visible());

    host.window.MoveWindow(0, 0, 300, 70);
    const int start = part(IDC_BUTTONHOST).rectangle().left;
    // The arrow is held and not just clicked. The first step of 10 comes at once, and more follow
    // until the last button meets the pager's right edge, where the arrow disappears.
    robot.press(part(IDC_RIGHTARROW));
    EXPECT_EQ(part(IDC_BUTTONHOST).rectangle().left, start - 10);
    robot.pass(3000);
    robot.release();
    EXPECT_EQ(part(IDC_BUTTONHOST).rectangle().right, part(IDC_PAGER).rectangle().right);
    EXPECT_TRUE(part(IDC_LEFTARROW).visible() && !part(IDC_RIGHTARROW).visible());
    // As soon as everything fits again the bar has to return to its start, or the first buttons
    // would stay out of reach.
    host.window.MoveWindow(0, 0, 700, 70);
    EXPECT_EQ(part(IDC_BUTTONHOST).rectangle().left, start);

    bar.SelectWorkflow(addWorkflow("Five", "load\npreprocess\nzone\nrecognise\nexport\n"));
    // Five stations and the workflow button share the width here. Two more gaps of 5 than before
    // make 6 * 100 + 45 = 645.
    bar.AdviseSize(645, 0);
    bar.GetIdealSize(&width, &height);
    EXPECT_EQ(width, 645);
    EXPECT_EQ(part(IDC_WORKFLOWBUTTON).size().cx, 100);

    host.window.MoveWindow(0, 0, 300, 70);
    robot.press(part(IDC_RIGHTARROW));
    robot.pass(6000);
    EXPECT_FALSE(part(IDC_RIGHTARROW).visible());
    robot.release(); // over a station, which must not open its settings
    robot.pass(100);
}

TEST_F(WbcTest, CompactButtonsDropTheirListsAndTheContainerDraws) {
    Container container;
    // The container takes over the host window's messages, since that is where the bar sends its
    // drawing requests.
    container.window.SubclassWindow(host.window);
    robot.click(part(IDC_COMPACTBUTTON));
    EXPECT_EQ(listener->size.cy, 32);
    // The button is 150 wide, so 145 lies on the arrow at its right end.
    robot.move(part(IDC_PROCESSBUTTON).at(145, 10));
    // A reference into the map stays valid when other parts are added, and it would show a later
    // request for the same part as well.
    const NMCUSTOMDRAW& arrow = container.parts[WBC_IS_ARROWDOWN];
    EXPECT_EQ(arrow.hdr.hwndFrom, HWND(host.own()));
    EXPECT_EQ(part(IDC_PROCESSBUTTON).pixel(140, 5), GetSysColor(COLOR_HIGHLIGHT));
    EXPECT_TRUE(container.parts.contains(WBC_IS_LEFTBUTTON) &&
                container.parts.contains(WBC_IS_RIGHTARROWDOWN));

    // The mouse goes down on the arrow and comes up over the button's face. If that counted as a
    // click, a file dialog would open with no answer ready.
    robot.drag({part(IDC_SOURCEBUTTON).at(145, 10), part(IDC_SOURCEBUTTON).at(50, 10)}); // is no click
    robot.click(part(IDC_PROCESSBUTTON).at(145, 10));
    const Seen list = robot.windows().at(0);
    snapshot(list, "list");
    robot.click(list.row(u"Form"));
    EXPECT_TRUE(checked(WBC_CMD_PROCESS_FORM));

    SetFocus(host.window);
    robot.click(part(IDC_PROCESSBUTTON).at(145, 10));
    // The list opens at the current choice, Form, so one step up leads to Spreadsheet. The keys
    // work although the focus was put on the host window.
    robot.key(VK_UP);
    robot.key(VK_RETURN);
    EXPECT_TRUE(checked(WBC_CMD_PROCESS_SPREADSHEET));
    robot.key(VK_UP);
    EXPECT_TRUE(checked(WBC_CMD_PROCESS_SPREADSHEET)) << "the list is closed";
}

// The host's own controls hold the focus here, first a text field and then a list. Choosing in the
// bar or clicking its buttons must not take it away from them.
TEST_F(WbcTest, TheKeysStayWithTheDocument) {
    RECT place{0, 65, 100, 70};
    CWindow text;
    text.Create(WC_EDIT, host.window, place, nullptr, WS_CHILD | WS_VISIBLE);
    text.SetFocus();
    robot.choose(box(IDC_PROCESSBOX), u"Form");
    // If the box had kept the focus, this key would move its choice on from Form.
    robot.key(VK_DOWN);
    EXPECT_TRUE(checked(WBC_CMD_PROCESS_FORM));
    robot.click(part(IDC_COMPACTBUTTON));
    EXPECT_EQ(HWND(robot.focus()), HWND(text));

    CWindow list;
    list.Create(WC_LISTVIEW, host.window, place, nullptr, WS_CHILD | WS_VISIBLE | LVS_LIST | LVS_EDITLABELS);
    LVITEMW item{.mask = LVIF_TEXT, .pszText = const_cast<WCHAR*>(u"name")};
    list.SendMessage(LVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&item));
    list.SetFocus();
    // Editing a label opens a small field inside the list, and that field has the focus. The click
    // in the bar ends the editing and destroys it, so the focus has to go to the list and not to a
    // window that no longer exists.
    list.SendMessage(LVM_EDITLABELW);
    ASSERT_NE(HWND(robot.focus()), HWND(list));
    robot.click(part(IDC_COMPACTBUTTON));
    EXPECT_EQ(HWND(robot.focus()), HWND(list)) << "its field has gone";
}

TEST_F(WbcTest, AButtonThatGaveWayDoesNotComeBackHot) {
    addPages({u"One"});
    Container button;
    button.window.SubclassWindow(part(IDC_PROCESSBUTTON));
    robot.move(part(IDC_PROCESSBUTTON));
    EXPECT_EQ(button.parts[WBC_IS_BUTTON].uItemState, CDIS_HOT);
    // The run hides the button while the pointer is on it. The pointer then moves away, but the
    // hidden button doesn't see it leave and could come back still drawn as hot.
    commands->ExecuteCommand(WBC_CMD_PROCESS_START);
    rig.handler->Stop();
    robot.move(POINT{400, 400});
    robot.pass(500);
    // CDIS_DEFAULT isn't zero, so an entry that was merely added by asking for it wouldn't pass.
    EXPECT_EQ(button.parts[WBC_IS_BUTTON].uItemState, CDIS_DEFAULT);
}

TEST_F(WbcTest, TellsOfWhatThePointerIsOver) {
    helper->tip = u"From the host";
    robot.move(part(IDC_SOURCEBUTTON));
    EXPECT_TRUE(helper->status.starts_with(u"Asks for picture files"));
    // The status text comes at once, the tip only after a wait. The host is given the bar's own
    // text and may put another in its place.
    robot.pass(1000);
    EXPECT_EQ(helper->heard, "tip 22 Load Files;");
    EXPECT_EQ(robot.tip(), u"From the host");
    robot.move(box(IDC_TARGETBOX));
    EXPECT_EQ(helper->status, u"Chooses where the text goes");
    robot.move(POINT{400, 400});
    EXPECT_EQ(helper->status, u"");

    addPages({u"One"});
    robot.next(Robot::Dialog, [&] {
        // F1 asks for help on the open dialog, and the host's notifications hold the request
        // afterwards. Escape then closes the dialog, so no run begins.
        robot.key(VK_F1);
        robot.key(VK_ESCAPE);
    });
    execute(WBC_CMD_START);
    EXPECT_EQ(CNotifyHandler::GetInstance().takeLast().value().data, 1820u);
}

// The pointer stays on the button while its meaning changes from start to stop and back. The
// status text must change with it, without waiting for the mouse to move.
TEST_F(WbcTest, TheStatusTextFollowsTheButtonsFace) {
    addPages({u"One"});
    bar.SelectWorkflow(addWorkflow("Waits", "zone\n"));
    robot.next(Robot::Dialog, [&] { robot.key(VK_RETURN); });
    press(IDC_WORKFLOWBUTTON);
    EXPECT_EQ(helper->status, u"Stops the workflow that is running");
    press(IDC_WORKFLOWBUTTON);
    EXPECT_EQ(helper->status, u"Runs the chosen workflow from its first step to its last");
}

TEST_F(WbcTest, ChoicesComeBackWithTheirDocument) {
    const CComPtr<IHDocument> other = CreateHostDocument(rig.application);
    robot.choose(box(IDC_SOURCEBOX), u"Digital Camera");
    robot.choose(box(IDC_PROCESSBOX), u"Spreadsheet");
    robot.choose(box(IDC_TARGETBOX), u"Copy to Clipboard");
    bar.SelectWorkflow(addWorkflow("Mine", "load\n"));
    int mode = 0;
    // The choice made in the box must also reach the recognition settings of the document itself.
    KernelGetProcessingMode(rig.model->data.settingsId, &mode);
    EXPECT_EQ(mode, 0x10201);

    // Reads all four boxes at once, so that a choice which slipped from one document to the other
    // shows up in any of them.
    const auto all = [&] {
        return Texts{chosen(IDC_WORKFLOWBOX), chosen(IDC_SOURCEBOX), chosen(IDC_PROCESSBOX),
                     chosen(IDC_TARGETBOX)};
    };
    const Texts first{u"Mine", u"Digital Camera", u"Spreadsheet", u"Copy to Clipboard"};
    bar.AttachEngine(rig.application); // they are also the defaults
    EXPECT_EQ(all(), first);
    bar.Attach(other);
    // The other document gets four different choices. Going back and forth afterwards shows that
    // each document keeps its own set.
    for (const LONG command : {WBC_CMD_123, WBC_CMD_SOURCE_LOAD, WBC_CMD_PROCESS_CUSTOM, WBC_CMD_TARGET_SAVE})
        execute(command);
    bar.Attach(rig.document);
    EXPECT_EQ(all(), first);
    bar.Attach(other);
    EXPECT_EQ(all(), (Texts{u"Three Steps", u"Load Files", u"Custom", u"Save to File"}));
}

// The host may detach, attach or rebuild the bar from inside a call that the bar itself is making.
// The bar must then not go on with what it held before the call.
TEST_F(WbcTest, TheHostAttachesAndDetachesWhileItIsAsked) {
    addPages({u"One"});
    const struct {
        const char* name;
        std::function<void()> act;
        // Tells which state must win after an attach was interrupted. Detaching inside the call
        // has the last word, although the outer attach finishes later.
        bool staysAttached;
    } cases[] = {
        {"detached", [&] { bar.Detach(); }, false},
        {"attached again", [&] { bar.Attach(rig.document); }, true},
        {"made anew",
         [&] {
             host.activate(false);
             host.activate(true);
         },
         false},
    };
    for (const auto& c : cases) {
        for (const char* call :
             {"IHDocument::GetHMPtr", "IHDocument::GetWorkflowHost", "IWFHandler::GetProcInfo"}) {
            toolkit::duringCall(call, c.act);
            bar.Attach(rig.document);
            toolkit::forgetCalls();
            EXPECT_EQ(enabled(WBC_CMD_PROCESS_START), c.staysAttached) << c.name << " in " << call;
        }
        for (const char* call :
             {"IWFHandler::ClearParams", "IWFHandler::SelectStep", "IWFHandler::SetParam"}) {
            // The previous case may have left the bar detached. It is attached before the trap is
            // set, so that the interruption falls into the run and not into this call.
            bar.Attach(rig.document);
            toolkit::duringCall(call, c.act);
            // What an interrupted run asks isn't known beforehand, so Return answers any dialog
            // that comes. There is nothing to compare afterwards: it is enough that the command
            // returns.
            robot.otherwise = [&](const platform::ModalLoop&) { robot.key(VK_RETURN); };
            execute(WBC_CMD_PROCESS_START);
            toolkit::forgetCalls();
        }
    }
}

// The paths differ in one capital letter. Comparing them without regard to case would merge the
// two entries or choose the wrong file.
TEST_F(WbcTest, TwoFilesMayDifferInTheCaseOfTheirNamesAlone) {
    const CComBSTR first = addWorkflow("letters", "load\n"), second = addWorkflow("Letters", "load\n");
    EXPECT_EQ(menu(WBC_GRP_WORKFLOWS), (Menu{WBC_CMD_123, WBC_CMD_CREATEWORKFLOW, WBC_CMD_IMPORTWORKFLOW,
                                             WBC_CMD_FIRSTWORKFLOW, WBC_CMD_FIRSTWORKFLOW + 1}));
    for (const auto& [path, name] : {std::pair(first, u"letters"), {second, u"Letters"}}) {
        EXPECT_EQ(bar.SelectWorkflow(path), S_OK);
        EXPECT_EQ(chosen(IDC_WORKFLOWBOX), name);
    }
}

TEST_F(WbcTest, ListsTheHostsFilesAsTheyComeAndGo) {
    const CComBSTR kept = addWorkflow("Kept", "load\n"), dropped = addWorkflow("Dropped", "load\n");
    // A file that can't be read as a workflow isn't listed, so two entries remain.
    resources->ResourceAdded(RES_TYPE_WORKFLOW, CComVariant(rig.write(u"damaged.xwf", "?").c_str()));
    EXPECT_EQ(menu(WBC_GRP_WORKFLOWS), (Menu{WBC_CMD_123, WBC_CMD_CREATEWORKFLOW, WBC_CMD_IMPORTWORKFLOW,
                                             WBC_CMD_FIRSTWORKFLOW, WBC_CMD_FIRSTWORKFLOW + 1}));
    execute(WBC_CMD_FIRSTWORKFLOW);
    // Both files are withdrawn, but the chosen one stays in the list so that the box doesn't show
    // a choice it lacks. The other goes at once.
    for (const CComBSTR& path : {kept, dropped})
        resources->ResourceDeleted(RES_TYPE_WORKFLOW, CComVariant(path));
    EXPECT_EQ(menu(WBC_GRP_WORKFLOWS),
              (Menu{WBC_CMD_123, WBC_CMD_CREATEWORKFLOW, WBC_CMD_IMPORTWORKFLOW, WBC_CMD_FIRSTWORKFLOW}));
    EXPECT_EQ(chosen(IDC_WORKFLOWBOX), u"Kept");

    listener->files[RES_TYPE_ZONETEMPLATE] = {u"/templates/Invoice.zon"};
    rig.document->AddEmbedded(HM::EMBEDDED_ZONETEMPLATE, kept, CComBSTR(u"Letter"));
    execute(WBC_CMD_123);
    // The host's list was changed without a word to the bar. This notice has it read again, and
    // the templates kept in the document come before those from files.
    resources->ResourceInvalidated(RES_TYPE_ZONETEMPLATE);
    EXPECT_EQ(menu(WBC_GRP_ZONETYPES),
              (Menu{WBC_CMD_PROCESS_AUTOMATIC, WBC_CMD_PROCESS_SINGLECOLUMN, WBC_CMD_PROCESS_MULTICOLUMN,
                    WBC_CMD_PROCESS_TABLE, WBC_CMD_PROCESS_SPREADSHEET, WBC_CMD_PROCESS_FORM,
                    WBC_CMD_PROCESS_LEGAL, WBC_CMD_PROCESS_CUSTOM, submenu, WBC_CMD_FIRSTEMBEDDEDTEMPLATE,
                    WBC_CMD_FIRSTTEMPLATE, endOfSubmenu}));
    execute(WBC_CMD_FIRSTTEMPLATE);
    EXPECT_EQ(rig.model->data.zoneTemplate.name, u"/templates/Invoice.zon");
    // The template is set on the document and not through the bar, which still has to follow. The
    // addition to the name tells it from a file of the same name.
    rig.document->SetZoneTemplate(CComBSTR(u"Letter"), VARIANT_TRUE);
    EXPECT_EQ(chosen(IDC_PROCESSBOX), u"Letter (in the document)");
}

TEST_F(WbcTest, AMenuShowsTheSignsOfAName) {
    addWorkflow("R&D", "load\n");
    LONG_PTR handle = 0;
    commands->GetMenu(WBC_GRP_WORKFLOWS, &handle);
    // The menu is made for the caller, who has to destroy it.
    const HMENU list = reinterpret_cast<HMENU>(handle);
    WCHAR text[20] = {};
    GetMenuStringW(list, WBC_CMD_FIRSTWORKFLOW, text, 20, MF_BYCOMMAND);
    DestroyMenu(list);
    // A single "&" in a menu marks the next letter as a shortcut and isn't shown, so it has to be
    // doubled there. In the box the name stands as it is.
    EXPECT_EQ(std::u16string(text), u"R&&D");
    execute(WBC_CMD_FIRSTWORKFLOW);
    EXPECT_EQ(chosen(IDC_WORKFLOWBOX), u"R&D");
}

TEST_F(WbcTest, ServesStepsThatAskForTemplatesOrWriteThem) {
    const auto fire = [&](const char* event, const HM::EventParameter& parameter) {
        HM::fire(rig.model->root, HM::ESN_STEP_ZONETEMP, event, {parameter});
    };
    // The folder is remembered when a step asks for it, and the event further down for default
    // parameters puts it into the object handed over. The test and the bar share that object, so
    // the value can be read back here.
    fire(HM::EN_ZONETEMP_INITDIR, {HM::AP_ZONETEMPLATEFOLDER, std::u16string(u"/templates")});
    fire(HM::EN_ZONETEMP_FILENAME, {HM::AP_ZONETEMPLATE, std::u16string(u"/templates/New.zon")});
    EXPECT_EQ(listener->heard, "created New.zon;");
    const auto parameters = HM::makeParams();
    fire(HM::EN_GETDEFAULTPARAMS, {HM::EPN_ZONETEMP_PARAMS, CComPtr<IUnknown>(parameters.p)});
    // The pointer starts at an empty text, so a missing value fails the comparison and doesn't
    // build a string from null.
    const WCHAR* folder = u"";
    parameters->GetString(HM::AP_ZONETEMPLATEFOLDER, &folder);
    EXPECT_EQ(std::u16string(folder), u"/templates");
}

TEST_F(WbcTest, AChangeOfWorkflowCountsOnlyWithoutADocument) {
    const CComBSTR path = addWorkflow("Mine", "load\n");
    const CComPtr<IUnknown> file = new HM::Description(HM::WFKIND_FILE),
                            builtIn = new HM::Description(HM::WFKIND_BUILTIN);
    // Without a document the event comes from the assistant's root, which a test cannot reach.
    struct Forwarder : EventLog {
        HWND window = nullptr;
        HRESULT Invoke(HM::IP<HM::_IEvent> event, const char* text, const void* row) override {
            event.query();
            // Other events pass by. The change is posted and not sent, so the bar sees it only
            // when the test lets it idle.
            if (std::string_view(static_cast<const HM::EventName*>(row)->event) == HM::EN_WFCHG)
                EventBridge::Post(window, WM_WBC_WFCHANGED, event.get());
            return S_OK;
        }
    };
    const CComPtr<Forwarder> forwarder = new Forwarder;
    forwarder->window = host.own();
    HM::IP<HM::IEventManager> events;
    rig.model->root->GetEventManager(events.Reset());
    events.query();
    events->RegisterEventHandler(HM::IP<HM::_IEventHandler>(forwarder.p), "forwarder");
    // The first three rows each miss one condition: the bar has a document, the workflow isn't a
    // file, or the change isn't an opening. The last row meets them all, and it alone may alter
    // the choice.
    const struct {
        CComPtr<IUnknown> description;
        LONG change;
        bool detached, counts;
    } cases[] = {{file, HM::WFCHANGE_OPENED, false, false},
                 {builtIn, HM::WFCHANGE_OPENED, true, false},
                 {file, 2, true, false},
                 {file, HM::WFCHANGE_OPENED, true, true}};
    for (const auto& [description, change, detached, counts] : cases) {
        bar.Attach(rig.document);
        execute(WBC_CMD_123);
        if (detached)
            bar.Detach();
        HM::fire(rig.model->root, HM::ESN_WFMGR, HM::EN_WFCHG,
                 {{HM::EPN_WFCHANGETYPE, change}, {HM::EPN_CHANGEDWFDESC, description}});
        const int settings = detached ? BarSettings::defaults : rig.model->data.settingsId;
        // The setting is written without telling the bar, so "Mine" can appear only if the event
        // makes it read again. That the event was fired earlier does no harm, as it is still
        // waiting. Without a document the defaults are read.
        BarSettings::SetSetting(settings, BarSettings::startChoice, {ItemType::WorkflowFile, path.m_str});
        robot.idle();
        EXPECT_EQ(chosen(IDC_WORKFLOWBOX) == u"Mine", counts);
        BarSettings::SetSetting(settings, BarSettings::startChoice, {});
    }
}

TEST_F(WbcTest, StoresItsPropertiesByteForByte) {
    const CComQIPtr<IPersistStreamInit> properties(host.control);
    const std::vector<uint8_t> first = saved(host.control),
                               defaults = streamOf({0, 150, 32, 100, 100, 100, 1000, 100, 100});
    // The first three numbers, twelve bytes, are left out of this comparison; the nine after them
    // are the bar's own defaults.
    EXPECT_EQ(std::vector(first.begin() + 12, first.end()), defaults);
    const std::vector<uint8_t> changed = streamOf({0x800, 9000, 1000, 1, 120, 48, 60, 70, 80, 90, 30, 40});
    EXPECT_EQ(properties->Load(platform::makeStream(changed)), S_OK);
    EXPECT_EQ(saved(host.control), changed);
    // The fifth number is the width of a button: 4 * 120 + 35 is 515.
    EXPECT_EQ(listener->size.cx, 4 * 120 + 35);
    // The stream breaks off after the fifth number. A width of 200 has been read by then, but
    // nothing may be taken over unless the whole can be read.
    EXPECT_TRUE(FAILED(properties->Load(platform::makeStream(streamOf({0x800, 9000, 1000, 0, 200})))));
    EXPECT_EQ(saved(host.control), changed);

    execute(WBC_CMD_WFRESULT);
    const Seen dialog = robot.window(u"Workflow Results");
    EXPECT_EQ(dialog.rectangle().top, 40);
    const POINT divider = dialog.item(IDC_WBC_RESULTLIST).divider(0);
    // Moving the divider by 25 turns the first column from 60 to 85, and moving the dialog changes
    // the last two numbers. Both must be saved while the dialog is still open.
    robot.drag({divider, POINT{divider.x + 25, divider.y}});
    SetWindowPos(dialog, nullptr, 50, 60, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    EXPECT_EQ(saved(host.control), streamOf({0x800, 9000, 1000, 1, 120, 48, 85, 70, 80, 90, 50, 60}));
    // Values no screen can hold must not lead the dialog astray: it is open, moves at once, and is
    // kept at the left edge.
    properties->Load(platform::makeStream(
        streamOf({0x800, 9000, 1000, 1, INT32_MAX, 48, -1, 0, 0, 0, INT32_MIN, INT32_MAX})));
    EXPECT_EQ(dialog.rectangle().left, 0);
}

TEST_F(WbcTest, TheColumnsOfTheResultsLookAlikeOnEveryScreen) {
    // 192 is twice the usual 96 dots per inch, so a stored width of 100 is shown as 200. Dragged
    // to 250 it is stored as 125, and the file means the same on every screen.
    platform::changeMachine([](platform::Machine& facts) { facts.dpi = 192; });
    CComQIPtr<IPersistStreamInit>(host.control)->Load(platform::makeStream(saved(host.control)));
    execute(WBC_CMD_WFRESULT);
    const Seen list = robot.window(u"Workflow Results").item(IDC_WBC_RESULTLIST);
    EXPECT_EQ(SendMessageW(list, LVM_GETCOLUMNWIDTH, 0, 0), 200);
    const POINT divider = list.divider(0);
    robot.drag({divider, POINT{divider.x + 50, divider.y}});
    const std::vector<uint8_t> stored = saved(host.control);
    EXPECT_EQ(std::vector(stored.begin() + 12, stored.end()),
              streamOf({0, 150, 32, 125, 100, 100, 1000, 100, 100}));
}

TEST_F(WbcTest, RefusesOtherThreadsButLetsThemDetach) {
    addPages({u"One"});
    onAnotherThread([&] {
        const CComBSTR text(u"x");
        LONG_PTR menu = 0;
        // The calls are refused before their arguments matter, even those with a name that doesn't
        // exist. Detaching is the exception, and it takes effect although it comes from the other
        // thread.
        for (const HRESULT result :
             {bar.Attach(rig.document), bar.AttachEngine(rig.application), bar.CreateWorkflow(),
              bar.EditWorkflow(text, 0, 0), bar.SelectWorkflow(text), bar.put_Mode(WBC_MODE_1_23),
              bar.Load(text), bar.Save(text), bar.put_SelectedPagesOnOutput(text),
              bar.put_SelectedInput(CComVariant()), commands->GetMenu(WBC_GRP_SOURCE, &menu),
              commands->ExecuteCommand(WBC_CMD_START), resources->ResourceInvalidated(RES_TYPE_WORKFLOW)})
            EXPECT_EQ(result, E_ACCESSDENIED);
        EXPECT_EQ(stateOf(WBC_CMD_123), std::pair(false, false));
        EXPECT_EQ(bar.Detach(), S_OK);
    });
    EXPECT_FALSE(enabled(WBC_CMD_TARGET_START));
    // The engine was attached by itself, so it outlasts the document and the assistant can still
    // be used.
    EXPECT_TRUE(enabled(WBC_CMD_ASSISTANT));
}

TEST_F(WbcTest, ADocumentThatServedAsTheEngineTakesItAlong) {
    bar.DetachEngine();
    // An object that isn't a document is refused and must not be taken for an engine either.
    EXPECT_EQ(bar.Attach(static_cast<IWbcEvents*>(listener)), E_FAIL);
    EXPECT_EQ(bar.Attach(rig.document), S_OK);
    resources->ResourceInvalidated(RES_TYPE_WORKFLOW);
    EXPECT_TRUE(enabled(WBC_CMD_ASSISTANT) && enabled(WBC_CMD_QUERYCLOSEDOC));
    // The engine came with the document this time, so it leaves with it, and the assistant and the
    // boxes are switched off.
    bar.Detach();
    EXPECT_FALSE(enabled(WBC_CMD_ASSISTANT) || part(IDC_SOURCEBOX).enabled());
}

TEST_F(WbcTest, SurvivesLosingItsWindowInTheMiddleOfThings) {
    addPages({u"One"});
    bar.SelectWorkflow(addWorkflow("Waits", "zone\n"));
    answerDialog(IDD_WBC_WORKFLOWSTART, IDC_WBC_START_OWNPAGES);
    execute(WBC_CMD_START);
    execute(WBC_CMD_WFRESULT);
    const Seen results = robot.window(u"Workflow Results");
    execute(WBC_CMD_WFRESULT);
    // The window goes while a workflow is waiting and the results have been shown. The dialog must
    // go too, and calls that need the window have to fail until there is a new one.
    host.activate(false);
    EXPECT_FALSE(results.exists());
    EXPECT_EQ(bar.Attach(rig.document), E_FAIL);
    EXPECT_EQ(bar.AdviseSize(400, 0), E_FAIL);
    host.activate(true);
    EXPECT_EQ(bar.Attach(rig.document), S_OK);
    // The run was begun through the old window and is stopped through the new one.
    execute(WBC_CMD_STOP);

    robot.next(Robot::Dialog, [&] {
        // The host's window is destroyed while the assistant is open on top of it. The code that
        // opened the dialog then returns into a bar without a window, and must get through that
        // unharmed.
        host.window.DestroyWindow();
        robot.key(VK_ESCAPE);
    });
    robot.choose(box(IDC_WORKFLOWBOX), u"New Workflow...");
}
