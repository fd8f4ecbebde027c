// A printed sheet is read in zones that a person draws, moves, changes and takes back, while the page is
// turned, enhanced, saved, moved to other documents, and painted over in another program. In between, lists
// of names redact it, or mark them first. The model is plain: the printed words, and how much of each is
// left. Of a listed name nothing may be, unless a warning says that somebody has to look, and what is gone
// stays so whatever is done next; all other words must be there.
#include "platform/core/Rectangles.h"
#include "platform/core/Unicode.h"
#include "platform/dialogs/Shell.h"
#include "tests/editor/HostedTec.h"
#include "tests/editor/PictureFiles.h"
#include "tests/random/Dice.h"
#include "tests/random/Seeds.h"
#include "tests/random/Watchdog.h"
#include "tests/toolkit/host/WorkflowRig.h"
#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/framework/workflow/Description.h"

namespace {

using namespace store;
using platform::lower;

// A run is at most three rounds, each of nought to five actions followed by one list, so a sheet
// meets no more than fifteen actions and three redactions. Actions before a list set up the zones
// it has to cope with, and those of later rounds try to bring back what it took away. Both loops
// stop at the first failure, so the log ends with the action or list that caused it.
constexpr int listsOfASheet = 3, mostActions = 5;

// Long and unlike each other, so that reading is sure of them, and that none can be taken for another.
const std::vector<std::u16string> names{u"Thornbury", u"Lindqvist", u"Castellane", u"Howard Lindqvist",
                                        u"Margaret Castellane"};
const std::vector<std::u16string> otherWords{u"between", u"before",  u"evening", u"familiar", u"happened",
                                             u"kitchen", u"letters", u"opened",  u"quickly",  u"written"};

// The program that the editor starts for a picture.
class Painter : platform::Launcher {
public:
    Painter() { platform::setLauncher(this); }
    // The platform holds a bare pointer, which must be taken back before this object is gone.
    ~Painter() override { platform::setLauncher(nullptr); }
    // Set by editPicture before it runs the command, and read in launch.
    Retouching how = {};

private:
    bool launch(const platform::Launch& launch, HANDLE& process) override {
        retouch(launch.file, how);
        // Manual reset and already signalled, so that however often it is waited for, each wait
        // returns at once, as with the handle of an exited process.
        process = CreateEventW(nullptr, TRUE, TRUE, nullptr); // it has ended
        return true;
    }
};

// Holds the real page beside a model of it. The words are measured once on the fresh print, and
// lookAtPaper later measures the same places on the page as it is now. Actions change the page;
// only editPicture and hideNames look at the paper and update the model, so damage done by another
// action shows at the next of these.
class ZonedSheet {
public:
    explicit ZonedSheet(Dice& dice) : dice(dice) {
        PageDraft draft({7400, 2800});
        for (const int top : {300, 1500}) {
            std::u16string content;
            // Five picks a block, three before the line break and two after it. A pick may be a
            // name of two words, so a block has from five to ten words.
            for (const char16_t* before : {u"", u" ", u" ", u"\n", u" "})
                content += before + (dice.percent(50) ? dice.among(names) : dice.among(otherWords));
            draft.text({300, top, 7100, top + 1000}, content, {.points = 13});
        }
        // Composing fills the picture and also gives the tree of what was drawn. Places of words
        // come from this tree, so the model rests on what was printed and not on what recognition
        // made of it.
        const engine::PageTree drawn(KernelComposePage(*draft.finish(), 200, picture));
        picture->drawnFrom = nullptr; // as scanned
        // Lists are lowered too, so plain searches match. Offsets into this copy are also used on
        // the drawn tree, so lowering must not change the length.
        text = lower(drawn.string({0, INT32_MAX}));
        // For "thornbury before\nkitchen" this gives the words 0 to 9, 10 to 16 and 17 to 24, each
        // end being exclusive. After the last word nothing is found, and min turns npos into the
        // size, which ends the loop.
        for (size_t end = 0, start = 0; end < text.size(); start = end + 1) {
            end = std::min(text.find_first_of(u" \n", start), text.size());
            PrintedWord& word = words.emplace_back(start, end);
            // UnionRect ignores an empty rectangle, so the zeroed place becomes that of the first
            // letter and then grows to hold the word.
            for (const LLELetter& letter : drawn.letters({int(start), int(end)}))
                UnionRect(&word.place, &word.place, &letter.place);
        }
        // Return takes the default button, so that no message box keeps a run waiting. The lambda
        // holds this, so the sheet must stay where it was made.
        robot.otherwise = [this](const platform::ModalLoop& loop) {
            if (loop.kind == platform::ModalLoop::Kind::MessageBox)
                robot.key(VK_RETURN);
        };
        document.model().insert(-1, {document.model().newPage(picture)});
        document.goTo(0);
        tec.control->Attach(document.host);
        run("recognise\n");
    }

