/*
 * Checks how letters learned from a page's ink correct its text, other pages and other documents,
 * and how a page is compared with a file that holds the true text. Many pages are drawn with one
 * text and then given another, so that ink and reading differ and a learned shape has something to
 * correct. The dialogs hold up the command that opens them, so a test first queues a handler with
 * the robot and then runs the command; a handler may queue further ones for dialogs opened from
 * its own.
 */
#include "editor/proofing/charmap/ResourceIds.h"
#include "editor/proofing/training/Etalon.h"
#include "editor/proofing/training/TrainingGrid.h"
#include "editor/view/CommandIds.h"
#include "platform/core/Files.h"
#include "platform/dialogs/CommonDialog.h"
#include "tests/editor/proofing/ProofingRig.h"
#include "toolkit/learn/TrainingSet.h"
#include "toolkit/support/NotifyHandler.h"

namespace {

using Misreadings = std::map<char16_t, char16_t>;

// Returns a changed copy of the tree. Child nodes and paragraphs are copied too, because copying a
// node copies just its references to them, and the caller's tree must stay as it was.
store::NodeRef misread(const store::TextNode& node, const Misreadings& misreadings, BYTE doubt) {
    const auto copy = std::make_shared<store::TextNode>(node);
    for (store::NodeRef& child : copy->children)
        child = misread(*child, misreadings, doubt);
    for (store::ParagraphRef& former : copy->paragraphs) {
        const auto paragraph = std::make_shared<store::Paragraph>(*former);
        for (LLELetter& letter : paragraph->letters)
            if (misreadings.contains(letter.unit)) {
                // A letter is looked up once, by its old unit, so a replacement that is itself a
                // key is not replaced again.
                letter.unit = misreadings.at(letter.unit);
                letter.confidence = doubt;
                // Tests the new unit: a "g" at a line end that was read as "-" has to look like a
                // word division, as it would after a real misreading.
                if (letter.unit == u'-' && letter.flags & LETTER_LINEEND)
                    letter.flags |= LETTER_HYPHEN;
            }
        former = paragraph;
    }
    return copy;
}

// Holds the misread pages and the queued answers to the training dialogs. The helpers that answer
// a dialog return at once and must be called before train() or the click that opens it; their
// handlers capture values, since they run after the helper has returned.
struct TrainingTest : ProofingTest {
    // The page shows `printed`; its text has been read with these mistakes.
    static void add(RecognisedDocument& to, const std::u16string& printed, const Misreadings& misreadings,
                    BYTE doubt = LLE_DOUBT_MOST) {
        PageDraft draft({8000, 3000});
        draft.text({500, 500, 7500, 2500}, printed, {12, false, false, u"Arial"});
        // The picture is drawn from the printed text, so the ink stays right whatever is done to
        // the reading below.
        to.add(*draft.finish(), 300);
        store::Page& page = to[int(to.model().data.pages.size()) - 1];
        // The page's text is replaced by a changed copy instead of being written to, as are the
        // nodes under it.
        const auto text = std::make_shared<store::PageText>(*page.text);
        text->body = misread(*text->body, misreadings, doubt);
        page.text = text;
    }
    // The page then reads "6a9 of 6i9", "9ulls, a do9". Tests count positions in this text: 0 is
    // the first "6", 2 the first "9" and 9 the last letter of the first line.
    void openMisread() {
        add(document, u"bag of big\n\ngulls, a dog", {{u'g', u'9'}, {u'b', u'6'}});
        open({});
    }
    void learnNext(const std::u16string& text) {
        robot.next(Robot::Dialog, IDD_TRAINING, [this, text](Seen dialog) {
            // Nothing has been typed yet, and an empty text can't be learned.
            EXPECT_FALSE(dialog.item(IDOK).enabled());
            robot.type(text);
            Robot::save(*dialog.picture(), "training");
            robot.key(VK_RETURN);
        });
    }
    // Looks along one row just below the middle for yellow, the colour of ink outside the shape,
    // and clicks the first such pixel from the left. It starts at 3 to keep clear of the border.
    // Without such a pixel x reaches the width and the assertion fails before a click is made.
    void clickOtherInk(Seen zoom) {
        int x = 3;
        const int y = zoom.size().cy / 2 + 1;
        while (x < zoom.size().cx && zoom.pixel(x, y) != RGB(255, 255, 0))
            ++x;
        ASSERT_LT(x, zoom.size().cx);
        robot.click(zoom.at(x, y));
    }
    void answerCheck(int button) {
        robot.next(Robot::Dialog, IDD_CHECKTRAINING,
                   [this, button](Seen dialog) { robot.click(dialog.item(button)); });
    }
    void train(LONG position, LONG length = 1) {
        // The selection decides which ink is offered for learning, so it has to be set before the
        // command runs.
        SetFocus(tec.view());
        tec.select(position, length);
        tec.run(TEC_CMD_TRAINCHARDLG);
        robot.idle();
    }
    void trainBoth() {
        openMisread();
        // "g" is learned before "b", and learned() gives them in that order. Both replace one
        // letter by one, so position 0 still holds the "6" after the first round.
        for (const auto& [position, text] : {std::pair(2, u"g"), {0, u"b"}}) {
            learnNext(text);
            answerCheck(IDOK);
            train(position);
        }
    }
    template <class Lines>
    void editData(Lines lines) {
        robot.next(Robot::Dialog, IDD_TRAININGEDIT, lines);
        tec.run(TEC_CMD_EDITTRAININGDLG);
        robot.idle();
    }
    void chooseFile(const std::u16string& path) {
        // The path is captured by value: the handler runs when a later click opens the file
        // dialog.
        robot.next(Robot::File, [this, path] {
            robot.type(path);
            robot.key(VK_RETURN);
        });
    }
    static Texts learned() {
        Texts texts;
        for (const learn::Shape& shape : learn::currentSet().shapes())
            texts.push_back(shape.text);
        return texts;
    }
};

} // namespace

