// Pages are named by letters in the order in which they came: "abc" is a document of three.
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/tree/PageEditor.h"
#include "toolkit/framework/PageObjects.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/store/PageText.h"
#include "toolkit/support/Calls.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// Checks how a document model inserts, moves, removes and transfers pages, and how undo and redo
// behave within one document and between several. A Fixture joins a host document, the model
// behind it and a log of the events it raises. A test changes the model directly or through the
// host interfaces, then compares the page order, read as a string, and often the logged text.
// Taking the log also empties it, so tests drain it before the step they watch. The insertions
// made by the constructor are undo steps too, so an undo that goes too far takes setup pages away.
std::shared_ptr<store::Picture> blankPicture(int width = 40, int height = 60) {
    const auto surface = platform::Surface::create(width, height, platform::PixelFormat::Rgb32);
    return std::make_shared<store::Picture>(*surface, 300, 300);
}

// The first four members are each made from the one before, and members are initialised in the
// order they are declared in, so that order must stay.
struct Fixture {
    CComPtr<IHApplication> application = CreateHostApplication();
    CComPtr<IHDocument> host = CreateHostDocument(application);
    std::shared_ptr<HM::DocumentModel> model = StoreOf(host);
    CComPtr<EventLog> log = EventLog::on(model->root);
    // Keeps the constructor's pages even after they have left the document, which lets pages()
    // still name a removed one. Pages inserted or transferred later are not added by themselves.
    store::PageList all;

    explicit Fixture(const std::string& letters = "") {
        for (const char letter : letters) {
            all.push_back(model->newPage(blankPicture()));
            // The first character of the note is the page's name. order() and pages() look at
            // nothing else, so a test may lengthen a note but must keep its first letter.
            all.back()->note = std::u16string(1, char16_t(letter));
            // Index -1 appends. Each letter is a step of its own: one undo after Fixture("xy")
            // leaves "x".
            model->insert(-1, {all.back()});
        }
        // The first page put into an empty document gets selected by that, so the selection is
        // cleared and the events of the setup are dropped.
        model->selectAll(false);
        log->take();
    }
    // The result follows the letters asked for, not the document: "ba" gives b first. A letter
    // that has no page is passed over.
    store::PageList pages(const std::string& letters) const {
        store::PageList result;
        for (const char letter : letters)
            for (const auto& page : all)
                if (page->note[0] == char16_t(letter))
                    result.push_back(page);
        return result;
    }
    std::string order() const {
        std::string text;
        for (const auto& page : model->data.pages)
            text += char(page->note[0]);
        return text;
    }
    // A negative index means that no page is active. It has to be tested first, as it would be a
    // huge subscript once cast to size_t.
    char active() const { return model->data.active < 0 ? '-' : order()[size_t(model->data.active)]; }
};

TEST(Document, FirstPageBecomesActiveAndSelected) {
    Fixture f;
    f.model->insert(-1, {f.model->newPage(blankPicture()), f.model->newPage(blankPicture())});
    // The first page becomes active as soon as it is in, so that event stands between the two
    // insertions.
    EXPECT_EQ(f.log->take(),
              "NewPage Index=0; ActPChanged OldIndex=-1 NewIndex=0 ForceFlag=0; NewPage Index=1");
    EXPECT_EQ(f.model->selected().size(), 1u);
}

// The target index counts places in the order before the move, with the moving pages still in it.
// Moving a before 3 puts it in front of d and gives "bcade"; moving b before 1 or before 2 leaves
// it where it is. An index beyond the end, such as 99, means the end.
TEST(Document, MovingPagesKeepsTheActivePage) {
    const struct {
        const char* pages;
        int before;
        const char* order;
    } cases[] = {{"a", 3, "bcade"},  {"a", 5, "bcdea"},   {"e", 0, "eabcd"},
                 {"ac", 0, "acbde"}, {"bd", 4, "acbde"},  {"b", 1, "abcde"},
                 {"b", 2, "abcde"},  {"ab", 99, "cdeab"}, {"ce", 2, "abced"}};
    for (const auto& c : cases) {
        Fixture f("abcde");
        f.model->goTo(2, false);
        f.log->take();
        f.model->move(f.pages(c.pages), c.before);
        EXPECT_EQ(f.order(), c.order) << c.pages << " before " << c.before;
        EXPECT_EQ(f.active(), 'c');
        // A move that changes nothing raises no event and leaves no step, so an undo here would
        // take back an insertion of the setup instead.
        if (f.order() == "abcde") {
            EXPECT_EQ(f.log->take(), "");
            continue;
        }
        EXPECT_TRUE(f.log->take().starts_with("MovePages"));
        f.model->undo();
        EXPECT_EQ(f.order(), "abcde");
        EXPECT_EQ(f.active(), 'c');
    }
}