    void act() {
        // The weights sum to 63. Drawing and reading have 26 of them, about two in five, because
        // the other actions do little without zones and a reading that has used them.
        static constexpr struct {
            const char* name;
            int weight;
            void (ZonedSheet::*perform)();
        } actions[] = {{"draw zone", 12, &ZonedSheet::drawZone},
                       {"move zone", 4, &ZonedSheet::moveZone},
                       {"change zone", 4, &ZonedSheet::changeZone},
                       {"remove zone", 3, &ZonedSheet::removeZone},
                       {"background", 3, &ZonedSheet::changeBackground},
                       {"undo", 5, &ZonedSheet::undo},
                       {"read", 14, &ZonedSheet::read},
                       {"turn", 4, &ZonedSheet::turn},
                       {"enhance", 4, &ZonedSheet::enhance},
                       {"edit picture", 4, &ZonedSheet::editPicture},
                       {"move page", 3, &ZonedSheet::movePage},
                       {"save and open", 3, &ZonedSheet::saveAndOpen}};
        const auto& action = dice.weighted(actions);
        // Written before the action starts, so that a crash or hang inside it still shows which
        // one it was.
        std::cerr << action.name;
        (this->*action.perform)();
        // An action may have taken the page out of the document or opened it anew, so the document
        // is sent to it again, and pending work is done before the text is read.
        document.goTo(0);
        robot.idle();
        std::cerr << '\n' << platform::toUtf8(textNow()) << '\n';
    }

    void hideNames() {
        std::string step = dice.percent(20) ? "recognise\nredact\n" : "redact\n";
        std::vector<std::u16string> list;
        for (int left = dice.between(1, 3); left > 0; --left) {
            list.push_back(lower(dice.among(names)));
            // The same name may come twice, or "Lindqvist" beside "Howard Lindqvist", so entries
            // can repeat or lie within each other.
            step += "  atmRedactList=" + platform::toUtf8(list.back()) + "\n";
        }
        const bool isOnlyMarked = dice.percent(30);
        // Cleared here and not in carryOut, because marking and then redacting are two executions,
        // and the warnings of both count.
        warnings.clear();
        run(step + (dice.percent(50) ? "  atmWholeWord=1\n" : "") +
            (isOnlyMarked ? "" : "  atmRedactText=1\n"));
        if (isOnlyMarked) {
            // The marks are now carried out by executing the redact step alone. What is expected
            // afterwards is the same as for a list that redacts at once.
            rig.handler->SelectStep(STEP_REDACT, nullptr, nullptr);
            carryOut();
        }
        std::cerr << platform::toUtf8(textNow()) << '\n';
        expectPaper(list);
        // The paper and the recognised text are judged apart, since a name can be black on the
        // picture and still stand in the text.
        for (const std::u16string& name : list)
            EXPECT_TRUE(lower(textNow()).find(name) == std::u16string::npos || isTold(name))
                << "in the text: " << platform::toUtf8(name);
    }

private:
    // The place is that on the unturned sheet and never changes, so it has to go through
    // turnOfSheet before it is compared with the page. The two flags are only ever set, while left
    // is replaced at each look.
    struct PrintedWord {
        PrintedWord(size_t start, size_t end) : start(start), end(end) {}
        size_t start, end; // in the text
        RECT place{};
        double left = 1;       // of its letters
        bool isSpoilt = false; // a bar or brush has touched it, so that nobody surely reads it
        bool isCut = false;    // a person has painted over a letter of it or more, or inverted a part
    };

    // Asked for anew at each use, because moving or opening may leave an earlier reference
    // pointing at a page that is gone.
    Page& page() { return document[0]; }
    std::u16string textNow() {
        return page().text ? engine::PageTree(page().text).string({0, INT32_MAX}) : u"";
    }