TEST_F(TrainingTest, OneLetterCorrectsItsLikesInOneUndoStep) {
    openMisread();
    learnNext(u"g");
    robot.next(Robot::Dialog, IDD_CHECKTRAINING, [&](Seen dialog) {
        Texts words;
        // Walks down the list and reads the word shown for the current entry before moving on. The
        // words already show the new "g", while the "6" that nobody has trained is still there.
        for (int i = 0; i < SendMessageW(dialog.item(IDC_CHECK_LIST), LB_GETCOUNT, 0, 0); ++i) {
            words.push_back(dialog.item(IDC_CHECK_WORD).text());
            robot.key(VK_DOWN);
        }
        EXPECT_EQ(words, (Texts{u"6ag", u"6ig", u"gulls,", u"dog"}));
        const Seen list = dialog.item(IDC_CHECK_LIST);
        EXPECT_EQ(list.pixel(5, list.size().cy - 5), GetSysColor(COLOR_BTNFACE)) << "below the last word";
        Robot::save(*dialog.picture(), "training-check");
        robot.click(dialog.item(IDOK));
    });
    train(2);
    EXPECT_EQ(document.text(0), u"6ag of 6ig\n\ngulls, a dog");
    EXPECT_TRUE(letters()[2].flags & LETTER_TRAINED);
    // Training has given the data an identity of their own.
    EXPECT_FALSE(tec.editorView().GetTrainingDataHandler()->GetGuid() == GUID_NULL);
    // One step takes back all four letters, in four different words.
    tec.control->Undo();
    EXPECT_EQ(document.text(0), u"6a9 of 6i9\n\n9ulls, a do9");
}

TEST_F(TrainingTest, TrainingAgainAddsToTheSameListAndTextsMayBeLonger) {
    openMisread();
    learnNext(u"gh");
    robot.next(Robot::Dialog, IDD_CHECKTRAINING, [&](Seen dialog) {
        // The first word in the check is "6agh". Selecting 0 to 1 picks its "6" as the next letter
        // to learn, and the button opens the training dialog for it, which the second learnNext()
        // answers with "b".
        SendMessageW(dialog.item(IDC_CHECK_WORD), EM_SETSEL, 0, 1);
        robot.click(dialog.item(IDC_CHECK_TRAIN_AGAIN));
    });
    learnNext(u"b");
    answerCheck(IDOK);
    train(2);
    // One "9" has become two letters in each of the four words, so the later replacements had to
    // allow for the shift made by the earlier ones.
    EXPECT_EQ(document.text(0), u"bagh of bigh\n\nghulls, a dogh");
}