TEST(Document, SingleMovesAreUndoneAndRedoneAmongOtherSteps) {
    for (int from = 0; from < 4; ++from)
        for (int before = 0; before <= 4; ++before) {
            Fixture f("abcde");
            f.model->goTo(1, false);
            f.model->remove(f.pages("e"));
            // With from 0 and before 2, "abcd" becomes "bacd", and the next move makes it "dbac".
            // Page b stays active throughout.
            f.model->move({f.model->data.at(from)}, before);
            f.model->move(f.pages("d"), 0);
            EXPECT_EQ(f.active(), 'b');
            const std::string moved = f.order();
            // Some of these moves change nothing and leave no step, so the number of undos differs
            // from round to round. Only undoing the removal brings e back, so the loop can't stop
            // early, and it ends before the setup is touched.
            while (f.order() != "abcde")
                ASSERT_TRUE(f.model->undo());
            while (f.model->redo())
                ;
            EXPECT_EQ(f.order(), moved);
        }
}

TEST(Document, UndoAndRedoPassThroughEveryFormerOrder) {
    // The fixed seed repeats the same random numbers on each run, so a failure can be reproduced.
    std::mt19937 random(1);
    Fixture f("abcdef");
    std::vector<store::PageList> orders{f.model->data.pages};
    while (orders.size() < 90) {
        // The place may equal the page count, which puts pages behind the last one.
        const int place = int(random() % unsigned(f.model->data.count() + 1));
        store::PageList some;
        std::ranges::sample(f.model->data.pages, std::back_inserter(some), 1 + random() % 3, random);
        if (const auto what = random() % 3; what == 0)
            f.model->insert(place, {f.model->newPage(blankPicture()), f.model->newPage(blankPicture())});
        else if (what == 1)
            f.model->remove(some);
        else
            f.model->move(some, place);
        // Only changed orders are kept, because an operation without effect leaves no step. So
        // entry i and step i stay in line, which the two loops below rely on.
        if (f.model->data.pages != orders.back())
            orders.push_back(f.model->data.pages);
    }
    // The last entry is the present order, so the first undo must lead to the one before it. With
    // 90 orders that makes 89 undos, and the steps of the setup stay untouched.
    for (size_t i = orders.size() - 1; i-- > 0;) {
        ASSERT_TRUE(f.model->undo());
        ASSERT_EQ(f.model->data.pages, orders[i]) << i;
    }
    for (size_t i = 1; i < orders.size(); ++i) {
        ASSERT_TRUE(f.model->redo());
        ASSERT_EQ(f.model->data.pages, orders[i]) << i;
    }
    EXPECT_FALSE(f.model->canRedo());
}

TEST(Document, RemovingPagesTellsBeforeAndAfter) {
    Fixture f("abcde");
    f.model->goTo(3, false);
    f.log->take();
    f.model->remove(f.pages("bd"));
    // The active page d goes itself, so the old index is given as -1. The next page, e, takes
    // over, and its new index 2 is counted in "ace".
    EXPECT_EQ(f.log->take(), "BeginRemovePages IndexVector=1,3; RemovePages IndexVector=1,3; "
                             "ActPChanged OldIndex=-1 NewIndex=2 ForceFlag=0");
    EXPECT_EQ(f.order(), "ace");
    EXPECT_EQ(f.active(), 'e');

    f.model->remove(f.pages("ace"));
    // No page is left to become active, so no change of the active page is announced.
    EXPECT_EQ(f.log->take(), "BeginRemovePages IndexVector=0,1,2; RemovePages IndexVector=0,1,2");
    EXPECT_EQ(f.active(), '-');

    f.model->undo();
    f.model->undo();
    EXPECT_EQ(f.order(), "abcde");
    f.model->redo();
    EXPECT_EQ(f.order(), "ace");
}

// While the removal is being announced a handler can still ask the page for its old index;
// afterwards the same call fails. Undo revives the very same page object, so a pointer that a
// client kept works again.
TEST(Document, RemovedPageKeepsItsIndexUntilEverybodyKnows) {
    Fixture f("abc");
    const auto page = HM::pageObject(*f.model, f.pages("b")[0]);
    LONG seen = -1, index = 0;
    f.log->during = [&](const std::string& event) {
        if (event == "RemovePage")
            page->GetIndex(&seen);
    };
    f.model->remove(f.pages("b"));
    EXPECT_EQ(seen, 1);
    EXPECT_EQ(page->GetIndex(&index), E_FAIL);
    f.model->undo();
    EXPECT_EQ(page->GetIndex(&index), S_OK);
    EXPECT_EQ(index, 1);
    EXPECT_EQ(HM::pageObject(*f.model, f.pages("b")[0]).p, page.p);
}

