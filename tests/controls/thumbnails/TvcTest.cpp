// The control from its host's side.
#include "tests/controls/thumbnails/HostedTvc.h"

#include "frame/control/RegistrationIds.h"
#include "platform/core/Machine.h"
#include "platform/user/Menu.h"
#include "platform/user/Resource.h"
#include "platform/user/System.h"
#include "tests/RegistryText.h"
#include "toolkit/diagnostics/Log.h"
#include "toolkit/support/Calls.h"

namespace {

using Lines = std::vector<std::string>;

// The library is registered as a member, thus before a test body or the members of a derived
// fixture create a control, and it stays so until they are gone.
struct TvcTest : testing::Test {
    Robot robot;
    RegisteredLibrary library;
};

// The order in which the control puts all its properties.
const std::vector<DISPID> allProperties{DISPID_TVC_MEASUREMENTUNITS,
                                        DISPID_TVC_ENABLEALPHABLEND,
                                        DISPID_TVC_ENABLETOOLTIPS,
                                        DISPID_BORDERVISIBLE,
                                        DISPID_BACKCOLOR,
                                        DISPID_TVC_ENABLEMULTICOLUMN,
                                        DISPID_TVC_ENABLEPAGEDRAG,
                                        DISPID_TVC_ENABLEPAGEDROPFROMSAMEDOCUMENT,
                                        DISPID_TVC_ENABLEPAGEDROPFROMOTHERDOCUMENT};

} // namespace

// ---- properties -------------------------------------------------------------------------------------------

TEST_F(TvcTest, PropertiesKeepWhatTheyAreGiven) {
    const HostedTvc host;
    const auto listener = platform::make<PropertyListener>();
    DWORD cookie;
    ASSERT_EQ(AtlAdvise(host.control, listener, IID_IPropertyNotifySink, &cookie), S_OK);

    // The start values are those of a new control, and each given value differs from them. The ids
    // are written as numbers, so a changed constant shows up here. Tool tips get a 1, which has to
    // come back as 1 and not be turned into true.
    const struct {
        LPCWSTR name;
        DISPID id;
        CComVariant start, given;
    } rows[] = {
        {u"MeasurementUnits", 0x33, 1, 3},
        {u"EnableAlphaBlend", 0x34, yes, no},
        {u"EnableToolTips", 0x35, yes, one},
        {u"BorderVisible", -519, no, yes},
        {u"BackgroundColor", -501, ULONG(GetSysColor(COLOR_BTNSHADOW)), ULONG(0x123456)},
        {u"EnableMulticolumn", 0x36, yes, no},
        {u"EnablePageDrag", 0x37, yes, no},
        {u"EnablePageDropFromSameDocument", 0x38, yes, no},
        {u"EnablePageDropFromOtherDocument", 0x39, yes, no},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(platform::toUtf8(row.name));
        EXPECT_EQ(host.get(row.name), row.start);
        host.put(row.name, row.given);
        EXPECT_EQ(host.get(row.name), row.given);
        // Taking the list out empties it for the next row, so each put must announce its own id,
        // once, and nothing else.
        EXPECT_EQ(std::exchange(listener->changed, {}), std::vector{row.id});
    }
    EXPECT_EQ(CComQIPtr<IPersistStreamInit>(host.control)->IsDirty(), S_OK); // new ones want to be saved

    // The log must be kept from before the call that fails. A null pointer gives E_FAIL here and a
    // line in the log, unlike the command helper, which answers E_POINTER.
    toolkit::keepLog(67);
    EXPECT_EQ(host.control->get_EnablePageDrag(nullptr), E_FAIL);
    const auto log = toolkit::takeLog(67);
    EXPECT_TRUE(std::any_of(log.begin(), log.end(), [](const auto& line) {
        return line.text == "Tvc.get_EnablePageDrag: invalid parameter!";
    }));
}

