// A page that was read as it lay askew, and then straightened: the places of its text and zones go with the
// picture. What a redaction leaves is judged by where the page's maker has drawn the name.
#include "tests/toolkit/engine/redaction/Blackening.h"
#include "tests/toolkit/kernel/Camera.h"
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/engine/editing/Session.h"
#include "toolkit/engine/tree/PageEditor.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/framework/Zones.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

using namespace store;

namespace {

constexpr double slant = 0.04;
constexpr int dpi = 200;

// Unites the boxes of the seven letters from the first "Marlowe" on. The text has to contain the
// name. Starting from an empty rectangle is fine, since UnionRect ignores empty ones.
RECT placeOfName(const engine::PageTree& tree) {
    const int start = int(tree.string({0, INT32_MAX}).find(u"Marlowe"));
    RECT place{};
    for (const LLELetter& letter : tree.letters({start, start + 7}))
        UnionRect(&place, &place, &letter.place);
    return place;
}

// The page is first composed straight, and that drawing is kept in level, with the pixel place of
// the name in secret. The page in the model gets the drawing rotated by slant and the text turned
// to match. Tests then straighten, edit and redact through the editor, and judge() compares the
// result with the untouched drawing, not with the places the text claims.
struct StraightenedPages : testing::Test {
    StraightenedPages() {
        PageDraft draft({11000, 5000});
        draft.text({600, 600, 10400, 2000}, u"The witness Marlowe lives here.\nNothing else is known.",
                   {.points = 14});
        draft.text({600, 3600, 10400, 4800}, u"Signed by Harrison today", {.points = 14});
        std::shared_ptr<Picture> drawn;
        // Composing fills drawn and returns the text with the places its letters were really drawn
        // at.
        const TextRef truth = KernelComposePage(*draft.finish(), dpi, drawn);
        level = drawn->pixels();
        secret = drawn->inPixels(placeOfName(engine::PageTree(truth)));

        page = model->newPage(Picture::from(level.rotated(slant), dpi, dpi));
        // The letters are turned by the same slant as the picture, so the page starts out
        // consistent, only askew.
        page->text = Turn::straightening(slant, drawn->sizeInTwips()).of(truth);
        page->state |= HM::PS_TEXT;
        model->insert(-1, {page});
        editor.Open(_LS_OBJID{model->data.id, 0});
        editor.OpenPage(0);
    }

    // Puts the straight drawing in place of the rotated one. The angle is negative because it
    // takes back the turn made in the constructor.
    void straighten() { HM::ZoneModel(model, page).enhance(Picture::from(level, dpi, dpi), -slant); }
    // Each call makes a new ZoneModel, so the steps that undo() and redo() use have to outlive the
    // object that made them.
    HM::ZoneModel zones() { return {model, page}; }
    // Selects the first occurrence of the words. The end lies behind the last letter: "today"
    // found at 50 selects from 50 to 55.
    void select(const char16_t* words) {
        editor.Invalidate(TRUE); // as a view does whose page has changed
        LLESelection& selection = *editor.GetSelectionHandler();
        const int start = editor.GetPageText().Find(words);
        ASSERT_GE(start, 0);
        selection.SetRange(selection.GetLLEObject(start), selection.GetLLEObject(start + lstrlenW(words)));
    }
    void selectAll() {
        editor.Invalidate(TRUE);
        LLESelection& selection = *editor.GetSelectionHandler();
        selection.SetRange(selection.GetLLEObject(0),
                           selection.GetLLEObject(editor.session().tree().length()));
    }
    // The bytes are copied out of the editor's buffer, so they can be pasted after the page has
    // changed.
    std::vector<BYTE> copied() {
        selectAll();
        const UINT copy = editor.CreateClipboardData(LLE_DATA_FOR_COPY);
        DWORD size = 0;
        const void* data = nullptr;
        EXPECT_TRUE(editor.RenderClipboardData(copy, LLE_PAGESTREAM, size, data));
        return {static_cast<const BYTE*>(data), static_cast<const BYTE*>(data) + size};
    }
    void pasteOverAll(const std::vector<BYTE>& bytes) {
        selectAll();
        ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, bytes.data(), int(bytes.size())));
    }
    void redact(const char16_t* words) {
        select(words);
        ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
    }
    // The angle is how the page's picture lies now: 0 once straightened, slant before that. The
    // full drawing and the one with only the name are both rotated to it, and all three pictures
    // are compared at a depth of one bit.
    RedactedInk judge(double angle) const {
        const auto seen = [&](const Pixels& pixels) { return pixels.rotated(angle).inDepth(1); };
        return blackeningOf(seen(level), seen(level.onlyWithin({&secret, 1})),
                            page->picture->pixels().inDepth(1));
    }
    // Nothing of the name may remain, while a loss below 0.01 of the other ink is accepted.
    void expectRedacted(double angle) const {
        EXPECT_EQ(judge(angle).nameLeft, 0);
        EXPECT_LT(judge(angle).restTaken, 0.01);
    }

    // The model is taken from the host, so the host has to be declared before it. Both exist
    // before the constructor's body runs.
    CComPtr<IHDocument> host = CreateHostDocument(nullptr);
    std::shared_ptr<HM::DocumentModel> model = StoreOf(host);
    PageRef page;
    Pixels level;
    RECT secret{};
    LLEDocument editor;
};