    // Whoever reads of a failure sees how it came.
    void run(const std::string& steps) {
        std::cerr << ' ' << steps;
        rig.load(steps);
        carryOut();
    }
    // Adds to the warnings without clearing them; the caller decides where a new count begins.
    // Messages are lowered because isTold searches for lower-case names and phrases.
    void carryOut() {
        rig.handler->Execute(EXECUTE_AND_WAIT);
        robot.idle();
        CComPtr<HM::IWFDescription> workflow;
        rig.handler->GetWorkflow(&workflow);
        for (const HM::WorkResult& result : HM::Description::of(workflow)->results)
            if (result.severity == HM::WFSEVERITY_WARNING || result.severity == HM::WFSEVERITY_ERROR) {
                std::cerr << platform::toUtf8(result.message) << '\n';
                warnings += lower(result.message) + u'\n';
            }
    }
    // By its name, or of all that the page may still show.
    bool isTold(std::u16string_view name) const {
        return isHardlyRead ||
               std::ranges::any_of(
                   std::initializer_list<std::u16string_view>{name, u"can't be read", u"is not recognized"},
                   [&](auto part) { return warnings.find(part) != warnings.npos; });
    }

    // ---- what is done to the page ----

    HM::ZoneModel zones() { return {rig.model, rig.model->data.at(0)}; }
    // Null if the page has no zones, in which case the callers do nothing.
    ZoneRef aZone() { return page().zones->order.empty() ? nullptr : dice.among(page().zones->order); }
    LONG aType() {
        return dice.oneOf({HM::ZT_AUTO, HM::ZT_TEXT, HM::ZT_TEXT, HM::ZT_PICTURE, HM::ZT_TABLE, HM::ZT_IGNORE,
                           HM::ZT_FORM});
    }
    // From one word to another, or through them.
    RECT aPlace() {
        // Words are kept as printed and zones are drawn on the page as it is turned now, so both
        // places are turned first. The same word may be chosen twice, which gives a zone around it
        // alone.
        const RECT one = turnOfSheet().of(dice.among(words).place),
                   other = turnOfSheet().of(dice.among(words).place);
        RECT place;
        UnionRect(&place, &one, &other);
        // A negative number shrinks: 1000 to 2000 with -300 becomes 1300 to 1700. Sideways a zone
        // thus often cuts through words, while up and down it loses 30 at most.
        InflateRect(&place, dice.between(-300, 300), dice.between(-30, 150));
        std::cerr << ' ' << place.left << ',' << place.top << ' ' << place.right << ',' << place.bottom;
        return place;
    }
    void drawZone() {
        for (int left = dice.between(1, 2); left > 0; --left)
            zones().create(aPlace(), aType(), true);
        zones().setBackground(dice.percent(50));
        read();
    }
    void moveZone() {
        if (const ZoneRef zone = aZone())
            zones().setShape(zone, aPlace());
    }
    void changeZone() {
        if (const ZoneRef zone = aZone())
            zones().setType(zone, aType());
    }
    void removeZone() {
        if (const ZoneRef zone = aZone())
            zones().remove(zone);
    }
    void changeBackground() { zones().setBackground(!(page().state & HM::PS_BACKGROUND)); }
    void undo() { // also what was done to the picture
        for (int left = dice.between(1, 4); left > 0; --left)
            dice.percent(75) ? zones().undo() : zones().redo();
    }
    // Warnings are cleared first, so that isHardlyRead tells of this reading alone.
    void read() {
        warnings.clear();
        run("recognise\n  srcReRec=1\n");
        isHardlyRead = warnings.find(u"hardly be read") != warnings.npos;
    }
    void turn() {
        document.model().rotate(page(), dice.oneOf({90, 180, 270}));
        // One time in five the page keeps the text and zones of before the turn, and the next step
        // has to cope with that.
        if (dice.percent(80))
            read();
    }
    void enhance() { run("preprocess\n"); }
    // Paints it white, or makes it white on black.
    void editPicture() {
        // The command needs a picture in the text. If there is none, a picture zone is drawn and
        // read; that may still give none, and then nothing is edited.
        std::vector<int> pictures = picturesInText();
        if (pictures.empty()) {
            zones().create(aPlace(), HM::ZT_PICTURE, true);
            read();
            pictures = picturesInText();
        }
        if (pictures.empty())
            return;
        const LLEObject chosen{LLE_OBJECT_PICTURE, 0, 0, dice.among(pictures)};
        tec.editorView().GetSelection()->SetRange(chosen, chosen);
        painter.how = dice.oneOf({Retouching::White, Retouching::Inverted});
        tec.run(TEC_CMD_EDITPICTURE);
        robot.pass(1000); // until the editor has seen the file
        const engine::PageTree tree(page().text);
        const RECT place = tree.find(chosen.node)->node->placeOnPicture().bound;
        std::cerr << (painter.how == Retouching::White ? " white " : " inverted ") << place.left << ','
                  << place.top << ' ' << place.right << ',' << place.bottom;
        for (PrintedWord& word : words) {
            const RECT there = turnOfSheet().of(word.place), painted = platform::common(there, place);
            const bool isWhole = EqualRect(&painted, &there);
            word.isSpoilt |= !IsRectEmpty(&painted) && !isWhole;
            // True if the painted area exceeds that of an average letter. Of nine letters 900
            // wide, paint over the full height counts from a width of 101, as 9 * 100 is not more
            // than 900. A word inverted as a whole keeps its shapes and is not cut.
            word.isCut |=
                (painter.how == Retouching::White || !isWhole) &&
                int64_t(word.end - word.start) * platform::areaOf(painted) > platform::areaOf(there);
        }
        lookAtPaper([&](const PrintedWord& word, double left) {
            // White may take whatever it touches. Inverting keeps the outlines, so then even the
            // words inside the picture must still be there.
            if (painter.how != Retouching::White || !platform::overlap(turnOfSheet().of(word.place), place))
                EXPECT_GT(left, word.left - 0.3) << "gone";
        });
    }
    std::vector<int> picturesInText() {
        std::vector<int> found;
        const engine::PageTree tree(page().text);
        for (const engine::NodePlace& each : tree.nodes())
            if (each.node->kind == LayoutKind::Picture)
                found.push_back(each.node->id.second);
        return found;
    }
    // To another document, which may keep a copy, and back.
    void movePage() {
        others.push_back(CreateHostDocument(document.application));
        HM::DocumentModel& other = *StoreOf(others.back());
        rig.model->transfer({rig.model->data.at(0)}, other, 0, false);
        // Put back at position 0, where page() and zones() look for it.
        other.transfer({other.data.at(0)}, *rig.model, 0, dice.percent(50));
    }
    void saveAndOpen() {
        const std::u16string file = rig.folder.file(u"sheet.kwy");
        ASSERT_EQ(HM::saveDocument(*rig.model, file), S_OK);
        // Must come before opening. turnOfSheet adds the poses of the page to this turn and relies
        // on an opened page counting them afresh: turned by 90, saved, then turned by 180 makes
        // 270.
        turnBefore = turnOfSheet();
        ASSERT_EQ(HM::openDocument(*rig.model, file), S_OK);
    }

