// What the text editor asks of the framework's pages: statistics, engine objects, letters and edited pixels.
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/Character.h"
#include "toolkit/framework/PageObjects.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/kernel/PageImages.h"

#include <gtest/gtest.h>

namespace {

// Draws the words in bold 14 point onto a draft page and returns the finished text.
// ACharacterTellsItsLetterAndLook depends on this look: it expects the size 1400, the points times
// 100, and the bold flag.
store::TextRef textOf(const std::u16string& words) {
    PageDraft draft;
    draft.text({0, 0, 5000, 5000}, words, {.points = 14, .bold = true});
    return draft.finish();
}

// Takes a page object or the document object, since both have GetStatistics. The index picks one
// of the STAT_SIZE numbers that GetData fills in; a failed call shows as a failed expectation and
// leaves zeros.
LONG numberOf(auto* owner, int index) {
    CComPtr<HM::IStatistics> statistics;
    LONG numbers[HM::STAT_SIZE] = {};
    EXPECT_EQ(owner->GetStatistics(&statistics), S_OK);
    EXPECT_EQ(statistics->GetData(numbers), S_OK);
    return numbers[index];
}

// Two pages with three words and one word, each with an acquisition time of 20, so the totals
// start at 4 and 40. The page object stands for the first page.
struct TextObjects : testing::Test {
    TextObjects() {
        const auto black = platform::Surface::create(40, 60, platform::PixelFormat::Rgb32);
        for (const char16_t* words : {u"one two three", u"four"}) {
            const auto added = model->newPage(std::make_shared<store::Picture>(*black, 300, 300));
            added->acquisitionTime = 20;
            model->insert(-1, {added});
            model->setText(*added, textOf(words), 0);
        }
        page = HM::pageObject(*model, model->data.at(0));
        // Drops the events of the setup, so that tests see just their own.
        log->take();
    }
    LONG totalWords() { return numberOf(model->object, HM::STAT_WORDS); }

    // These are initialised from the top down, before the constructor's body, and each one is made
    // from one above it. Keep the order.
    CComPtr<IHApplication> application = CreateHostApplication();
    CComPtr<IHDocument> host = CreateHostDocument(application);
    std::shared_ptr<HM::DocumentModel> model = StoreOf(host);
    CComPtr<EventLog> log = EventLog::on(model->root);
    CComPtr<HM::IPage> page;
};

// The words go 3+1=4, then 3+1+3=7 with the copied page at the end. Without the middle page it is
// 3+3=6, undo brings 7 back, turning the first page drops its text and leaves 1+3=4, and closing
// leaves nothing.
TEST_F(TextObjects, TotalsFollowPagesAndTheirTexts) {
    EXPECT_EQ(totalWords(), 4);
    EXPECT_EQ(numberOf(model->object, HM::STAT_ACQUISITIONTIME), 40);
    model->transfer({model->data.at(0)}, *model, -1, true);
    EXPECT_EQ(totalWords(), 7);
    model->remove({model->data.at(1)});
    EXPECT_EQ(totalWords(), 6);
    model->undo();
    EXPECT_EQ(totalWords(), 7);
    page->Rotate(90);
    EXPECT_EQ(totalWords(), 4);
    model->close();
    EXPECT_EQ(totalWords(), 0);
}

// The text is put straight into the record, past setText, and the counts still follow: 5 words on
// the page, 5+1=6 in all. Listeners hear of it through Update, with the page's index or with -1
// for the whole document.
TEST_F(TextObjects, WhatTheEngineWritesIsCountedAndUpdateAnnouncesIt) {
    model->data.at(0)->text = textOf(u"a b c d e");
    EXPECT_EQ(numberOf(page.p, HM::STAT_WORDS), 5);
    EXPECT_EQ(totalWords(), 6);

    CComPtr<HM::IStatistics> own, totals;
    page->GetStatistics(&own);
    model->object->GetStatistics(&totals);
    own->Update(0, 0);
    totals->Update(0, 0);
    EXPECT_EQ(log->take(), "PStatisticsChanged Index=0; PStatisticsChanged Index=-1");
}

TEST_F(TextObjects, EngineObjectsNameTheStoredDocumentAndPage) {
    CComPtr<HM::IEngineObject> ofDocument, ofPage, none;
    const _LS_OBJID* id = nullptr;
    model->object->GetEngineDocument(&ofDocument);
    ofDocument->GetObjectID(&id);
    EXPECT_EQ(store::findDocument(*id), &model->data);
    page->GetEnginePage(&ofPage);
    ofPage->GetObjectID(&id);
    EXPECT_EQ(store::findPage(*id), model->data.at(0));
    page->Rotate(90);
    // Turning the page has dropped its text, so there is no engine page to hand out.
    EXPECT_EQ(page->GetEnginePage(&none), E_FAIL);
}

TEST_F(TextObjects, ACharacterTellsItsLetterAndLook) {
    CComPtr<IUnknown> object, properties;
    EXPECT_EQ(page->GetCharacter(0, -1, -1, 99, &object), E_INVALIDARG);
    // Positions count from 0 and include the blank: in "one two three" the 4 is the t of "two",
    // while 99 above lies past the end.
    ASSERT_EQ(page->GetCharacter(0, -1, -1, 4, &object), S_OK);
    CComQIPtr<HM::ICharacterObject>(object)->GetProperties(0, &properties, 1);
    const HM::CharacterRecord* record = nullptr;
    CComQIPtr<HM::ICharacter>(properties)->GetRecord(&record);
    EXPECT_EQ(std::tuple(record->unit, record->size, record->look),
              std::tuple(LONG(u't'), 1400, DWORD(LLE_LOOK_BOLD)));
}

TEST_F(TextObjects, EditedPixelsAreCommittedUnlessThePictureHasChangedMeanwhile) {
    CComPtr<HM::IImage> image;
    CComPtr<HM::IEngPage> edited;
    HPAGE token = nullptr;
    page->GetImage(HM::IMG_PAGE, &image);
    image->GetHPAGE(&edited);
    edited->GetHPAGE(&token);
    const IMGINFO info{1, 1, 300, 300, 4, 8, 0x0802};
    const BYTE white[4] = {0xFF};
    ASSERT_EQ(krnPutImgArea(0, &info, white, token, 2, 3, 0), 0);

    ASSERT_EQ(page->SetHPAGE(edited), S_OK);
    ASSERT_EQ(page->CommitImage(), S_OK);
    EXPECT_EQ(log->take(), "PImageChanged Index=0");
    EXPECT_EQ(model->data.at(0)->picture->pixels().colourAt(2, 3), RGB(255, 255, 255));
    // The commit itself has replaced the page's picture, so the edited copy no longer belongs to
    // the present one and is refused.
    EXPECT_EQ(page->SetHPAGE(edited), E_INVALIDARG);
}

} // namespace
