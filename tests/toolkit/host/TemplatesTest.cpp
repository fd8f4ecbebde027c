// Zone and enhancement templates in runs.
#include "toolkit/framework/workflow/Templates.h"

#include "tests/toolkit/host/WorkflowRig.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/framework/ZoneModel.h"

using namespace HM;

namespace {

struct Templates : testing::Test, WorkflowRig {
    platform::Robot robot;
    const std::u16string path = folder.file(u"Heads.zon");

    // Three pages with a head and a foot. The first has a zone on its foot; the template has one on the head,
    // which reaches beyond the page, and a table that lies wholly outside.
    Templates() {
        // The pages made below are 5000 wide, so the text zone from 100 to 9000 runs past their
        // right edge, and the table, which starts at 6000, has no part on them.
        store::Page larger{.state = 0};
        for (const auto& [type, place] : {std::pair(ZT_TEXT, RECT{100, 100, 9000, 900}),
                                          std::pair(ZT_TABLE, RECT{6000, 3000, 9000, 4000})})
            larger.zones->order.push_back(std::make_shared<store::Zone>(store::Zone{
                .id = ++larger.zones->lastId, .data = {.type = type, .shape = place, .grid = {3000, 1000}}}));
        EXPECT_TRUE(writeZoneTemplate(path, larger));
        for (int i = 0; i < 3; ++i) {
            PageDraft draft({5000, 2000});
            draft.text({300, 300, 4700, 800}, u"Head");
            draft.text({300, 1200, 4700, 1700}, u"Foot");
            std::shared_ptr<store::Picture> picture;
            KernelComposePage(*draft.finish(), 100, picture);
            model->insert(-1, {model->newPage(picture)});
        }
        // From 1000 to 1900 this zone takes in the foot, drawn from 1200 to 1700, and leaves out
        // the head, so the first page reads as F as long as it keeps its own zones.
        ZoneModel(model, model->data.at(0)).create({100, 1000, 4900, 1900}, ZT_TEXT, false);
        ZoneModel(model, model->data.at(0)).setBackground(false);
    }

    // Runs the recognition step alone. A test calls this several times in a row and expects other
    // letters each time, so pages that already have a text must be read again.
    HRESULT recognize() {
        handler->SelectStep(STEP_RECOGNIZE, nullptr, nullptr);
        handler->SetParam(CComBSTR(CString(SP_RECOGNISEAGAIN)), CComVariant(true), 0);
        return handler->Execute(EXECUTE_AND_WAIT);
    }
    // The capital letters of each page.
    std::u16string initials() const {
        // Head and Foot have one capital each, so a page gives H, F, both or nothing. The
        // semicolon comes also for a page without a text, which makes three unread pages ";;;".
        std::u16string found;
        for (const store::PageRef& page : model->data.pages) {
            for (const LLELetter& letter : page->text ? LLEGetLetters(*page->text) : std::vector<LLELetter>())
                if (letter.unit == u'H' || letter.unit == u'F')
                    found += letter.unit;
            found += u';';
        }
        return found;
    }
    std::string zoningStep() const {
        return "zone\n  atmMANZONE=0\n  atmZoneTemplateFile=" + platform::toUtf8(path) + "\n";
    }
};

} // namespace

// The first page keeps the zone it has, hence F, and the two without zones take the template's
// head. With no template they are read whole, hence HF.
TEST_F(Templates, TheDocumentsTemplateServesPagesWithoutZonesUntilAnotherLayoutIsChosen) {
    document->SetZoneTemplate(CComBSTR(path.c_str()), VARIANT_FALSE);
    EXPECT_EQ(recognize(), S_OK);
    EXPECT_EQ(initials(), u"F;H;H;");
    document->SetZoneTemplate(nullptr, VARIANT_FALSE);
    EXPECT_EQ(recognize(), S_OK);
    EXPECT_EQ(initials(), u"F;HF;HF;");

    // The template is now kept in the document under a name, and VARIANT_TRUE goes with that name
    // where VARIANT_FALSE went with a path. The file is deleted before the run, so the zones can
    // only come from the embedded copy.
    document->AddEmbedded(EMBEDDED_ZONETEMPLATE, CComBSTR(path.c_str()), CComBSTR(u"Own"));
    document->SetZoneTemplate(CComBSTR(u"Own"), VARIANT_TRUE);
    DeleteFileW(path.c_str());
    EXPECT_EQ(recognize(), S_OK);
    EXPECT_EQ(initials(), u"F;H;H;");
}