TEST_F(StraightenedPages, AreRedactedWhereTheTextLiesNow) {
    const TextRef read = page->text;
    const auto tilted = page->picture;
    straighten();
    redact(u"Marlowe");
    expectRedacted(0);

    // The redaction is undone before the straightening, because a picture that was redacted since
    // is not exchanged by the zones' undo. Here the very same tilted picture comes back, and the
    // name must be hit at its slanted place.
    ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    zones().undo();
    EXPECT_EQ(page->picture, tilted);
    redact(u"Marlowe");
    expectRedacted(slant);
    ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    zones().redo();
    redact(u"Marlowe");
    expectRedacted(0);
}

// The redaction has changed the picture after it was straightened, so undo leaves it as it is. The
// places of the text must then stay straight too, or redacting the second name would miss its ink.
TEST_F(StraightenedPages, KeepTheirPlacesWhenTheirPictureStays) {
    straighten();
    redact(u"Harrison");
    const auto redacted = page->picture;
    zones().undo();
    EXPECT_EQ(page->picture, redacted);
    redact(u"Marlowe");
    EXPECT_EQ(judge(0).nameLeft, 0);
}

// The text step was made on the tilted page but is undone on the straight one, and redone on the
// tilted one again. Each time the text that returns has to take the places of the picture now
// shown, which the redaction at the end checks.
TEST_F(StraightenedPages, KeepTheirUndoStepsButNotTheOldPlaces) {
    select(u"today");
    ASSERT_TRUE(editor.DoCommand(LLC_TEXT, u"yesterday", -1));
    straighten();
    editor.Invalidate(TRUE);
    ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    EXPECT_GE(editor.GetPageText().Find(u"today"), 0);
    zones().undo();
    editor.Invalidate(TRUE);
    ASSERT_TRUE(editor.DoCommand(LLC_REDO));
    EXPECT_GE(editor.GetPageText().Find(u"yesterday"), 0);
    zones().redo();
    redact(u"Marlowe");
    expectRedacted(0);
}

// Page 0 is straightened while the editor shows page 1, so its undo steps must be both kept and
// adjusted without an open editor. Opening the page again has to find them.
TEST_F(StraightenedPages, KeepTheirUndoStepsWhileAnotherPageIsOpen) {
    select(u"today");
    ASSERT_TRUE(editor.DoCommand(LLC_TEXT, u"yesterday", -1));
    model->insert(-1, {model->newPage(page->picture)});
    editor.Destroy();
    editor.Open(_LS_OBJID{model->data.id, 0});
    editor.OpenPage(1);
    straighten();
    editor.Destroy();
    editor.Open(_LS_OBJID{model->data.id, 0});
    editor.OpenPage(0);
    ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    EXPECT_GE(editor.GetPageText().Find(u"today"), 0);
    redact(u"Marlowe");
    expectRedacted(0);
}