// The handler removes a while the removal of a and b is only announced. The outer call must cope
// with a page that has gone meanwhile, and one undo must bring both back.
TEST(Document, HandlerMayRemoveWhatIsAboutToGo) {
    Fixture f("abc");
    f.log->during = [&](const std::string& event) {
        if (event == "BeginRemovePages") {
            f.log->during = nullptr;
            f.model->remove(f.pages("a"));
        }
    };
    f.model->remove(f.pages("ab"));
    EXPECT_EQ(f.order(), "c");
    f.model->undo();
    EXPECT_EQ(f.order(), "abc");
}

TEST(Document, PagesTravelWithWhatBelongsToThem) {
    Fixture from("abc"), to("xy");
    // The selection is what MovePages acts on here, so b is the page that goes. The flag is set on
    // the page itself, without going through the model.
    from.all[1]->state |= HM::PS_SELECTED | HM::PS_RECOGNISED;
    CComPtr<IPages> pages;
    from.host->GetPages(&pages);
    EXPECT_EQ(pages->MovePages(1, to.host, CComVariant(1)), S_OK);
    EXPECT_EQ(from.order(), "ac");
    EXPECT_EQ(to.order(), "xby");
    const auto arrived = to.model->data.at(1);
    EXPECT_EQ(arrived->state, 0x8001 | HM::PS_RECOGNISED);
    // Both pages point to the same picture object, but the page in the new document has an id of
    // its own.
    EXPECT_EQ(arrived->picture, from.all[1]->picture);
    EXPECT_NE(arrived->id, from.all[1]->id);

    // An undo in the source takes the page out of the target as well.
    from.model->undo();
    EXPECT_EQ(from.order() + " " + to.order(), "abc xy");
}

TEST(Document, UndoingAnArrivalLosesNoPage) {
    const auto move = [](Fixture& from, Fixture& to) {
        from.all[1]->state |= HM::PS_SELECTED;
        CComPtr<IPages> pages;
        from.host->GetPages(&pages);
        pages->MovePages(1, to.host, CComVariant(1));
    };
    Fixture from("abc"), to("xy");
    move(from, to);
    // Each round starts and ends with b in the second document. Whichever side undoes the move,
    // both documents change, and only that side may redo it.
    for (Fixture* const undoes : {&to, &from, &to}) {
        Fixture& other = undoes == &to ? from : to;
        undoes->model->undo();
        EXPECT_EQ(to.order() + " " + from.order(), "xy abc");
        EXPECT_FALSE(other.model->canRedo()) << "or the page would be in neither";
        undoes->model->redo();
        EXPECT_EQ(to.order() + " " + from.order(), "xby ac");
    }

    // Removing the arrived page is a step of the second document alone, so undoing it must not
    // send the page back to the first.
    to.model->remove({to.model->data.at(1)});
    to.model->undo();
    EXPECT_EQ(to.order() + " " + from.order(), "xby ac") << "only its arrival concerns the other document";

    from.model->remove(from.pages("a"));
    // The arrival can still be undone although the source has since removed a. Page b returns and
    // a stays away until the source undoes its own step.
    to.model->undo();
    EXPECT_EQ(to.order() + " " + from.order(), "xy bc") << "after another step there";
    from.model->undo();
    EXPECT_EQ(to.order() + " " + from.order(), "xy abc") << "which alone is undone there";

    move(from, to);
    to.model->remove({to.model->data.at(1)});
    from.model->undo();
    // Neither the removal nor the arrival can be undone any more, as b is back in its source. The
    // undo therefore reaches the setup step that added y, and the redo below restores y for the
    // next scene.
    to.model->undo();
    EXPECT_EQ(to.order() + " " + from.order(), "x abc") << "the removed page is back already";
    to.model->redo();

    Fixture closed("abc");
    move(closed, to);
    // Closing empties the source, so the page has nowhere to return to and must stay in the
    // target.
    closed.model->close();
    to.model->undo();
    EXPECT_EQ(to.order() + " " + closed.order(), "xby ") << "it can't go back";
}

TEST(Document, APageThatWasWorkedOnIsNotTakenAway) {
    using Work = void (*)(HM::DocumentModel&, const store::PageRef&);
    // Five kinds of work that tie a page to its document: changing the note, the text, the
    // rotation, the zones or the picture.
    const Work works[] = {
        [](auto& model, const auto& page) { model.setNote(*page, u"bb"); },
        [](auto& model, const auto& page) {
            model.setText(*page, std::make_shared<store::PageText>(), page->zones->revision);
        },
        [](auto& model, const auto& page) { model.rotate(*page, 90); },
        [](auto& model, const auto& page) {
            HM::ZoneModel(model.shared_from_this(), page).create({0, 0, 90, 90}, HM::ZT_TEXT, false);
        },
        [](auto& model, const auto& page) {
            HM::ZoneModel(model.shared_from_this(), page).enhance(blankPicture());
        }};
    for (const Work work : works) {
        Fixture f("a");
        const store::PageRef came = f.model->newPage(blankPicture());
        came->note = u"b";
        const store::PageRef untouched = f.model->newPage(blankPicture());
        untouched->note = u"c";
        // Both pages arrive in one step. Work on one of them therefore keeps the other too, and
        // the older insertion of a can't be undone either.
        f.model->insert(-1, {came, untouched});
        EXPECT_TRUE(f.model->undo());
        EXPECT_TRUE(f.model->redo());
        work(*f.model, came);
        EXPECT_FALSE(f.model->canUndo());
        EXPECT_FALSE(f.model->undo());
        EXPECT_EQ(f.order(), "abc") << "none of the step's pages";

        // Now the other direction: the removal has been undone, and work on the returned page must
        // stop a redo from removing it again.
        f.model->remove({came});
        f.model->undo();
        EXPECT_EQ(f.order(), "abc");
        EXPECT_TRUE(f.model->canRedo());
        work(*f.model, came);
        // In the round that sets a note, the note is already "bb" by now, so setting it again
        // changes nothing. This new text makes sure that there is a change in every round.
        f.model->setNote(*came, u"b again");
        EXPECT_FALSE(f.model->canRedo());
    }
}

