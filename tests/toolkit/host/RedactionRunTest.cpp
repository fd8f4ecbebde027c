// Redacting as a step of a run: what is marked, and the look at the pictures afterwards.
#include "tests/toolkit/host/WorkflowRig.h"

#include "platform/core/Text.h"
#include "platform/dialogs/Dialog.h"
#include "platform/user/Paint.h"
#include "platform/user/Queue.h"
#include "platform/widgets/ProgressBar.h"
#include "tests/RecognitionData.h"
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/tree/PageEditor.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/PageObjects.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/host/RunWindow.h"
#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/store/KernelPages.h"

using namespace HM;
using platform::Robot;

namespace {

// The tests draw pages from known words, so that what the text says and what the picture shows can
// be made to differ and be checked apart from each other.
struct RedactionRun : testing::Test, WorkflowRig {
    Robot robot;

    // The places of its letters are off by that many twips, as they may be for many reasons.
    store::Page& addRead(const std::u16string& text, int shift = 0) {
        // The picture is drawn once and stays as it is, while the letters of the text get the
        // shifted places. With a shift, blackening by those places misses the ink. The page is
        // returned by reference, so the model has to keep it for as long as a test uses it.
        PageDraft draft({7000, 2000});
        draft.text({300, 300, 6700, 1700}, text, {.points = 16});
        std::shared_ptr<store::Picture> picture;
        const store::TextRef drawn = KernelComposePage(*draft.finish(), 200, picture);
        const store::PageRef page = model->newPage(picture);
        model->insert(-1, {page});
        page->text =
            changed(drawn, {0, INT32_MAX}, [&](LLELetter& letter) { OffsetRect(&letter.place, 0, shift); });
        model->setState(*page, page->state | PS_TEXT | PS_RECOGNISED | PS_PROOFING);
        return *page;
    }
    static store::TextRef changed(const store::TextRef& text, LLERange range,
                                  const std::function<void(LLELetter&)>& change) {
        // Gives back a new root. Callers go on using the text they passed in, as when one test
        // needs it before and after a change. The range is clamped, so INT32_MAX stands for the
        // end of the text.
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(text), ids};
        editor.changeLetters(editor.tree().clamped(range), change);
        return editor.tree().root();
    }
    static void mark(store::Page& page, const std::u16string& word) {
        // Marks the first occurrence alone, and the word has to be there: a failed find would turn
        // into a start of -1. The page's state is left as it was, so a test that needs
        // PS_REDACTIONS sets it by itself.
        const int start = int(textOf(page).find(word));
        page.text = changed(page.text, {start, start + int(word.size())},
                            [](LLELetter& letter) { letter.flags |= LETTER_REDACTIONMARK; });
    }
    static std::u16string textOf(const store::Page& page) {
        return engine::PageTree(page.text).string({0, INT32_MAX});
    }
    // Reads the picture afresh and takes no account of the page's own text, so it tells what can
    // still be made out after blackening. A failed reading gives no words either, which is why
    // some tests also look for words that must have stayed.
    static std::u16string shownOn(const store::Page& page) {
        const ReadingResult read =
            KernelReadPage(ReadingJob(page.picture, {}, true, 0), [](int) { return true; });
        return read.text ? engine::PageTree(read.text).string({0, INT32_MAX}) : u"";
    }
    // The result is S_OK when nothing is left to do, even if a message tells of a word blackened
    // on the second look. It is S_FALSE when something remains that somebody should see to, and a
    // failure when the step could not be done.
    HRESULT redact() {
        EXPECT_EQ(handler->SelectStep(STEP_REDACT, nullptr, nullptr), S_OK);
        return handler->Execute(EXECUTE_AND_WAIT);
    }
};