    // ---- the verdict ----

    Turn turnOfSheet() { return turnBefore.followedBy(page().poses.since(0)); }

    // Of all outlines: letters have many, black or white, and the edges of bars and brushes hardly any.
    static int cornersIn(const RECT& place, const Picture& picture) {
        const Pixels ink = picture.pixels().inDepth(1).part(picture.inPixels(place));
        int count = 0;
        // Counts the spots where an odd number of the four pixels around a point is ink. Along a
        // straight edge it is two, so nothing counts, and a solid bar has only its four corners.
        // Inverting all four pixels keeps odd odd, so white on black counts like black on white.
        for (int y = 1; y < ink.height(); ++y)
            for (int x = 1; x < ink.width(); ++x)
                count += (ink.isInk(x, y) != ink.isInk(x - 1, y)) !=
                         (ink.isInk(x, y - 1) != ink.isInk(x - 1, y - 1));
        return count;
    }

    // What is gone stays so, whatever is done.
    void lookAtPaper(const std::function<void(const PrintedWord& word, double left)>& expect) {
        const Turn turn = turnOfSheet();
        for (PrintedWord& word : words) {
            const double left =
                double(cornersIn(turn.of(word.place), *page().picture)) / cornersIn(word.place, *picture);
            SCOPED_TRACE(platform::toUtf8(text.substr(word.start, word.end - word.start)) + " at " +
                         std::to_string(word.start) + " of the sheet");
            // Called before left is replaced, so that it can compare with the previous look. The
            // slack of 0.2 below is for the measuring: a word at 0.1 has to stay under 0.3 the
            // next time.
            expect(word, left);
            EXPECT_LT(left, word.left + 0.2) << "back on paper";
            word.left = left;
            word.isSpoilt |= left < 0.95;
        }
    }

