#include "tests/editor/shell/ShellRig.h"

#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/framework/workflow/Description.h"

namespace {

struct Marking : ShellTest {
    void runMarkStep(const std::string& parameters) {
        rig.load("redact\n" + parameters);
        ASSERT_EQ(rig.handler->Execute(EXECUTE), S_OK);
        robot.idle();
        EXPECT_NE(rig.state(), RUN_RUNNING);
    }
    // The last run's warnings, in lines.
    std::string warnings() const {
        CComPtr<HM::IWFDescription> workflow;
        rig.handler->GetWorkflow(&workflow);
        std::u16string text;
        for (const HM::WorkResult& result : HM::Description::of(workflow)->results)
            if (result.severity == HM::WFSEVERITY_WARNING)
                text += result.object + u": " + result.message + u"\n";
        return platform::toUtf8(text);
    }
    // The page's text with '.' for every letter that lacks the mark.
    std::string marked(int index, DWORD mark) const {
        std::string text;
        for (const LLELetter& letter : LLEGetLetters(*document[index].text))
            text += letter.flags & mark ? char(letter.unit) : '.';
        return text;
    }
};

TEST_F(Marking, AStepMarksItsListsOnAllPages) {
    open({u"Cat cat cats", u"dog", u"a dog, a cat"});
    tec.control->put_ReadOnly(VARIANT_TRUE);
    runMarkStep("  atmHighlightList=cat\n  atmStrikeoutList=a\n  atmRedactList=cats\n  atmWholeWord=1\n"
                "  atmMatchCase=1\n  atmBookmarkPage=1\n");
    EXPECT_EQ(marked(0, LETTER_HIGHLIGHT), "....cat.....");
    EXPECT_EQ(marked(0, LETTER_REDACTIONMARK), "........cats");
    EXPECT_EQ(marked(2, LETTER_HIGHLIGHT | LETTER_STRIKEOUT), "a......a.cat");
    EXPECT_TRUE(has(0, HM::PS_BOOKMARKED) && !has(1, HM::PS_BOOKMARKED) && has(2, HM::PS_BOOKMARKED));
    EXPECT_TRUE(has(0, HM::PS_REDACTIONS) && !has(2, HM::PS_REDACTIONS));
    EXPECT_TRUE(tec.editorView().HasProperty(LLE_PROPERTY_READONLY));
}

TEST_F(Marking, AStepRedactsAtOnceWithAnUndoStepEach) {
    open({u"nothing", u"ab, abab"});
    runMarkStep("  atmRedactList=ab\n  atmRedactText=1\n");
    EXPECT_EQ(document.text(1), u"██, ████");
    tec.control->Undo();
    EXPECT_EQ(document.text(1), u"██, ██ab");
}

TEST_F(Marking, NothingIsExportedAfterARedactionThatFailed) {
    open({u"nothing", u"a secret"});
    const auto runAndExport = [&](const std::string& parameters) {
        rig.load("redact\n  atmRedactList=secret\n" + parameters + "export\n");
        rig.handler->SetOutput(CComBSTR(rig.folder.file(u"out.txt").c_str()), CComBSTR(HM::CONVERTER_UTF8));
        return rig.handler->Execute(EXECUTE_AND_WAIT);
    };
    tec.editorView().SetZoneValidationMode(TRUE); // in which nothing can be marked
    for (const char* parameters : {"  atmRedactText=1\n", ""}) {
        EXPECT_EQ(runAndExport(parameters), E_FAIL);
        EXPECT_EQ(rig.reported(HM::WFSEVERITY_ERROR), u"Page 2;");
    }
    tec.editorView().SetZoneValidationMode(FALSE);
    tec.control->Detach();
    EXPECT_EQ(runAndExport("  atmRedactText=1\n"), E_FAIL) << "without an editor";
    EXPECT_EQ(rig.read(u"out.txt"), "");

    tec.control->Attach(document.host);
    EXPECT_EQ(runAndExport("  atmRedactText=1\n"), S_OK);
    EXPECT_NE(rig.read(u"out.txt").find("a ██████"), std::string::npos);
}

TEST_F(Marking, AStepNamesWhatTheUserMustLookAfter) {
    open({u"Mr O’Brien\nand Blumen-", u"Mar lowe"});
    rig.load("redact\n  atmRedactList=O'Brien\n  atmRedactList=O'Brian\n  atmRedactList=Blumenthal\n"
             "  atmRedactList=Marlowe\n  atmRedactText=1\n");
    EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
    EXPECT_EQ(document.text(0), u"Mr ███████\nand Blumen-");
    EXPECT_EQ(warnings(), "Page 1: Paragraph 2 ends in a divided word, \"Blumen-\", which may be part of "
                          "\"Blumenthal\".\n"
                          "Page 2: \"Marlowe\" may still be readable, divided in another way.\n"
                          ": \"O'Brian\" was not found on any page.\n");
}

TEST_F(Marking, ExportingWhatIsOnlyMarkedWarns) {
    open({u"nothing", u"a secret"});
    for (const bool redacts : {false, true}) {
        rig.load(std::string("redact\n  atmRedactList=secret\n") + (redacts ? "  atmRedactText=1\n" : "") +
                 "export\n");
        rig.handler->SetOutput(CComBSTR(rig.folder.file(u"out.txt").c_str()), CComBSTR(HM::CONVERTER_UTF8));
        EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
        EXPECT_EQ(warnings(), redacts ? ""
                                      : "Page 2: Text that is marked for redaction is not redacted yet and "
                                        "stays readable in the output.\n");
    }
}

TEST_F(Marking, AFailedRedactionIsShownWhenTheStepAsksForNoResult) {
    open({u"a secret"});
    tec.editorView().SetZoneValidationMode(TRUE);
    rig.load("redact\n  atmRedactList=secret\n  atmRedactText=1\n");
    CComPtr<HM::IHMParams> parameters;
    CComPtr<HM::IWFDescription> workflow;
    CComPtr<IUnknown> step;
    rig.handler->GetWorkflow(&workflow);
    ASSERT_EQ(workflow->GetActivity(0, &step), S_OK);
    CComQIPtr<HM::IWFActivity>(step)->GetParams(&parameters);
    expectMessage();
    HM::fire(model.root, HM::ESN_ACT_TEXTMARK, HM::EN_TEXTMARK,
             {{HM::EPN_TM_PARAMS, CComPtr<IUnknown>(parameters.p)}, {HM::EPN_TM_ACTION, HM::TEXTMARK_MARK}});
    EXPECT_TRUE(said("page 1 could not be redacted"));
}

TEST_F(Marking, TheCommandRedactsWhatIsMarkedOnEveryPage) {
    open({u"a secret", u"nothing", u"one more secret"});
    EXPECT_FALSE(tec.enabled(TEC_CMD_MARKTEXT_REDACTDOCUMENT));
    runMarkStep("  atmRedactList=secret\n");
    tec.control->put_EnableRedactDocumentDialog(VARIANT_FALSE);
    expectMessage();
    tec.run(TEC_CMD_MARKTEXT_REDACTDOCUMENT);
    robot.idle();
    EXPECT_TRUE(said("Redaction is complete"));
    EXPECT_EQ(document.text(0), u"a ██████");
    EXPECT_EQ(tec.text(), u"one more ██████");
    EXPECT_FALSE(tec.enabled(TEC_CMD_MARKTEXT_REDACTDOCUMENT));
    snapshot("redacted");
}

TEST_F(Marking, ThePagesFlagFollowsMarksThroughUndoAndPaste) {
    open({u"a secret", u"other "});
    tec.select(2, 6);
    tec.editorView().MarkText(LLE_MARK_REDACTION);
    tec.select(2, 6);
    tec.control->Copy();
    ASSERT_TRUE(tec.editorView().RedactPage());
    tec.control->Undo();
    EXPECT_TRUE(has(0, HM::PS_REDACTIONS));
    tec.control->Redo();
    EXPECT_FALSE(has(0, HM::PS_REDACTIONS));

    model.goTo(1, false);
    tec.control->Paste();
    EXPECT_TRUE(has(1, HM::PS_REDACTIONS));
}

TEST_F(Marking, ReplacingAllMarksTheUnseenPagesModifiedAndUnproofed) {
    open({u"a cat", u"a dog", u"a cat"});
    model.setState(document[2], document[2].state | HM::PS_PROOFED);
    tec.editorView().m_bFindMessages = FALSE;
    LONG count = 0;
    VARIANT_BOOL done = VARIANT_FALSE;
    tec.control->ReplaceAllText(CComBSTR(u"cat"), CComBSTR(u"cat cat"), TEC_FIND_DOWN, &count, &done);
    EXPECT_EQ(document.text(0) + u"|" + document.text(2), u"a cat cat|a cat cat");
    EXPECT_TRUE(has(2, HM::PS_MODIFIED) && !has(2, HM::PS_PROOFED) && !has(1, HM::PS_MODIFIED));
    EXPECT_EQ(document[2].statistics[HM::STAT_WORDS], 3) << "counted again";
}

TEST_F(Marking, ReplacingAllCanBeUndoneOnEachPage) {
    open({u"a cat", u"a dog", u"a cat"});
    robot.type(u"my ");
    tec.editorView().m_bFindMessages = FALSE;
    LONG count = 0;
    VARIANT_BOOL done = VARIANT_FALSE;
    tec.control->ReplaceAllText(CComBSTR(u"cat"), CComBSTR(u"dog"), TEC_FIND_DOWN, &count, &done);
    EXPECT_EQ(document.text(0) + u"|" + document.text(2), u"my a dog|a dog");
    tec.control->Undo();
    EXPECT_EQ(tec.text(), u"my a cat");
    tec.control->Undo();
    EXPECT_EQ(tec.text(), u"a cat");
    model.goTo(2, false);
    tec.control->Undo();
    EXPECT_EQ(tec.text(), u"a cat");
    tec.control->Redo();
    EXPECT_EQ(tec.text(), u"a dog");
}

} // namespace