TEST_F(RedactionRun, FindsTheInkOfAPageThatWasPhotographedAskew) {
    PageDraft draft({7000, 2500});
    draft.text({300, 300, 6700, 2200},
               u"The witness Marlowe lives here, in the old house behind the harbour. Nobody else was there.",
               {.points = 14});
    std::shared_ptr<store::Picture> drawn;
    KernelComposePage(*draft.finish(), 200, drawn);
    // The part reaches beyond the drawing on each side, which adds a margin before the sheet is
    // turned. The text that was composed is dropped: words and places come from the recognition
    // step, which has to cope with the slant.
    const store::Pixels sheet =
        drawn->pixels().part({-200, -400, drawn->width() + 200, drawn->height() + 400});
    const store::PageRef page = model->newPage(store::Picture::from(sheet.rotated(0.35), 200, 200));
    model->insert(-1, {page});
    handler->SelectStep(STEP_RECOGNIZE, nullptr, nullptr);
    ASSERT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
    EXPECT_FALSE(page->state & PS_PENDING);
    mark(*page, u"Marlowe");
    EXPECT_EQ(redact(), S_OK);
    const std::u16string shown = shownOn(*page);
    // The middle of the name is looked for, so a first or last letter that was covered or misread
    // can't hide that the rest is still legible. The words around it must stay, or blackening a
    // whole strip would pass too.
    EXPECT_EQ(shown.find(u"arlow"), std::u16string::npos);
    for (const char16_t* word : {u"The witness", u"lives here", u"Nobody else"})
        EXPECT_NE(shown.find(word), std::u16string::npos) << platform::toUtf8(word);
}

TEST_F(RedactionRun, TakesWhatIsMarkedUnlessItIsToldMore) {
    store::Page &first = addRead(u"The witness Marlowe."), &second = addRead(u"Nothing here.");
    // Nothing is marked yet, so the step has no work and says so instead of reporting success.
    EXPECT_EQ(redact(), S_FALSE);
    EXPECT_NE(ErrorsOf(*handler).find(u"No text is marked for redaction."), std::u16string::npos);

    mark(first, u"Marlowe"); // the pages' flags say nothing of it
    // Nothing is marked on this page, yet its note is searched for what was taken from the other
    // one. It is named and left unchanged.
    second.note = u"Ask Marlowe!";
    EXPECT_EQ(redact(), S_FALSE);
    EXPECT_EQ(textOf(first), u"The witness ███████.");
    EXPECT_EQ(shownOn(first).find(u"arlow"), std::u16string::npos);
    EXPECT_EQ(ErrorsOf(*handler), u"Page 2: The page's note still contains \"Marlowe\".\n");
    EXPECT_EQ(second.note, u"Ask Marlowe!");

    mark(second, u"Nothing");
    // Marked text is not taken by this step, so "Nothing" stays. Tests further down add
    // stmRedactDocument=1 to have it taken.
    load("redact\n"); // of a file, without texts
    EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_FALSE);
    EXPECT_EQ(textOf(second), u"Nothing here.");
}

TEST_F(RedactionRun, TakesWhatWasMarkedBeforeThePageWasTurnedAndReadAnew) {
    store::Page& page = addRead(u"The witness Marlowe lives here.");
    mark(page, u"Marlowe");
    // The text no longer fits the turned picture, and its places would blacken the wrong spots.
    // The step has to fail until the page is read again.
    model->rotate(page, 180);
    EXPECT_TRUE(FAILED(redact()));
    EXPECT_NE(ErrorsOf(*handler).find(u"Page 1 has to be read again"), std::u16string::npos);

    model->rotate(page, 180);
    ASSERT_EQ(handler->SelectStep(STEP_RECOGNIZE, nullptr, nullptr), S_OK);
    ASSERT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
    // The new reading replaces the text, so the mark has to be carried over to the new letters and
    // the state has to tell of it. The redaction that follows relies on both.
    EXPECT_TRUE(page.state & PS_REDACTIONS);
    EXPECT_EQ(redact(), S_OK);
    EXPECT_EQ(textOf(page), u"The witness ███████ lives here.");
    EXPECT_EQ(shownOn(page).find(u"arlow"), std::u16string::npos);
}