TEST(Document, TheRestOfAStepIsUndoneWhenItsNewPagesStay) {
    Fixture f("abc");
    const store::PageRef read = f.model->newPage(blankPicture());
    read->note = u"n";
    f.model->remove(f.pages("abc"));
    // The insertion joins the removal before it, so that replacing abc by n is a single step.
    f.model->amendLastStep([&] { f.model->insert(-1, {read}); });
    f.model->setNote(*read, u"new");
    ASSERT_TRUE(f.model->undo());
    // The step is undone in part: the removed pages return, while n stays because its note was
    // changed.
    EXPECT_EQ(f.order(), "abcn");
    EXPECT_TRUE(f.model->redo());
    EXPECT_EQ(f.order(), "n");
    EXPECT_TRUE(f.model->undo());
    // Page a now holds new work, and a redo would remove it, so the redo is no longer offered.
    f.model->setNote(*f.all[0], u"a again");
    EXPECT_FALSE(f.model->canRedo());
    EXPECT_EQ(f.order(), "abcn");
}

// The order runs from "abcd" through "bcda", "bda" and "dba" to "ndba". Once n is worked on, undo
// passes over its insertion and the move of d, and only brings c back. Where c lands is left open.
// What remains are the move of a and the insertions of the setup, which can't be undone.
TEST(Document, BehindPagesThatStayOnlyRemovalsAreUndone) {
    Fixture f("abcd");
    f.model->move(f.pages("a"), 4);
    f.model->remove(f.pages("c"));
    f.model->move(f.pages("d"), 0);
    const store::PageRef read = f.model->newPage(blankPicture());
    f.model->insert(0, {read});
    f.model->setNote(*read, u"new");
    ASSERT_EQ(f.order(), "ndba");
    EXPECT_TRUE(f.model->undo());
    EXPECT_EQ(f.order().size(), 5u);
    EXPECT_NE(f.order().find('c'), std::string::npos);
    EXPECT_FALSE(f.model->canUndo()) << "neither an old order nor the loss of old pages is wanted";
}

TEST(Document, AMoveIsNotUndoneOverWorkInEitherDocument) {
    // Returns the page as it is in the target, which is a different object from the one that left
    // the source.
    const auto move = [](Fixture& from, Fixture& to) {
        from.model->transfer(from.pages("b"), *to.model, 1, false);
        return to.model->data.at(1);
    };
    Fixture from("abc"), to("xy");
    to.model->setNote(*move(from, to), u"b, corrected");
    EXPECT_FALSE(to.model->undo());
    EXPECT_EQ(to.order() + " " + from.order(), "xby ac");

    Fixture back("abc"), target("xy");
    move(back, target);
    EXPECT_TRUE(target.model->undo());
    // The undo has put b back into its source, where it is now changed. A redo from the target's
    // side would carry it off, so it must be refused.
    back.model->setNote(*back.all[1], u"b, corrected");
    EXPECT_FALSE(target.model->redo()) << "it would take the corrected one away";
    EXPECT_EQ(target.order() + " " + back.order(), "xy abc");
}

