/*
 * Drives the editor through the methods a host program calls: clipboard, searching, proofing,
 * training data and redaction. A test opens pages of marked text, sets the selection, makes the
 * call and compares the document's text with the values handed back. Result variables often start
 * with a value the method would not return, so that an unwritten one is noticed. Calls that open a
 * dialog block until it closes, so the robot's steps are laid down before them. The two fixtures
 * below wrap the proofing calls and the redaction dialog.
 */
#include "editor/control/ResourceIds.h"
#include "platform/com/Arrays.h"
#include "tests/ScratchFolder.h"
#include "tests/editor/control/TecListeners.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/host/Documents.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/NotifyHandler.h"

namespace {

std::u16string text(const CComBSTR& value) { return std::u16string(platform::view(value.m_str)); }

// ---- editing, finding, replacing ----

TEST_F(TecTest, TheHostEditsThroughSelectionAndClipboard) {
    open({u"one two three"});
    // Cutting "one " leaves "two three", and pasting at 4, before "three", gives "two one three".
    tec.select(0, 4);
    tec.control->Cut();
    tec.select(4);
    tec.control->Paste();
    EXPECT_EQ(document.text(0), u"two one three");
    // Position 8 with length 5 is "three". It is copied, replaced by "3, " and pasted behind that,
    // which makes two steps for Undo.
    tec.select(8, 5);
    tec.control->Copy();
    tec.put(u"SelText", u"3, ");
    tec.control->Paste();
    EXPECT_EQ(tec.text(), u"two one 3, three");
    tec.control->Undo();
    tec.control->Undo();
    EXPECT_EQ(document.text(0), u"two one three");
    // Redo brings back the replacement but not yet the paste, so the text ends after "3, ".
    tec.control->Redo();
    EXPECT_EQ(document.text(0), u"two one 3, ");
    EXPECT_EQ(size_t(tec.get(u"TextLength").lVal), tec.textOf(u"Text").size());

    LONG width = 0, height = 0, doubled = 0;
    tec.control->GetTextExtent(&width, &height);
    tec.put(u"Zoom", 200);
    tec.control->GetTextExtent(&doubled, &height);
    // Half as much again is enough here; exact doubling is not demanded of the layout.
    EXPECT_GT(doubled, width * 3 / 2);
}

TEST_F(TecTest, TheHostMergesAndSplitsCells) {
    PageDraft draft({8000, 6000});
    draft.table({500, 500, 7500, 2500}, {{u"a", u"b"}, {u"c", u"d"}}, {12});
    document.add(*draft.finish());
    open({});
    // Counts the children of the page's first body element, which is the table. Merging two of its
    // four cells leaves three.
    const auto cells = [&] { return document[0].text->body->children[0]->children.size(); };
    // Three positions reach from the first cell into the second, so there is something to merge.
    tec.select(0, 3);
    tec.control->MergeCells();
    EXPECT_EQ(cells(), 3u);
    tec.control->SplitCells();
    EXPECT_EQ(cells(), 4u);
}

TEST_F(TecTest, FindingFollowsItsOptionsWithoutAsking) {
    open({u"Cat and catalog", u"dog", u"a cat"});
    // Rows give start page and caret, the search and the expected place. From caret 1 in "Cat and
    // catalog", "cat" is next at 8; as a whole word it is first met on page 2 at 2. Without a
    // direction the search wraps, so "Cat" is found on page 0 from the end of page 2, while down
    // alone finds nothing there. Both directions together do not confine it either. Empty and null
    // texts find nothing.
    const struct {
        int page, caret;
        LPCWSTR what;
        LONG options;
        int foundPage, foundAt; // -1: nothing
    } cases[] = {
        {0, 1, u"cat", 0, 0, 8},
        {0, 1, u"cat", TEC_FIND_WHOLEWORD, 2, 2},
        {2, 5, u"Cat", TEC_FIND_MATCHCASE, 0, 0},
        {2, 5, u"cat", TEC_FIND_DOWN, -1, -1},
        {2, 5, u"dog", TEC_FIND_UP | TEC_FIND_DOWN, 1, 0},
        {1, 0, u"cat", TEC_FIND_UP, 0, 8},
        {0, 0, u"", 0, -1, -1},
        {0, 0, nullptr, 0, -1, -1},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        document.goTo(each.page);
        robot.idle();
        tec.select(each.caret);
        // The value 1 is neither VARIANT_TRUE, which is -1, nor VARIANT_FALSE, so a result that
        // was not written fails the comparison.
        VARIANT_BOOL found = 1;
        EXPECT_EQ(tec.control->FindText(CComBSTR(each.what), each.options, &found), S_OK);
        EXPECT_EQ(found, each.foundPage < 0 ? VARIANT_FALSE : VARIANT_TRUE);
        // A search without success has to leave both page and caret where they were.
        EXPECT_EQ(document.activePage(), found ? each.foundPage : each.page);
        EXPECT_EQ(tec.get(u"SelStart").lVal, found ? each.foundAt : each.caret);
    }
    // The searches above run without messages, and the editor's own searches must have theirs
    // afterwards.
    EXPECT_TRUE(tec.editorView().m_bFindMessages);
}

TEST_F(TecTest, ReplacingTakesOneOccurrenceOrEachOnce) {
    open({u"a b a b", u"b a"});
    VARIANT_BOOL done = VARIANT_FALSE;
    // The last b is selected and matches, so it is replaced itself. With the caret at 0 and
    // nothing selected, the b at 2 is the next one.
    tec.select(6, 1);
    tec.control->ReplaceText(CComBSTR(u"b"), CComBSTR(u"x"), 0, &done);
    EXPECT_EQ(document.text(0), u"a b a x"); // the selected one
    tec.select(0);
    tec.control->ReplaceText(CComBSTR(u"b"), CComBSTR(u"y"), 0, &done);
    EXPECT_EQ(document.text(0), u"a y a x"); // the next one
    EXPECT_EQ(done, VARIANT_TRUE);

    LONG count = 0;
    // The new text contains the searched one, so replaced places must not be visited again. Two on
    // the first page and one on the second make 3.
    tec.control->ReplaceAllText(CComBSTR(u"a"), CComBSTR(u"aa"), 0, &count, &done);
    EXPECT_EQ(count, 3);
    EXPECT_EQ(document.text(0) + document.text(1), u"aa y aa xb aa");
    // A null replacement is allowed, and finding nothing gives a count of 0 and no success.
    tec.control->ReplaceAllText(CComBSTR(u"z"), nullptr, 0, &count, &done);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(done, VARIANT_FALSE);
}

TEST_F(TecTest, TheDialogsThatOnlyAskChangeNothing) {
    open({u"one two"});
    const auto helper = listenAsHelper(tec.control);
    CComBSTR what, with(u"1");
    // The option goes in switched on and is checked again after the dialog, as the call reads and
    // writes it.
    LONG options = TEC_FIND_MATCHCASE;
    TECFINDREPLACEBUTTONS button = TEC_BTN_CLOSE;
    robot.next(Robot::Dialog, [&] {
        robot.type(u"two");
        robot.key(VK_RETURN);
    });
    EXPECT_EQ(tec.control->ShowFindDialogEx(&what.m_str, &options, &button), S_OK);
    EXPECT_EQ(button, TEC_BTN_FINDNEXT);
    EXPECT_EQ(text(what), u"two");
    EXPECT_TRUE(options & TEC_FIND_MATCHCASE);
    // The dialog hands back what was entered without searching, so nothing is selected.
    EXPECT_EQ(tec.selection(), u"");
    EXPECT_EQ(helper->heard, "enter;leave;");

    // A helper that cancels keeps the dialogs from opening. No robot step is needed, "enter" has
    // no "leave" after it, and the texts passed in stay as they were.
    helper->cancel = VARIANT_TRUE;
    EXPECT_EQ(tec.control->ShowReplaceDialogEx(&what.m_str, &with.m_str, &options, &button), S_OK);
    EXPECT_EQ(button, TEC_BTN_CLOSE);
    EXPECT_EQ(text(with), u"1");
    tec.control->ShowFindDialog();
    tec.control->ShowReplaceDialog();
    EXPECT_EQ(helper->heard, "enter;leave;enter;enter;enter;");
}

// ---- proofing ----

struct TecProofingTest : TecTest {
    // "8 word 1 2": kind, word, flagged letters.
    std::string next() {
        CComBSTR word;
        CComVariant letters;
        // The start value -1 differs from 0, which is a real answer and means that no flagged word
        // is left.
        LONG kind = -1;
        EXPECT_EQ(tec.control->ProofFindNext(&word, &letters, &kind), S_OK);
        std::string found = std::to_string(kind) + " " + platform::toUtf8(text(word));
        for (const LONG letter : platform::elements<LONG>(letters.parray))
            found += " " + std::to_string(letter);
        return found;
    }
    bool change(LPCWSTR to, VARIANT_BOOL all = VARIANT_FALSE) {
        // A result that was left at 1 counts as false, since just VARIANT_TRUE is accepted.
        VARIANT_BOOL done = 1;
        EXPECT_EQ(tec.control->ProofChange(CComBSTR(to), all, &done), S_OK);
        return done == VARIANT_TRUE;
    }
};

TEST_F(TecProofingTest, TheHostWalksTheFlaggedWordsOfAllPages) {
    // In these texts * marks a word missing from the dictionary and ^ the suspect letter after it;
    // neither is part of the text. The ~ stays in it as a rejected character. So "br^own" is read
    // as "brown" with letter 2 flagged.
    open({u"The *qnick br^own f~x", u"A *qnick *jump"});
    tec.put(u"EnableSkillgraft", no);
    EXPECT_EQ(next(), "1 qnick");
    CComVariant suggestions;
    tec.control->ProofGetSuggestions(&suggestions);
    ASSERT_EQ(suggestions.vt, VT_ARRAY | VT_BSTR);
    EXPECT_TRUE(std::ranges::any_of(platform::elements<BSTR>(suggestions.parray),
                                    [](BSTR each) { return platform::view(each) == u"quick"; }));

    tec.select(0);
    tec.put(u"SelText", u"See: "); // the found word moves along
    // Changing all also covers the qnick on the second page, which is why the walk goes from f~x
    // straight to jump.
    EXPECT_TRUE(change(u"quick", VARIANT_TRUE));
    // A found word can be changed once; after that there is none until the next search.
    EXPECT_FALSE(change(u"again"));
    EXPECT_EQ(next(), "8 brown 2");
    // Putting in the same word counts as a change too and settles it.
    EXPECT_TRUE(change(u"brown")); // accepted as it is
    EXPECT_EQ(next(), "4 f~x 1");
    EXPECT_TRUE(change(u"fox"));
    EXPECT_EQ(next(), "1 jump");
    EXPECT_TRUE(change(u"jump"));
    EXPECT_EQ(next(), "0 ");
    EXPECT_EQ(document.text(0), u"See: The quick brown fox");
    EXPECT_EQ(document.text(1), u"A quick jump");
}

TEST_F(TecProofingTest, AListedWordThatCannotBeChangedEndsTheSearch) {
    open({u"A *qnick fox"});
    tec.put(u"ReadOnly", yes);
    // The word is on the list of automatic changes, but the document is read-only. The search has
    // to report it, because trying again would meet the same word each time.
    tec.editorView().GetProofing()->GetChangeAllList().Add(u"qnick", u"quick");
    EXPECT_EQ(next(), "1 qnick");
    // With no kind of word to stop on, the search has nothing to report and must still come to an
    // end.
    tec.put(u"ProofStopOn", 0);
    EXPECT_EQ(next(), "0 ");
}

TEST_F(TecProofingTest, TheHostSharesTheFoundWordWithTheProofBar) {
    open({u"A *qnick fox", u"More"});
    CComBSTR word, changeTo;
    CComVariant letters;
    tec.control->ProofGetChangeTo(&changeTo);
    EXPECT_EQ(changeTo.m_str, nullptr); // the bar is hidden
    tec.control->StartProofing(VARIANT_FALSE);
    robot.idle();
    EXPECT_EQ(tec.get(u"ProofingBarVisible"), yes);
    tec.control->ProofGetFoundWord(&word, &letters);
    EXPECT_EQ(text(word), u"qnick");
    // The host's text goes into the bar and is read back from there, which needs the bar that
    // StartProofing has shown.
    tec.control->ProofSetChangeTo(CComBSTR(u"fast"));
    tec.control->ProofGetChangeTo(&changeTo);
    EXPECT_EQ(text(changeTo), u"fast");

    // The found word belongs to the page it was found on. After moving to another page a change
    // must not touch anything.
    document.goTo(1);
    robot.idle();
    EXPECT_FALSE(change(u"quick")); // forgotten with its page
}

TEST_F(TecTest, TrainingDataGoIntoAFileOrIntoTheDocument) {
    const ScratchFolder folder;
    CComBSTR name;
    VARIANT_BOOL embedded = 1;
    // With no document open, both calls answer S_FALSE rather than an error.
    EXPECT_EQ(tec.control->GetTrainingData(&name, &embedded), S_FALSE);
    EXPECT_EQ(tec.control->SaveTrainingData(name, VARIANT_TRUE), S_FALSE);
    open({u"Text"});
    // With false the name is the path of a file; with true it is the name of the data inside the
    // document.
    EXPECT_EQ(tec.control->SaveTrainingData(CComBSTR(folder.file(u"shapes.otd").c_str()), VARIANT_FALSE),
              S_OK);
    EXPECT_TRUE(platform::readFile(folder.file(u"shapes.otd")));
    // Here 1 is taken as true, although it is not VARIANT_TRUE.
    EXPECT_EQ(tec.control->SaveTrainingData(CComBSTR(u"Mine"), 1), S_OK);
    robot.idle();
    EXPECT_EQ(tec.control->GetTrainingData(&name, &embedded), S_OK);
    EXPECT_EQ(text(name), u"Mine");
    EXPECT_EQ(embedded, VARIANT_TRUE);

    LLETrainingDataHandler& data = *tec.editorView().GetTrainingDataHandler();
    const CString former = data.GetName();
    data.SetGuid({1});
    // When the document refuses the data, they must still count as modified and keep their former
    // name, or the host would believe them saved.
    toolkit::failCall("IHDocument::TakeTraining", E_FAIL);
    tec.control->SaveTrainingData(CComBSTR(u"Lost"), VARIANT_TRUE);
    VARIANT_BOOL modified = VARIANT_FALSE;
    tec.control->IsTrainingDataModified(&modified);
    EXPECT_EQ(modified, VARIANT_TRUE);
    EXPECT_EQ(former, data.GetName());
}

// ---- redaction ----

struct TecRedactionTest : TecTest {
    // Position 4 with length 6 is "secret". It is marked before any test runs, and the title is
    // what the name of the copy is built from.
    TecRedactionTest() {
        document.host->put_Title(CComBSTR(u"Letter"));
        open({u"The secret word"});
        tec.select(4, 6);
        tec.run(TEC_CMD_MARKTEXT_MARKREDACT);
        tec.put(u"EnableRedactDocumentDialog", yes);
    }
    // Runs the redaction command and clicks the given buttons in their order. Both robot steps are
    // laid down first, since the command does not return before the dialog is closed.
    void redact(std::initializer_list<int> clicks) {
        robot.next(Robot::Dialog, IDD_TEC_REDACT, [&](Seen dialog) {
            Robot::save(*dialog.picture(), "editor-redact");
            for (const int id : clicks)
                robot.click(dialog.item(id));
        });
        // The message is expected after OK alone. A step prepared for a cancelled dialog would be
        // left waiting for some later window.
        if (std::ranges::count(clicks, IDOK)) // the editor reports the end
            robot.next(Robot::MessageBox, [&] { robot.key(VK_RETURN); });
        tec.run(TEC_CMD_MARKTEXT_REDACTDOCUMENT);
        robot.idle();
    }
    bool redacted() const { return document.text(0).find(u"secret") == std::u16string::npos; }
    CComPtr<IHDocument> lastDocument() const {
        const CComQIPtr<IDocuments> documents(document.application);
        LONG count = 0;
        CComPtr<IDispatch> last;
        documents->get_Count(&count);
        // The collection counts from 0, and a new copy is expected at its end.
        documents->get_Item(count - 1, &last);
        return CComQIPtr<IHDocument>(last);
    }
};

TEST_F(TecRedactionTest, ThePersonMayCancelOrGoWithoutACopy) {
    redact({IDCANCEL});
    EXPECT_FALSE(redacted());
    redact({IDC_TEC_REDACT_NOCOPY, IDOK});
    EXPECT_TRUE(redacted());
    EXPECT_EQ(tec.text().find(u"secret"), std::u16string::npos);
    // No copy was made, so the last document is still the redacted one.
    EXPECT_EQ(lastDocument(), document.host);
}

TEST_F(TecRedactionTest, TheCopyKeepsTheTextUnderANameThatIsFree) {
    const CComPtr<IHDocument> other = CreateHostDocument(document.application);
    // The number 2 is taken by a title that differs in its capital letters. The copy has to become
    // 3, so names are compared without regard to case.
    other->put_Title(CComBSTR(u"letter - unredacted 2"));
    redact({IDOK});
    EXPECT_TRUE(redacted());
    CComBSTR title;
    lastDocument()->get_Title(&title);
    EXPECT_EQ(text(title), u"Letter - Unredacted 3");
    // Attaching the copy shows that it was made before the words were taken out.
    tec.control->Attach(lastDocument());
    robot.idle();
    EXPECT_EQ(tec.text(), u"The secret word");
}

TEST_F(TecRedactionTest, AFailureIsShown) {
    // Without its dialog the command goes to work at once, and the failure is then reported in a
    // message box.
    tec.put(u"EnableRedactDocumentDialog", no);
    toolkit::failCall("IWFHandler::Execute", E_FAIL);
    robot.next(Robot::MessageBox, [&] { robot.key(VK_RETURN); });
    tec.run(TEC_CMD_MARKTEXT_REDACTDOCUMENT);
    robot.idle();
    EXPECT_FALSE(redacted());
}

TEST_F(TecRedactionTest, TheDialogAsksTheApplicationForHelp) {
    // Turns the last help request into a topic number. For a context request the data are the
    // number; otherwise they point to pairs of control id and topic, ended by the id 0.
    const auto topic = [] {
        const HelpRequest request = CNotifyHandler::GetInstance().takeLast().value_or(HelpRequest{});
        EXPECT_EQ(request.code, HELPCODE_EDITOR);
        if (request.command == HH_HELP_CONTEXT || !request.data)
            return DWORD(request.data);
        auto* pair = reinterpret_cast<const DWORD*>(request.data);
        // Steps over two values at a time until the id is that of the control asked about.
        while (pair[0] && int(pair[0]) != GetDlgCtrlID(request.window))
            pair += 2;
        return pair[1];
    };
    robot.next(Robot::Dialog, IDD_TEC_REDACT, [&](Seen dialog) {
        robot.key(VK_F1);
        // F1 and the context help command both ask for topic 1110, while Shift+F1 and a right
        // click ask for the topic of a single control.
        EXPECT_EQ(topic(), 1110u);
        robot.key(VK_F1, {VK_SHIFT});
        EXPECT_EQ(topic(), 1111u);
        robot.rightClick(dialog.item(IDCANCEL));
        EXPECT_EQ(topic(), 1114u);
        SendMessageW(dialog, WM_SYSCOMMAND, SC_CONTEXTHELP, 0);
        EXPECT_EQ(topic(), 1110u);
        // Escape closes the dialog, so the command returns without redacting.
        robot.key(VK_ESCAPE);
    });
    tec.run(TEC_CMD_MARKTEXT_REDACTDOCUMENT);
    robot.idle();
    EXPECT_FALSE(redacted());
}

} // namespace