TEST_F(TrainingTest, EnterTrainsTheTextThatTheCharacterMapComposed) {
    openMisread();
    robot.next(Robot::Dialog, IDD_TRAINING, [&](Seen dialog) {
        // Queued inside the handler because the character map is opened from the training dialog,
        // by the click below. Enter in the map closes it and brings "q" back; the next Enter
        // trains that text.
        robot.next(Robot::Dialog, IDD_CHARMAP_DIALOG, [&](Seen) {
            robot.type(u"q");
            robot.key(VK_RETURN);
        });
        robot.click(dialog.item(IDC_TRAINING_CHARMAP));
        answerCheck(IDOK);
        robot.key(VK_RETURN);
    });
    train(2);
    EXPECT_EQ(learned(), Texts{u"q"});
}

TEST_F(TrainingTest, DiscardingForgetsTheShape) {
    openMisread();
    learnNext(u"g");
    // Cancelling the check has to undo both halves of the training: the text on the page and the
    // shape in the set. The data must not count as modified either, as nothing is left to save.
    answerCheck(IDCANCEL);
    train(2);
    EXPECT_EQ(document.text(0), u"6a9 of 6i9\n\n9ulls, a do9");
    EXPECT_EQ(learned(), Texts());
    EXPECT_FALSE(tec.editorView().GetTrainingDataHandler()->IsModified());
}

TEST_F(TrainingTest, ATypedLetterCannotBeTrainedButItsWordCan) {
    openMisread();
    // Puts the cursor between "6" and "a". The typed "r" makes the word "6ra9" and has no ink
    // behind it.
    tec.select(1);
    robot.type(u"r");
    robot.next(Robot::MessageBox, [&](Seen box) {
        EXPECT_NE(box.item(0xFFFF).text().find(u"typed"), std::u16string::npos);
        robot.click(box.item(IDOK));
    });
    train(1);
    learnNext(u"gg");
    answerCheck(IDOK);
    // The "r" has moved the "9" from 2 to 3.
    train(3);
    EXPECT_EQ(document.text(0), u"6ragg of 6igg\n\nggulls, a dogg");
    // Undo takes back the training and leaves the typed "r", so the two are separate steps.
    tec.control->Undo();
    EXPECT_EQ(document.text(0), u"6ra9 of 6i9\n\n9ulls, a do9");
}

TEST_F(TrainingTest, ATypedLetterStaysThoughItsInkLooksLikeTheLearnedOne) {
    add(document, u"gag, a dog", {{u'g', u'9'}});
    open({});
    // The typed "9" replaces a misread "9", so the text is the same before and after. Just the
    // record that it was typed tells the two apart, and that must be enough to keep it.
    tec.select(0, 1);
    robot.type(u"9");
    learnNext(u"g");
    train(2);
    EXPECT_EQ(document.text(0), u"9ag, a dog");
}

TEST_F(TrainingTest, AClickOnOtherInkJoinsItToTheShape) {
    openMisread();
    robot.next(Robot::Dialog, IDD_TRAINING, [&](Seen dialog) {
        const Seen zoom = dialog.item(IDC_TRAINING_ZOOM);
        const SIZE before = zoom.size();
        robot.type(u"a b"); // a blank can't be learned
        EXPECT_EQ(dialog.item(IDC_TRAINING_LEARN).text(), u"ab");
        clickOtherInk(zoom);
        // Compares width to height before and after without dividing. Going from 50 by 100 to 90
        // by 100 gives 9000 against 5000, so the picture has become wider in proportion, as it
        // must to take in the neighbour. The size is read anew from the window.
        EXPECT_GT(zoom.size().cx * before.cy, before.cx * zoom.size().cy);
        robot.click(dialog.item(IDCANCEL));
    });
    train(2);
    EXPECT_EQ(learned(), Texts());
}