// The page wanders through three documents, and the first two could still bring back its readable
// form. After the redaction in the last one, undoing in any of them must not do so: b stays in the
// last document, and "ac" and "xy" stay without it.
TEST(Document, NoUndoBringsBackWhatWasRedactedElsewhere) {
    const auto run = [](Fixture& f) {
        CComPtr<IWFHandler> workflow;
        f.host->GetWorkflowHost(&workflow);
        workflow->SelectStep(STEP_REDACT, nullptr, nullptr);
        workflow->Execute(EXECUTE_AND_WAIT);
    };
    const auto command = [](Fixture& f) {
        LLEDocument editor;
        editor.Open(_LS_OBJID{f.model->data.id, 0});
        editor.OpenPage(1);
        editor.DoCommand(LLC_REDACT, LLE_REDACT_MARKED);
    };
    // The redaction must have the same effect on the other documents whether it comes from a
    // workflow step or from an editor command.
    for (const std::function<void(Fixture&)>& redact : {std::function<void(Fixture&)>(run), {command}}) {
        Fixture from("abc"), to("xy"), last("z");
        PageDraft draft;
        draft.text({0, 0, 9000, 9000}, u"secret");
        // The text is set before the first transfer, so the readable word is on the page when each
        // document lets it go.
        from.all[1]->text = draft.finish();
        from.model->transfer(from.pages("b"), *to.model, 1, false);
        to.model->transfer({to.model->data.at(1)}, *last.model, 1, false);
        const store::PageRef page = last.model->data.at(1);
        engine::NodeIds ids;
        engine::PageEditor marker{engine::PageTree(page->text), ids};
        // Marks the six letters of "secret", the range from 0 to 6, because the redaction works on
        // marked letters.
        marker.changeLetters({0, 6}, [](LLELetter& letter) { letter.flags |= LETTER_REDACTIONMARK; });
        page->text = marker.tree().root();
        redact(last);
        ASSERT_EQ(engine::PageTree(page->text).string({0, 6}), u"██████");
        for (Fixture* f : {&last, &to, &from})
            f->model->undo();
        EXPECT_EQ(from.order() + " " + to.order() + " " + last.order(), "ac xy zb");
    }
}

TEST(Document, PagesBringTheirStylesAlong) {
    const auto sheet = [](std::initializer_list<std::pair<LPCWSTR, int>> headings) {
        auto styles = std::make_shared<store::StyleSheet>(*store::StyleSheet::standard());
        for (const auto& [name, size] : headings)
            styles->paragraphs.push_back({.id = int(styles->paragraphs.size()),
                                          .name = name,
                                          .character = {.format = {.size = size}}});
        return styles;
    };
    Fixture invoice("a"), letter("xy");
    invoice.model->data.styles = sheet({{u"Heading", 1400}, {u"Total", 1200}});
    letter.model->data.styles = sheet({{u"Address", 1000}, {u"TOTAL", 1200}, {u"Heading", 900}});
    PageDraft draft;
    draft.text({0, 0, 9000, 9000}, u"one\ntwo\nthree");
    // The tree is held through shared pointers, so the nodes from the page text down to the
    // paragraphs are copied before they change, and each copy is then put into its parent's copy.
    auto text = std::make_shared<store::PageText>(*draft.finish());
    auto body = std::make_shared<store::TextNode>(*text->body);
    auto box = std::make_shared<store::TextNode>(*body->children[0]);
    // The three lines of text are three paragraphs, which get styles 0, 1 and 2: Normal, Heading
    // and Total.
    for (int style = 0; store::ParagraphRef & paragraph : box->paragraphs) {
        auto styled = std::make_shared<store::Paragraph>(*paragraph);
        styled->style = style++;
        paragraph = styled;
    }
    body->children[0] = box;
    text->body = body;
    invoice.all[0]->text = text;

    const auto names = [&](const store::PageRef& page) {
        std::u16string found;
        for (const store::ParagraphRef& paragraph : page->text->body->children[0]->paragraphs)
            found += letter.model->data.styles->paragraph(paragraph->style)->name.GetString() +
                     std::u16string(u";");
        return found;
    };
    for (int round = 0; round < 2; ++round) {
        invoice.model->transfer(invoice.pages("a"), *letter.model, 0, true);
        // Heading exists in the target with size 900 instead of 1400, so the arriving one is added
        // as "Heading 2". Total has the same size as TOTAL and differs only in case, so the
        // existing style is used.
        EXPECT_EQ(names(letter.model->data.at(0)), u"Normal;Heading 2;TOTAL;");
        // The target had Normal and its three headings; "Heading 2" makes five. The second round
        // must find that style again and not add another.
        EXPECT_EQ(letter.model->data.styles->paragraphs.size(), 5u) << "once";
    }
}

TEST(Document, AMovedPageIsAlwaysInOneDocument) {
    std::mt19937 random(1);
    for (int round = 0; round < 60; ++round) {
        Fixture documents[] = {Fixture("abc"), Fixture("xy")};
        // Reopening the model with its own pages drops the steps of the setup. The list is copied
        // first because opening closes the document, which empties it.
        for (const Fixture& each : documents)
            each.model->open(u"", store::PageList(each.model->data.pages), 0); // with nothing to undo
        std::string done;
        for (int step = 0; step < 20; ++step) {
            const size_t from = random() % 2;
            HM::DocumentModel& model = *documents[from].model;
            const int way = int(random() % 4);
            if (way == 0)
                model.undo();
            else if (way == 1)
                model.redo();
            else if (const auto page = model.data.at(int(random() % 5)); page && way == 2)
                model.move({page}, 0);
            else if (page)
                model.transfer({page}, *documents[1 - from].model, 1, false);
            const std::string left = documents[0].order(), right = documents[1].order();
            done += std::to_string(way) + " in " + std::to_string(from) + ": " + left + "|" + right + "; ";
            std::string all = left + right;
            std::ranges::sort(all);
            // Whatever was done, the five letters must be there once each, in whichever document.
            // The text collected in done shows the way to a failure.
            ASSERT_EQ(all, "abcxy") << done;
        }
        // Undoes in the first document as long as it can, then in the second, and starts again,
        // since an undo in one may free a step in the other. With no setup steps left, this must
        // end at the initial order.
        while (documents[0].model->undo() || documents[1].model->undo())
            ;
        EXPECT_EQ(documents[0].order() + "|" + documents[1].order(), "abc|xy") << done;
    }
}