TEST_F(TvcTest, BorderAndColourShowAtOnce) {
    const HostedTvc host;
    robot.idle();
    EXPECT_EQ(host.view().size().cx, 330);
    host.put(u"BackgroundColor", ULONG(RGB(10, 200, 30)));
    host.put(u"BorderVisible", yes);
    robot.idle();
    // The border takes two pixels on each side: 330 becomes 326, and a height of 370 becomes 366.
    EXPECT_EQ(host.view().size().cx, 326);
    EXPECT_EQ(host.view().size().cy, 366);
    // No document is attached, so this point shows plain background.
    EXPECT_EQ(host.view().pixel(300, 300), RGB(10, 200, 30));
    // A 1 is not true, so the border goes away again, and this time the size is right without
    // waiting for messages.
    host.put(u"BorderVisible", one);
    EXPECT_EQ(host.view().size().cx, 330);
}

// ---- storing ----------------------------------------------------------------------------------------------

TEST_F(TvcTest, IsStoredInThirtyFourBytes) {
    // A new control takes its colour from the button shadow, so that is fixed before the control
    // is created; otherwise the bytes would depend on the machine.
    platform::changeMachine(
        [](platform::Machine& machine) { machine.colours[COLOR_BTNSHADOW] = RGB(0x11, 0x22, 0x33); });
    CComPtr<ITvc> control;
    ASSERT_EQ(control.CoCreateInstance(CLSID_Tvc), S_OK);
    // Little-endian and without gaps: 4 bytes of version, 8 of extent, 2 each for blend and tips,
    // 4 for the unit, 2 for the border, 4 for the colour and 2 for each of the last four switches,
    // which makes 34. The properties stand in the order of allProperties.
    const std::vector<uint8_t> fresh{
        0x00, 0x08, 0x00, 0x00, 0xD8, 0x13, 0x00, 0x00, 0xD8, 0x13, 0x00, 0x00, // version, 5080 x 5080
        0xFF, 0xFF, 0xFF, 0xFF, 0x01, 0x00, 0x00, 0x00, 0x00, 0x00,             // blend, tips, unit, border
        0x11, 0x22, 0x33, 0x00, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, // colour, columns, drags
    };
    EXPECT_EQ(saved(control), fresh);

    std::vector<uint8_t> other = fresh;
    // 0x13D8 becomes 0x1310, so the width is 4880 while the height stays 5080.
    other[4] = 0x10;                          // width
    // Clearing byte 30 alone leaves 0xFF00, neither true nor false. Saving again must give the
    // same bytes, so switches are kept as loaded and not rounded to true or false.
    other[14] = other[15] = other[30] = 0x00; // tips; the low half of "drop from same document"
    other[16] = 0x04;                         // centimetres
    const CComPtr<IStream> stream = platform::makeStream();
    stream->Write(other.data(), ULONG(other.size()), nullptr);
    // Writing leaves the position at the end, where Load would find nothing to read.
    stream->Seek({}, 0, nullptr);
    const auto listener = platform::make<PropertyListener>();
    DWORD cookie;
    AtlAdvise(control, listener, IID_IPropertyNotifySink, &cookie);
    const CComQIPtr<IPersistStreamInit> persist(control);
    ASSERT_EQ(persist->Load(stream), S_OK);
    // Loading announces all nine properties but leaves nothing to save, for control and stream now
    // agree.
    EXPECT_EQ(persist->IsDirty(), S_FALSE);
    EXPECT_EQ(listener->changed, allProperties);
    eUnitType unit{};
    control->get_MeasurementUnits(&unit);
    EXPECT_EQ(unit, UT_CENTIMETERS);
    EXPECT_EQ(saved(control), other);

    // The same bytes in a storage.
    const CComPtr<IStorage> storage = platform::makeStorage();
    ASSERT_EQ(CComQIPtr<IPersistStorage>(control)->Save(storage, FALSE), S_OK);
    CComPtr<IStream> contents;
    // A stream inside a storage has to be opened for exclusive use; other sharing modes are
    // refused.
    ASSERT_EQ(storage->OpenStream(u"Contents", nullptr, STGM_READ | STGM_SHARE_EXCLUSIVE, 0, &contents),
              S_OK);
    EXPECT_EQ(bytesOf(contents), other);

    // A newer version can't be read.
    listener->changed.clear();
    // The version goes from 0x0800 to 0x0801. Load must turn it down before it announces a single
    // property.
    other[0] = 0x01;
    stream->Seek({}, 0, nullptr);
    stream->Write(other.data(), ULONG(other.size()), nullptr);
    stream->Seek({}, 0, nullptr);
    EXPECT_EQ(persist->Load(stream), E_FAIL);
    EXPECT_TRUE(listener->changed.empty());
}