TEST_F(TrainingTest, TheLearnedTextReplacesNoOtherLettersThanItsOwn) {
    // This page is read correctly, so any change to it would be a mistake of the training.
    open({u"bag of big"});
    robot.next(Robot::Dialog, IDD_TRAINING, [&](Seen dialog) {
        clickOtherInk(dialog.item(IDC_TRAINING_ZOOM)); // the "b" beside the selected letter
        EXPECT_EQ(dialog.item(IDC_TRAINING_SUGGESTION).text(), u"ba");
        robot.type(u"ba");
        robot.key(VK_RETURN);
    });
    // Selects the "a". With the "b" joined, the shape covers two letters and "ba" has to replace
    // both; put in place of the "a" alone it would give "bbag".
    train(1);
    EXPECT_EQ(document.text(0), u"bag of big");
}

TEST_F(TrainingTest, TheDataEditorAppliesOnEnterAndDropsOnCancel) {
    trainBoth();
    // The same edits are made twice, first to be dropped and then to be applied. Keys typed on the
    // grid open a small field, so a handler for that window is queued before each of them.
    const auto change = [&](Seen dialog) {
        robot.key(VK_DELETE); // "b" is sorted first
        robot.key(VK_RIGHT);
        robot.next(Robot::Window, [&] {
            EXPECT_EQ(Seen(robot.focus()).text(), u"g") << "Ctrl+C types nothing";
            robot.key(VK_ESCAPE);
        });
        robot.key('C', {VK_CONTROL});
        // Escape in the field drops the "x", and the shape keeps its "g".
        robot.next(Robot::Window, [&] { robot.key(VK_ESCAPE); });
        robot.type(u"x");
        // "q" opens the field and the handler goes on with "u" and a blank. The blank does not
        // become part of the text, which ends as "qu".
        robot.next(Robot::Window, [&] { robot.type(u"u "); });
        robot.type(u"q");
        EXPECT_EQ(dialog.text(), u"Edit Training - Untitled *");
        Robot::save(*dialog.picture(), "training-edit");
    };
    editData([&](Seen dialog) {
        change(dialog);
        robot.key(VK_ESCAPE);
    });
    // The editor changes nothing in the current set until it is confirmed. The order is that of
    // learning, not the sorted one of the grid.
    EXPECT_EQ(learned(), (Texts{u"g", u"b"}));
    editData([&](Seen dialog) {
        change(dialog);
        robot.key(VK_RETURN);
    });
    // "b" was deleted and "g" renamed, so one shape is left of two.
    EXPECT_EQ(learned(), Texts{u"qu"});
}

TEST_F(TrainingTest, F1AsksForTheDataEditorsTopicAndWithShiftForTheGrids) {
    trainBoth();
    editData([&](Seen dialog) {
        robot.key(VK_F1);
        // The two requests are told apart by what they carry: the plain key by the topic number,
        // the shifted one by the window it names.
        EXPECT_EQ(CNotifyHandler::GetInstance().takeLast().value().data, 1080u);
        robot.key(VK_F1, {VK_SHIFT});
        EXPECT_EQ(CNotifyHandler::GetInstance().takeLast().value().window,
                  HWND(dialog.item(IDC_TRAININGEDIT_GRID)));
        robot.key(VK_ESCAPE);
    });
}

