// Several documents in the document view.
#include "controls/docmanager/documentview/DvcTypes.h"
#include "platform/user/Drawing.h"
#include "tests/controls/docmanager/HostedDmc.h"
#include "toolkit/host/Documents.h"
#include "toolkit/host/WorkflowHandler.h"
#include "toolkit/support/Calls.h"

#include <set>

namespace {

// The geometry that the robot aims by. Three headers of 20 take 60 of the 370 and leave 310 for
// the one open pane.
constexpr int width = 330, height = 370, headerHeight = 20;

// Passes each event through hear(), which writes it down and then runs the test's reaction, still
// inside the control's call. This is how tests close documents or end the control in the middle of
// an event.
class Listener final : public platform::Object<IDvcEvents> {
public:
    std::string heard;
    std::function<void()> onHeard = [] {};

    std::string take() { return std::exchange(heard, ""); }
    HRESULT ActiveDocumentChanged(LONG index, IDispatch*) override {
        return hear("active " + std::to_string(index));
    }
    HRESULT DocumentTitleChanged(LONG index, IDispatch*, BSTR title) override {
        return hear("title " + std::to_string(index) + " " + platform::toUtf8(platform::view(title)));
    }
    HRESULT CloseDocument(LONG index, IDispatch*) override { return hear("close " + std::to_string(index)); }
    HRESULT RegisterDocument(BSTR) override { return hear("register"); }
    HRESULT UnregisterDocument(BSTR) override { return hear("unregister"); }

private:
    HRESULT hear(const std::string& event) {
        // Written before the reaction runs, so that events caused by the reaction come after this
        // one in the string.
        heard += event + ";";
        const auto reaction = onHeard; // which may replace itself
        reaction();
        return S_OK;
    }
};

// Takes over the drawing of the headers from the window that hosts the control.
class Painter : public CWindowImpl<Painter> {
public:
    // Puts the part into red and the state into green, so one pixel tells both. CDIS_HOT, which is
    // 0x40, gives a green of 64.
    static COLORREF colourOf(DVCITEMSPEC part, UINT state) { return RGB(10 + part, state, 200); }

    BEGIN_MSG_MAP(Painter)
    NOTIFY_CODE_HANDLER(NM_CUSTOMDRAW, OnCustomDraw)
    END_MSG_MAP()

private:
    LRESULT OnCustomDraw(int, NMHDR* notification, BOOL&) {
        const NMCUSTOMDRAW& draw = *reinterpret_cast<NMCUSTOMDRAW*>(notification);
        platform::fill(draw.hdc, draw.rc, colourOf(DVCITEMSPEC(draw.dwItemSpec), draw.uItemState));
        // Tells the control that the drawing is done; otherwise it would paint its own header over
        // the colour.
        return CDRF_SKIPDEFAULT;
    }
};

// Members are destroyed in reverse order: the control goes first, while its listener, the
// documents and the registered library still exist.
struct DocumentView : testing::Test {
    Robot robot;
    RegisteredLibrary library;
    const CComPtr<IHApplication> application = CreateHostApplication();
    CComPtr<IDocuments> documents;
    Pages first{"ABC", application}, second{"MNO", application}, third{"XYZ", application};
    const CComPtr<Listener> listener = new Listener;
    HostedControl<IDvc> dvc{u"Lumeric.Dvc", {0, 0, width, height}};

    void SetUp() override {
        DWORD cookie;
        AtlAdvise(dvc.control, listener, IID_IDvcEvents, &cookie);
        application->GetDocuments(&documents);
        // Made active before the control attaches, so that the control begins with document 0 and
        // announces it.
        first.host->put_Active(VARIANT_TRUE);
        ASSERT_EQ(dvc.control->Attach(documents), S_OK);
        robot.idle();
        // Also empties the record, so that each test starts without events.
        EXPECT_EQ(listener->take(), "active 0;");
    }
    void TearDown() override {
        // Comes first, so that a failure or an action left by a test can't strike while the
        // control detaches.
        toolkit::forgetCalls();
        // The reaction may refer to local variables of the test, which are gone by now, and
        // detaching may still raise events.
        listener->onHeard = [] {};
        if (dvc.control)
            dvc.control->Detach(VARIANT_FALSE);
    }