// The saved mark belongs to the document in which the page was saved, so it must be gone on
// arrival, whichever value the last argument of transfer has.
TEST(Document, APageThatWasSavedElsewhereIsNotSavedHere) {
    Fixture from("ab"), to;
    for (const auto& page : from.all)
        from.model->setState(*page, page->state | HM::PS_SAVED);
    from.model->transfer(from.pages("a"), *to.model, 0, true);
    from.model->transfer(from.pages("b"), *to.model, 0, false);
    for (const auto& page : to.model->data.pages)
        EXPECT_FALSE(page->state & HM::PS_SAVED) << char(page->note[0]);
}

std::string orders(const Fixture& from, const Fixture& one, const Fixture& other) {
    return from.order() + " " + one.order() + " " + other.order();
}
void move(Fixture& from, int page, Fixture& to) {
    from.model->transfer({from.model->data.at(page)}, *to.model, 1, false);
}
// Adds to the note and so counts as work on the page, while its first letter still names it in
// order().
void correct(Fixture& f, int page) {
    f.model->setNote(*f.model->data.at(page), f.model->data.at(page)->note + u", corrected");
}

TEST(Document, APageThatWasMovedToTwoOthersIsInOneOfThem) {
    Fixture from("abc"), one("xy"), other("rs");
    move(from, 1, one);
    one.model->undo();
    move(from, 1, other);
    other.model->undo();
    // Both moves of b were undone, and the first one is now redone. From here on the source's own
    // undo and redo must follow that move and not the later one to the third document.
    one.model->redo();
    EXPECT_EQ(orders(from, one, other), "ac xby rs");
    from.model->undo();
    EXPECT_EQ(orders(from, one, other), "abc xy rs");
    from.model->redo();
    EXPECT_EQ(orders(from, one, other), "ac xby rs");

    // Sends b back to where it came from. The two undos then take back this return and the first
    // arrival, so b ends in its source again.
    move(one, 1, from);
    from.model->undo();
    one.model->undo();
    EXPECT_EQ(orders(from, one, other), "abc xy rs");
    move(one, 0, other); // so that nobody remembers the page that was here
    from.model->redo();
    EXPECT_EQ(orders(from, one, other), "abc y rxs");
}

TEST(Document, UndoLeavesAMovedPageWhereItWasWorkedOn) {
    Fixture from("abc"), one("xy"), other("rs");
    from.model->move(from.pages("b"), 0);
    move(from, 0, one);
    correct(one, 1);
    // The undo must not pull b back, as it was corrected in the other document, so nothing
    // changes.
    from.model->undo();
    EXPECT_EQ(orders(from, one, other), "ac xby rs");

    move(one, 1, from); // one page may be here in its present and in a former shape
    correct(from, 1);
    while (from.model->undo())
        ;
    // Page b was corrected here, so undoing as far as possible neither removes it nor brings back
    // the order "bac".
    EXPECT_EQ(from.order(), "abc");

    move(from, 1, one);
    correct(one, 1);
    one.model->remove({one.model->data.at(1)});
    // The other document has removed its corrected b, so nothing stands in the way, and the source
    // gets its page back.
    from.model->undo();
    EXPECT_EQ(orders(from, one, other), "abc xy rs");
    while (one.model->undo())
        ;
    EXPECT_EQ(one.order().find('b'), std::string::npos) << "while it is there";
}

TEST(Document, UndoLeavesAPageThatWentOnThroughAClosedDocument) {
    Fixture from("abc"), one("xy"), other("rs");
    move(from, 1, one);
    move(one, 1, other);
    one.model->close();
    // The document in the middle is closed, but b lives on in the third one, so the source must
    // not bring it back as well. The doubled space in the result is the empty document.
    from.model->undo();
    EXPECT_EQ(orders(from, one, other), "ac  rbs");
    other.model->undo();
    EXPECT_EQ(orders(from, one, other), "ac  rbs");
    other.model->close();
    from.model->undo();
    EXPECT_EQ(orders(from, one, other), "abc  ") << "now it is nowhere else";
}