TEST_F(TrainingTest, TheGridScrollsByLinesAndFollowsTheSelection) {
    trainBoth();
    // A copy, because the loop adds to the set the shape comes from.
    const learn::Shape model = learn::currentSet().shapes().front();
    for (int i = 0; i < 100; ++i)
        learn::currentSet().add(*model.glyph, u"z", model.dpi);
    editData([&](Seen dialog) {
        const Seen window = dialog.item(IDC_TRAININGEDIT_GRID);
        // The permanent lookup gives the grid object the dialog created. A temporary wrapper would
        // be a plain CWnd, and the cast to the grid's class would be wrong.
        const auto& grid = *static_cast<CTrainingGrid*>(CWnd::FromHandlePermanent(window));
        for (int i = 0; i < 30; ++i)
            robot.key(VK_DOWN);
        // The set holds 102 shapes, and thirty steps down have to reach the last line and scroll
        // as far as it goes.
        EXPECT_EQ(window.scroll(SB_VERT).position, window.scroll(SB_VERT).maximum);
        robot.click(window.at(25, 30));
        EXPECT_EQ(grid.GetSelection().x, 0);
        // Scrolling counts in lines, so the position is the number of the topmost visible line.
        // Fully scrolled, a click near the top must select that line or a later one, not one
        // counted from the start of the grid.
        EXPECT_GE(grid.GetSelection().y, window.scroll(SB_VERT).maximum);
        const int line = grid.GetSelection().y;
        robot.key(VK_LEFT);
        // Left from the first column goes to the last item of the line above; if that line holds 8
        // items, to column 7.
        EXPECT_TRUE(grid.GetSelection() == CPoint(grid.GetItemCount(line - 1) - 1, line - 1));
        robot.key(VK_ESCAPE);
    });
}

TEST_F(TrainingTest, SavedDataCorrectsAnotherDocumentAndADamagedFileIsRefused) {
    trainBoth();
    const std::u16string file = folder.file(u"letters.tre"), damaged = folder.file(u"damaged.tre");
    tec.control->SaveTrainingData(CComBSTR(file.c_str()), VARIANT_FALSE);
    // The first 40 bytes are a file that starts properly and breaks off. The span points into a
    // temporary that lives until the end of this statement, long enough for the call.
    platform::replaceFile(damaged, std::span<const std::byte>(*platform::readFile(file)).first(40));
    tec.control->Detach();

    RecognisedDocument other;
    add(other, u"a big goose", {{u'g', u'9'}, {u'b', u'6'}});
    other.goTo(0);
    tec.control->Attach(other.host);
    // What was learned in the first document does not come along to the second; the file has to
    // bring it.
    EXPECT_EQ(learned(), Texts());
    robot.next(Robot::Dialog, IDD_MENDQUILL, [&](Seen tool) {
        // One file handler is queued for each click on the open button. The second file fails, and
        // the name shown afterwards must still be that of the first.
        chooseFile(file);
        robot.click(tool.item(IDC_MQ_OPEN_TRAINING));
        chooseFile(damaged);
        robot.next(Robot::MessageBox, [&](Seen box) {
            EXPECT_EQ(box.item(0xFFFF).text(), u"Cannot load Skillgraft data!");
            robot.click(box.item(IDOK));
        });
        robot.click(tool.item(IDC_MQ_OPEN_TRAINING));
        EXPECT_EQ(tool.item(IDC_MQ_TRAINING_NAME).text(), file);
        robot.click(tool.item(IDC_MQ_PAGE_MODE));
        robot.click(tool.item(IDOK));
        // The page reads "a 6i9 9oose": two words hold misread letters, and "6i9" counts once
        // though both its letters are wrong.
        EXPECT_EQ(tool.item(IDC_MQ_RECORD_COUNT).text(), u"2");
        Robot::save(*tool.picture(), "mendquill");
        robot.click(tool.item(IDCANCEL));
    });
    tec.select(0);
    SendMessageW(tec.view(), WM_COMMAND, ID_TEC_FIX_WORDS, 0);
    EXPECT_EQ(other.text(0), u"a big goose");
    // The second document is local to this test and goes before the fixture's control does, so the
    // control must let go of it here.
    tec.control->Detach();
}

TEST_F(TrainingTest, ADocumentsDamagedTrainingFileIsReportedAndTheDataStay) {
    trainBoth();
    const std::u16string file = folder.file(u"letters.tre"), damaged = folder.file(u"damaged.tre");
    tec.control->SaveTrainingData(CComBSTR(file.c_str()), VARIANT_FALSE);
    platform::replaceFile(damaged, std::span<const std::byte>(*platform::readFile(file)).first(40));
    robot.next(Robot::MessageBox, [&](Seen box) {
        // The message has to name the file, because here it was set by a call and not picked by
        // the user.
        EXPECT_NE(box.item(0xFFFF).text().find(damaged), std::u16string::npos);
        robot.click(box.item(IDOK));
    });
    tec.editorView().SetTrainingFile(damaged.c_str(), FALSE);
    robot.idle();
    EXPECT_EQ(learned(), (Texts{u"g", u"b"}));
}