    // The one pane that can be seen.
    Seen pane() const {
        std::vector<HWND> visible;
        for (HWND child = GetWindow(dvc.own(), GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
            if (IsWindowVisible(child))
                visible.push_back(child);
        // at() throws if no pane is visible, so a test stops here instead of reading beyond the
        // end.
        EXPECT_EQ(visible.size(), 1u);
        return visible.at(0);
    }
    // The open pane begins right below its header: a top of 60 gives 60 / 20 - 1 = 2.
    int shown() const { return pane().rectangle().top / headerHeight - 1; }
    // Headers after the open one lie below its pane. With document 0 open and a pane of 310,
    // header 1 is at 20 + 310 = 330 and header 2 at 350.
    int headerTop(int index) const { return index * headerHeight + (index > shown() ? pane().size().cy : 0); }
    Spot title(int index) const { return dvc.own().at(200, headerTop(index) + 10); }
    Spot button(int index) const { return dvc.own().at(width - 10, headerTop(index) + 10); }
    // Tiles are 100 apart. The default of 50 hits the middle of one, while 20 is near its left
    // edge, where a drop goes in front of the page.
    Spot tile(int index, int across = 50) const { return pane().at(index * 100 + across, 60); }
    LONG current() const { return dvc.get(u"Current").lVal; }
    LONG count() const { return dvc.get(u"Count").lVal; }
};

TEST_F(DocumentView, ATitleActivatesAndAButtonOnlyShows) {
    EXPECT_EQ(pane().size().cy, height - 3 * headerHeight);
    robot.click(title(2));
    EXPECT_EQ(listener->take(), "active 2;");
    EXPECT_EQ(shown(), 2);
    // The button opens the pane without making its document active: current() stays 2, and neither
    // this nor the click on the tile raises an event.
    robot.click(button(1));
    EXPECT_EQ(shown(), 1);
    EXPECT_EQ(current(), 2);
    robot.click(tile(1));
    EXPECT_EQ(second.selected(), "N");
    robot.click(button(2));
    EXPECT_EQ(listener->take(), "");
    // The same button now means close, because its pane is open. Its header has moved from 350 up
    // to 40, so the place is looked up again.
    robot.click(button(2));
    EXPECT_EQ(listener->take(), "close 2;");
    // Closing is only asked for; the host decides, so the document stays.
    EXPECT_EQ(count(), 3);
}

TEST_F(DocumentView, AddingAndRemovingAreAnnouncedInOrder) {
    CComPtr<IDispatch> added;
    EXPECT_EQ(dvc.control->Add(CComBSTR(u"Letter"), &added), S_OK);
    EXPECT_EQ(listener->take(), "active 3;register;title 3 Letter;");
    CComBSTR name;
    dvc.control->get_Title(CComVariant(LONG(3)), &name);
    EXPECT_EQ(platform::view(name), u"Letter");

    // With VARIANT_TRUE the document is also closed in the host, as the count of 3 below shows.
    EXPECT_EQ(dvc.control->Remove(CComVariant(added.p), VARIANT_TRUE), S_OK);
    EXPECT_EQ(listener->take(), "active 2;unregister;");
    EXPECT_EQ(shown(), 2);
    LONG open = 0;
    documents->get_Count(&open);
    EXPECT_EQ(open, 3);
    // Three documents are left, with the indexes 0 to 2, so 3 is one too many.
    EXPECT_EQ(dvc.control->Remove(CComVariant(LONG(3)), VARIANT_TRUE), E_INVALIDARG);
}

TEST_F(DocumentView, TheOnlyDocumentHasNoHeader) {
    for (const Pages* next : {&second, &third}) {
        // The documents behind move up, so index 0 is a different document in each turn and once
        // more after the loop.
        dvc.control->Remove(CComVariant(LONG(0)), VARIANT_FALSE);
        robot.click(tile(1));
        // The second page's letter, such as N of MNO, proves that the click reached the pane of
        // the next document.
        EXPECT_EQ(next->selected(), next->names().substr(1, 1));
    }
    EXPECT_EQ(pane().size().cy, height);
    EXPECT_EQ(listener->take(), "active 0;active 0;");
    dvc.control->Remove(CComVariant(LONG(0)), VARIANT_FALSE);
    // -1 says that no document is active any more.
    EXPECT_EQ(listener->take(), "active -1;");
}

TEST_F(DocumentView, ADocumentThatTheHostClosesLeaves) {
    second.model().data.modified = false;
    EXPECT_EQ(second.host->Close(), S_OK);
    EXPECT_EQ(count(), 2);
    EXPECT_EQ(shown(), current());
}

TEST_F(DocumentView, ADocumentThatCannotBeClosedStaysWithinReach) {
    toolkit::failCall("IHDocument::Close", E_FAIL, 1);
    dvc.control->Remove(CComVariant(LONG(0)), VARIANT_TRUE);
    EXPECT_EQ(count(), 3);
    robot.click(tile(1));
    // The document stayed in the collection and its pane is still the open one, so it can be used
    // as before.
    EXPECT_EQ(first.selected(), "B");
}

TEST_F(DocumentView, ScriptsHearTheFirstThreeEvents) {
    Heard heard;
    const CComPtr<ScriptListener> script = new ScriptListener(heard, DIID__IDvcEvents);
    // Writes into the listener's record, so that one string shows the order between script and
    // listener.
    script->onCalled = [&] { listener->heard += "script;"; };
    DWORD cookie;
    ASSERT_EQ(AtlAdvise(dvc.control, script, DIID__IDvcEvents, &cookie), S_OK);
    robot.click(title(1));
    dvc.control->put_Title(CComVariant(LONG(1)), CComBSTR(u"Bill"));
    robot.click(button(1));
    // The script comes before the listener for activating and closing, but after it for a new
    // title.
    EXPECT_EQ(listener->take(), "script;active 1;title 1 Bill;script;script;close 1;");
    EXPECT_EQ(script->document.p, second.host.p);
    // heard ends with this test, but the control lives on into TearDown, so the script must be
    // disconnected here.
    AtlUnadvise(dvc.control, DIID__IDvcEvents, cookie);
}

TEST_F(DocumentView, SavingNamesTheDocumentHoweverLongTheName) {
    // Longer than MAX_PATH, which is 260, so a buffer of that size would cut it off. The title is
    // the file's name without its folder and extension.
    const std::u16string name(300, u'n');
    HM::fire(second.model().root, HM::ESN_ACT_SAVEKWY, HM::EN_SAVEKWY_FILENAME,
             {{HM::EP_SAVEKWY_FILENAME, u"/tmp/" + name + u".kwy"}});
    robot.idle();
    EXPECT_EQ(second.model().data.title, name);
}

TEST_F(DocumentView, OpeningAFileChangesTheRegistration) {
    second.model().data.title = u"Bill";
    second.model().open(u"", {}, -1);
    // The new title is announced between the two, so the document leaves under its old
    // registration and returns under the new one.
    EXPECT_EQ(listener->take(), "unregister;title 1 Bill;register;");
}

TEST_F(DocumentView, AnEmptyDocumentGoesWhenOpeningIsCancelled) {
    // Each turn adds a document to the three. The first goes again when its file dialog is
    // cancelled, which leaves 3; the second stays, which makes 4.
    for (const auto& [step, left] : {std::pair<LONG, LONG>(STEP_OPEN, 3), {STEP_LOAD, 4}}) {
        CComPtr<IDispatch> added;
        CComPtr<IWFHandler> workflow;
        dvc.control->Add(CComBSTR(u"Letter"), &added);
        CComQIPtr<IHDocument>(added)->GetWorkflowHost(&workflow);
        workflow->SelectStep(step, nullptr, nullptr);
        // Prepared before Execute, as the dialog opens during that call.
        robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); });
        workflow->Execute(EXECUTE);
        robot.pass(100);
        EXPECT_EQ(count(), left);
    }
}