// On a page of which nothing is marked: there nobody could.
TEST_F(RedactionRun, NamesWhatPastedPicturesNotesAndLinksStillHave) {
    store::Page &first = addRead(u"The witness is Ann Lindqvist."), &second = addRead(u"Look at this photo:");
    engine::NodeIds ids{second.id.second, 1000};
    engine::PageEditor editor{engine::PageTree(second.text), ids};
    const auto photo = std::make_shared<store::TextNode>(store::TextNode{
        .id = ids.next(), .kind = store::LayoutKind::Picture, .shape = RECT{0, 0, 3500, 1000}});
    // A third page is made just to have its words drawn. Its picture goes into the second page's
    // text, and the page itself is removed again, so that it can't add messages of its own.
    photo->pixels = addRead(u"Lindqvist & Sons").picture;
    model->remove({model->data.pages.back()});
    editor.changeNode(second.text->body->id, [&](store::TextNode& body) { body.children.push_back(photo); });
    // The link has the two names in reverse order with a dot between them, so it is no exact match
    // for "Ann Lindqvist" and is expected as a "May be".
    const int link = LLELinkNumber(u"mailto:lindqvist.ann%40court.example");
    second.text = changed(editor.tree().root(), {0, 4}, [&](LLELetter& letter) { letter.link = link; });
    second.note = u"The Lindqvists, and Ann Lindqvist";
    store::StyleSheet styles = *model->data.styles;
    // A copy of the first style, of which the name alone matters. Styles belong to the document,
    // so the message for it names no page.
    styles.paragraphs.push_back(styles.paragraphs.front());
    styles.paragraphs.back().name = u"Lindqvist's words";
    model->data.styles = std::make_shared<store::StyleSheet>(styles);
    mark(first, u"Ann Lindqvist");
    model->setState(first, first.state | PS_REDACTIONS);
    handler->SelectStep(STEP_REDACT, nullptr, nullptr);
    // Picks pages by PS_REDACTIONS, which was set for the first page alone. The second is outside
    // the selection and must be looked through all the same.
    handler->SelectPages(PS_REDACTIONS, 0);
    EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_FALSE);
    EXPECT_EQ(ErrorsOf(*handler),
              u"Page 2: The picture still shows \"Lindqvist\".\n"
              u"Page 2: May be \"Ann Lindqvist\" and can still be read: "
              u"\"mailto:lindqvist.ann%40court.example\".\n"
              u"Mark Text: May be \"Lindqvist\" and can still be read: \"Lindqvist's words\".\n"
              u"Page 2: The page's note still contains \"Ann Lindqvist\".\n");
    // What is found inside a pasted picture is told but not blackened, so the node must still have
    // the very same picture object.
    EXPECT_EQ(second.text->body->children.back()->pixels, photo->pixels);
}

TEST_F(RedactionRun, LooksAtThePicturesAgain) {
    // Sixteen points are 320 twips, so letters that are off by 700 lie more than two letter
    // heights below their ink. The first blackening misses the name, and reading the picture again
    // has to find it and cover it.
    store::Page& page = addRead(u"The witness Marlowe lives here.\nNothing else is known.", 700);
    mark(page, u"Marlowe");
    EXPECT_EQ(redact(), S_OK);
    EXPECT_EQ(ErrorsOf(*handler), u"Page 1: The picture still showed \"Marlowe\", which is black now too.\n");
    const std::u16string shown = shownOn(page);
    EXPECT_EQ(shown.find(u"arlow"), shown.npos);
    EXPECT_NE(shown.find(u"witness"), shown.npos);
    EXPECT_EQ(textOf(page), u"The witness ███████ lives here.\nNothing else is known.");
}