// ---- documents --------------------------------------------------------------------------------------------

TEST_F(TvcTest, ShowsItsDocumentWheneverItHasAWindow) {
    Pages pages("abc");
    CComPtr<ITvc> control;
    ASSERT_EQ(control.CoCreateInstance(CLSID_Tvc), S_OK);
    // With neither window nor document an update fails, but detaching is allowed and does nothing.
    EXPECT_EQ(control->UpdateCtrl(), E_FAIL);
    EXPECT_EQ(control->Detach(), S_OK);
    ASSERT_EQ(control->Attach(pages.host), S_OK); // before there is a window

    HostedTvc host;
    // The host comes with a control of its own. The one made above takes its place in the window,
    // and the member has to follow, or put, get and enabled would still ask the first.
    host.window.AttachControl(control);
    host.control = control;
    host.put(u"BackgroundColor", ULONG(RGB(200, 0, 0)));
    robot.idle();
    // The point lies inside the first tile, so any colour but the red background means that a page
    // is drawn there. It waits for messages first because drawing comes later than the call that
    // causes it.
    const auto shown = [&] {
        robot.idle();
        return host.view().pixel(50, 60) != RGB(200, 0, 0);
    };
    EXPECT_TRUE(shown());
    robot.click(host.tile(1));
    EXPECT_EQ(pages.selected(), "b");

    // This takes the window and the view away, while the control keeps its document and its
    // properties. A command then reports S_OK but leaves the selection at b.
    host.activate(false);
    EXPECT_FALSE(host.enabled(TVC_SELECTALL)) << "no window, no view";
    EXPECT_EQ(control->ExecuteCommand(TVC_SELECTALL), S_OK);
    EXPECT_EQ(pages.selected(), "b");
    // Added while no view is there to hear of it; the view made next must read the pages afresh
    // and show d as the fourth tile.
    pages.add('d', -1);
    host.activate(true);
    EXPECT_TRUE(shown());
    EXPECT_EQ(host.get(u"BackgroundColor"), CComVariant(ULONG(RGB(200, 0, 0))));
    robot.click(host.tile(3));
    EXPECT_EQ(pages.selected(), "d");

    // Here the window stays and the document goes: the view turns empty, and the same document can
    // be attached again.
    EXPECT_EQ(control->Detach(), S_OK);
    EXPECT_FALSE(shown());
    EXPECT_FALSE(host.enabled(TVC_SELECTALL));
    EXPECT_EQ(control->Attach(pages.host), S_OK);
    EXPECT_TRUE(shown());
}

TEST_F(TvcTest, RefusesWhatIsNoDocument) {
    const HostedTvc host;
    Pages pages("ab");
    EXPECT_EQ(host.control->Attach(nullptr), E_INVALIDARG);
    // A live object, but not a document, gets the same answer as null.
    EXPECT_EQ(host.control->Attach(host.control), E_INVALIDARG);
    // Attach has to pass the error of a failing inner call on unchanged. The second case fails at
    // a later call, when the handler is to be registered, and the last Attach shows that neither
    // failure leaves anything behind that blocks a new try.
    toolkit::failCall("IHDocument::GetHMPtr", E_ACCESSDENIED);
    EXPECT_EQ(host.control->Attach(pages.host), E_ACCESSDENIED);
    toolkit::forgetCalls();
    toolkit::failCall("HM::IEventManager::RegisterEventHandler", E_OUTOFMEMORY);
    EXPECT_EQ(host.control->Attach(pages.host), E_OUTOFMEMORY);
    toolkit::forgetCalls();
    EXPECT_EQ(host.control->Attach(pages.host), S_OK);
    EXPECT_TRUE(host.enabled(TVC_GOTOPAGE));
}

