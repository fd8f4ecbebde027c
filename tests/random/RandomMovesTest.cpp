// A person moves, copies, removes and corrects the pages of three documents, with undo and redo in each, and
// saves, closes and opens them in between. Every page has a number (its `numberInFile`, which goes along), so
// that three lists of numbers say what the documents must hold.
#include "frame/pages/DocumentPages.h"
#include "frame/pages/PageTransfer.h"
#include "frame/pages/PagesDataSource.h"
#include "platform/robot/Robot.h"
#include "tests/LoadedLibrary.h"
#include "tests/ScratchFolder.h"
#include "tests/random/Dice.h"
#include "tests/random/Seeds.h"
#include "tests/random/Watchdog.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/host/HostObjects.h"

#include <algorithm>
#include <array>
#include <map>
#include <numeric>
#include <set>

namespace {

using Numbers = std::vector<LONG>;
using Desk = std::array<Numbers, 3>;

// `hasRoom` checks `mostPages` before pages are added. `fill` deals at most four, so a new
// document always has room for two more.
constexpr int mostPages = 6, desksOfARun = 10, actionsOnADesk = 100;

bool contains(const Numbers& pages, LONG page) { return std::ranges::count(pages, page) > 0; }

// The order of the pages that stay is kept, and `goBackOrForth` relies on it: `without(a,
// without(a, b))` gives the pages that `a` shares with `b`, in the order of `a`.
Numbers without(Numbers pages, const Numbers& others) {
    std::erase_if(pages, [&](LONG page) { return contains(others, page); });
    return pages;
}

// A page held twice comes out twice, which is how `check` can find it.
Numbers allOf(const Desk& desk) {
    Numbers all;
    for (const Numbers& pages : desk)
        all.insert(all.end(), pages.begin(), pages.end());
    return all;
}

// The bars keep the documents apart, so equal texts mean equal desks: {1, 2}, {} and {3} give "1 2
// | | 3 | ".
std::string textOf(const Desk& desk) {
    std::string text;
    for (const Numbers& pages : desk) {
        for (const LONG page : pages)
            text += std::to_string(page) + " ";
        text += "| ";
    }
    return text;
}

// Each action is done twice, by the program on `documents` and by plain list operations on `desk`,
// and `check` compares the two. Undo and redo are the exception: `desk` is read back from the
// documents there, and `goBackOrForth` tests the change by rules instead.
class RandomMoves {
public:
    explicit RandomMoves(Dice& dice) : dice(dice) {
        for (int document = 0; document < 3; ++document) {
            documents[document] = CreateHostDocument(application);
            fill(document);
        }
    }
    // The body of a destructor runs before the members go, so the clipboard gives up its data
    // source while the documents that this source was given are still held.
    ~RandomMoves() { COleDataSource::FlushClipboard(); }

    void run() {
        using Action = void (RandomMoves::*)();
        // The weights add up to 120, so a drop or an undo has 30 chances in 120, one in four, and
        // a close only 3 in 120.
        const struct {
            int weight;
            const char* name;
            Action action;
        } actions[] = {
            {30, "drop", &RandomMoves::drop},   {8, "copy", &RandomMoves::putOnClipboard},
            {15, "paste", &RandomMoves::paste}, {8, "remove", &RandomMoves::remove},
            {4, "scan", &RandomMoves::scan},    {5, "correct", &RandomMoves::correct},
            {30, "undo", &RandomMoves::undo},   {15, "redo", &RandomMoves::redo},
            {2, "save", &RandomMoves::save},    {3, "close", &RandomMoves::close},
        };
        // After a first failure the lists and the documents may disagree for good, and further
        // actions would only add noise.
        for (int left = actionsOnADesk; left > 0 && !testing::Test::HasFailure(); --left) {
            const auto& chosen = dice.weighted(actions);
            // The name is noted before the action runs, so a message printed from inside it
            // already shows which action was under way.
            done += std::string("\n") + chosen.name;
            (this->*chosen.action)();
            check();
        }
    }

private:
    HM::DocumentModel& model(int document) const { return *StoreOf(documents[document]); }
    HM::IP<HM::IDocument> framework(int document) const {
        HM::IP<HM::IDocument> found;
        GetFrameworkDocument(documents[document], found);
        return found;
    }
    int chooseDocument() {
        const int document = dice.below(3);
        done += " " + std::to_string(document);
        return document;
    }
    // A place is a gap between pages: 0 lies before the first, and the size of the list after the
    // last. An empty document has only the place 0.
    int choosePlace(int document) {
        const int place = dice.between(0, int(desk[document].size()));
        done += " at " + std::to_string(place);
        return place;
    }
    // Sets or clears the flag on each page, so no selection of an earlier action survives. The
    // numbers come back in page order, and there may be none. The loop walks a copy of the page
    // list, so it does not depend on what `setState` does to the original.
    Numbers select(int document) {
        Numbers chosen;
        for (const store::PageRef& page : store::PageList(model(document).data.pages)) {
            const bool isChosen = dice.percent(35);
            model(document).setState(*page, isChosen ? page->state | HM::PS_SELECTED
                                                     : page->state & ~HM::PS_SELECTED);
            if (isChosen)
                chosen.push_back(page->numberInFile);
        }
        for (const LONG page : chosen)
            done += " " + std::to_string(page);
        return chosen;
    }