// The copied bytes hold places from the tilted picture. Pasting must bring them to the straight
// one, or the redaction would black out the wrong spot.
TEST_F(StraightenedPages, TakePastedTextToWhereItLiesNow) {
    const std::vector<BYTE> bytes = copied();
    straighten();
    pasteOverAll(bytes);
    redact(u"Marlowe");
    expectRedacted(0);

    // Turning drops the text, but not what was copied.
    const RECT former = editor.session().tree().letterAt(0).place;
    // Read before the turn, since a quarter turn exchanges width and height.
    const SIZE sides = page->picture->sizeInTwips();
    ASSERT_TRUE(model->rotate(*page, 90));
    pasteOverAll(bytes);
    const RECT turned = editor.session().tree().letterAt(0).place;
    // A quarter turn clockwise makes the distance from the bottom the new left. On a page 5000
    // high, a letter from 600 down to 900 gets its left edge at 4100 and a width of 300. The
    // tolerance of 2 covers rounding.
    EXPECT_NEAR(turned.left, sides.cy - former.bottom, 2);
    EXPECT_NEAR(turned.top, former.left, 2);
    EXPECT_NEAR(turned.right - turned.left, former.bottom - former.top, 2);
}

// As an older version had read it. A tinge of blue tells the name's ink from the rest on every picture.
TEST_F(StraightenedPages, TakePastedTextToItsInkAlsoWhereACameraLookedFromOneSide) {
    const Camera camera{0.4, 1.5e-4};
    const SIZE size{10000, 11000};
    PageDraft draft(size);
    draft.text({2300, 2600, 7900, 4800}, u"Marlowe is the witness. " + scans::prose, scans::arial);
    draft.text({2300, 7200, 7900, 9000}, scans::prose, scans::arial);
    TextRef drawn;
    const Pixels print = scans::scanOf(draft, &drawn)->pixels();
    engine::NodeIds ids;
    engine::PageEditor text{engine::PageTree(drawn), ids};
    const RECT name = placeOfName(text.tree());
    // The callback gets positions as fractions of the page, so they are scaled to its size before
    // the test against the name's box. Black ink of the name becomes (0, 0, 60), while white paper
    // stays white.
    const auto sheet = scans::shaded(print, [&](int grey, double x, double y) {
        const bool isOfName = PtInRect(&name, {LONG(x * size.cx), LONG(y * size.cy)});
        return RGB(grey, grey, isOfName ? std::max(grey, 60) : grey);
    });
    page = model->newPage(Picture::from(camera.photographOf(sheet->pixels()), scans::dpi, scans::dpi));
    // The letters get their bounds in the photograph, so text and picture agree before the picture
    // is corrected.
    text.changeLetters({0, text.tree().length()}, [&](LLELetter& letter) {
        letter.place = camera.boundsOf(letter.place, *page->picture);
    });
    page->text = text.tree().root();
    page->state |= HM::PS_TEXT;
    model->removeSelected();
    model->insert(-1, {page});
    editor.OpenPage(0);

    // Copied before recognition, so the bytes carry places that belong to the photograph.
    const std::vector<BYTE> bytes = copied();
    const auto photograph = page->picture;
    CComPtr<IWFHandler> workflow;
    host->GetWorkflowHost(&workflow);
    workflow->SelectStep(STEP_RECOGNIZE, nullptr, nullptr);
    ASSERT_EQ(workflow->Execute(EXECUTE_AND_WAIT), S_OK);
    // Without a new picture the pasted places would fit anyway and the test would show nothing.
    ASSERT_NE(page->picture, photograph);
    const Pixels before = page->picture->pixels();
    // Finds the name's ink by colour on the corrected picture, independent of any text place. Blue
    // 60 over red 0 passes the margin of 12, and pure grey has no difference at all.
    const auto inkOfName = scans::shaded(before, [&](int, double x, double y) {
        const COLORREF ink =
            before.colourAt(int(std::lround(x * before.width())), int(std::lround(y * before.height())));
        return GetBValue(ink) > GetRValue(ink) + 12 ? RGB(0, 0, 0) : RGB(255, 255, 255);
    });
    pasteOverAll(bytes);
    redact(u"Marlowe");
    const RedactedInk left =
        blackeningOf(before.inDepth(1), inkOfName->pixels().inDepth(1), page->picture->pixels().inDepth(1));
    EXPECT_EQ(left.nameLeft, 0);
    EXPECT_LT(left.restTaken, 0.01);
}