// Both controls are registered on the same document; each must hear of its language by itself.
TEST_F(TvcTest, FollowsTheLanguageOfItsDocument) {
    Pages pages("ab");
    HM::IP<HM::IPropertyStore> settings;
    pages.model().root->GetPropertyStore(settings.Out());
    settings->AddLong("uilang", 0);
    // The language belongs to the module, so both controls set the same value. It follows when
    // messages are worked off, not during the announcement, hence the wait before it is read.
    const auto change = [&](LONG language) {
        settings->SetLong("uilang", language);
        pages.model().settingsChanged(7);
        robot.idle();
        return GetLumericModule().GetUILangID();
    };

    auto first = std::make_unique<HostedTvc>();
    const HostedTvc second(400);
    first->control->Attach(pages.host);
    second.control->Attach(pages.host);
    EXPECT_EQ(change(1), 1u);
    // Its end must take away its own registration and not that of the second control.
    first.reset();
    EXPECT_EQ(change(0), 0u) << "the other one still listens";

    // The document now says 1, but without a window the module stays at 0. Getting the window back
    // is enough to catch up, with no new announcement.
    second.activate(false);
    EXPECT_EQ(change(1), 0u) << "nobody is there to be told";
    second.activate(true);
    EXPECT_EQ(GetLumericModule().GetUILangID(), 1u);
    EXPECT_EQ(change(0), 0u);

    // Told, but gone before it could listen: English must not come by itself.
    EXPECT_EQ(change(1), 1u);
    pages.model().settingsChanged(7);
    // Comes between the announcement and the waiting message, so the message finds no document to
    // ask; the language has to stay 1 and not fall back to 0.
    second.control->Detach();
    robot.idle();
    EXPECT_EQ(GetLumericModule().GetUILangID(), 1u);
}

// ---- commands ---------------------------------------------------------------------------------------------

TEST_F(TvcTest, CommandsRunByNumber) {
    OleSetClipboard(nullptr); // other tests may have copied
    const HostedTvc host;
    Pages pages("abcd");
    const CComQIPtr<ICmnVisualUIHelper> helper(host.control);
    // Without a document no command is enabled, and 17 is no command at all.
    for (const TVCCOMMAND command :
         {TVC_UNDO, TVC_REDO, TVC_SELECTALL, TVC_CLEAR, TVC_GOTOPAGE, TVC_COPY, TVC_PASTE, TVCCOMMAND(17)})
        EXPECT_FALSE(host.enabled(command)) << command;

    host.control->Attach(pages.host);
    robot.key(VK_SHIFT); // what a program does during one message is undone together
    pages.select("b");
    EXPECT_TRUE(host.enabled(TVC_SELECTALL));
    EXPECT_EQ(host.control->ExecuteCommand(TVC_SELECTALL), S_OK);
    EXPECT_EQ(pages.selected(), "abcd");
    // Once all pages are selected, there is nothing left for the command to do.
    EXPECT_FALSE(host.enabled(TVC_SELECTALL));

    pages.select("b");
    EXPECT_FALSE(host.enabled(TVC_PASTE));
    // Copying goes through the helper and undoing through the control: both interfaces run the
    // same commands on the same state. One page is copied, so pasting makes five of four.
    helper->ExecuteCommand(TVC_COPY);
    EXPECT_TRUE(host.enabled(TVC_PASTE));
    helper->ExecuteCommand(TVC_PASTE);
    EXPECT_EQ(pages.names().size(), 5u);
    EXPECT_TRUE(host.enabled(TVC_UNDO));
    host.control->ExecuteCommand(TVC_UNDO);
    EXPECT_EQ(pages.names(), "abcd");
    host.control->ExecuteCommand(TVCCOMMAND(17));

    // Both start with the opposite of what is expected, so the call must really write them.
    VARIANT_BOOL enabled = VARIANT_FALSE, checked = VARIANT_TRUE;
    EXPECT_EQ(helper->GetCommandState(TVC_REDO, &enabled, &checked), S_OK);
    EXPECT_EQ(enabled, VARIANT_TRUE);
    EXPECT_EQ(checked, VARIANT_FALSE);
    EXPECT_EQ(helper->GetCommandState(TVC_REDO, nullptr, &checked), E_POINTER);
}

