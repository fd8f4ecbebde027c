// What the text editor and the other controls do together in the sample's window.
#include "sample/MainWindow.h"

#include "desktop/Display.h"
#include "editor/control/TecTypes.h"
#include "platform/core/Modules.h"
#include "platform/widgets/StatusBar.h"
#include "sample/ControlMenus.h"
#include "tests/toolkit/host/WorkflowRig.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/ZoneModel.h"

using platform::Robot;
using platform::Seen;

namespace {

struct EditorInSample : testing::Test {
    void SetUp() override {
        const HMODULE library = LoadLibraryW(u"Lumeric.dll");
        // Registers the library's classes before the window is created.
        reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"))();
        rig.addPage(u"Left and secret right");
        rig.model->goTo(0, true);
        rig.handler->SelectStep(STEP_RECOGNIZE, nullptr, nullptr);
        // The page must be recognised before the window opens, so that the editor has text to
        // show.
        ASSERT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
        window.Create(nullptr);
        desktop::FillScreen(window);
        window.ShowWindow(SW_SHOW);
        robot.idle();
        window.PaneAt(Place::Text).window.QueryControl(&editor);
    }
    void TearDown() override {
        // The pointer is released while the control's window still exists; otherwise the member
        // would let go of it only after the window was destroyed.
        editor.Release();
        window.DestroyWindow();
    }
    void select(LONG start, LONG length = 0) {
        editor->put_SelStart(start);
        editor->put_SelLength(length);
        robot.idle();
    }
    // What has changed in the image viewer since the first call.
    RECT highlightOf(LONG position, LONG length) {
        const Seen viewer = window.PaneAt(Place::Image).window.m_hWnd;
        // Taken once, before the caret is moved for the first time. Later calls compare with this
        // same picture, so their results can be compared with each other.
        if (!plain)
            plain = viewer.picture();
        select(position, length);
        const auto now = viewer.picture();
        // UnionRect ignores an empty rectangle, so the first differing dot replaces this one.
        // Without any difference it stays all zero.
        RECT changed{};
        for (int y = 0; y < now->height; ++y)
            for (int x = 0; x < now->width; ++x)
                if (const RECT dot{x, y, x + 1, y + 1}; now->pixel(x, y) != plain->pixel(x, y))
                    UnionRect(&changed, &changed, &dot);
        return changed;
    }
    // Its left and right edge.
    std::pair<LONG, LONG> highlightAt(LONG position) {
        const RECT changed = highlightOf(position, 0);
        return {changed.left, changed.right};
    }
    // Reads the first page only. An index into the result serves the tests as a caret position.
    static std::u16string textOf(IHDocument* document) {
        std::u16string text;
        for (const LLELetter& letter : LLEGetLetters(*StoreOf(document)->data.at(0)->text))
            text += letter.unit;
        return text;
    }