// A collection may ask for a password, and a person may do anything meanwhile.
TEST_F(DocumentView, TheHostChangesTheControlWhileItIsAsked) {
    // Each action is tried inside each of four calls that attaching makes, which gives 16
    // combinations. Closing the document must stay last, because the third one doesn't come back
    // for later turns.
    const struct {
        const char* name;
        std::function<void()> act;
        LONG documentsLeft;
    } cases[] = {
        {"detached", [&] { dvc.control->Detach(VARIANT_FALSE); }, 0},
        {"attached again", [&] { dvc.control->Attach(documents); }, 3},
        {"made anew",
         [&] {
             dvc.activate(false);
             dvc.activate(true);
         },
         3},
        {"one document closed", [&] { third.host->Close(); }, 2},
    };
    for (const auto& c : cases)
        for (const char* call : {"IDocuments::get_Item", "IHDocument::get_Active", "IHDocument::GetHMPtr",
                                 "IHDocument::GetThumbnailSettings"}) {
            toolkit::duringCall(call, c.act);
            dvc.control->Attach(documents);
            // Before idle(), so that calls made from the message queue don't set off the action
            // again.
            toolkit::forgetCalls();
            robot.idle();
            EXPECT_EQ(count(), c.documentsLeft) << c.name << " in " << call;
            // Where three documents are left, a click on a title and one on a tile prove that the
            // panes still belong to them.
            if (c.documentsLeft == 3) {
                robot.click(title(2));
                robot.click(tile(1));
                EXPECT_EQ(third.selected(), "Y") << c.name << " in " << call;
            }
        }
    toolkit::duringCall("IHDocument::GetHMPtr", [&] {
        dvc.window.DestroyWindow();
        dvc.control.Release();
    });
    // The action releases dvc.control, so this temporary pointer keeps the object alive until
    // Attach has returned.
    CComPtr<IDvc>(dvc.control)->Attach(documents);
}