    // ---- actions, each on the lists too ----

    store::PageRef newPage(int document) {
        // All pages share one picture, made at the first call. Only the number tells them apart.
        static const auto surface = platform::Surface::create(4, 6, platform::PixelFormat::Rgb32);
        static const auto picture = std::make_shared<store::Picture>(*surface, 300, 300);
        const store::PageRef page = model(document).newPage(picture);
        // Numbers start at 1 and are never used again on a desk. `fill` and `scan` read `lastPage`
        // right after the call to learn the number of the new page.
        page->numberInFile = ++lastPage;
        return page;
    }
    // These pages are not entered in `born`: they were there when the document opened, so an undo
    // that makes one vanish is an error.
    void fill(int document) {
        store::PageList pages;
        desk[document].clear();
        for (int left = dice.between(0, 4); left > 0; --left) {
            pages.push_back(newPage(document));
            desk[document].push_back(lastPage);
        }
        model(document).open(u"", pages, 0);
    }

    // The copies get numbers of their own.
    void arrive(int document, const Numbers& pages, int place, bool areCopies) {
        Numbers& list = desk[document];
        Numbers come = pages;
        if (areCopies) {
            // A copy is expected to carry the number of its original until it is renumbered here,
            // in the document and in the list alike. With `lastPage` at 9, copies of 4 and 7
            // dropped at place 1 are found at 1 and 2 and become 10 and 11.
            for (size_t i = 0; i < pages.size(); ++i) {
                const store::PageRef copy = model(document).data.at(place + int(i));
                ASSERT_TRUE(copy && copy->numberInFile == pages[i]) << done;
                copy->numberInFile = come[i] = ++lastPage;
                // Taken from the copy itself and not from the entry of the original, whose page
                // may hold an older correction. From here on the copy is checked strictly.
                corrections[lastPage] = correctionOf(*copy);
                born[document].insert(lastPage);
            }
        } else {
            // `place` was counted with the moved pages still in the list, so those in front of it
            // are subtracted. Moving 1 and 3 to place 3 of 1 2 3 4 leaves 2 4 and the place 1,
            // which gives 2 1 3 4.
            place -= int(std::count_if(list.begin(), list.begin() + place,
                                       [&](LONG page) { return contains(pages, page); }));
            for (Numbers& each : desk)
                each = without(each, pages);
        }
        list.insert(list.begin() + place, come.begin(), come.end());
    }
    bool hasRoom(int document, const Numbers& pages) const {
        return desk[document].size() + pages.size() <= mostPages;
    }

    void drop() {
        // Variables of one declaration are initialised from left to right, so the draws come in a
        // fixed order and a seed repeats the same run.
        const int from = chooseDocument(), to = chooseDocument(), place = choosePlace(to);
        const Numbers pages = select(from);
        const bool copies = dice.percent(15);
        // A move within one document does not make it longer and needs no room. A copy does, even
        // there.
        if (pages.empty() || ((from != to || copies) && !hasRoom(to, pages)))
            return;
        done += copies ? " copied" : "";
        EXPECT_TRUE(DropPages(*documents[from], *documents[to], place, copies));
        arrive(to, pages, place, copies);
    }