TEST(Document, AMoveThatIsUndoneWhileItHappensLosesNoPage) {
    for (const char* const moment : {"NewPage", "BeginRemovePage", "RemovePage"})
        for (const bool inSource : {false, true}) {
            Fixture from("abc"), to("xy");
            bool isDone = false;
            for (const Fixture* f : {&from, &to}) {
                f->model->open(u"", store::PageList(f->model->data.pages), 0); // with nothing to undo
                f->log->during = [&](const std::string& event) {
                    // The undo raises events itself. The flag is set before the undo starts, so
                    // the handler acts only once and does not call itself again.
                    if (event == moment && !std::exchange(isDone, true))
                        (inSource ? from : to).model->undo();
                };
            }
            move(from, 1, to);
            EXPECT_TRUE(isDone);
            const std::string all = from.order() + to.order();
            // Where b ends up is left open; what counts is that it exists once, neither lost nor
            // doubled.
            EXPECT_EQ(std::ranges::count(all, 'b'), 1) << moment << inSource << all;
        }
}

// Here the index is the place the pages have afterwards, unlike in the model's own move. Moving c
// to 3 gives "abdce", whereas the model's move before 3 would leave it in place.
TEST(Document, HostMovesPagesToTheirFinalIndex) {
    for (int index = 0; index <= 4; ++index) {
        Fixture f("abcde");
        for (const auto& page : f.pages("bd"))
            page->state |= HM::PS_SELECTED;
        CComPtr<IPages> pages;
        f.host->GetPages(&pages);
        pages->MovePages(1, f.host, CComVariant(index));
        std::string expected = "ace";
        // Three pages remain besides the moved ones, so index 4 is cut to 3 and gives "acebd".
        expected.insert(size_t(std::min(index, 3)), "bd");
        EXPECT_EQ(f.order(), expected) << index;

        Fixture g("abcde");
        CComPtr<IPage> page;
        // CComPtr expects to be empty when its address is taken for an out parameter, so the first
        // list is released before the pointer is reused.
        pages = nullptr;
        g.host->GetPages(&pages);
        pages->get_Item(2, &page);
        page->MovePage(g.host, CComVariant(index));
        expected = "abde";
        expected.insert(size_t(index), "c");
        EXPECT_EQ(g.order(), expected) << index;
    }
}

// All pages were selected when they went, but after the undo only the first one is, as when pages
// are put into an empty document.
TEST(Document, PagesComeBackWithOneSelected) {
    Fixture f("abc");
    f.model->selectAll(true);
    f.model->removeSelected();
    f.log->take();
    f.model->undo();
    EXPECT_EQ(f.log->take(), "NewPage Index=0; ActPChanged OldIndex=-1 NewIndex=0 ForceFlag=0; "
                             "NewPage Index=1; NewPage Index=2");
    EXPECT_EQ(f.model->selected(), f.pages("a"));
}

TEST(Document, ClosedWhilePagesGoCannotBringThemBack) {
    Fixture f("abc");
    f.log->during = [&](const std::string& event) {
        if (event == "RemovePage")
            f.host->Close();
    };
    // The handler closes the document in the midst of the removal. The step must not be kept, or
    // an undo would put pages into a closed document.
    f.model->remove(f.pages("a"));
    EXPECT_FALSE(f.model->canUndo());
    EXPECT_EQ(f.order(), "");
}

TEST(Document, NothingIsSaidAboutAPageThatIsGone) {
    Fixture f("ab");
    const auto page = HM::pageObject(*f.model, f.all[0]);
    // The text and its flag are set directly, so no event is logged. They make the rotation
    // announce ClearPage, during which the handler removes the page.
    f.all[0]->text = std::make_shared<store::PageText>();
    f.all[0]->state |= HM::PS_TEXT;
    f.log->during = [&](const std::string& event) {
        if (event == "ClearPage")
            f.model->remove(f.pages("a"));
    };
    // The result is an HRESULT, so false means S_OK: the call succeeds, but raises no further
    // event for the removed page.
    EXPECT_FALSE(page->Rotate(90));
    EXPECT_EQ(f.log->take(), "ClearPage Index=0; BeginRemovePage Index=0; RemovePage Index=0; "
                             "ActPChanged OldIndex=-1 NewIndex=0 ForceFlag=0");
    GUID guid{1, 2, 3, {}};
    EXPECT_EQ(page->GetTrainingGuid(&guid), E_FAIL);
    // A failed call must leave the caller's value alone.
    EXPECT_EQ(guid.Data1, 1u);
}

