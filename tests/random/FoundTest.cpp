// What random use has found, each by its shortest road.
#include "controls/auxiliary/AuxiliaryTypes.h"
#include "controls/imageviewer/IvcTypes.h"
#include "controls/thumbnails/TvcTypes.h"
#include "controls/workflow/bar/WbcTypes.h"
#include "editor/control/TecTypes.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "platform/widgets/ListView.h"
#include "tests/SmallDocument.h"
#include "tests/controls/HostedControl.h"
#include "tests/random/Listener.h"
#include "tests/random/StalePixels.h"

#include <climits>

namespace {

using platform::Robot;
using platform::Seen;

// Each test shows one or more controls on the same small document, disturbs them and looks at what
// is left. The controls are locals of the test, so they are gone before the fixture's own members
// are destroyed.
struct Found : testing::Test {
    Found() { smallDocument::fill(document); }

    // Attached, and painted.
    template <class Interface = IDispatch>
    auto show(LPCWSTR name, RECT place = {0, 0, 800, 500}) {
        // The caller has to keep the result, as the hosted control lives only as long as this
        // pointer.
        auto hosted = std::make_unique<HostedControl<Interface>>(name, place);
        EXPECT_EQ(CComQIPtr<ICmnVisual>(hosted->control)->Int_Attach(document.host), S_OK);
        robot.idle();
        return hosted;
    }

    // Once, in the control's next event of that name.
    void inEvent(IDispatch* control, const std::string& name, std::function<void()> action) {
        // The name and the action are copied, because the listener outlives this call. What the
        // action itself captures by reference has to last as long as the control may raise events.
        listenTo(control, [=, this](const std::string& event) {
            // The flag is set before the action runs, so an event that the action raises itself
            // doesn't start it again. All calls in a test share the flag, so only one action in a
            // test ever runs.
            if (event == name && !std::exchange(interfered, true))
                action();
            return Reply::Silence;
        });
    }

    void switchToGerman() {
        constexpr LONG german = 1;
        CComPtr<HM::IPropertyStore> properties;
        document.model().root->GetPropertyStore(&properties);
        // Any answer but S_OK leads to adding the property, so this works whether or not the
        // document already has it. The change is announced only after the new value is in place.
        if (properties->SetLong(HM::PROP_UILANGUAGE, german) != S_OK)
            properties->AddLong(HM::PROP_UILANGUAGE, german);
        document.model().settingsChanged(HM::CD_UILANGUAGE);
        robot.idle();
    }