// The step that read it may have had languages of its own.
TEST_F(RedactionRun, ReadsAPictureInTheLanguageOfItsText) {
    store::Page& page = addRead(u"The witness Marlowe lives here.", 700);
    // The language is part of a format that a letter refers to by number. The format is fetched,
    // changed and given a number again, and the letter gets that one.
    page.text = changed(page.text, {0, INT32_MAX}, [](LLELetter& letter) {
        LLELetterFormat format = LLEFormatOf(letter.format);
        format.character.language = LANGUAGE_ENGLISH;
        letter.format = LLEFormatNumber(format);
    });
    mark(page, u"Marlowe");
    // Set after the letters got English. A second look that went by the document's settings would
    // have nothing to read with, and the message would be that pages were not read again.
    KernelSetLanguages(model->data.settingsId, {LANGUAGE_GERMAN}); // which the tests have no data for
    EXPECT_EQ(redact(), S_OK);
    EXPECT_EQ(ErrorsOf(*handler), u"Page 1: The picture still showed \"Marlowe\", which is black now too.\n");
}

// Otherwise the second look after a list must read the picture. It takes seconds for each page.
TEST_F(RedactionRun, KnowsWhetherATextSaysWhatItsWholePictureDoes) {
    addRead(u"The witness Marlowe lives here.");
    // Fetched anew each time, because transferring and opening put pages into the document while
    // the cases run; a reference kept from the start might no longer be the page in it.
    const auto page = [&] { return model->data.at(0); };
    const auto zones = [&] { return ZoneModel(model, page()); };
    const auto read = [&] {
        load("recognise\n  srcReRec=1\n");
        EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
    };
    const auto commitPixels = [&] {
        // The pixels are the same as before, but they come back as an edited picture. That alone
        // must end the claim that the text says what the picture does, as nobody compares them.
        store::setEditedPicture(page()->picture->token(),
                                page()->picture->withPixels(page()->picture->pixels()));
        EXPECT_EQ(pageObject(*model, page())->CommitImage(), S_OK);
    };
    // The two differ in the case of the first letter, "t" for "T". That is enough for a host's
    // text to count as another one, while setting the drawn text again restores the claim, though
    // the reading had made a text of its own.
    const store::TextRef drawn = page()->text,
                         other = changed(drawn, {0, 1}, [](LLELetter&letter) { letter.unit = u't'; });
    // The cases run in this order on one page, and each starts from what the one before it left.
    // "undoing that" needs the enhancing before it, and "opening it" the file just saved, so none
    // can be moved or left out by itself.
    const struct {
        const char* name;
        std::function<void()> act;
        bool isAsRead;
    } cases[] = {
        {"text from elsewhere", [] {}, false},
        {"reading", read, true},
        {"forgetting the scan's name", [&] { page()->picture = page()->picture->withoutOriginal(); }, true},
        {"a bar of black",
         [&] {
             // Blackening changes the picture too, but it must not cost the claim: a redaction
             // does just this before the second look.
             page()->picture = page()->picture->blackened({{{0, 0, 99, 99}}});
         },
         true},
        {"a host's text", [&] { model->setText(*page(), other, 0); }, false},
        {"its own text again", [&] { model->setText(*page(), drawn, 0); }, true},
        {"another document",
         [&] {
             const CComPtr<IHDocument> other = CreateHostDocument(application);
             model->transfer({page()}, *StoreOf(other), 0, false);
             StoreOf(other)->transfer({StoreOf(other)->data.at(0)}, *model, 0, false);
         },
         true},
        {"saving and opening",
         [&] {
             EXPECT_EQ(saveDocument(*model, folder.file(u"read.kwy")), S_OK);
             EXPECT_EQ(openDocument(*model, folder.file(u"read.kwy")), S_OK);
         },
         true},
        {"enhancing", [&] { zones().enhance(page()->picture->withPixels(page()->picture->pixels())); },
         false},
        {"undoing that", [&] { zones().undo(); }, true},
        {"edited pixels", commitPixels, false},
        {"saving that", [&] { EXPECT_EQ(saveDocument(*model, folder.file(u"edited.kwy")), S_OK); }, false},
        {"opening it", [&] { EXPECT_EQ(openDocument(*model, folder.file(u"edited.kwy")), S_OK); }, false},
        {"reading anew", read, true},
        {"reading in a zone",
         [&] {
             // The zone is made first and read() follows the comma. The text then covers a part of
             // the picture, so it can't vouch for the whole.
             zones().create({200, 200, 2500, 1900}, ZT_TEXT, false), read();
         },
         false},
    };
    for (const auto& [name, act, isAsRead] : cases) {
        act();
        EXPECT_EQ(LLEIsAsRead(*page(), *page()->text), isAsRead) << "after " << name;
    }
}