    // `desk` stays as it is even for a cut, because the pages leave their document only when
    // `paste` moves them.
    void putOnClipboard() {
        const int document = chooseDocument();
        const Numbers pages = select(document);
        if (pages.empty())
            return;
        CDWordArray indexes;
        for (const int index : GetSelectedPages(framework(document)))
            indexes.Add(DWORD(index));
        const bool isCut = dice.percent(70);
        done += isCut ? " cut" : "";
        COleDataSource::FlushClipboard();
        const CPagesDataSourcePtr source(new CPagesDataSource);
        source->SetSourceIndexedPages(documents[document], indexes);
        source->SetDropEffect(isCut ? DROPEFFECT_MOVE : DROPEFFECT_COPY);
        source->CacheIndexedPages();
        // MFC's `SetClipboard` gives up one reference to the data source. This one makes up for
        // it, so that the smart pointer still has its own to release.
        source->InternalAddRef();
        source->SetClipboard();
    }

    void paste() {
        const int document = chooseDocument(), place = choosePlace(document);
        const CClipboardPages held;
        const auto from = std::ranges::find(documents, held.source) - documents.begin();
        Numbers pages;
        // The clipboard holds positions in the source document. The list turns them into numbers,
        // which stay with the pages when they move.
        for (const DWORD index : held.indexes)
            pages.push_back(desk[from][index]);
        if (pages.empty() || !hasRoom(document, pages))
            return;
        for (const LONG page : pages)
            done += " " + std::to_string(page);
        EXPECT_EQ(PastePages(held, *documents[document], place, {"Test", LogChannel::Thumbnails}), S_OK);
        arrive(document, pages, place, !held.bCut);
        // A cut serves for one paste, since its positions need not fit the pages any more once
        // these have moved. A copy stays on the clipboard for further pastes.
        if (held.bCut)
            COleDataSource::FlushClipboard();
    }

    void remove() {
        const int document = chooseDocument();
        const Numbers pages = select(document);
        // This must take out just the selected pages, and none when `select` chose none. A redo
        // may take the same pages out again, hence `removed`.
        PagesOf(framework(document))->Remove(TRUE, -1);
        for (const LONG page : pages)
            removed[document].insert(page);
        leave(document, pages);
    }
    // `close` passes the document's own list as `pages`. `without` works on a copy and the result
    // is assigned last, so `pages` stays whole until then.
    void leave(int document, const Numbers& pages) {
        mayBeOlder.insert(pages.begin(), pages.end());
        desk[document] = without(desk[document], pages);
    }

    void scan() {
        const int document = chooseDocument(), place = choosePlace(document);
        // Only the length of the second argument counts, so the 0 stands for any one page.
        if (!hasRoom(document, {0}))
            return;
        model(document).insert(place, {newPage(document)});
        desk[document].insert(desk[document].begin() + place, lastPage);
        born[document].insert(lastPage);
    }

    void correct() {
        const int document = chooseDocument();
        if (desk[document].empty())
            return;
        const LONG number = dice.among(desk[document]);
        done += " " + std::to_string(number);
        const auto index = std::ranges::find(desk[document], number) - desk[document].begin();
        HM::IP<HM::IPage> page;
        PagesOf(framework(document))->GetItem(LONG(index), page.Out());
        // Numbers rise with each correction, so an older note can be told from the last one. The
        // page is held to this number again from here on, even after an undo.
        corrections[number] = ++lastCorrection;
        mayBeOlder.erase(number);
        page->SetNote(platform::fromUtf8(std::to_string(lastCorrection)).c_str());
    }

    // The name is relative and lands in the scratch folder that `moveAndExit` made current. `desk`
    // does not change, so `check` also shows that saving leaves the pages alone.
    void save() {
        const std::string file = std::to_string(++lastFile) + ".kwy";
        EXPECT_EQ(HM::saveDocument(model(chooseDocument()), platform::fromUtf8(file)), S_OK);
    }

    void close() {
        const int document = chooseDocument();
        leave(document, desk[document]);
        EXPECT_EQ(documents[document]->Close(), S_OK);
        // Half the time a new host document takes the place of the closed one; otherwise `fill`
        // opens pages in the same object again. Either way the sets start empty, as nothing from
        // before the close may be undone.
        if (dice.percent(50))
            documents[document] = CreateHostDocument(application);
        born[document].clear();
        removed[document].clear();
        fill(document);
    }

    // ---- undo and redo ----

    void undo() { goBackOrForth(&HM::IUndoManager::CanUndo, &HM::IUndoManager::Undo, born); }
    // An undo can take back the arrival of a page that was scanned or copied in, and a redo can
    // repeat a removal, so each has its own set of pages that may vanish.
    void redo() { goBackOrForth(&HM::IUndoManager::CanRedo, &HM::IUndoManager::Redo, removed); }