    void expectPaper(const std::vector<std::u16string>& list) {
        // One flag for each letter of the printed text. Listed letters may go; those that are also
        // whole must go.
        std::vector<bool> isListed(text.size()), isWhole(text.size());
        for (const std::u16string& name : list)
            for (size_t at = 0; (at = text.find(name, at)) != text.npos; ++at) {
                // Tells whether a word that overlaps the found name is such. "howard lindqvist"
                // found at 0 ends at 16 and overlaps the words 0 to 6 and 7 to 16.
                const auto hasWord = [&](const auto& isSuch) {
                    return std::ranges::any_of(words, [&](const PrintedWord& word) {
                        return isSuch(word) && word.start < at + name.size() && at < word.end;
                    });
                };
                // "ward Lindqvist" may go with "Howard Lindqvist", and may stay.
                const bool isCut = hasWord([](const PrintedWord& word) { return word.isCut; });
                // If an earlier list took "Lindqvist", the full name is no longer on the paper.
                // "Howard" then stays unlisted here and must remain, unless another hit covers it.
                if (!isCut && hasWord([](const PrintedWord& word) { return word.left < 0.7; }))
                    continue;
                std::fill_n(isListed.begin() + ptrdiff_t(at), name.size(), true);
                if (!isCut)
                    std::fill_n(isWhole.begin() + ptrdiff_t(at), name.size(), true);
            }
        // Names consist of whole words, so the flag at the first letter of a word speaks for all
        // of it. A listed word may remain only if a warning tells of it, if it was touched before,
        // or if a person had cut into the name.
        lookAtPaper([&](const PrintedWord& word, double left) {
            // A zone may end above the tail of a "g".
            if (isListed[word.start])
                EXPECT_TRUE(left < 0.3 || isTold(text.substr(word.start, word.end - word.start)) ||
                            word.isSpoilt || !isWhole[word.start])
                    << "can be read: " << left;
            else
                EXPECT_GT(left, word.left - 0.3) << "black";
        });
    }

    Dice& dice;
    // The measure of a whole word in lookAtPaper, so nothing may be drawn into it after the
    // constructor.
    std::shared_ptr<Picture> picture;
    std::u16string text;
    std::vector<PrintedWord> words;
    Robot robot;
    Painter painter;
    RegisteredLibrary library;
    RecognisedDocument document;
    HostedTec tec;
    // Made from the document, so it must be declared after it: members are built in this order and
    // destroyed in reverse.
    WorkflowRig rig{document.application, document.host};
    std::vector<CComPtr<IHDocument>> others;
    Turn turnBefore; // the document was opened
    std::u16string warnings;
    // Set by read alone. It outlives the clearing of warnings in hideNames, since a page that was
    // hardly read then may still hide a name from the list.
    bool isHardlyRead = false;
};

[[noreturn]] void readInZonesAndExit(unsigned seed) {
    restartWatchdog();
    {
        // The inner block ends the sheet before the process exits. std::exit does not unwind the
        // stack, so without it the destructors would not run and whatever the sheet holds could be
        // reported as leaked.
        Dice dice(seed);
        ZonedSheet sheet(dice);
        for (int list = 0; list < listsOfASheet && !testing::Test::HasFailure(); ++list) {
            for (int left = dice.between(0, mostActions); left > 0 && !testing::Test::HasFailure(); --left)
                sheet.act();
            sheet.hideNames();
        }
    }
    exitWithResult();
}

using RandomZones = testing::TestWithParam<unsigned>;

// The child exits with 0 only if it recorded no failure. A crash, or an abort by the watchdog, is
// no exit with 0 either and fails the test with the seed's name.
TEST_P(RandomZones, HideNoNameFromAList) {
    EXPECT_EXIT(readInZonesAndExit(GetParam()), testing::ExitedWithCode(0), "") << "Seed " << GetParam();
}

// Seeds 1 to 3 by default. LUMERIC_SEEDS takes a range such as "5-8", or a single seed such as "7"
// to repeat one run.
INSTANTIATE_TEST_SUITE_P(Seed, RandomZones, seeds(3), testing::PrintToStringParamName());

} // namespace