// With one figure misread, a date is another date, of which recognition may be sure.
TEST_F(RedactionRun, ReadsWordsAgainThatAreNearlyListed) {
    // IsMisread is expected among the words and places to take, IsInDoubt among the doubts alone,
    // and IsAnother in neither.
    enum Result { IsAnother, IsMisread, IsInDoubt };
    // The three dates differ in what is printed. The text says 4/11/2010 and the list 1/11/2010: a
    // printed 1 proves a misreading, a printed 4 proves another date, and a printed 7 agrees with
    // neither, which leaves a doubt.
    const struct {
        std::u16string printed, read, listed;
        Result result;
    } cases[] = {
        {u"Born on 1/11/2010.", u"Born on 4/11/2010.", u"1/11/2010", IsMisread},
        {u"Born on 4/11/2010.", u"Born on 4/11/2010.", u"1/11/2010", IsAnother},
        {u"Born on 7/11/2010.", u"Born on 4/11/2010.", u"1/11/2010", IsInDoubt},
        {u"They want nothing.", u"They wart nothing.", u"want", IsMisread},
        {u"They wart nothing.", u"They wart nothing.", u"want", IsAnother},
        {u"This is a secret.", u"This is a secret.", u"secret", IsAnother}, // for the step itself
        {u"Paul Jones signed.", u"Paul Jones signed.", u"Pauli", IsAnother},
    };
    for (const auto& [printed, read, listed, result] : cases) {
        store::Page& page = addRead(printed);
        // Puts the misreading into the text letter by letter while the picture keeps what was
        // printed. Both strings of a case must have the same length, as next moves on once for
        // each letter.
        auto next = read.begin();
        page.text =
            changed(page.text, {0, int(read.size())}, [&](LLELetter& letter) { letter.unit = *next++; });
        const LLEMisreadText found =
            LLEFindMisreadTexts({listed}, 0, *page.text, *page.picture, {"eng"}, [] { return true; });
        // This constructor takes a count and a value, so the list has the listed text once or not
        // at all.
        EXPECT_EQ(found.words, std::vector<std::u16string>(result == IsMisread ? 1 : 0, listed));
        EXPECT_EQ(found.places.empty(), result != IsMisread);
        EXPECT_EQ(found.doubts.empty(), result != IsInDoubt) << platform::toUtf8(printed);
    }
}