    // Nothing but what has come new into the document, or was removed there, may go.
    void goBackOrForth(HRESULT (HM::IUndoManager::*ask)(BOOL*, LONG), HRESULT (HM::IUndoManager::*go)(),
                       const std::array<std::set<LONG>, 3>& mayGo) {
        const int document = chooseDocument();
        const auto manager = UndoOf(framework(document));
        BOOL can = FALSE;
        (manager.get()->*ask)(&can, 0);
        EXPECT_EQ((manager.get()->*go)(), can ? S_OK : E_FAIL);
        // The lists cannot foretell what a step brings back, so `desk` takes over what the
        // documents now hold, and the old state is kept to compare with.
        const Desk before = std::exchange(desk, read());
        // A step that was possible must change the pages or their order, so a correction must not
        // count as a step of its own. One that was not possible must change nothing.
        EXPECT_EQ(before != desk, can != FALSE);
        // A page that went to another document is still in `allOf(desk)` and does not count as
        // lost.
        for (const LONG page : without(allOf(before), allOf(desk)))
            EXPECT_TRUE(mayGo[document].contains(page)) << page << " is lost";
        // A move taken back may add pages to another document or take some away, so only those
        // there before and after are compared. If 1 2 3 became 3 4 1, this compares 1 3 with 3 1
        // and fails.
        for (int other = 0; other < 3; ++other) // elsewhere the order stays
            if (other != document)
                EXPECT_EQ(without(before[other], without(before[other], desk[other])),
                          without(desk[other], without(desk[other], before[other])));
    }

    Desk read() const {
        Desk found;
        for (int document = 0; document < 3; ++document)
            for (const store::PageRef& page : model(document).data.pages)
                found[document].push_back(page->numberInFile);
        return found;
    }

    // An empty note gives 0, the same as the entry that `corrections[...]` creates for a page
    // never corrected.
    static int correctionOf(const store::Page& page) {
        return std::atoi(platform::toUtf8(page.note).c_str());
    }

    void check() {
        const Desk found = read();
        done += ": " + textOf(found);
        EXPECT_EQ(textOf(found), textOf(desk));
        // Sorting brings equal numbers side by side for `adjacent_find`. After an undo or a redo
        // `desk` is itself read from the documents, so the comparison above would not notice a
        // page held twice.
        Numbers all = allOf(found);
        std::ranges::sort(all);
        EXPECT_EQ(std::ranges::adjacent_find(all), all.end()) << "a page is in two places";
        for (int document = 0; document < 3; ++document)
            for (const store::PageRef& page : model(document).data.pages)
                EXPECT_TRUE(mayBeOlder.contains(page->numberInFile) ||
                            correctionOf(*page) == corrections[page->numberInFile])
                    << page->numberInFile << " has lost a correction";
        if (testing::Test::HasFailure())
            ADD_FAILURE() << done;
    }

    Dice& dice;
    // Declared before `documents`, so it is created first and released after them.
    const CComPtr<IHApplication> application = CreateHostApplication();
    std::array<CComPtr<IHDocument>, 3> documents;
    Desk desk;
    LONG lastPage = 0;
    int lastCorrection = 0, lastFile = 0;
    std::map<LONG, int> corrections; // the last of each page
    std::set<LONG> mayBeOlder;       // since the page with the last one was removed or closed
    std::array<std::set<LONG>, 3> born, removed;
    std::string done;
};

// Runs in the child process of the death test. The inner block ends before `exitWithResult`, which
// does not return, so the folder, the library and the robot are cleaned up first. All desks draw
// from one `Dice`, so each continues the sequence and differs from the last.
[[noreturn]] void moveAndExit(unsigned seed) {
    restartWatchdog();
    {
        platform::Robot robot;
        const LoadedLibrary library;
        const ScratchFolder folder;
        std::filesystem::current_path(folder.path());
        Dice dice(seed);
        for (int left = desksOfARun; left > 0 && !testing::Test::HasFailure(); --left)
            RandomMoves(dice).run();
    }
    exitWithResult();
}

using RandomMovesTest = testing::TestWithParam<unsigned>;

// Each seed has a process of its own, so a crash ends that seed alone, and the message names the
// seed to run again.
TEST_P(RandomMovesTest, KeepEachPageInOneDocument) {
    EXPECT_EXIT(moveAndExit(GetParam()), testing::ExitedWithCode(0), "") << "Seed " << GetParam();
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomMovesTest, seeds(2), testing::PrintToStringParamName());

} // namespace
