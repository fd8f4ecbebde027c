// The page list's control under a host that knows only its interfaces.
#include "frame/control/EventBridge.h"
#include "frame/control/RegisteredNames.h"
#include "platform/core/Machine.h"
#include "platform/gdi/ImageList.h"
#include "tests/controls/docmanager/HostedDmc.h"
#include "toolkit/support/Calls.h"

#include <cstring>

namespace {

// Records each event as a word with a semicolon, so that one string comparison checks both what
// came and in which order. mayDrag and mayDrop are the answers to the control's two questions. As
// both begin as true, a drag goes through unless a test changes them.
class Listener final : public platform::Object<IDmcEvents> {
public:
    std::string heard;
    VARIANT_BOOL mayDrag = VARIANT_TRUE, mayDrop = VARIANT_TRUE;
    // Runs inside the drop query, before the answer is given. It begins as an empty lambda because
    // calling an empty std::function would throw.
    std::function<void()> onDrop = [] {};

    // The comma operator appends first and then yields S_OK as the returned value.
    HRESULT OnDropDone() override { return heard += "done;", S_OK; }
    HRESULT OnQueryDragEnabled(VARIANT_BOOL, VARIANT_BOOL* enable) override {
        return heard += "drag;", *enable = mayDrag, S_OK;
    }
    HRESULT OnQueryDropEnabled(IUnknown*, VARIANT_BOOL, LONG count, LONG index,
                               VARIANT_BOOL* enable) override {
        // One page dropped in front of the first row is heard as "1 to 0;".
        heard += std::to_string(count) + " to " + std::to_string(index) + ";";
        onDrop();
        return *enable = mayDrop, S_OK;
    }
};

struct DmcHost : PageListTest {
    // This reference outlives the control's connection, so heard can still be read after a test
    // has ended the control.
    const CComPtr<Listener> listener = new Listener;