TEST_F(DocumentView, CommandsAndCallbacksAreThoseOfTheShownThumbnails) {
    const CComPtr<HelperCallback> callback = new HelperCallback;
    DWORD cookie;
    AtlAdvise(dvc.control, callback, IID_ICmnVisualUIHelperCallback, &cookie);
    const CComQIPtr<ICmnVisualUIHelper> helper(dvc.control);
    // Opens the second document while the first stays active, which tells apart whether commands
    // go to the shown or to the active one.
    robot.click(button(1));
    helper->ExecuteCommand(TVC_SELECTALL);
    robot.idle();
    EXPECT_EQ(second.selected(), "MNO");
    EXPECT_EQ(first.selected(), "A");

    callback->cancel = VARIANT_TRUE;
    callback->heard.clear();
    helper->ExecuteCommand(TVC_GOTOPAGE);
    robot.idle();
    EXPECT_EQ(callback->heard, "enter;");
    dvc.control->Detach(VARIANT_FALSE);
    // Without a document there are no thumbnails that could take the command.
    EXPECT_EQ(helper->ExecuteCommand(TVC_SELECTALL), E_NOTIMPL);
}

TEST_F(DocumentView, ButtonsHaveTips) {
    // Document 0 is open, so its button closes it, while the button of document 1 would open that
    // one. A title has no tip.
    const std::pair<Spot, const char16_t*> places[] = {{button(0), u"Close this document"},
                                                       {title(1), u""},
                                                       {button(1), u"Show the pages of this document"}};
    for (const auto& [place, tip] : places) {
        robot.move(place);
        robot.move(POINT{place.onScreen().x + 1, place.onScreen().y});
        robot.pass(1000);
        EXPECT_EQ(robot.tip(), tip);
    }
    EXPECT_FALSE(GetWindowLong(robot.windows().at(0), GWL_STYLE) & WS_CAPTION);
}