TEST_F(TrainingTest, LeavingATrainedPageOffersTheTrainingToTheOthers) {
    add(document, u"a dog", {{u'g', u'9'}});
    add(document, u"a pig", {{u'g', u'9'}});
    open({});
    learnNext(u"g"); // one word changes: no check
    train(4);
    // Queued before the page is left, since going to another page is what brings the question up.
    // Enter accepts the preset choice, the following pages.
    robot.next(Robot::Dialog, IDD_APPLYTRAINING, [&](Seen dialog) {
        EXPECT_TRUE(dialog.item(IDC_APPLY_FOLLOWING).checked());
        Robot::save(*dialog.picture(), "training-apply");
        robot.key(VK_RETURN);
    });
    document.goTo(1);
    robot.idle();
    EXPECT_EQ(document.text(0), u"a dog");
    EXPECT_EQ(document.text(1), u"a pig");
}

TEST_F(TrainingTest, TrainingLooksUpTheWordsOfPagesThatNobodyHasOpened) {
    add(document, u"a dog", {{u'g', u'q'}});
    add(document, u"next", {});
    // With 0 for doubt the replaced letter itself gives no cause for suspicion. The "q" of "xqvz"
    // is printed as such and has to survive the training of "g", though the text has the same
    // letter in both words.
    add(document, u"a pig, xqvz", {{u'g', u'q'}}, 0);
    open({});
    learnNext(u"g");
    train(4);
    robot.next(Robot::Dialog, IDD_APPLYTRAINING,
               [&](Seen dialog) { robot.click(dialog.item(IDC_APPLY_ALL)), robot.key(VK_RETURN); });
    document.goTo(1);
    robot.idle();
    // Read before page 2 is opened: the correction has been made to the stored page.
    EXPECT_EQ(document.text(2), u"a pig, xqvz");
    document.goTo(2);
    robot.idle();
    // "pig" is a word and "xqvz" is not. As no letter is in doubt, the count of 1 shows that the
    // words were looked up.
    EXPECT_EQ(suspects(), 1);
}

TEST_F(TrainingTest, NothingIsWrittenIntoAPageThatTheHostOpensMeanwhile) {
    add(document, u"a big dog", {{u'g', u'9'}});
    add(document, u"seven grey pigs", {});
    open({});
    learnNext(u"g");
    robot.next(Robot::Dialog, IDD_CHECKTRAINING, [&](Seen dialog) {
        // The host changes the page while the check for page 0 is open. The answer that follows
        // concerns positions on page 0 and must not be written to page 1.
        document.goTo(1);
        robot.idle();
        robot.click(dialog.item(IDOK));
    });
    train(4);
    EXPECT_EQ(document.text(1), u"seven grey pigs");
    // The shape was learned all the same, so leaving page 1 offers it to other pages. Escape
    // declines, and page 0 keeps its misreadings.
    robot.next(Robot::Dialog, IDD_APPLYTRAINING, [&](Seen) { robot.key(VK_ESCAPE); });
    document.goTo(0);
    robot.idle();
    EXPECT_EQ(document.text(0), u"a bi9 do9");
}

