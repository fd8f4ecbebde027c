// A page that is open in the engine, for the tests of proofreading.
#pragma once

#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/store/Document.h"

#include <gtest/gtest.h>

// Holds a document in memory and an engine that shows one of its pages. Markup goes through
// recognised() into the text of a page, open() appends the page and turns to it, and the tests
// then ask `proofing` or read the text back.
struct ProofedPage : testing::Test {
    struct Engine : LLEDocument {
        // Counts the calls, whichever value the flag gets.
        void OnModifiedFlagChanged(BOOL) override { ++modifications; }
        int modifications = 0;
    };

    // As if recognised: every letter has a place. '^' makes the next letter doubtful, '*' its word suspect to
    // the recogniser; '~' is an unreadable letter and '=' a hyphen that ends a line.
    static store::TextRef recognised(std::u16string_view markup) {
        auto box = std::make_shared<store::TextNode>();
        box->shape = RECT{0, 0, 9000, 9000};
        store::Paragraph paragraph;
        LLELetter next;
        // The added line break closes the last paragraph in the same way as those before it.
        for (const char16_t unit : std::u16string(markup) + u'\n')
            if (unit == u'\n') {
                box->paragraphs.push_back(std::make_shared<store::Paragraph>(std::exchange(paragraph, {})));
            } else if (unit == u'^') {
                next.confidence = 100;
            } else if (unit == u'*') {
                next.flags = LETTER_SUSPECTWORD;
            } else {
                // Letters are 100 wide and stand side by side, so the third of a paragraph reaches
                // from 200 to 300. A mark takes no room.
                const int left = 100 * int(paragraph.letters.size());
                next.place = {left, 0, left + 100, 200};
                next.unit = unit == u'~' ? LLE_REJECTED : unit == u'=' ? LLE_SOFT_HYPHEN : unit;
                // Adds to the flags, so that a '*' right before '=' is not lost.
                next.flags |= unit == u'=' ? LETTER_HYPHEN | LETTER_LINEEND : 0;
                // Leaves a fresh letter behind, so a mark holds for the one letter after it.
                paragraph.letters.push_back(std::exchange(next, {}));
            }
        auto body = std::make_shared<store::TextNode>();
        body->kind = store::LayoutKind::Body;
        body->children = {box};
        return std::make_shared<store::PageText>(store::PageText{.size = {9000, 9000}, .body = body});
    }

    void open(store::TextRef text, std::shared_ptr<store::Picture> picture = nullptr) {
        auto page = std::make_shared<store::Page>();
        page->id = {stored.id, ++stored.lastPageId};
        page->document = &stored;
        page->text = std::move(text);
        page->picture = std::move(picture);
        stored.pages.push_back(page);
        stored.orderChanged();
        // The document is opened once, with the first page; later calls just change the page.
        if (!engine.IsOpened())
            engine.Open(_LS_OBJID{stored.id, 0});
        engine.ClosePage();
        ASSERT_TRUE(engine.OpenPage(stored.count() - 1));
    }
    void open(std::u16string_view markup) { open(recognised(markup)); }
    // With the words that no dictionary has marked, as the editor opens a page.
    void openChecked(std::u16string_view markup) {
        engine.SetProperties({engine.GetProperties().flags | LLE_PROPERTY_NONDICTIONARY});
        open(markup);
        // The empty range stands for the whole page here: the tests expect marks in later
        // paragraphs too.
        proofing.MarkNonDictionaryWords({0, 0});
    }

    std::string text() const { return platform::toUtf8(engine.GetPageText().view()); }
    // Finds the first place of the part, which has to be on the page. The beginning of a word will
    // do.
    LLERange rangeOf(LPCWSTR part) const {
        const int start = engine.GetPageText().Find(part);
        return {start, start + lstrlen(part)};
    }
    LLELetter letterAt(int position) const {
        LLELetterArray letters;
        engine.GetPageLetters(position, 1, letters);
        return letters[0];
    }
    void placeCaret(int position) {
        LLESelection& selection = *engine.GetSelectionHandler();
        selection.SetRange(selection.GetLLEObject(position), selection.GetLLEObject(position));
    }
    // Separated by blanks, after the update that the view runs when it is idle.
    std::string suspects() {
        if (proofing.IsUpdateProofingRequired())
            proofing.UpdateProofing(FALSE);
        std::string all;
        LLEString word;
        LLERange range;
        // Counted along the search and compared below, so each call also checks that the engine's
        // own count agrees with what the search finds.
        int count = 0;
        for (BOOL found = proofing.FindFirstSuspectWord(0, word, range); found;
             found = proofing.FindNextSuspectWord(0, word, range))
            all += (count++ ? " " : "") + platform::toUtf8(word.view());
        EXPECT_EQ(proofing.GetSuspectWordCount(), count);
        return all;
    }

    // Declared before the engine and so destroyed after it. The pages point back to it.
    store::Document stored;
    Engine engine;
    LLEProofing& proofing = *engine.GetProofingHandler();
};