TEST_F(DocumentView, APressIsForgottenWhenADocumentGoes) {
    const Spot place = title(1);
    robot.press(place);
    dvc.control->Remove(CComVariant(LONG(1)), VARIANT_FALSE);
    // The header now at this index is that of the former third document, and it has moved from 330
    // to 350 because the pane grew by 20. The release must not count as a click on it.
    robot.release(title(1));
    EXPECT_EQ(current(), 0);
}

TEST_F(DocumentView, PanesComeBackWithANewWindow) {
    dvc.control->Select(CComVariant(LONG(1)));
    dvc.activate(false);
    dvc.activate(true);
    robot.idle();
    EXPECT_EQ(shown(), 1);
    robot.click(tile(2));
    EXPECT_EQ(second.selected(), "O");
}

TEST_F(DocumentView, TheHostDrawsTheHeaders) {
    Painter painter;
    painter.SubclassWindow(dvc.window);
    // Draws the headers anew before reading, so that the pixel shows the present state. Ten below
    // the top is the middle of a header.
    const auto colour = [&](int index, int x) {
        InvalidateRect(dvc.own(), nullptr, FALSE);
        robot.idle();
        return dvc.own().pixel(x, headerTop(index) + 10);
    };
    robot.move(title(2));
    // Document 0 is active, so its title is drawn as selected; the mouse rests on title 2 and
    // makes that one hot.
    EXPECT_EQ(colour(0, 200), Painter::colourOf(DVC_IS_SELECT, CDIS_SELECTED));
    EXPECT_EQ(colour(0, width - 10), Painter::colourOf(DVC_IS_CLOSE, CDIS_DEFAULT));
    EXPECT_EQ(colour(1, width - 10), Painter::colourOf(DVC_IS_DROP, CDIS_DEFAULT));
    EXPECT_EQ(colour(2, 200), Painter::colourOf(DVC_IS_SELECT, CDIS_HOT));

    CComQIPtr<IDocumentsEvents>(dvc.control)->FlashDocument(second.host);
    std::set<COLORREF> phases;
    // Eight looks over two seconds. The set must hold exactly the two colours of the flashing, so
    // both a missing phase and a third state fail.
    for (int i = 0; i < 8; ++i) {
        robot.pass(250);
        phases.insert(colour(1, 200));
    }
    EXPECT_EQ(phases, (std::set{Painter::colourOf(DVC_IS_SELECT, CDIS_DEFAULT),
                                Painter::colourOf(DVC_IS_SELECT, CDIS_FOCUS)}));
    // The painter ends with this test but the window doesn't, so its procedure must be taken out
    // first.
    painter.UnsubclassWindow();
}

TEST_F(DocumentView, PagesDraggedOverAHeaderOpenItsPane) {
    // The second place is looked up after the mouse has been on the header, so it lies in the pane
    // that the header has opened.
    dragPages(robot, tile(1), {[&] { return title(2); }, [&] { return tile(1, 20); }});
    EXPECT_EQ(first.names(), "AC");
    EXPECT_EQ(third.names(), "XBYZ");
    EXPECT_EQ(shown(), 2);
    // Opening a pane during a drag shows the document but doesn't activate it.
    EXPECT_EQ(current(), 0);
}

TEST_F(DocumentView, AHeaderStaysHotNoLongerThanTheDragIsOnIt) {
    Painter painter;
    painter.SubclassWindow(dvc.window);
    const auto face = [&] { return dvc.own().pixel(200, headerTop(0) + 10); };
    // Activates the third document, so header 0 is not drawn as selected and can be compared with
    // its default face.
    robot.click(title(2));
    dragPages(robot, tile(1),
              {[&] { return title(0); },
               [&] {
                   // The drag is still going on here, so the header is painted at once instead of
                   // waiting for the queue.
                   UpdateWindow(dvc.own());
                   EXPECT_EQ(face(), Painter::colourOf(DVC_IS_SELECT, CDIS_HOT));
                   return tile(1, 20);
               }});
    EXPECT_EQ(face(), Painter::colourOf(DVC_IS_SELECT, CDIS_DEFAULT));
    painter.UnsubclassWindow();
}