// The surname went by itself. Reading again tells whether the rest of a listed name stands beside it.
TEST_F(RedactionRun, TakesTheMisreadRestOfANameOfWhichAPartIsHidden) {
    // With WasRead the surname is flagged as redacted in the text. With WasMisread it is not
    // flagged, and its place is handed over instead, as for a word that was found by reading
    // again.
    enum Surname { WasRead, WasMisread };
    constexpr int sure = 0, doubtful = 60;
    // The picture shows printed and the text says read; taken is what should go besides the hidden
    // part. Both cases with "Joxn" have "Jozn" in print and differ in doubt alone: the name goes
    // when the reading was doubtful and stays when it was sure. "John" stays even then, since the
    // picture confirms it.
    const struct {
        std::u16string printed, read, hidden, listed, taken;
        Surname surname = WasRead;
        int doubt = sure; // of the first name
    } cases[] = {
        {u"Ask Howard Lindqvist.", u"Ask Howand Lindqvist.", u"Lindqvist", u"Howard Lindqvist", u"Howand"},
        {u"Lindqvist, Howard too.", u"Lindqvist, Howand too.", u"Lindqvist", u"Lindqvist, Howard", u"Howand"},
        {u"Ask Howand Lindqvist.", u"Ask Howand Lindqvist.", u"Lindqvist", u"Howard Lindqvist", u""},
        {u"Ask Martin Castellane.", u"Ask Martin Castetlane.", u"Castetlane", u"Martin Castellane", u"Martin",
         WasMisread},
        {u"Ask Pau! Pettigrew.", u"Ask Pau! Pettigrew.", u"Pettigrew", u"Paul Pettigrew", u"Pau!"},
        {u"Ask Jozn Whitcombe.", u"Ask Joxn Whitcombe.", u"Whitcombe", u"Joan Whitcombe", u""},
        {u"Ask Jozn Whitcombe.", u"Ask Joxn Whitcombe.", u"Whitcombe", u"Joan Whitcombe", u"Joxn", WasRead,
         doubtful},
        {u"Ask John Whitcombe.", u"Ask John Whitcombe.", u"Whitcombe", u"Joan Whitcombe", u"", WasRead,
         doubtful},
        {u"Ask O'Halloran.", u"Ask O*Halloran.", u"", u"O'Halloran", u"O*Halloran"},
        {u"Ask Lindqvist. Howard left.", u"Ask Lindqvist. Howard left.", u"Lindqvist", u"Lindqvist, Howard",
         u""},
        {u"Lindqvist. Howard", u"Lindqvist. Howard", u"Lindqvist", u"Lindqvist, Howard", u"Howard"},
        {u"Lindqvist\nHoward", u"Lindqvist\nHoward", u"Lindqvist", u"Lindqvist, Howard", u""},
    };
    for (const auto& each : cases) {
        store::Page& page = addRead(each.printed);
        std::u16string letters = each.read;
        // A line break takes a position in the text but is no letter to be changed.
        // "Lindqvist\nHoward" has 16 characters and 15 letters, and with the break left in, those
        // after it would be off by one.
        std::erase(letters, u'\n');
        auto next = letters.begin();
        const store::TextRef before = changed(page.text, {0, int(each.read.size())}, [&](LLELetter& letter) {
            letter.unit = *next++;
            letter.confidence = BYTE(each.doubt);
        });
        const engine::PageTree tree(before);
        // Counted in the string with its line break, because ranges count that position too.
        const int start = int(each.read.find(each.hidden));
        const LLERange hidden{start, start + int(each.hidden.size())};
        const bool isRedacted = each.surname == WasRead;
        const store::TextRef after = changed(
            before, hidden, [&](LLELetter& letter) { letter.flags |= isRedacted ? LETTER_REDACTED : 0; });
        const LLEMissedText found = LLEFindRestsOfNames(
            {each.listed}, 0, {nullptr, before, after, page.picture},
            isRedacted ? std::vector<RECT>() : std::vector{engine::placeOf(tree.letters(hidden))}, {"eng"},
            [] { return true; });

        std::u16string taken;
        // Goes through the letters as they were before the hiding and collects those whose middle
        // lies in a found place. A place that merely touches a neighbouring letter doesn't count
        // as taking it.
        for (const LLELetter& letter : tree.letters({0, tree.length()})) {
            const POINT middle{(letter.place.left + letter.place.right) / 2,
                               (letter.place.top + letter.place.bottom) / 2};
            if (std::ranges::any_of(found.places,
                                    [&](const RECT& place) { return PtInRect(&place, middle); }))
                taken += letter.unit;
        }
        EXPECT_EQ(taken, each.taken) << platform::toUtf8(each.read);
        EXPECT_EQ(found.words.empty(), each.taken.empty());
    }
}