TEST_F(TvcTest, CommandsHaveTextsAndHelp) {
    const HostedTvc host;
    const CComQIPtr<ICmnVisualUIHelper> helper(host.control);
    LONG_PTR handle = 0;
    ASSERT_EQ(helper->GetMenu(TVC_COPY, &handle), S_OK);
    // The menu travels as a plain number, and the caller owns it and has to destroy it. That holds
    // for the unknown command 99 as well, which gives an empty menu and not a null one.
    HMENU menu = reinterpret_cast<HMENU>(handle);
    EXPECT_EQ(GetMenuItemCount(menu), 1);
    EXPECT_EQ(GetMenuItemID(menu, 0), 15u);
    DestroyMenu(menu);
    helper->GetMenu(99, &handle);
    menu = reinterpret_cast<HMENU>(handle);
    EXPECT_EQ(GetMenuItemCount(menu), 0);
    DestroyMenu(menu);

    CComBSTR text;
    EXPECT_EQ(helper->GetMenuString(TVC_GOTOPAGE, &text), S_OK);
    EXPECT_EQ(text, u"&Go to Page...");
    EXPECT_EQ(helper->GetMessageString(TVC_GOTOPAGE, &text), S_OK);
    EXPECT_EQ(text, u"Shows the page that you choose");
    EXPECT_EQ(helper->GetMessageString(99, &text), S_OK);
    EXPECT_EQ(text.m_str, nullptr);
    EXPECT_EQ(helper->GetMenuString(TVC_COPY, nullptr), E_POINTER);

    LONG help = 0;
    helper->GetHelp(TVC_PASTE, VARIANT_FALSE, &help);
    EXPECT_EQ(help, 492);
    // The variable still holds 492, so -1 shows that the call has written its answer.
    helper->GetHelp(TVC_PASTE, VARIANT_TRUE, &help);
    EXPECT_EQ(help, -1);
    helper->GetHelp(99, VARIANT_FALSE, &help);
    EXPECT_EQ(help, -1);
    EXPECT_EQ(helper->SetUILang(1), E_NOTIMPL);
    // Rich error information is promised for the control's main interface and denied for this one.
    EXPECT_EQ(CComQIPtr<ISupportErrorInfo>(host.control)->InterfaceSupportsErrorInfo(IID_ICmnVisual),
              S_FALSE);
    EXPECT_EQ(CComQIPtr<ISupportErrorInfo>(host.control)->InterfaceSupportsErrorInfo(IID_ITvc), S_OK);
}

// ---- the host hears ---------------------------------------------------------------------------------------