TEST_F(TrainingTest, TheTestRunLogsEachSuspectWordWithItsEtalonReading) {
    open({u"The *qnick brown fox\njumps *ovcr the *dag"});
    const std::string truth = "The quick brown fox\n\njumps over the dog  \n";
    const std::u16string etalon = folder.file(u"page.gtxt"), log = folder.file(u"run.log");
    platform::replaceFile(etalon, std::as_bytes(std::span(truth)));
    // Three suspect words differ from the true text, "qnick", "ovcr" and "dag". The limit of 2
    // lets the first two be corrected and leaves "dag" out of the log.
    const std::u16string expected =
        u"Etalon file: " + etalon +
        u"\r\n\r\n3 suspect words have been found.\r\n3 correction steps are required.\r\n"
        u"2 steps are enabled.\r\nSkillgraft is disabled.\r\n\r\nCorrecting suspect words...\r\n\r\n"
        u"1)\r\nUser change:\r\n    qnick --> quick\r\n2)\r\nUser change:\r\n    ovcr --> over\r\n"
        u"\r\nCorrection is done.\r\n2 steps were required.\r\n\r\n";
    robot.next(Robot::Dialog, IDD_MENDQUILL, [&](Seen tool) {
        chooseFile(etalon);
        robot.click(tool.item(IDC_MQ_BROWSE_ETALON));
        robot.click(tool.item(IDC_MQ_LIMIT_STEPS));
        // A limit that is switched on without a number can't be run.
        EXPECT_FALSE(tool.item(IDOK).enabled());
        robot.click(tool.item(IDC_MQ_LIMIT));
        robot.type(u"2");
        robot.click(tool.item(IDOK));
        EXPECT_EQ(tool.item(IDC_MQ_LOG).text(), expected);
        EXPECT_TRUE(tool.item(IDOK).focused());
        // Saving twice to the same file must append to it and not overwrite it.
        for (int i = 0; i < 2; ++i) {
            chooseFile(log);
            robot.click(tool.item(IDC_MQ_SAVE_LOG));
        }
        // The second run has to read the file again and find it gone. Both saves were made before,
        // so the message is not in the saved log.
        DeleteFileW(etalon.c_str());
        robot.click(tool.item(IDOK));
        EXPECT_NE(tool.item(IDC_MQ_LOG).text().find(u"Cannot process etalon file: "), std::u16string::npos);
        EXPECT_FALSE(tool.item(IDOK).enabled());
        robot.click(tool.item(IDCANCEL));
    });
    SendMessageW(tec.view(), WM_COMMAND, ID_TEC_FIX_SUSPECTWORDS, 0);
    // Each save writes 84 characters besides the log itself. The log contains the path of the
    // scratch folder, so its length is taken from the text; with 300 characters the file would
    // have 2 * 384 * 2 = 1536 bytes.
    EXPECT_EQ(platform::readFile(log).value().size(), 2 * (84 + expected.size()) * sizeof(WCHAR));
}

TEST_F(TrainingTest, TheWordModeCorrectsWordsThatWereMisreadAlike) {
    open({u"*tbe cat and *otber *tbings, *modern"});
    // The cursor is inside "tbe", and the dialog takes the whole word around it.
    tec.select(1);
    robot.next(Robot::Dialog, IDD_MENDQUILL, [&](Seen tool) {
        EXPECT_EQ(tool.item(IDC_MQ_WORD).text(), u"tbe");
        EXPECT_FALSE(tool.item(IDOK).enabled());
        robot.type(u"the");
        robot.key(VK_RETURN);
        // From "tbe" to "the" the "b" becomes "h". "otber" and "tbings" hold the same misreading
        // and are the two records; "modern" is suspect as well but has no such letter.
        EXPECT_EQ(tool.item(IDC_MQ_RECORD_COUNT).text(), u"2");
        robot.click(tool.item(IDC_MQ_RECORDS).at(5, 5));
        // A click on a record selects its word in the editor while the dialog is still open, and
        // the word is already corrected there.
        EXPECT_EQ(tec.selection(), u"other");
        robot.click(tool.item(IDCANCEL));
    });
    SendMessageW(tec.view(), WM_COMMAND, ID_TEC_FIX_WORDS, 0);
    EXPECT_EQ(document.text(0), u"the cat and other things, modern");
}

TEST_F(TrainingTest, ALongerTextAtTheEndOfALineEndsItOnce) {
    openMisread();
    const auto isLineEnd = [&](int position) { return bool(letters()[position].flags & LETTER_LINEEND); };
    ASSERT_TRUE(isLineEnd(9)); // the last letter of "big"
    learnNext(u"gh");
    answerCheck(IDOK);
    train(2);
    ASSERT_EQ(tec.text().substr(8, 4), u"6igh");
    // The text is now "6agh of 6igh". The mark of the line end sat on the "9" at 9 and must pass
    // to the "h" at 11; left on the "g" at 10 as well, it would end the line twice.
    EXPECT_FALSE(isLineEnd(10));
    EXPECT_TRUE(isLineEnd(11));
}