    void SetUp() override {
        // The base attaches the document before the listener is advised, so nothing from the
        // attaching can be in heard when a test begins.
        PageListTest::SetUp();
        DWORD cookie;
        ASSERT_EQ(AtlAdvise(dmc.control, listener, IID_IDmcEvents, &cookie), S_OK);
    }
    void dragSecondPageToTheFront() {
        // The target is worked out once, when the lambda is made, and not during the drag as with
        // the other ways given to dragPages. The list may change or go meanwhile without moving
        // the target.
        dragPages(robot, dmc.row(1), {[to = dmc.above(0)] { return to; }});
    }
};

// The stored form, in words of 32 bits.
enum Word { Shown = 3, Widths = 23, Orders = 43, Colours = 63, Switches = 65, WordCount = 70 };

TEST_F(DmcHost, PropertiesAreStoredByteForByte) {
    dmc.put(u"ShowRejectChar", no);
    dmc.put(u"WidthNote", CComVariant(LONG(222)));
    dmc.put(u"BackColor", CComVariant(LONG(RGB(1, 2, 3))));
    dmc.put(u"EnablePageDropSameDoc", no);
    const std::vector<uint8_t> bytes = saved(dmc.control);
    // The blocks begin at 3, 23, 43, 63 and 65. That makes three times 20 words, then 2 and 5, and
    // with the 3 in front 70 words or 280 bytes.
    ASSERT_EQ(bytes.size(), WordCount * sizeof(LONG));
    std::vector<LONG> words(WordCount);
    // The size was asserted above, since a longer stream would be copied beyond the end of words.
    std::memcpy(words.data(), bytes.data(), bytes.size());
    const auto part = [&](int first, int count) {
        return std::vector<LONG>(&words[size_t(first)], &words[size_t(first)] + count);
    };
    // The middle flag is ShowRejectChar, which was switched off above; its neighbours keep their
    // default.
    EXPECT_EQ(part(Shown, 3), (std::vector<LONG>{1, 0, 1}));
    EXPECT_EQ(words[Widths], 60);
    EXPECT_EQ(words[Widths + 13], 222);
    EXPECT_EQ(part(Orders, 5), (std::vector<LONG>{2, 5, 4, 3, 6}));
    EXPECT_EQ(COLORREF(words[Colours]), RGB(1, 2, 3));
    // One of the two zeros is EnablePageDropSameDoc from above. The other is a default, as this
    // test switches off no other property of this block.
    EXPECT_EQ(part(Switches, 5), (std::vector<LONG>{1, 0, 1, 1, 0}));

    HostedDmc other;
    EXPECT_EQ(CComQIPtr<IPersistStreamInit>(other.control)->Load(platform::makeStream(bytes)), S_OK);
    // Loading and saving again must give the same 280 bytes, so a word that Load and Save treat
    // differently shows up here.
    EXPECT_EQ(saved(other.control), bytes);
    robot.idle();
    EXPECT_EQ(other.list().pixel(400, 150), RGB(1, 2, 3));
}

TEST_F(DmcHost, ImpossibleOrdersInAStreamGiveTheUsualOrder) {
    // The usual order begins 2, 5, 4, 3. So 0 and 1 lie below the first place, 3 is already taken
    // by the fourth column, and 22 is one beyond the last, as 20 places from 2 on end at 21.
    for (const LONG order : {0, 1, 3, 22, -5, 1 << 30}) {
        std::vector<uint8_t> bytes = saved(dmc.control);
        std::memcpy(&bytes[Orders * sizeof(LONG)], &order, sizeof order);
        // An impossible order is no reason to refuse the stream, unlike the changed first byte in
        // ANewerStreamIsRefusedAndAShortOneKeepsTheRest.
        EXPECT_EQ(CComQIPtr<IPersistStreamInit>(dmc.control)->Load(platform::makeStream(bytes)), S_OK);
        // cell() finds a column by its usual place, so the right text here proves that the order
        // was put back.
        EXPECT_EQ(dmc.cell(0, DMLV_CSTATUS), u"Acquired");
        EXPECT_EQ(dmc.names(), "ABCDE");
    }
}

TEST_F(DmcHost, CommandsRunFromTheMessageQueue) {
    dmc.control->ExecuteCommand(DMC_EDIT_SELECT_EVEN);
    // ExecuteCommand has returned, but the command is still waiting in the queue; idle() lets it
    // run.
    EXPECT_EQ(pages.selected(), "A");
    robot.idle();
    // Even counts from one: the second and fourth pages, which are rows 1 and 3 below.
    EXPECT_EQ(pages.selected(), "BD");
    run(DMC_EDIT_BOOKMARK_PLACE);
    run(DMC_EDIT_UNSELECTALL);
    EXPECT_FALSE(dmc.enabled(DMC_CLEAR));
    EXPECT_FALSE(dmc.enabled(DMC_EDIT_COPY));
    run(DMC_EDIT_SELECT_BOOKMARK);
    EXPECT_EQ(dmc.list().selection(), (std::vector{1, 3}));
    run(DMC_SELECTALL);
    EXPECT_EQ(pages.selected(), "ABCDE");
    // An unknown command is refused at once in the return value, not later from the queue.
    EXPECT_EQ(dmc.control->ExecuteCommand(DMCCOMMAND(99)), E_INVALIDARG);
}

TEST_F(DmcHost, DragAndDropCanBeRefused) {
    listener->mayDrag = VARIANT_FALSE;
    // dragPages would prepare steps for a drag loop, which a refused drag doesn't enter.
    robot.drag({dmc.row(1), dmc.above(0)});
    EXPECT_EQ(std::exchange(listener->heard, ""), "drag;");
    listener->mayDrag = VARIANT_TRUE;
    listener->mayDrop = VARIANT_FALSE;
    dragSecondPageToTheFront();
    EXPECT_EQ(std::exchange(listener->heard, ""), "drag;1 to 0;");
    listener->mayDrop = VARIANT_TRUE;
    dmc.put(u"EnablePageDropSameDoc", no);
    dragSecondPageToTheFront();
    // With the property off, the control refuses the drop itself and doesn't ask the listener
    // where the page may go.
    EXPECT_EQ(std::exchange(listener->heard, ""), "drag;");
    EXPECT_EQ(pages.names(), "ABCDE");
    dmc.put(u"EnablePageDropSameDoc", yes);
    dragSecondPageToTheFront();
    EXPECT_EQ(listener->heard, "drag;1 to 0;done;");
    EXPECT_EQ(pages.names(), "BACDE");
}

TEST_F(DmcHost, TheMarkerOfADropGrowsAndItsLineStaysBetweenTheRows) {
    for (const int scale : {1, 2}) {
        platform::changeMachine([=](platform::Machine& facts) { facts.dpi = 96 * scale; });
        // Serves as a place on the way. dragPages calls it when the mouse is already above the
        // first row, so it can look at the marker in the middle of the drag.
        const auto look = [&] {
            const POINT point = platform::dragImage().position; // at the left, between the rows
            const auto screen = robot.picture();
            int thickness = 0;
            // Counts the pixels of one column, from 8 above to 7 below the marker's position, that
            // have the line's red of 31. That gives 2 at 96 dpi and 4 at 192.
            for (int y = point.y - 8; y < point.y + 8; ++y)
                thickness += GetRValue(screen->pixel(point.x + 15 * scale, y)) == 31;
            EXPECT_EQ(thickness, 2 * scale);
            EXPECT_EQ(screen->pixel(point.x + 15 * scale, point.y), RGB(31, 78, 156));
            // The drag ends on the page's own row, so the order is the same for the next scale.
            return dmc.row(1);
        };
        dragPages(robot, dmc.row(1), {[&] { return dmc.above(0); }, look});
    }
}

TEST_F(DmcHost, ScriptsAreAskedLastAndTheLastAnswerCounts) {
    Heard heard;
    // The first script answers with a string, which is no answer, and the second with a Boolean
    // no. The connection keeps each script alive after its turn of the loop.
    for (const CComVariant& answer : {CComVariant(u"an answer that must be freed"), no}) {
        const CComPtr<ScriptListener> script = new ScriptListener(heard, DIID__IDmcEvents);
        script->answer = answer;
        // Holds for both scripts: the listener has been asked before either of them.
        script->onCalled = [&] { EXPECT_EQ(listener->heard, "drag;"); };
        DWORD cookie;
        ASSERT_EQ(AtlAdvise(dmc.control, script, DIID__IDmcEvents, &cookie), S_OK);
    }
    robot.drag({dmc.row(1), dmc.above(0)});
    EXPECT_EQ(heard.take(), (std::vector<std::string>{"script 2 2:-1", "script 2 2:-1"}));
    // The listener said yes, but the second script's no came later and prevails.
    EXPECT_EQ(pages.names(), "ABCDE");
}

TEST_F(DmcHost, OnlyABooleanOfAScriptIsAnAnswer) {
    Heard heard;
    const CComPtr<ScriptListener> script = new ScriptListener(heard, DIID__IDmcEvents);
    DWORD cookie;
    ASSERT_EQ(AtlAdvise(dmc.control, script, DIID__IDmcEvents, &cookie), S_OK);
    listener->mayDrop = VARIANT_FALSE;
    // The number equals VARIANT_TRUE, but its type is LONG, so the listener's refusal stands. The
    // real Boolean further down overrules it.
    script->answer = CComVariant(LONG(-1));
    dragSecondPageToTheFront();
    EXPECT_EQ(pages.names(), "ABCDE");
    script->answer = yes;
    dragSecondPageToTheFront();
    EXPECT_EQ(pages.names(), "BACDE");
    EXPECT_EQ(script->document.p, pages.host.p);
}

TEST_F(DmcHost, AFailedMoveIsNotAnnounced) {
    toolkit::failCall("IPages::Move", E_FAIL, 1);
    dragSecondPageToTheFront();
    // The drop was allowed and then the move failed, so the question is heard but "done;" is not.
    EXPECT_EQ(listener->heard, "drag;1 to 0;");
    EXPECT_EQ(pages.selected(), "B");
}

TEST_F(DmcHost, TheControlMayEndWhenItAsksForADrag) {
    Heard heard;
    const CComPtr<ScriptListener> script = new ScriptListener(heard, DIID__IDmcEvents);
    // The test's reference and the window both go while the control is still waiting for the
    // script's answer. The control needs a reference of its own to get back from that call.
    script->onCalled = [&] {
        dmc.control.Release();
        dmc.window.DestroyWindow();
    };
    DWORD cookie;
    ASSERT_EQ(AtlAdvise(dmc.control, script, DIID__IDmcEvents, &cookie), S_OK);
    robot.drag({dmc.row(1), dmc.above(0)});
    EXPECT_FALSE(dmc.control);
    EXPECT_EQ(pages.names(), "ABCDE");
}

TEST_F(DmcHost, CommandsHaveTextsButUndoHasNone) {
    const CComQIPtr<ICmnVisualUIHelper> helper(dmc.control);
    CComBSTR menu, status;
    EXPECT_EQ(helper->GetMenuString(DMC_EDIT_COPY, &menu), S_OK);
    EXPECT_EQ(helper->GetMessageString(DMC_SELECTALL, &status), S_OK);
    EXPECT_EQ(platform::view(menu), u"&Copy");
    EXPECT_EQ(platform::view(status), u"Selects all pages");
    // A plain copy of the pointer, which menu still owns. GetMenuString succeeds for a command
    // without a text and leaves the pointer as it was.
    BSTR untouched = menu;
    EXPECT_EQ(helper->GetMenuString(DMC_UNDO, &untouched), S_OK);
    EXPECT_EQ(untouched, menu.m_str);
    EXPECT_EQ(helper->GetMessageString(DMC_CLEAR, nullptr), E_POINTER);
}

TEST_F(DmcHost, ASystemColourIsShownButStaysAReference) {
    // The high bit marks an OLE_COLOR as the index of a system colour. It is looked up for
    // painting, but the property returns the index itself.
    const OLE_COLOR reference = 0x80000000 | COLOR_HIGHLIGHT;
    dmc.control->put_BackColor(reference);
    robot.idle();
    EXPECT_EQ(dmc.list().pixel(400, 150), GetSysColor(COLOR_HIGHLIGHT));
    EXPECT_EQ(dmc.get(u"BackColor").ulVal, reference);
}

TEST_F(DmcHost, ANewerStreamIsRefusedAndAShortOneKeepsTheRest) {
    const CComQIPtr<IPersistStreamInit> persist(dmc.control);
    std::vector<uint8_t> bytes = saved(dmc.control);
    dmc.put(u"WidthNote", CComVariant(LONG(222)));
    // Eight bytes end long before the widths. Loading them succeeds and leaves the 222 that was
    // set after the bytes were saved.
    EXPECT_EQ(persist->Load(platform::makeStream({bytes.begin(), bytes.begin() + 8})), S_OK);
    bytes[0] = 1;
    EXPECT_EQ(persist->Load(platform::makeStream(bytes)), E_FAIL);
    EXPECT_EQ(dmc.get(u"WidthNote").lVal, 222);
}

TEST_F(DmcHost, ADocumentThatCannotBeBoundLeavesNoOldRows) {
    const Pages other("XY", application);
    toolkit::failCall("IHDocument::GetWorkflowHost", E_FAIL);
    EXPECT_EQ(dmc.control->Attach(other.host), E_FAIL);
    // The failure holds until it is lifted, so it is taken back before the control is used again.
    toolkit::failCall("IHDocument::GetWorkflowHost", S_OK);
    // Attaching failed, yet the rows of the former document are gone as well, totals included.
    EXPECT_TRUE(dmc.list().rows().empty());
}

TEST_F(DmcHost, DialogsCanBeRefused) {
    const CComPtr<HelperCallback> callback = new HelperCallback;
    DWORD cookie;
    AtlAdvise(dmc.control, callback, IID_ICmnVisualUIHelperCallback, &cookie);
    robot.next(Robot::Dialog, [&] { robot.key(VK_ESCAPE); });
    run(DMC_CUSTOMIZE);
    EXPECT_EQ(std::exchange(callback->heard, ""), "enter;leave;");
    callback->cancel = VARIANT_TRUE;
    run(DMC_GOTOPAGE);
    // A refused dialog is not opened, so no "leave;" follows and the robot needs no answer for it.
    EXPECT_EQ(callback->heard, "enter;");
}

TEST_F(DmcHost, TheDocumentMayCloseDuringADrop) {
    // The listener still answers yes after closing the document; the control must notice by itself
    // that there is nothing left to move.
    listener->onDrop = [&] { pages.model().close(); };
    dragSecondPageToTheFront();
    EXPECT_EQ(listener->heard, "drag;1 to 0;");
    EXPECT_TRUE(dmc.list().rows().empty());
}

TEST_F(DmcHost, TheControlMayEndDuringADrop) {
    listener->onDrop = [&] {
        dmc.control.Release();
        dmc.window.DestroyWindow();
    };
    dragSecondPageToTheFront();
    EXPECT_EQ(pages.names(), "ABCDE");
}

TEST_F(DmcHost, TheControlMayEndUnderItsDialog) {
    robot.next(Robot::Dialog, [&] {
        dmc.control.Release();
        dmc.window.DestroyWindow();
    });
    dmc.control->ExecuteCommand(DMC_CUSTOMIZE);
    robot.idle();
    // The dialog has to close along with its control.
    EXPECT_TRUE(robot.windows().empty());
}

TEST_F(DmcHost, AForgedEventMessageIsHarmless) {
    // The value comes from no event, so the control must not take it for a pointer.
    SendMessageW(dmc.own(), MSG_DMC_DOCUMENTCDCHANGE, 0x1234, 0);
    for (UINT row = 0; row < 13; ++row)
        SendMessageW(dmc.list(), WM_FIRSTEVENT + row, 0x1234, 0);
    EXPECT_EQ(pages.names(), "ABCDE");
}

TEST_F(DmcHost, RowsComeBackWithANewWindow) {
    dmc.activate(false);
    // The page arrives while the list has no window, so the new window must read the pages afresh.
    pages.add('F', -1);
    dmc.activate(true);
    EXPECT_EQ(dmc.names(), "ABCDEF");
    // An object that is no document is refused before the old one is given up, unlike a document
    // whose binding fails.
    EXPECT_EQ(dmc.control->Attach(application), E_INVALIDARG);
    EXPECT_EQ(dmc.names(), "ABCDEF");
    dmc.control->Detach();
    EXPECT_EQ(dmc.names(), "");
}

using DmcProps = PropertyPagesTest<HostedDmc>;

TEST_F(DmcProps, BothPagesReachTheControl) {
    inFrame([&](Seen frame) {
        robot.click(frame.item(IDC_DMCGENERAL_DRAG));
        robot.click(frame.item(IDC_DMCGENERAL_BORDER));
        robot.key(VK_TAB, {VK_CONTROL});
        robot.click(frame.item(IDC_DMCCOLUMNS_LIST).box(u"Words"));
        robot.click(frame.item(IDC_DMCCOLUMNS_UP));
        robot.click(frame.item(IDOK));
    });
    EXPECT_EQ(host.get(u"EnablePageDrag"), no);
    EXPECT_EQ(host.get(u"BorderVisible"), yes);
    EXPECT_EQ(host.get(u"ShowWords"), no);
    // Up exchanges two neighbours: Words takes place 5, and RejectChar, which stood there, gets 6.
    // An unticked column can be moved like the others.
    EXPECT_EQ(host.get(u"OrderWords").lVal, 5);
    EXPECT_EQ(host.get(u"OrderRejectChar").lVal, 6);
}

} // namespace