TEST_F(TvcTest, TheHostMayForbidDialogs) {
    const HostedTvc host;
    Pages pages("abc");
    host.control->Attach(pages.host);
    const auto callback = platform::make<HelperCallback>();
    DWORD cookie;
    ASSERT_EQ(AtlAdvise(host.control, callback, IID_ICmnVisualUIHelperCallback, &cookie), S_OK);

    pages.select("b");
    for (const VARIANT_BOOL cancel : {VARIANT_TRUE, VARIANT_BOOL(1), VARIANT_FALSE}) { // only true forbids
        callback->cancel = cancel;
        // A message box is awaited just when it may come. Escape declines it, so the pages stay as
        // they are in all three rounds.
        if (cancel != VARIANT_TRUE)
            robot.next(Robot::MessageBox, [&] { robot.key(VK_ESCAPE); });
        host.control->ExecuteCommand(TVC_CLEAR);
        // A forbidden dialog is never entered, so there is no leave for it either. Taking the text
        // out clears it for the next round.
        EXPECT_EQ(std::exchange(callback->heard, ""), cancel == VARIANT_TRUE ? "enter;" : "enter;leave;");
    }
    EXPECT_EQ(pages.names(), "abc");

    robot.next(Robot::Menu, [&](Seen menu) {
        robot.move(menu.row(u"Select All"));
        // Has to be looked at while the menu is open, since the text comes when the mouse reaches
        // the row.
        EXPECT_EQ(callback->status, u"Selects all pages");
        robot.key(VK_ESCAPE);
    });
    robot.rightClick(host.tile(0));
}

namespace {

// A host that is asked about drags through both event interfaces.
class TvcDragTest : public TvcTest {
protected:
    // The members exist before this body runs, so document and listeners are ready to be joined.
    // The checks are EXPECT because ASSERT returns from the function, which a constructor does not
    // allow.
    TvcDragTest() {
        host.control->Attach(pages.host);
        DWORD cookie;
        EXPECT_EQ(AtlAdvise(host.control, script->identity(), DIID__ITvcEvents, &cookie), S_OK);
        EXPECT_EQ(AtlAdvise(host.control, direct, IID_ITvcEvents, &cookie), S_OK);
    }

    const HostedTvc host;
    Pages pages{"abc"};
    // Both listeners write into this one list, which is how the order between the two interfaces
    // can be seen. It must be declared before them, as they are built with it.
    Heard heard;
    const CComPtr<ScriptListener> script = platform::make<ScriptListener>(heard);
    const CComPtr<DirectListener> direct = platform::make<DirectListener>(heard);
};

} // namespace

TEST_F(TvcDragTest, TellsOfDragsInOrder) {
    pages.select("a");
    // The drag runs a loop of its own inside the second move below, so the rest of the path is
    // prepared first. It ends in the right part of c, and a lands behind it.
    robot.next(Robot::Drag, [&] {
        robot.move(host.tile(2, 90));
        robot.release();
    });
    robot.press(host.tile(0));
    robot.move(host.tile(1));
    EXPECT_EQ(pages.names(), "bca");
    // For the two questions the direct listener is asked first and the script after it; at the end
    // the script is told first.
    EXPECT_EQ(heard.take(), (Lines{"direct drag -1", "script 2 2:-1", "direct drop -1 1 3",
                                   "script 3 9 11:-1 19:1 19:3", "script 1", "direct done"}));
    EXPECT_EQ(script->document, CComQIPtr<IDispatch>(pages.host));
}

// The script is asked last and its answer counts when it can be read as yes or no: it turns a
// direct yes into no, and a direct no into yes. An empty answer, or a text such as "ask", leaves
// the direct one standing. There a 1 is not true and forbids the drag.
TEST_F(TvcDragTest, AnyNoForbidsADrag) {
    const struct {
        VARIANT_BOOL direct;
        CComVariant script;
        bool allowed;
    } rows[] = {
        {VARIANT_TRUE, {}, true},    {VARIANT_TRUE, no, false},    {VARIANT_TRUE, 0, false},
        {VARIANT_TRUE, u"0", false}, {VARIANT_TRUE, u"ask", true}, // says nothing
        {VARIANT_FALSE, {}, false},  {VARIANT_BOOL(1), {}, false}, {VARIANT_FALSE, yes, true},
        {VARIANT_FALSE, 1, true},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(&row - rows);
        direct->answer = row.direct;
        script->answer = row.script;
        bool dragged = false;
        if (row.allowed)
            robot.next(Robot::Drag, [&] {
                dragged = true;
                robot.key(VK_ESCAPE);
            });
        robot.press(host.tile(0));
        robot.move(host.tile(1));
        // Without a drag the button is still down and would spoil the next row.
        if (!dragged)
            robot.release();
        EXPECT_EQ(dragged, row.allowed);
    }
}