TEST_F(TrainingTest, ThePictureOfAWordBrokenOverTwoLinesShowsOneOfThem) {
    add(document, u"pi-\n\ngs, a dog", {{u'g', u'9'}});
    store::Page& page = document[0];
    const auto text = std::make_shared<store::PageText>(*page.text);
    const auto body = std::make_shared<store::TextNode>(*text->body);
    const auto box = std::make_shared<store::TextNode>(*body->children[0]);
    // Joins the two paragraphs into one, so that "pi-" and "9s," become a single word with a
    // division in it. The nodes above are copied as well, down from the page's text, and then
    // linked from the inside out.
    const auto joined = std::make_shared<store::Paragraph>(*box->paragraphs.front());
    joined->letters.back().flags |= LETTER_HYPHEN;
    std::ranges::copy(box->paragraphs.back()->letters, std::back_inserter(joined->letters));
    box->paragraphs = {joined};
    body->children = {box};
    text->body = body;
    page.text = text;
    open({});
    learnNext(u"g");
    robot.next(Robot::Dialog, IDD_CHECKTRAINING, [&](Seen dialog) {
        EXPECT_EQ(dialog.item(IDC_CHECK_WORD).text(), u"pi-gs,");
        Robot::save(*dialog.picture(), "training-broken-word");
        const Seen picture = dialog.item(IDC_CHECK_PICTURE);
        int ink = 0;
        // Counts black pixels along the middle row, leaving out 3 at either side for the border.
        for (int x = 3; x < picture.size().cx - 3; ++x)
            ink += picture.pixel(x, picture.size().cy / 2) == 0;
        EXPECT_GT(ink, 0) << "two lines would have a gap in the middle";
        robot.click(dialog.item(IDOK));
    });
    train(3);
}

TEST_F(TrainingTest, ALetterReadAsALineEndHyphenBecomesAnOrdinaryOne) {
    add(document, u"a pig\n\nan egg", {{u'g', u'-'}});
    open({});
    // The "g" at the end of the line was read as "-" and marked as a division by misread().
    ASSERT_TRUE(letters()[4].flags & LETTER_HYPHEN);
    learnNext(u"g");
    answerCheck(IDOK);
    train(4);
    EXPECT_EQ(document.text(0), u"a pig\n\nan egg");
    EXPECT_FALSE(letters()[4].flags & LETTER_HYPHEN) << "it would be left out where it doesn't end a line";
}

TEST(Etalon, AFileThatIsNoTextIsRefusedAndTheLinesStay) {
    const ScratchFolder folder;
    const std::u16string file = folder.file(u"page.gtxt");
    CEtalonData etalon;
    platform::replaceFile(file, std::as_bytes(std::span(std::string_view("one line\r\n\r\nanother\r\n"))));
    ASSERT_TRUE(etalon.Load(file.c_str()));
    // Plain letters in UTF-16 have a zero byte each, which no text of the expected kind contains.
    platform::replaceFile(file, std::as_bytes(std::span(u"in UTF-16")));
    EXPECT_FALSE(etalon.Load(file.c_str()));
    // The line is found by likeness, with "b" for "h", and it comes from the first file: the
    // refused load has left the old lines alone.
    EXPECT_EQ(etalon.FindLine(u"anotber").text(), u"another");
}

TEST(Etalon, ADifferingStretchCountsWhereItStarts) {
    // The range 2 to 8 covers "rnodem" in the second text; the answer is what stands for it in the
    // first. "rn" for "m" and "m" for "rn" both start inside the range, so both count in full.
    EXPECT_EQ(GetAlignedText(u"a modern day", u"a rnodem day", 2, 8).text(), u"modern");
    // "XYZ" at 1 to 4 stands for "ne t". The range begins at 3, inside that stretch but after its
    // start, so none of "ne t" is returned, just the matching "wo".
    EXPECT_EQ(GetAlignedText(u"one two", u"oXYZwo", 3, 6).text(), u"wo");
}