// What was marked isn't kept over a stop, so there is nothing to compare the picture with.
TEST_F(RedactionRun, SaysAfterAStopThatMarkedPagesWereNotLookedAtAgain) {
    store::Page& page = addRead(u"The witness Marlowe.");
    mark(page, u"Marlowe");
    load("redact\n  stmRedactDocument=1\n");
    const CComPtr<EventLog> log = EventLog::on(model->root);
    // The stop comes from within the first execution, while the step is under way. The text is
    // redacted nonetheless, but the look at the pictures is still to come.
    log->during = [this](const std::string& event) {
        if (event == EN_WFA_OPE)
            handler->Stop();
    };
    EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_FALSE);
    // Without this the second execution would be stopped as well and never get to its message.
    log->during = nullptr;
    EXPECT_EQ(state(), RUN_STOPPED);
    EXPECT_EQ(textOf(page), u"The witness ███████.");
    EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_FALSE);
    EXPECT_NE(ErrorsOf(*handler).find(u"were not read again"), std::u16string::npos);
    EXPECT_EQ(state(), RUN_FILE);
}

TEST_F(RedactionRun, NamesWhatItCannotTellFromWhatStays) {
    // The name is printed twice and marked once, and the places are off. Reading finds a Marlowe
    // but can't tell the marked one from the one that is to stay, so it is named and not
    // blackened.
    store::Page& page = addRead(u"Here Marlowe saw nothing.\nThen they asked Marlowe again.", 700);
    mark(page, u"Marlowe");
    EXPECT_EQ(redact(), S_FALSE);
    EXPECT_EQ(ErrorsOf(*handler), u"Page 1: The picture still shows \"Marlowe\".\n");
}

TEST_F(RedactionRun, OfMarkedTextNamesItAlsoWhenAListIsLeftFromBefore) {
    store::Page& page = addRead(u"Here Marlowe saw nothing.\nThen they asked Marlowe again.", 700);
    mark(page, u"Marlowe");
    // The listed name is not on the page. The look at the pictures must go by the marked text as
    // well as by the list, or the Marlowe still shown would go unmentioned.
    load("redact\n  stmRedactDocument=1\n  atmRedactList=Thornbury\n");
    EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_FALSE);
    EXPECT_NE(ErrorsOf(*handler).find(u"The picture still shows \"Marlowe\"."), std::u16string::npos);
}

TEST_F(RedactionRun, SaysThatItCouldNotLookAgain) {
    // Leaves recognition without its data while the test runs. The text is redacted all the same,
    // and the missing second look has to be told.
    const RecognitionData none{};
    store::Page& page = addRead(u"The witness Marlowe.");
    mark(page, u"Marlowe");
    EXPECT_EQ(redact(), S_FALSE);
    EXPECT_EQ(textOf(page), u"The witness ███████.");
    EXPECT_NE(ErrorsOf(*handler).find(u"were not read again"), std::u16string::npos);
}

TEST_F(RedactionRun, NeverPassesOverAPageThatWasChangedMeanwhile) {
    store::Page &first = addRead(u"one secret"), &second = addRead(u"two secrets");
    mark(first, u"secret");
    mark(second, u"two");
    LLERedaction redaction(model->data, model->data.pages);
    ASSERT_TRUE(redaction.isNeeded());
    // Works out the changes without touching the pages, as the next check shows. Pages can
    // therefore change until store, which has to notice it.
    ASSERT_TRUE(redaction.prepare([](int) { return true; }));
    EXPECT_EQ(textOf(first), u"one secret");
    mark(second, u"secrets");
    // The second page was prepared with "two" alone marked. Both marks must be gone after storing:
    // 3 and 7 blocks for "two secrets", after the 6 for "secret" on the first page.
    EXPECT_EQ(redaction.store(model->data).size(), 2u);
    EXPECT_EQ(textOf(first) + textOf(second), u"one ██████"
                                              u"███ ███████");
    EXPECT_FALSE(LLERedaction(model->data, model->data.pages).isNeeded());
}