// The control and its window end inside a question that its own view has asked.
TEST_F(TvcTest, MayEndWhileItAsks) {
    // The first round ends the host in the question whether to drag, the second in the one whether
    // to drop, which is the second call to the script.
    for (const bool dropping : {false, true}) {
        auto host = std::make_unique<HostedTvc>();
        Pages pages("abc");
        host->control->Attach(pages.host);
        Heard heard;
        const auto script = platform::make<ScriptListener>(heard);
        DWORD cookie;
        AtlAdvise(host->control, script->identity(), DIID__ITvcEvents, &cookie);
        int questions = 0;
        // The host is destroyed while its view is still waiting for this call to return, so after
        // the answer the control must not touch its own members or the window.
        script->onCalled = [&] {
            if (++questions == (dropping ? 2 : 1))
                host.reset();
        };
        // Worked out now, because the handler below should not have to ask a host that may be
        // gone.
        const Spot from = host->tile(0), to = host->tile(2, 90);
        if (dropping)
            robot.next(Robot::Drag, [&] {
                robot.move(to);
                robot.release();
            });
        robot.press(from);
        robot.move(host->tile(1));
        robot.idle();
        EXPECT_EQ(host, nullptr);
        // Neither round gets as far as moving a page, not even the one in which the button was let
        // go over the target.
        EXPECT_EQ(pages.names(), "abc");
        robot.release();
    }
}

// ---- window -----------------------------------------------------------------------------------------------

TEST_F(TvcTest, TheViewFillsTheWindowAndGetsItsKeys) {
    HostedTvc host;
    Pages pages("abcdefghij");
    host.control->Attach(pages.host);
    host.window.MoveWindow(0, 0, 250, 200);
    // Read without waiting: the view is resized together with the window.
    EXPECT_EQ(host.view().rectangle().right, 250);
    EXPECT_EQ(host.view().rectangle().bottom, 200);

    // The focus goes to the control's own window, yet End has to act in the view, and so has the
    // wheel below.
    SetFocus(host.own());
    robot.key(VK_END);
    EXPECT_EQ(pages.selected(), "j");
    const int before = host.view().scroll(SB_VERT).position;
    robot.wheel(host.own(), 1);
    EXPECT_LT(host.view().scroll(SB_VERT).position, before);
    // 4 is DLGC_WANTALLKEYS: a dialog leaves arrows, Tab and Return to the control.
    EXPECT_EQ(SendMessage(host.own(), WM_GETDLGCODE, 0, 0), 4);

    // What the view leaves alone goes on to the host, not round and round.
    host.control->Detach();
    // There is no value to compare; a message passed back and forth between the two windows would
    // never return from here.
    for (const HWND window : {HWND(host.own()), HWND(host.view())})
        for (const UINT message : {WM_MOUSEWHEEL, WM_CONTEXTMENU, WM_KEYDOWN})
            SendMessage(window, message, 0, 0);
}

TEST_F(TvcTest, ControlsOnTwoDocumentsExchangePages) {
    const HostedTvc left, right(400);
    const CComPtr<IHApplication> application = CreateHostApplication();
    // Two documents of one application, each shown by its own control.
    Pages one("ab", application), other("xy", application);
    left.control->Attach(one.host);
    right.control->Attach(other.host);
    const auto move = [&] {
        robot.next(Robot::Drag, [&] {
            // The left part of y is the target, so a comes in between x and y.
            robot.move(right.tile(1, 20));
            robot.release();
        });
        one.select("a");
        robot.press(left.tile(0));
        robot.move(left.tile(1));
    };
    // The switch is set on the control that receives the pages; the source keeps its own setting
    // in both tries.
    right.put(u"EnablePageDropFromOtherDocument", no);
    move();
    EXPECT_EQ(one.names() + " " + other.names(), "ab xy");
    right.put(u"EnablePageDropFromOtherDocument", yes);
    move();
    EXPECT_EQ(one.names() + " " + other.names(), "b xay");
}