TEST_F(StraightenedPages, TakeTheirZonesAlong) {
    // A heading above two columns that touch it and each other.
    const RECT places[] = {
        {500, 500, 10500, 1500}, {500, 1500, 5500, 4500}, {5500, 1500, 10500, 4500}, {0, 4600, 3000, 4990}};
    // A set top bit in the result marks a zone that could not be created.
    for (const RECT& place : places)
        ASSERT_EQ(zones().create(place, HM::ZT_TEXT, false) & 0x80000000, 0u);
    const auto shapes = [&] {
        std::vector<RECT> all;
        for (const ZoneRef& zone : page->zones->order)
            all.push_back(zone->data.shape.bound);
        return all;
    };
    straighten();
    const std::vector<RECT> now = shapes();
    int moved = 0;
    for (size_t i = 0; i < now.size(); ++i) {
        // Zones stay upright rectangles: they are moved but keep their size, so the heading stays
        // 10000 wide. The last zone starts at the page's left edge and ends 10 above its lower
        // one, which tests that none is pushed off the page.
        EXPECT_EQ(now[i].right - now[i].left, places[i].right - places[i].left);
        EXPECT_EQ(now[i].bottom - now[i].top, places[i].bottom - places[i].top);
        EXPECT_TRUE(now[i].left >= 0 && now[i].top >= 0 && now[i].right <= 11000 && now[i].bottom <= 5000);
        moved += !EqualRect(&now[i], &places[i]);
        // IntersectRect is false for rectangles that only share an edge, so the columns may go on
        // touching at 5500.
        for (size_t other = 0; other < i; ++other)
            if (RECT both; IntersectRect(&both, &now[i], &now[other]))
                ADD_FAILURE() << "zones " << other << " and " << i << " overlap";
    }
    // Keeps the test from passing when every zone was simply left where it was.
    EXPECT_GE(moved, 2);
    zones().undo();
    for (size_t i = 0; i < now.size(); ++i)
        EXPECT_TRUE(EqualRect(&shapes()[i], &places[i]));
}

// As recognition does with photographs that were taken askew.
TEST_F(StraightenedPages, StayStraightWhenReadingHasStraightenedThem) {
    ASSERT_EQ(zones().create({500, 500, 10500, 1500}, HM::ZT_TEXT, false) & 0x80000000, 0u);
    const auto straight = Picture::from(level, dpi, dpi);
    // Unlike enhance(), this is given the turn itself. It is the opposite of the one that tilted
    // the text in the constructor, so the letters return to where they were drawn.
    zones().straighten(straight, Turn::straightening(-slant, straight->sizeInTwips()));
    EXPECT_EQ(page->zones->order.size(), 1u);
    EXPECT_EQ(zones().undo(), E_FAIL) << "the text's places are exact on this picture only";
    EXPECT_EQ(page->picture, straight);
    redact(u"Marlowe");
    expectRedacted(0);
}

// Older versions straightened the picture alone.
TEST_F(StraightenedPages, OfOlderFilesAreRedactedWhereTheirInkIs) {
    // Only the picture is exchanged, so the text still has its slanted places. The redaction has
    // to find out from the ink that they need a turn.
    page->picture = Picture::from(level, dpi, dpi);
    page->state |= HM::PS_PREPROCESSED;
    redact(u"Marlowe");
    expectRedacted(0);
}

TEST_F(StraightenedPages, AreNotTurnedOntoTheBlackBarsBetweenTheirLines) {
    straighten();
    page->state |= HM::PS_PREPROCESSED;
    // The bars fill the space between the text blocks, up to 3550 where the last block begins at
    // 3600, and the space below it. The places already fit, so so much black must not draw them
    // away from the letters.
    page->picture =
        page->picture->blackened(std::vector<RECT>{{0, 1350, 11000, 3550}, {0, 4050, 11000, 5000}});
    redact(u"Marlowe");
    EXPECT_EQ(judge(0).nameLeft, 0);
}

TEST_F(StraightenedPages, ThatFitNoTurnStayAsTheyAre) {
    // The picture is turned but the text is not, so the letters no longer lie on their ink. The
    // redaction must refuse instead of blackening a wrong place.
    page->picture = Picture::from(level.turned(1, false), dpi, dpi);
    page->state |= HM::PS_PREPROCESSED;
    const auto former = page->picture;
    select(u"Marlowe");
    try {
        editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION);
        FAIL();
    } catch (LLEException* error) {
        // The error is thrown as a pointer that the catcher owns, and the temporary unique_ptr
        // deletes it after the comparison.
        EXPECT_EQ(std::unique_ptr<LLEException>(error)->GetErrorString(),
                  u"Page 1 has to be read again before it can be redacted.");
    }
    // A refused redaction must change neither the picture nor the text.
    EXPECT_EQ(page->picture, former);
    EXPECT_GE(editor.GetPageText().Find(u"Marlowe"), 0);
}

} // namespace