// ---- the window of a run that somebody waits for ----

TEST(RunWindow, PaintsAndTakesNothingButStop) {
    Robot robot;
    // Static, because a window procedure is a plain function pointer and its lambda can't capture.
    // They are set to zero separately, since a static keeps its value when the test is repeated.
    static int painted, posted;
    painted = posted = 0;
    WNDCLASSW description{};
    description.lpszClassName = u"Waiting";
    description.lpfnWndProc = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        painted += message == WM_PAINT;
        posted += message == WM_APP || message == WM_CHAR || message == WM_LBUTTONDOWN;
        return DefWindowProcW(window, message, wParam, lParam);
    };
    RegisterClassW(&description);
    const HWND owner = CreateWindowExW(0, u"Waiting", u"", WS_POPUP | WS_VISIBLE, 0, 0, 600, 400, nullptr,
                                       nullptr, nullptr, nullptr);
    SetFocus(owner);
    robot.idle();
    int stops = 0;
    {
        // The inner scope ends the run window before the last checks, which are about the owner
        // afterwards.
        RunWindow window(owner, u"Redacting", [&] { ++stops; });
        // Adds one input event that is due now and lets the window serve once, as a run would
        // between two pieces of its work.
        const auto serve = [&](platform::InputEvent event) {
            event.due = platform::seat().now();
            platform::addInput(event);
            window.serve(u"Page 1", 40);
        };
        const auto key = [](int code) {
            return platform::InputEvent{
                .kind = platform::InputEvent::Kind::Key, .down = true, .key = UINT(code)};
        };
        PostMessageW(owner, WM_APP, 0, 0);
        serve(key(VK_ESCAPE)); // too early for a window
        EXPECT_EQ(GetActiveWindow(), owner);
        Sleep(1000);
        // Makes the owner need painting and then forgets earlier paints, so the count shows that
        // it is painted while the run is served.
        InvalidateRect(owner, nullptr, TRUE);
        painted = 0;
        // Keys that could press a button in a dialog must not stop the run, as somebody may still
        // be typing when the window appears.
        for (const int typed : {VK_RETURN, VK_SPACE, int('S')})
            serve(key(typed));
        const HWND shown = GetActiveWindow();
        ASSERT_NE(shown, owner);
        EXPECT_GT(painted, 0);
        EXPECT_EQ(stops, 0);
        Robot::save(*robot.picture(), "run-window");

        RECT stop;
        GetWindowRect(GetDlgItem(shown, IDCANCEL), &stop);
        // The first point lies outside the Stop button and must do nothing; the second is inside
        // it. One stop for both clicks shows that the first was dropped.
        for (const POINT point : {POINT{5, 5}, POINT{stop.left + 5, stop.top + 5}})
            for (const bool down : {true, false})
                serve({.kind = platform::InputEvent::Kind::Button, .point = point, .down = down});
        EXPECT_EQ(stops, 1);
        serve(key(VK_ESCAPE));
        EXPECT_EQ(stops, 2);
        // With the capture, mouse input would go to the owner wherever the pointer is. These
        // clicks must not reach it either.
        SetCapture(owner); // a drag that goes on afterwards
        for (const bool down : {true, false})
            serve({.kind = platform::InputEvent::Kind::Button, .point = {5, 5}, .down = down});
        ReleaseCapture();
        EXPECT_EQ(posted, 0);
    }
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_EQ(GetActiveWindow(), owner);
    robot.idle();
    // Nothing had reached the owner until here. Of the posted message and all those keys and
    // clicks, just two arrive now; the rest was dropped and not saved up.
    EXPECT_EQ(posted, 2);
    DestroyWindow(owner);
}

} // namespace