TEST_F(TvcTest, ControlsOnOneDocumentShowTheSame) {
    auto left = std::make_unique<HostedTvc>();
    const HostedTvc right(400);
    Pages pages("abc");
    left->control->Attach(pages.host);
    right.control->Attach(pages.host);
    const auto dragToOther = [&] {
        robot.next(Robot::Drag, [&] {
            // The right part of c, so that a accepted drop turns abc into bca. For the receiving
            // control these pages come from its own document, although another window sent them.
            robot.move(right.tile(2, 90));
            robot.release();
        });
        pages.select("a");
        robot.press(left->tile(0));
        robot.move(left->tile(1));
        return pages.names();
    };
    right.put(u"EnablePageDropFromSameDocument", no);
    EXPECT_EQ(dragToOther(), "abc");
    right.put(u"EnablePageDropFromSameDocument", yes);
    EXPECT_EQ(dragToOther(), "bca");

    // One of two views of the document goes away; the other must still hear of the new page and
    // show it as the fourth tile.
    left.reset();
    pages.add('d', -1);
    robot.idle();
    robot.click(right.tile(3));
    EXPECT_EQ(pages.selected(), "d");
}

TEST_F(TvcTest, IsFoundByDesigners) {
    const CString classKey = u"CLSID\\" + GuidText(CLSID_Tvc);
    // Read from the registry while the fixture keeps the library registered. The name without a
    // number leads through CurVer to the numbered one, and both carry a title of their own.
    const struct {
        CString key;
        CString value;
    } rows[] = {
        {u"Lumeric.Tvc.16", u"Quorval Glimmerkit Thumbnail View Control 16.0"},
        {u"Lumeric.Tvc", u"Quorval Glimmerkit Thumbnail View Control"},
        {u"Lumeric.Tvc\\CurVer", u"Lumeric.Tvc.16"},
        {u"Lumeric.TvcProps.16", u"TvcProps Class"},
        {classKey, u"Quorval Glimmerkit Thumbnail View Control 16.0"},
        {classKey + u"\\MiscStatus", u"0"},
        {classKey + u"\\MiscStatus\\1", u"131473"},
        {classKey + u"\\ToolboxBitmap32", GetModulePath(library.module) + u", 150"},
        {classKey + u"\\Version", u"6.0"},
    };
    for (const auto& row : rows)
        EXPECT_EQ(registryText(HKEY_CLASSES_ROOT, row.key), row.value) << platform::toUtf8(row.key.view());
    const HINSTANCE own = LoadLibrary(u"Lumeric.res.dll");
    const HBITMAP picture = LoadBitmap(own, MAKEINTRESOURCE(IDB_TVC));
    EXPECT_NE(picture, nullptr);
    DeleteObject(picture);
    FreeLibrary(own);
}

TEST_F(TvcTest, WithoutAWindowItDrawsItsName) {
    const auto picture = drawnWithoutWindow(robot, CLSID_Tvc, COLOR_WINDOW);
    // The bounds start crossed over, so the first pixel that is not white sets both. If nothing is
    // drawn, right minus left is -200 and the width check fails.
    int left = 200, right = 0;
    for (int x = 0; x < 200; ++x)
        for (int y = 0; y < 40; ++y)
            if (picture->pixel(x, y) != RGB(255, 255, 255))
                left = std::min(left, x), right = std::max(right, x);
    EXPECT_GT(right - left, 60);
    // The sum of both edges is twice the middle, so 200 means centred in a width of 200: edges at
    // 60 and 139 give 199 and pass.
    EXPECT_NEAR(left + right, 200, 3);
}