    Robot robot;
    Session session;
    WorkflowRig rig{session.application, session.document};
    MainWindow window{session};
    CComPtr<ITec> editor;
    std::shared_ptr<const platform::Surface> plain;
};

TEST_F(EditorInSample, TheImageViewerHighlightsTheWordAtTheCaret) {
    // In "Left and secret right", position 2 lies in "Left", while 10 and 14 both lie in "secret",
    // which spans 9 to 14.
    const auto first = highlightAt(2), third = highlightAt(10);
    EXPECT_LT(first.first, first.second);
    EXPECT_GT(third.first, first.second);
    EXPECT_EQ(highlightAt(14), third) << "the same word";
}

TEST_F(EditorInSample, TheHighlightLeavesTheFormerWord) {
    const auto first = highlightAt(2);
    highlightAt(10);
    // If the mark on "secret" had stayed, the changed area would reach from the first word to the
    // third and differ from the first result.
    EXPECT_EQ(highlightAt(0), first) << "the text's start";
    select(LONG(textOf(rig.document).size()));
    editor->put_SelText(CComBSTR(u" typed"));
    // Two before the end is inside the word just typed. It has no place in the image, so nothing
    // may differ from the plain picture and both edges are 0.
    EXPECT_EQ(highlightAt(LONG(textOf(rig.document).size()) - 2), (std::pair<LONG, LONG>())) << "typed text";
}

TEST_F(EditorInSample, TheHighlightGoesRoundAllLinesOfASelection) {
    rig.addPage(u"Roses are red\nviolets are blue\nsugar is sweet");
    rig.model->goTo(1, true);
    rig.handler->SelectStep(STEP_RECOGNIZE, nullptr, nullptr);
    ASSERT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
    robot.idle();
    // Finds a word on the second page, which textOf() does not read.
    const auto at = [&](const char16_t* word) {
        std::u16string text;
        for (const LLELetter& letter : LLEGetLetters(*rig.model->data.at(1)->text))
            text += letter.unit;
        return LONG(text.find(word));
    };
    const RECT top = highlightOf(at(u"red"), 0), bottom = highlightOf(at(u"sugar"), 0);
    // Makes sure that the words really stand on separate lines, without which the comparisons
    // below would prove nothing.
    ASSERT_GT(bottom.top, top.bottom);
    // The 5 is the length of "sweet", so the selection ends after its last letter. If a line break
    // counts as one letter, "red" is at 10 and "sweet" at 40, which gives a length of 35.
    const RECT all = highlightOf(at(u"red"), at(u"sweet") + 5 - at(u"red"));
    EXPECT_EQ(all.top, top.top);
    EXPECT_EQ(all.bottom, bottom.bottom);
    const RECT middle = highlightOf(at(u"violets"), 0);
    // The middle line is selected from its start, so the area must reach as far left as "violets",
    // although "red" begins further right.
    EXPECT_EQ(all.left, middle.left);
    // This selection includes the end of the first line but no letter of the second, so its bottom
    // must be that of the first line alone.
    EXPECT_EQ(highlightOf(at(u"Roses"), at(u"violets") - at(u"Roses")).bottom, top.bottom)
        << "the line's end, not the next word";
}

TEST_F(EditorInSample, TheImageViewerFollowsDuringZoneValidation) {
    // The new zone changes what is recognised, so the steps run again before positions are taken.
    HM::ZoneModel(rig.model, rig.model->data.at(0)).create({0, 0, 1250, 2000}, HM::ZT_TEXT, false);
    ASSERT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
    robot.idle();
    // The 1 puts the caret behind the first letter, inside the word and not at its edge.
    const auto lastWord = highlightAt(LONG(textOf(rig.document).find(u"right")) + 1);
    editor->put_ZoneValidationMode(VARIANT_TRUE);
    EXPECT_LT(highlightAt(1).second, lastWord.first);
    editor->put_ActiveZone(1);
    CComBSTR zone;
    editor->get_ZoneText(&zone);
    // In this mode positions count from the start of the active zone's text, so the word is looked
    // up there. The same spot in the image must light up as before.
    EXPECT_EQ(highlightAt(LONG(std::u16string_view(zone.m_str).find(u"right")) + 1), lastWord);
}

TEST_F(EditorInSample, TheStatusLineSaysThatTypingReplacesLetters) {
    const auto pane = [&] {
        WCHAR text[40] = {};
        SendMessageW(Seen(window).child(u"msctls_statusbar32"), SB_GETTEXT, 1,
                     reinterpret_cast<LPARAM>(text));
        return std::u16string(text);
    };
    // Keys pass through the window's own translation first, as they would in its message loop.
    robot.translate = [this](MSG& message) { return window.PreTranslate(message); };
    window.PaneAt(Place::Text).window.SetFocus();
    // The first press turns overtyping on and the second turns it off again, which must empty the
    // pane.
    for (const char16_t* const expected : {u"Overtype", u""}) {
        robot.key(VK_INSERT);
        EXPECT_EQ(pane(), expected);
    }
}

TEST_F(EditorInSample, CtrlLAlignsTextAsItsButtonSays) {
    robot.translate = [this](MSG& message) { return window.PreTranslate(message); };
    window.PaneAt(Place::Text).window.SetFocus();
    const auto isAtLeft = [&] {
        return ControlMenus(window).Line({Place::Text, TEC_CMD_PARAALIGN_LEFT}).checked;
    };
    // Ctrl+E comes first to move the text away from the left. Otherwise Ctrl+L could pass without
    // doing anything, if the text was aligned left from the start.
    for (const auto& [key, left] : {std::pair('E', false), std::pair('L', true)}) {
        robot.key(UINT(key), {VK_CONTROL});
        EXPECT_EQ(isAtLeft(), left) << key;
    }
}

TEST_F(EditorInSample, RedactingWithACopyRedactsTheOriginalAndStaysOnIt) {
    // Position 9 with length 6 is exactly "secret", which later shows as six blocks.
    select(9, 6);
    editor->ExecuteCommand(TEC_CMD_MARKTEXT_MARKREDACT);
    // Both answers are queued in the order in which the windows appear, before the command that
    // opens them, as it waits for each to close.
    robot.next(Robot::Dialog, [&] { robot.key(VK_RETURN); });
    robot.next(Robot::MessageBox, [&] { robot.key(VK_RETURN); });
    editor->ExecuteCommand(TEC_CMD_MARKTEXT_REDACTDOCUMENT);
    robot.idle();
    EXPECT_EQ(session.document, rig.document);
    EXPECT_TRUE(textOf(rig.document).starts_with(u"Left and ██████ right"));
    // Stops here if no copy was made, since the next line reads the last document as that copy.
    ASSERT_EQ(session.Documents().size(), 2u);
    EXPECT_TRUE(textOf(session.Documents().back()).starts_with(u"Left and secret right"));
}

} // namespace