TEST_F(Templates, AZoningStepGivesEveryPageTheZonesAsOneUndoStep) {
    load(zoningStep() + "recognise\n");
    EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK) << "nobody has to take a turn";
    // Unlike the document's template, the step also replaces the zone that the first page had,
    // which would have given F.
    EXPECT_EQ(initials(), u"H;H;H;");
    const store::PageRef page = model->data.at(0);
    // Of the template's two zones the table is dropped, as it lies outside the page, and the text
    // zone's right edge is cut from 9000 to the picture's width.
    ASSERT_EQ(page->zones->order.size(), 1u);
    EXPECT_EQ(page->zones->order[0]->data.shape.bound.right, page->picture->sizeInTwips().cx);

    const store::TextRef text = page->text;
    // The second run sets zones equal to those that are there. Comparing the pointers shows that
    // the text is the very same object and not an equal one read anew.
    handler->Execute(EXECUTE_AND_WAIT);
    EXPECT_EQ(page->text, text) << "the same zones don't outdate the text";
    // A single undo leads back to the zone from the constructor, whose top is 1000 where the
    // template's is 100, although the step has run twice by now.
    ZoneModel(model, page).undo();
    EXPECT_EQ(page->zones->order.at(0)->data.shape.bound.top, 1000);
}

TEST_F(Templates, ADamagedTemplateEndsTheRun) {
    const std::string whole = read(u"Heads.zon");
    // Each shorter beginning of the file must be refused, from the empty one to the one that lacks
    // just the last byte. That last one stays on the disk, and the runs below use it.
    for (size_t length = 0; length < whole.size(); ++length)
        EXPECT_FALSE(readZoneTemplate(write(u"Heads.zon", whole.substr(0, length))));
    // The same damaged file serves as a zone template and as an enhancement template. Either step
    // must fail before recognition has read a page.
    for (const std::string& step :
         {zoningStep(), "preprocess\n  sipFILENAME=" + platform::toUtf8(path) + "\n"}) {
        load(step + "recognise\n");
        EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), E_FAIL);
        EXPECT_EQ(initials(), u";;;");
    }
    document->SetZoneTemplate(CComBSTR(path.c_str()), VARIANT_FALSE);
    EXPECT_EQ(recognize(), E_FAIL);
    // Page 1 has a zone of its own and needs no template, so page 2 is the first that fails. Page
    // 3 isn't reported, as the run has ended by then.
    EXPECT_EQ(reported(WFSEVERITY_ERROR), u"Page 2;");
}

TEST_F(Templates, AnEnhancementTemplateSaysWhatIsDone) {
    const store::PageRef page = model->data.at(0);
    // Turned a little, so that the enhancement has something to put right.
    const auto skewed = store::Picture::from(page->picture->pixels().rotated(0.05), 100, 100);
    const auto isChangedBy = [&](const Cleaning& cleaning) {
        // Each run starts from the skewed picture again, or the second would work on what the
        // first has left.
        model->setPicture(*page, skewed);
        EXPECT_TRUE(writeEnhancementTemplate(path, cleaning));
        load("preprocess\n  sipFILENAME=" + platform::toUtf8(path) + "\n");
        EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
        return page->picture->toBytes() != skewed->toBytes();
    };
    // With all three switched off the picture must stay the same byte for byte, while the default
    // values must change it.
    EXPECT_FALSE(isChangedBy({false, false, false}));
    EXPECT_TRUE(isChangedBy({}));
}