    // Members are built in this order and destroyed in reverse, so the library is there before the
    // document is made and outlasts it.
    Robot robot;
    RegisteredLibrary library;
    RecognisedDocument document;
    // Also tells a test whether the awaited event came at all.
    bool interfered = false;
};

TEST_F(Found, TheEditorIsDestroyedWhileItIsBeingDeactivated) {
    const auto editor = show<ITec>(u"Lumeric.Tec");
    inEvent(editor->control, "SelChange", [&] { editor->window.DestroyWindow(); });
    // The event comes from inside this call, which then has to finish without its window.
    // Returning at all is the main thing tested.
    editor->activate(false);
    EXPECT_TRUE(interfered);
}

TEST_F(Found, PagesThatAreOpenedWhileTheDocumentClosesLeaveThePageListToo) {
    const auto list = show(u"Lumeric.Dmc"), editor = show(u"Lumeric.Tec");
    HM::DocumentModel& model = document.model();
    // Made beforehand, so that the event only has to open it.
    const store::PageRef page = model.newPage(document[0].picture);
    inEvent(editor->control, "SelChange", [&] { model.open(u"", {page}, 0); });
    // Closing raises SelChange in the editor, and the page is opened in the middle of it. The list
    // must still end up without rows.
    model.close();
    robot.idle();
    EXPECT_TRUE(interfered);
    EXPECT_TRUE(list->own().child(WC_LISTVIEWW).rows().empty());
}

TEST_F(Found, AThumbnailThatIsNotSelectedLosesItsFocusFrameWithTheFocus) {
    const auto thumbnails = show(u"Lumeric.Tvc");
    document.model().selectAll(false);
    // First the thumbnails get the focus, then no window has it. Nothing is selected, so the focus
    // frame alone has to appear and go.
    for (const HWND focus : {HWND(thumbnails->own()), HWND(nullptr)}) {
        SetFocus(focus);
        robot.idle();
        EXPECT_EQ(stalePixels(thumbnails->window), 0);
    }
}

TEST_F(Found, TheFirstThumbnailShowsThatItHasTakenTheFocus) {
    // Comes before the thumbnails exist, so they meet this page when they are attached and not as
    // a later change.
    document.model().goTo(2, true);
    const auto thumbnails = show<ITvc>(u"Lumeric.Tvc");
    SetFocus(thumbnails->own());
    robot.idle();
    EXPECT_EQ(stalePixels(thumbnails->window), 0);
}

TEST_F(Found, TheTintOfSelectedThumbnailsGoesAtOnce) {
    const auto thumbnails = show<ITvc>(u"Lumeric.Tvc");
    document.model().selectAll(true);
    // Lets the selected thumbnails be painted with their tint; otherwise nothing could be left
    // over from it.
    robot.idle();
    thumbnails->control->put_EnableAlphaBlend(VARIANT_FALSE);
    robot.idle();
    EXPECT_EQ(stalePixels(thumbnails->window), 0);
}

TEST_F(Found, ThumbnailsMoveIntoOneColumnAtOnce) {
    const auto thumbnails = show<ITvc>(u"Lumeric.Tvc", {0, 0, 500, 900});
    thumbnails->control->put_EnableMulticolumn(VARIANT_FALSE);
    robot.idle();
    EXPECT_EQ(stalePixels(thumbnails->window), 0);
}

TEST_F(Found, TheArrowsOfTheReadingOrderFollowABoxThatGrows) {
    const auto editor = show<ITec>(u"Lumeric.Tec");
    editor->control->put_Format(TEC_FMT_FACSIVIEW);
    editor->control->put_ReadingOrderVisible(VARIANT_TRUE);
    robot.click(editor->own());
    // Follows the click, which puts the caret wherever it hits. The text goes in at the very
    // start, and its line break makes the box grow.
    editor->control->put_SelStart(0);
    robot.type(u"Two\nlines ");
    EXPECT_EQ(stalePixels(editor->window), 0);
}

TEST_F(Found, TheWorkflowControlsRepaintInANewLanguage) {
    CComPtr<IWFHandler> workflow;
    document.host->GetWorkflowHost(&workflow);
    workflow->SelectStep(STEP_RECOGNIZE, nullptr, nullptr);
    // The two lie one above the other, so neither covers the other's pixels.
    const auto bar = show(u"Lumeric.Wbc", {0, 0, 800, 90}),
               viewer = show(u"Lumeric.Wfvc", {0, 100, 800, 400});
    switchToGerman();
    EXPECT_EQ(stalePixels(viewer->window), 0);

    CComQIPtr<ICmnVisual>(bar->control)
        ->Int_Attach(document.host); // only then does the bar read the language
    robot.idle();
    EXPECT_EQ(stalePixels(bar->window), 0);
}

TEST_F(Found, TheWordThatStandsForAPictureFollowsTheLanguage) {
    const auto editor = show<ITec>(u"Lumeric.Tec");
    editor->control->put_Format(TEC_FMT_PLAINTEXT);
    // The word has to be painted in the old language first, or the switch would have nothing to
    // replace.
    robot.idle();
    switchToGerman();
    EXPECT_EQ(stalePixels(editor->window), 0);
}

// The scroll bars aren't drawn while a page opens, and the host is told of the selection meanwhile.
TEST_F(Found, NoArrowStaysInTheCornerBetweenTheEditorsScrollBars) {
    const auto editor = show<ITec>(u"Lumeric.Tec");
    editor->control->put_Format(TEC_FMT_FACSIVIEW);
    editor->control->put_RulerVisible(VARIANT_TRUE);
    constexpr int unreadPage = 3;
    // Leaving for another page first makes the return to page 0 below a real opening.
    document.goTo(unreadPage);
    robot.idle();
    // Listens only from here on, so that the idling in the event falls into the opening of page 0.
    listenTo(editor->control, [&](const std::string& event) {
        if (event == "SelChange")
            robot.idle(); // lets the vertical ruler appear
        return Reply::Silence;
    });
    document.goTo(0);
    robot.idle();
    EXPECT_EQ(stalePixels(editor->window), 0);
}

TEST_F(Found, TheImageViewerGetsItsBorderWhileItPaints) {
    const auto viewer = show<IIvc>(u"Lumeric.Ivc");
    // Has to be in place before custom drawing is switched on, since the event is raised by the
    // painting that follows.
    inEvent(viewer->control, "AfterCustomPaint", [&] { viewer->control->put_BorderVisible(VARIANT_TRUE); });
    viewer->control->put_EnableCustomDrawing(VARIANT_TRUE);
    robot.idle();
    // Without the event the border would never have been switched on, and the comparison below
    // would prove nothing.
    ASSERT_TRUE(interfered);
    EXPECT_EQ(stalePixels(viewer->window), 0);
}

TEST_F(Found, TheWorkflowBarIsOfferedAnEndlessWidth) {
    const auto bar = show<IWbc>(u"Lumeric.Wbc");
    LONG width = 0, height = 0;
    bar->control->AdviseSize(INT_MAX, 0);
    bar->control->GetIdealSize(&width, &height);
    EXPECT_LT(width, SHRT_MAX); // the sums of its layout would overflow
}

TEST_F(Found, ADragThatLosesTheMouseWhileItWaitsComesToRest) {
    const auto editor = show(u"Lumeric.Tec");
    // Set up before the press, because the editor takes the mouse during it. The action then takes
    // the mouse away while the drag is still waiting for messages.
    robot.next(Robot::Capture, [&](Seen view) {
        ReleaseCapture();
        // WM_NULL does nothing by itself, but it wakes a loop that waits for a message, which can
        // then notice that the mouse is lost.
        PostMessageW(view, WM_NULL, 0, 0);
        robot.idle();
        EXPECT_TRUE(robot.waiting().empty());
    });
    robot.press(editor->own());
    robot.release();
}

TEST_F(Found, EveryCharacterMapShowsTheRecentCharactersOfAll) {
    const auto first = show(u"Lumeric.Csc", {0, 0, 400, 150}),
               second = show(u"Lumeric.Csc", {0, 200, 400, 350});
    // A character chosen in the first map has to show up in the second, which nobody has touched.
    robot.click(first->own().item(IDC_CHARMAP_MAP));
    EXPECT_EQ(stalePixels(second->window), 0);

    // The result isn't kept, so this editor is gone again at the end of the statement.
    show(u"Lumeric.Tec", {400, 0, 1200, 500}); // loads those of the last session
    EXPECT_EQ(stalePixels(second->window), 0);
}

} // namespace
