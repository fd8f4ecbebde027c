/*
 * Types into the middle page of a three-page document, puts the editor through one disturbance,
 * and checks that the typed words are still in the document. The disturbances are rows of a table,
 * each a name, an action and two flags, and one parameterised test runs once per row. The flags
 * decide how much is checked after the action: the text in the document is compared for every row,
 * further typing and undo only where the row allows it.
 */
#include "tests/editor/shell/ShellRig.h"

namespace {

struct Road {
    const char* name;
    void (*take)(ShellTest& t);
    bool staysOnView = true; // then the caret stays too, and typing goes on where it was
    // False skips the undo check, as for the rows that end detached, deactivated or without a
    // window.
    bool keepsEditor = true;
};

// clang-format off
const Road roads[] = {
    {"PageChangeAndBack", [](ShellTest& t) { t.model.goTo(2, false), t.model.goTo(1, false); }, false},
    {"MovingAnotherPage", [](ShellTest& t) { t.model.move({t.model.data.at(0)}, 3); }},
    {"MovingThePage", [](ShellTest& t) { t.model.move({t.model.data.at(1)}, 0); }},
    {"RemovingAnotherPage", [](ShellTest& t) { t.model.remove({t.model.data.at(0)}); }},
    {"RemovingOtherPages", [](ShellTest& t) { t.model.remove({t.model.data.at(0), t.model.data.at(2)}); }},
    {"RemovingThePageAndUndoing", [](ShellTest& t) {
        // With index 1 gone, the former page 2 takes its place in the editor, hence the text
        // expected before the undo.
        t.model.remove({t.model.data.at(1)});
        EXPECT_EQ(t.tec.text(), u"third page");
        t.model.undo();
    }, false},
    {"AddingAPage", [](ShellTest& t) { t.document.add(u"fourth page"); }},
    {"Saving", [](ShellTest& t) {
        t.run(STEP_SAVE, u"saved.kwy");
        EXPECT_EQ(t.textInFile(t.rig.folder.file(u"saved.kwy"), 1), u"second typed page");
    }},
    {"FailedSaving", [](ShellTest& t) { EXPECT_NE(HM::saveDocument(t.model, u"/nowhere/at/all.kwy"), S_OK); }},
    {"Exporting", [](ShellTest& t) {
        t.run(STEP_EXPORT, u"out.txt", HM::CONVERTER_UTF8);
        EXPECT_NE(t.rig.read(u"out.txt").find("second typed page"), std::string::npos);
    }},
    {"RecognisingOtherPages", [](ShellTest& t) { t.addUnrecognisedPage(), t.run(STEP_RECOGNIZE); }},
    {"Preprocessing", [](ShellTest& t) { t.run(STEP_PREPROCESS); }, false},
    {"InterfaceLanguage", [](ShellTest& t) { t.model.settingsChanged(HM::CD_UILANGUAGE); }},
    {"ProofingLanguage", [](ShellTest& t) { t.model.settingsChanged(HM::CD_LANGUAGE); }},
    {"ViewFormats", [](ShellTest& t) {
        for (const TECFORMATS format : {TEC_FMT_PLAINTEXT, TEC_FMT_FORMATTEDTEXT, TEC_FMT_FACSIVIEW})
            t.tec.control->put_Format(format);
    }, false},
    {"Printing", [](ShellTest& t) {
        t.usePrinter();
        t.tec.control->PrintTextEx(0, 2);
    }},
    {"Detaching", [](ShellTest& t) { t.tec.control->Detach(); }, false, false},
    {"AttachingAgain", [](ShellTest& t) { t.tec.control->Attach(t.document.host); }, false},
    {"AttachingElsewhere", [](ShellTest& t) {
        const RecognisedDocument other;
        // The control must let go of this document before the lambda returns, because the local is
        // destroyed there.
        t.tec.control->Attach(other.host);
        t.tec.control->Detach();
    }, false, false},
    {"Deactivating", [](ShellTest& t) { t.tec.activate(false); }, false, false},
    {"DestroyingTheWindow", [](ShellTest& t) { t.tec.window.DestroyWindow(); }, false, false},
};
// clang-format on

struct NothingIsLost : ShellTest, testing::WithParamInterface<Road> {};

TEST_P(NothingIsLost, On) {
    open({u"first page", u"second page", u"third page"});
    model.goTo(1, false);
    // Held by reference, not index, since a road may renumber pages: removing page 0 moves this
    // one from 1 to 0.
    const store::PageRef edited = model.data.at(1);
    // Offset 7 is just past "second ", so the typing yields "second typed page".
    tec.select(7);
    robot.type(u"typed ");
    EXPECT_TRUE(has(1, HM::PS_MODIFIED));

    GetParam().take(*this);
    robot.idle();
    EXPECT_EQ(document.text(model.data.indexOf(*edited)), u"second typed page");
    if (GetParam().staysOnView) {
        SetFocus(tec.view());
        robot.type(u"more ");
        EXPECT_EQ(tec.text(), u"second typed more page");
        EXPECT_EQ(document.text(model.data.indexOf(*edited)), u"second typed more page");
    }
    if (GetParam().keepsEditor) {
        model.goTo(model.data.indexOf(*edited), false);
        // Undoes until nothing is left, which takes back "more " as well where it was typed.
        while (tec.editorView().Undo()) {
        }
        EXPECT_EQ(tec.text(), u"second page") << "every step can still be undone";
    }
}
// The row name becomes part of the test name, so it must be unique and free of spaces and
// punctuation.
INSTANTIATE_TEST_SUITE_P(Roads, NothingIsLost, testing::ValuesIn(roads),
                         [](const auto& road) { return road.param.name; });

} // namespace