TEST(Document, EverySecondPageGoesAndComesBack) {
    Fixture f;
    store::PageList odd;
    const auto picture = blankPicture();
    for (int i = 0; i < 1000; ++i) {
        f.all.push_back(f.model->newPage(picture));
        if (i % 2)
            odd.push_back(f.all.back());
    }
    f.model->insert(-1, f.all);
    int asked = 0;
    const auto first = HM::pageObject(*f.model, odd[0]);
    f.log->during = [&](const std::string& event) {
        LONG index = 0;
        // Counts the events in which the first odd page still reports its old index 1. A single
        // one is expected for all 500 pages.
        asked += event == "RemovePages" && SUCCEEDED(first->GetIndex(&index)) && index == 1;
    };
    f.model->remove(odd);
    EXPECT_EQ(asked, 1);
    f.log->during = nullptr;
    EXPECT_EQ(f.model->data.count(), 500);
    f.model->undo();
    EXPECT_EQ(f.model->data.pages, f.all);
}

TEST(Document, OnlyRealChangesAreAnnounced) {
    Fixture f("ab");
    const auto page = HM::pageObject(*f.model, f.all[1]);
    page->SetState(HM::PS_BOOKMARKED, 0);
    page->SetState(HM::PS_BOOKMARKED, 0);
    page->Select();
    page->Select();
    page->SetNote(u"b");
    page->SetNote(u"c");
    // Six calls make three events: the repeated state, the repeated selection and the unchanged
    // note "b" are silent. The last event has equal old and new states, because only the note
    // changed.
    EXPECT_EQ(f.log->take(),
              "PSChanged Index=1 OldState=image|background NewState=image|background|bookmarked; "
              "PSChanged Index=1 OldState=image|background|bookmarked "
              "NewState=image|background|selected|bookmarked; "
              "PSChanged Index=1 OldState=image|background|selected|bookmarked "
              "NewState=image|background|selected|bookmarked");
}

TEST(Document, ClosingEmptiesTheSameDocument) {
    Fixture f("ab");
    HM::IP<HM::IDocument> before, after;
    f.host->GetDocument(before.Reset());
    f.host->Close();
    EXPECT_EQ(f.log->take(), "BeginCloseDoc; EndCloseDoc");
    f.host->GetDocument(after.Reset());
    before.query();
    after.query();
    // A client that holds the document across a close keeps a valid object, which then reports -1
    // as its active page.
    EXPECT_EQ(before.get(), after.get());
    LONG active = 0;
    EXPECT_EQ(after->GetActivePageNum(&active), S_OK);
    EXPECT_EQ(active, -1);
    f.model->open(u"/tmp/x.kwy", {f.model->newPage(blankPicture())}, 0);
    // Opening closes first, even when the document is closed already. Loaded pages are not
    // announced one by one; only the active page is, after the end of loading.
    EXPECT_EQ(f.log->take(), "BeginCloseDoc; EndCloseDoc; NewDoc; BeginLoad; EndLoad; "
                             "ActPChanged OldIndex=-1 NewIndex=0 ForceFlag=0");
}

TEST(Document, AnOperationCanBeMadeToFail) {
    Fixture f("a");
    const auto page = HM::pageObject(*f.model, f.all[0]);
    // The first call fails with the given code and leaves the pointer empty; the next one works
    // normally.
    toolkit::failCall("HM::IPage::GetNote", E_ACCESSDENIED, 1);
    CComPtr<HM::IDSVar> note;
    EXPECT_EQ(page->GetNote(&note), E_ACCESSDENIED);
    EXPECT_FALSE(note);
    EXPECT_EQ(page->GetNote(&note), S_OK);
}

TEST(Document, RendersAPictureFittedAndCentred) {
    Fixture f("a"); // a black picture of 40 x 60
    CComPtr<HM::IImage> image;
    CComPtr<HM::IDIB> dib;
    HM::pageObject(*f.model, f.all[0])->GetImage(HM::IMG_PAGE, &image);
    RECT covered{};
    EXPECT_EQ(image->Render({{0, 0, 40, 60}, {10, 10, 40, 40}, 0, 0, 1.0, 1, &covered}, &dib), S_OK);
    // The target is 30 by 30, so the picture is halved to 20 by 30. The 10 columns left over are
    // split evenly, which puts it between 15 and 35.
    const RECT expected{15, 10, 35, 40};
    EXPECT_TRUE(EqualRect(&covered, &expected));
    const void* bytes = nullptr;
    const BITMAPINFO* info = nullptr;
    dib->GetBytes(&bytes);
    dib->GetBitmapInfo(&info);
    EXPECT_EQ(info->bmiHeader.biWidth, 30);
    const auto* row = static_cast<const uint8_t*>(bytes);
    // The bitmap covers only the target, so its column 0 is 10 in the target's coordinates. At
    // three bytes a pixel, columns 5 to 24 are black and their neighbours 4 and 25 are white.
    EXPECT_EQ(row[4 * 3], 0xFF);
    EXPECT_EQ(row[5 * 3], 0x00);
    EXPECT_EQ(row[24 * 3], 0x00);
    EXPECT_EQ(row[25 * 3], 0xFF);
}

} // namespace