TEST_F(DocumentView, PagesTravelWholeBetweenListAndThumbnails) {
    HostedDmc dmc;
    dmc.control->Attach(second.host);
    // Gives page N a text and a zone, so that there is something to lose on the way.
    second.model().setText(second[1], std::make_shared<store::PageText>(), 0);
    second[1].zones->order.push_back(std::make_shared<store::Zone>());
    // A copy, because second[1] is another page as soon as N has been dragged away.
    const store::Page original = second[1];
    const auto isWhole = [&](const store::Page& page) {
        return page.picture == original.picture && page.text == original.text &&
               page.zones->order.size() == 1 && page.note == original.note;
    };
    robot.idle();

    // Drops in front of A, so N is first[0] and is no longer in the second document.
    dragPages(robot, dmc.row(1), {[&] { return tile(0, 20); }});
    ASSERT_EQ(first.names(), "NABC");
    EXPECT_TRUE(isWhole(first[0]));
    dragPages(robot, tile(0), {[&] { return dmc.above(0); }});
    ASSERT_EQ(dmc.names(), "NMO");
    EXPECT_TRUE(isWhole(second[0]));

    robot.click(dmc.row(0));
    robot.key('C', {VK_CONTROL});
    robot.click(tile(2));
    // Pages are pasted in front of the selected one: with C selected, N lands between B and C.
    robot.key('V', {VK_CONTROL});
    ASSERT_EQ(first.names(), "ABNC");
    EXPECT_TRUE(isWhole(first[2]));
    robot.click(tile(2));
    robot.key('X', {VK_CONTROL});
    robot.click(dmc.row(2));
    robot.key('V', {VK_CONTROL});
    ASSERT_EQ(dmc.names(), "NMNO");
    EXPECT_TRUE(isWhole(second[2]));
    // The cut page has left the thumbnails, while the copy made before it took nothing from the
    // list.
    EXPECT_EQ(first.names(), "ABC");
}

TEST_F(DocumentView, ADocumentMayCloseInsideAnEvent) {
    third.model().data.modified = false;
    listener->onHeard = [&] {
        // Removing a document raises events too; without this, each of them would remove another
        // one.
        listener->onHeard = [] {};
        dvc.control->Remove(CComVariant(LONG(2)), VARIANT_TRUE);
    };
    robot.click(title(2));
    EXPECT_EQ(count(), 2);
    // The last of three has gone, so the one before it is active and shown.
    EXPECT_EQ(current(), 1);
    EXPECT_EQ(shown(), 1);
}

// The parameter is the number of the event inside which the control ends.
struct DocumentViewEnding : DocumentView, testing::WithParamInterface<int> {};

// Ends the control inside event number GetParam(), counted from 0, while four ordinary steps run.
// Later steps are left out once the control has gone.
TEST_P(DocumentViewEnding, InsideAnyEvent) {
    for (const Pages* pages : {&first, &second, &third})
        pages->model().data.modified = false;
    int events = 0;
    listener->onHeard = [&] {
        if (events++ != GetParam())
            return;
        dvc.control.Release();
        dvc.window.DestroyWindow();
    };
    CComPtr<IDispatch> added;
    const std::function<void()> steps[] = {
        [&] { robot.click(title(1)); },
        [&] { robot.click(button(1)); },
        [&] { dvc.control->Add(CComBSTR(u"Letter"), &added); },
        [&] { dvc.control->Remove(CComVariant(added.p), VARIANT_TRUE); },
    };
    for (const auto& step : steps)
        if (dvc.control)
            step();
    robot.idle();
    // Also fails if fewer events came than the parameter needs, as the control would then still
    // exist.
    EXPECT_FALSE(dvc.control);
}
// Activating gives one event, closing one, adding three and removing two. That makes seven,
// numbered 0 to 6; a step that raises more needs a larger range.
INSTANTIATE_TEST_SUITE_P(, DocumentViewEnding, testing::Range(0, 7));

} // namespace
